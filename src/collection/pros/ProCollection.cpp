#include "collection/pros/ProCollection.h"

#include "collection/pros/ProDetailsScreen.h"
#include "collection/pros/ProFigure.h"
#include "core/ListenToAny.h"
#include "core/audio/AudioManagerService.h"
#include "data/progression/MilestoneService.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "engine/device/Texts.h"
#include "engine/reflect/Register.h"
#include "ui/binding/DataSubject.h"
#include "ui/binding/LookElements.h"

REGISTER_COMPONENT(ProTouchFunctions);
REGISTER_COMPONENT(ProWidget);
REGISTER_COMPONENT(ProCollection);

void ProTouchFunctions::OpenProFullDetails(const ProfessionalDbRecord& record) {
  GetService<AudioManagerService>()->PlaySfxUI("Shop/Unlocked Cosmetic Appear");
  ProDetailsScreen::Show(*this, record);
}

void ProWidget::Initialize(const ProfessionalDbRecord& record) {
  _record = record;
  const auto& pros = *GetService<ProfessionalDatabaseService>();
  const bool isPurchased = pros.IsPurchased(record.id);
  const int level = GetService<MilestoneService>()->GetLevelForProUnlock(record.id);
  DataSubject& subject = *Get<DataSubject>();
  ParseProOnStage(subject, record, "ProImageWin");
  subject.Set(BoolDataElement(!isPurchased), "Locked");
  subject.Set(StringDataElement(Texts::Say(
                  "Unlocks at <style=LifetimeTavoCost><size=0.6em>LVL</size>{0}</style>", {level})),
              "LockedText");
  subject.Set(BoolDataElement(pros.GetUnclaimedLevelRewardsCount(record.id) > 0), "HasRewards");
  subject.Set(AssetKeyDataElement("ProCollection[ProCollectionCard" + record.Name + "]"),
              "ProCardImage");
  subject.Set(ColorDataElement(isPurchased ? Color{1, 1, 1, 1} : Color{0, 0, 0, 1}), "Overlay");
}

void ProCollection::Enabled() {
  ListenToAny<ProsReceived>(*this, &ProCollection::Refresh);
  Texts::Changed().Add(this, &ProCollection::Refresh);
  Refresh();
}

void ProCollection::Refresh() {
  _refreshing.Stop();
  if (IsActiveAndEnabled()) _refreshing = Run(Fill());
}

Task ProCollection::Fill() {
  for (Object* tile : _prosContainer->Children()) tile->Discard();
  co_await Until([this] {
    return GetService<ProfessionalDatabaseService>()->IsLoaded() &&
           GetService<MilestoneService>()->IsLoaded();
  });
  for (const auto& pro : GetService<ProfessionalDatabaseService>()->Professionals()) {
    Instantiate(_proWidget, _prosContainer).Initialize(pro);
  }
}

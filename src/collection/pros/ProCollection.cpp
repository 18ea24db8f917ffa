/*
 * Shows a tile for each professional, refreshed when one of three services or the texts change.
 * ProCollection::Refresh spawns the tiles, ProWidget::Initialize writes named values into the
 * tile's DataSubject, and ProTouchFunctions opens the details of a pro.
 */
#include "collection/pros/ProCollection.h"

#include "collection/pros/ProDetailsScreen.h"
#include "collection/pros/ProFigure.h"
#include "core/audio/AudioManagerService.h"
#include "data/cards/CardDatabaseService.h"
#include "data/progression/MilestoneService.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "engine/device/Texts.h"
#include "engine/reflect/Register.h"
#include "ui/binding/DataSubject.h"
#include "ui/binding/LookElements.h"

REGISTER_COMPONENT(ProTouchFunctions);
REGISTER_COMPONENT(ProWidget);
REGISTER_COMPONENT(ProCollection);

void ProTouchFunctions::OpenProFullDetails(int32_t proId) {
  GetService<AudioManagerService>()->PlaySfxUI("Shop/Unlocked Cosmetic Appear");
  ProDetailsScreen::Show(*this, proId);
}

void ProWidget::Initialize(const ProfessionalDbRecord& record) {
  _proId = record.id;
  const auto& pros = *GetService<ProfessionalDatabaseService>();
  const bool isPurchased = pros.IsPurchased(record.id);
  const int level = GetService<MilestoneService>()->GetLevelForProUnlock(record.id);
  DataSubject& subject = *Get<DataSubject>();
  ParseProOnStage(subject, record, "ProImageWin");
  subject.Set(BoolDataElement(!isPurchased), "Locked");
  // A level of 0 is no level to name: a locked pro then has Locked without HasUnlockLevel, while
  // at level 12 it has both.
  subject.Set(BoolDataElement(!isPurchased && level > 0), "HasUnlockLevel");
  subject.Set(StringDataElement(Texts::Say(
                  "Unlocks at <style=LifetimeTavoCost><size=0.6em>LVL</size>{0}</style>", {level})),
              "LockedText");
  subject.Set(BoolDataElement(pros.GetUnclaimedLevelRewardsCount(record.id) > 0), "HasRewards");
  // A record named X gives the key ProCollection[ProCollectionCardX].
  subject.Set(AssetKeyDataElement("ProCollection[ProCollectionCard" + record.Name + "]"),
              "ProCardImage");
  subject.Set(ColorDataElement(isPurchased ? Color{1, 1, 1, 1} : Color{0, 0, 0, 1}), "Overlay");
}

void ProCollection::Enabled() {
  // MilestoneService is followed too, so a Refresh that came before it was loaded is repeated on
  // its next change.
  Follow<ProfessionalDatabaseService, MilestoneService, CardDatabaseService>(
      *this, &ProCollection::Refresh);
  // LockedText is put together in code, so new texts need a fresh pass over the tiles.
  Texts::Changed().Add(this, &ProCollection::Refresh);
  Refresh();
}

void ProCollection::Refresh() {
  // A locked tile names the level that the milestones give.
  if (!GetService<MilestoneService>()->IsLoaded()) return;
  SpawnEach(_proWidget, _prosContainer, GetService<ProfessionalDatabaseService>()->Professionals(),
            &ProfessionalDbRecord::id, &ProWidget::Initialize);
}

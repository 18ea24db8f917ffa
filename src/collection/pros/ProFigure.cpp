/*
 * Publishes a pro's pictures to a data subject for the screens that call it, and separately turns
 * a published id into a loaded, animated figure.
 */
#include "collection/pros/ProFigure.h"

#include "cards/card/CardSubjectData.h"
#include "cards/character/SpineCharacter.h"
#include "core/ServiceLocator.h"
#include "core/assets/AssetLoaderExtensionMethods.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "engine/reflect/Register.h"
#include "protocol/match/ProfessionalMoments.h"
#include "ui/binding/DataSubject.h"
#include "ui/binding/LookElements.h"

REGISTER_COMPONENT(LivingProObserver);

void ParseProOnStage(DataSubject& subject, const ProfessionalDbRecord& record,
                     std::string_view portraitTag) {
  using namespace AssetLoaderExtensionMethods;
  // Comes first, as the next step reads the "ProImage" that it publishes.
  DataSubjectExtensions::ParseProDataToSubject(subject, record, subject);
  subject.Set(AssetKeyDataElement(subject.Get<AssetKeyDataElement>("ProImage")->AssetKey()),
              "ProFigure");
  // Must follow the copy to "ProFigure": the tag can be "ProImage" itself, as in
  // `ProSelectScreen`, and then the portrait takes its place.
  subject.Set(
      AssetKeyDataElement(GetPortraitAssetKey(record.Name, ProfessionalEmoteType::Win, false)),
      portraitTag);
  subject.Set(AssetKeyDataElement("CardStages/" + record.GetCanonicalClassName()), "Stage");
}

// An id of 0 returns before the exchange, so an unknown pro leaves both `_shown` and the figure as
// they are.
void LivingProObserver::UpdateState() {
  const auto& pro = GetService<ProfessionalDatabaseService>()->GetRecord(TypedData()->Value());
  // The same pro, published again, doesn't begin his motion anew.
  if (pro.id == 0 || std::exchange(_shown, pro.id) == pro.id) return;
  Target(_character)
      .Load("Pros", pro.Name, "", {}, pro.GetColor(true, false), [this](auto, Skeleton* loaded) {
        if (!loaded) return;
        _character->Show(true);
        _character->PlayAnimation(_character->ResolveAnim(_animation), true);
      });
}

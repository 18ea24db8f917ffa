#pragma once

#include "ui/binding/DataObserver.h"
#include "ui/binding/ValueElements.h"

class DataSubject;
class SpineCharacter;
struct ProfessionalDbRecord;

/// Publishes a pro for a screen that is all about him: what `ParseProDataToSubject` does, with the
/// winner's portrait under this tag, the whole "ProFigure", and the "Stage" of his class.
void ParseProOnStage(DataSubject& subject, const ProfessionalDbRecord& record,
                     std::string_view portraitTag);

/// The pro with this id, alive.
class LivingProObserver : public DataObserver<IntDataElement> {
  void UpdateState() override;

  Ref<SpineCharacter> _character = MayBeMissing;
  std::string _animation = "idle";

  int32_t _shown = 0;

  BOOST_DESCRIBE_CLASS(LivingProObserver, (DataObserver<IntDataElement>), (), (),
                       (_dataTag, _character, _animation))
};

#pragma once

#include "ui/binding/DataObserver.h"
#include "ui/binding/ValueElements.h"

/// Plays the cutscene that its data name; a button of the template calls it.
class CutsceneLauncher : public DataObserver<IntDataElement> {
 public:
  void LaunchCutscene();

 private:
  void UpdateState() override {}

  BOOST_DESCRIBE_CLASS(CutsceneLauncher, (DataObserver<IntDataElement>), (LaunchCutscene), (),
                       (_dataTag))
};

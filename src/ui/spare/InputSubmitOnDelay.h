#pragma once

#include "engine/scene/Component.h"

class InputField;

/// Ends the editing of the field beside it once the player has stopped typing for a moment, so that
/// a search begins by itself.
class InputSubmitOnDelay : public Component {
 public:
  void Created() override;
  void Started() override;
  void AfterFrame() override;

 private:
  void Restart() { submitTimer = submitDelay; }
  void Rest() { submitTimer = 0; }

  Seconds submitDelay = 0.5;
  Ref<InputField> input = MayBeMissing;

  Seconds submitTimer = 0;

  BOOST_DESCRIBE_CLASS(InputSubmitOnDelay, (Component), (), (), (submitDelay, input))
};

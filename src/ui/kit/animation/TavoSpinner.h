#pragma once

#include "engine/motion/Tween.h"

/// The sun that turns while something loads. It grows soon after its object is switched on; `Hide`
/// lets it shrink first and then switches the object off.
class TavoSpinner : public Component {
 public:
  /// What is done sooner needs no sign that it is on its way. `Shop/Waiting` comes equally late.
  static constexpr Seconds kUnnoticed = 0.25;

  void Show();
  void Hide();

  void Enabled() override;
  void Disabled() override;

 private:
  void SwitchOff();

  Tween _hiding;

  BOOST_DESCRIBE_CLASS(TavoSpinner, (Component), (Show, Hide), (), ())
};

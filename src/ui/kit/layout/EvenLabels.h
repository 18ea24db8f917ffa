#pragma once

#include "engine/scene/Component.h"

/// A row of buttons where the longest label decides how large all are: each one alone would shrink
/// to fit its own button.
class EvenLabels : public Component {
 public:
  void Enabled() override { _due = true; }
  void RectChanged() override { _due = true; }
  void AfterFrame() override;

 private:
  bool _due = false;

  BOOST_DESCRIBE_CLASS(EvenLabels, (Component), (), (), ())
};

#pragma once

#include "engine/scene/Task.h"

/// Goes on once this frame's events have been heard, before it is drawn. For views that take long
/// to fill and hear of several events at a time:
///
///     if (!_filling.Running()) _filling = Run(Fill());  // which begins with `AfterEvents`
class AfterEvents : public Wait {
 public:
  bool Over() override { return std::exchange(_asked, true); }

 private:
  bool _asked = false;
};

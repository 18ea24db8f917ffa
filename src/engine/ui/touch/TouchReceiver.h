#pragma once

#include "engine/scene/Component.h"

class UiRoot;

/// Lets a UI root that isn't the outermost one take touches.
class TouchReceiver : public Component {
 public:
  /// Whether fingers meet what this root shows.
  static bool IsReachable(const UiRoot& root);

 private:
  BOOST_DESCRIBE_CLASS(TouchReceiver, (Component), (), (), ())
};

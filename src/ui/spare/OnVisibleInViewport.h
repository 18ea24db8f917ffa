#pragma once

#include <functional>

#include "engine/scene/Object.h"

/// Tells when its object has been scrolled into a part of the screen:
/// `_watch->Run(_watch->RunTask({0.2f, 0.2f, 0.6f, 0.6f}, [this] { ShowHint(); }))`.
class OnVisibleInViewport : public Component {
 public:
  /// The part is given from 0 to 1, from the lower left. It tells once; switching the component off
  /// ends the watch.
  Task RunTask(Box inViewportTarget, std::function<void()> inOnVisible);

 private:
  BOOST_DESCRIBE_CLASS(OnVisibleInViewport, (Component), (), (), ())
};

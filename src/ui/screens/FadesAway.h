#pragma once

#include "core/scenes/CoversMenu.h"
#include "engine/scene/Component.h"

/// The end of a whole page without an `OverlayScreen`, instead of `Destroy`: it fades, and no
/// finger meets it any more. What is behind has just come to light, and takes no tap at once.
class FadesAway : public Component, public IFadesAway {
 public:
  static void Begin(Object& screen);
  bool IsClosing() const override { return true; }

 private:
  BOOST_DESCRIBE_CLASS(FadesAway, (Component), (), (), ())
};

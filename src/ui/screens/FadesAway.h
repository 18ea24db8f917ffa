#pragma once

#include "core/scenes/CoversMenu.h"
#include "engine/scene/Component.h"

/// The end of a whole page without an `OverlayScreen`, in place of `Destroy`: it fades, and until
/// it is gone nobody can press anything on it or through it.
class FadesAway : public Component, public IFadesAway {
 public:
  static void Begin(Object& screen);
  bool IsClosing() const override { return true; }

 private:
  BOOST_DESCRIBE_CLASS(FadesAway, (Component), (), (), ())
};

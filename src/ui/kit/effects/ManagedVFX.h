#pragma once

#include "engine/scene/Component.h"

/// An effect that goes away by itself. Without a lifetime somebody else removes it.
class ManagedVFX : public Component {
 public:
  void EachFrame() override;

 private:
  Seconds _lifetime = 20;

  BOOST_DESCRIBE_CLASS(ManagedVFX, (Component), (), (), (_lifetime))
};

#pragma once

#include "engine/scene/Object.h"

/// Keeps its size while the parent is scaled.
class IgnoreParentScale : public Component {
 public:
  void AfterFrame() override;

 private:
  Vec3 _scaleOverride{1, 1, 1};

  BOOST_DESCRIBE_CLASS(IgnoreParentScale, (Component), (), (), (_scaleOverride))
};

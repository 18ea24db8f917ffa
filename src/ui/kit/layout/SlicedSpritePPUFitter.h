#pragma once

#include <vector>

#include "engine/scene/Object.h"

class Image;

/// Scales the edges of the nine-slice beside it with a rectangle, so that a frame keeps its look in
/// every size; other images can share the result.
class SlicedSpritePPUFitter : public Component {
 public:
  enum class AspectMode { None = 0, UseHeight = 1, UseWidth = 2, UseLesser = 3 };

  void Enabled() override { Fit(); }
  void RectChanged() override { Fit(); }

 private:
  void Fit();

  Ref<Rect> _referenceRect = MayBeMissing;
  AspectMode _aspectMode = AspectMode::None;
  std::vector<Ref<Image>> _PPUDependents;
  float _scaler = 1;

  BOOST_DESCRIBE_NESTED_ENUM(AspectMode, None, UseHeight, UseWidth, UseLesser)
  BOOST_DESCRIBE_CLASS(SlicedSpritePPUFitter, (Component), (), (),
                       (_referenceRect, _aspectMode, _PPUDependents, _scaler))
};

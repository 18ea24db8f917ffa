#pragma once

#include <vector>

#include "engine/ui/Graphic.h"

/// A ribbon that a moving object leaves behind, in the graphic's colour: wide at the object, thin
/// and clear where it was some time ago. Its settings may change, or be animated, at any time:
///
///     Animate(&trail, &Trail::startWidth, 0, trail.time);
class Trail : public Graphic {
 public:
  Trail() { SetBlocksTouches(false); }

  /// Whether it grows; what there is fades by itself.
  bool emitting = true;
  /// How long a piece is seen.
  Seconds time = 0.4;
  float startWidth = 20;
  float endWidth = 0;
  bool unscaled = false;

  void Clear();

  void Enabled() override { Clear(); }
  /// After all has moved.
  void AfterFrame() override;

 protected:
  void BuildMesh(Mesh& mesh) override;

 private:
  struct Point {
    Vec2 position;  // in the world
    Seconds age;
  };
  std::vector<Point> _points;  // the oldest first

  BOOST_DESCRIBE_CLASS(Trail, (Graphic), (emitting, time, startWidth, endWidth, unscaled, Clear),
                       (), ())
};

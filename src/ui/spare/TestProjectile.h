#pragma once

#include "engine/motion/Ease.h"
#include "engine/scene/Component.h"

/// For those who draw projectiles: takes its object from one mark to another, as in a match,
/// whenever it is switched on for the first time or told to.
class TestProjectile : public Component {
 public:
  void Created() override;
  /// Moves the marks to two points of the world.
  void Fire(Vec3 start, Vec3 end, Seconds durationS);

 private:
  float _orthogonalFactor = 0.3f;
  Ease _ease = Ease::InQuad;
  Ref<Rect> _start = MayBeMissing;
  Ref<Rect> _end = MayBeMissing;
  Seconds d = 3;

  BOOST_DESCRIBE_CLASS(TestProjectile, (Component), (), (),
                       (_orthogonalFactor, _ease, _start, _end, d))
};

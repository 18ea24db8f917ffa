#pragma once

#include "engine/motion/Ease.h"
#include "engine/scene/Component.h"

/// Flies from one point to another on a way that chance has bent. There its pictures vanish, its
/// sparks and trails die away, and it removes itself: each one is fired once.
class Projectile : public Component {
 public:
  enum class eTrailHitStyle { Default, ThinOut };
  BOOST_DESCRIBE_NESTED_ENUM(eTrailHitStyle, Default, ThinOut)

  /// In the world.
  void Fire(Vec3 start, Vec3 end, Seconds duration);

 private:
  void DieOut();

  // Set in the template.
  float _orthogonalFactor = 0.3f;  // the bend, as a share of the distance
  bool _orientToPath = true;       // its left side looks ahead
  Vec2 _rotationMinMax{-5, 5};     // degrees, when it doesn't
  Ease _ease = Ease::InQuad;
  eTrailHitStyle _trailPostHitStyle = eTrailHitStyle::Default;

  BOOST_DESCRIBE_CLASS(Projectile, (Component), (), (),
                       (_orthogonalFactor, _orientToPath, _rotationMinMax, _ease,
                        _trailPostHitStyle))
};

#pragma once

#include <optional>

#include "engine/scene/Object.h"

/// Takes its object from one point of the world to another that code names; a clip moves
/// `normalizedPosition` from 0 to 1.
class AnimatePositionToFromNormalized : public Component {
 public:
  void SetStartPosition(Vec3 position) { startPosition = position; }
  void SetEndPosition(Vec3 position) { endPosition = position; }

  void EachFrame() override;

  float normalizedPosition = 0;

 private:
  std::optional<Vec3> startPosition;
  std::optional<Vec3> endPosition;

  BOOST_DESCRIBE_CLASS(AnimatePositionToFromNormalized, (Component), (normalizedPosition), (), ())
};

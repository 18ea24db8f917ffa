#pragma once

#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

#include "engine/Math.h"

/// How a movement spends its time: "In" starts gently, "Out" ends gently. What names none is eased
/// with `OutQuad`.
enum class Ease : uint8_t {
  Linear,
  InSine,
  OutSine,
  InOutSine,
  InQuad,
  OutQuad,
  InOutQuad,
  InCubic,
  OutCubic,
  InOutCubic,
  InQuart,
  OutQuart,
  InOutQuart,
  InQuint,
  OutQuint,
  InOutQuint,
  InExpo,
  OutExpo,
  InOutExpo,
  InCirc,
  OutCirc,
  InOutCirc,
  /// Goes a little too far: the strength says how much (1.7 is a tenth of the way).
  InBack,
  OutBack,
  InOutBack,
  /// Swings like a spring: strength (at least 1) and the length of a swing.
  InElastic,
  OutElastic,
  InOutElastic,
  InBounce,
  OutBounce,
  InOutBounce,
  /// Goes there and back at an even pace; the strength is the number of ways. After an odd number
  /// it ends there, after an even one where it began.
  Flash,
  /// Stays, and jumps at the end.
  Hold,
};  // clang-format keeps the families together

/// The share of the way after a share of the time. `strength` 0 is the usual one of the family,
/// `period` is a share of the time too.
float Eased(Ease ease, float time, float strength = 0, float period = 0);

/// "OutBack", "out-back" and "out back" are the same.
std::optional<Ease> EaseNamed(std::string_view name);
std::string_view NameOf(Ease ease);

/// A value over time that a designer drew: `[[0, 0], [0.3, 1.2, "OutBack"], [1, 1]]`. Before the
/// first key it has that one's value, after the last key the last one's.
struct Curve {
  struct Key {
    float time = 0;
    float value = 0;
    /// How the value comes here from the key before.
    Ease ease = Ease::OutQuad;
  };
  std::vector<Key> keys;

  float At(float time) const;
  bool Empty() const { return keys.empty(); }
};

/// One step of a follower that speeds up and slows down without ever swinging past its target: it
/// is there after about `time` seconds, wherever the target goes meanwhile. `velocity` belongs to
/// the caller and starts at 0.
float SmoothDamp(float now, float target, float& velocity, Seconds time, Seconds delta,
                 float maxSpeed = INFINITY);
Vec3 SmoothDamp(Vec3 now, Vec3 target, Vec3& velocity, Seconds time, Seconds delta,
                float maxSpeed = INFINITY);

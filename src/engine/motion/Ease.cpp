/*
 * Turns a share of time into a share of the way by named eases, reads values from keyed curves,
 * and moves values towards a target like a damped spring. Eased deals with the special eases and
 * the two ends itself, and works out a family and a direction from the number of each other ease.
 * So the enum, the table of names and the cases of In must keep the same order. Curve::At finds
 * the keys around a time and has Eased shape the way between them.
 */
#include "engine/motion/Ease.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "engine/Letters.h"

namespace {
constexpr float kPi = std::numbers::pi_v<float>;

constexpr std::array<std::string_view, size_t(Ease::Hold) + 1> names = {
    "Linear",      "InSine",    "OutSine",    "InOutSine",    "InQuad",   "OutQuad",
    "InOutQuad",   "InCubic",   "OutCubic",   "InOutCubic",   "InQuart",  "OutQuart",
    "InOutQuart",  "InQuint",   "OutQuint",   "InOutQuint",   "InExpo",   "OutExpo",
    "InOutExpo",   "InCirc",    "OutCirc",    "InOutCirc",    "InBack",   "OutBack",
    "InOutBack",   "InElastic", "OutElastic", "InOutElastic", "InBounce", "OutBounce",
    "InOutBounce", "Flash",     "Hold"};

// Each family by its gentle start; the other two are made from it.
float InPower(float t, int power) {
  float value = t;
  while (--power > 0) value *= t;
  return value;
}

float InElastic(float t, float strength, float period) {
  if (period <= 0) period = 0.3f;
  // Below 1 the arcsine has no result. The shift makes the wave arrive at exactly 1 when t is 1.
  strength = std::max(strength, 1.f);
  const float shift = period / (2 * kPi) * std::asin(1 / strength);
  return -strength * std::exp2(10 * (t - 1)) * std::sin((t - 1 - shift) * 2 * kPi / period);
}

// Four hops, each a quarter as high as the one that follows it.
float InBounce(float t) {
  constexpr float kHop = 2.75f;
  const float fall = 1 - t;
  float middle = 0, height = 0;
  // Counts back from the end, so the highest hop comes last. For t = 0.5 the fall is 0.5, in the
  // second hop with its middle at about 0.545; off is -0.125, and the result about 0.234.
  if (fall >= 1 / kHop) {
    const bool second = fall < 2 / kHop, third = fall < 2.5f / kHop;
    middle = (second ? 1.5f : third ? 2.25f : 2.625f) / kHop;
    height = second ? 0.75f : third ? 0.9375f : 0.984375f;
  }
  const float off = (fall - middle) * kHop;
  return 1 - (off * off + height);
}

float In(int family, float t, float strength, float period) {
  switch (family) {
    case 0:
      return 1 - std::cos(t * kPi / 2);
    case 1:
      return InPower(t, 2);
    case 2:
      return InPower(t, 3);
    case 3:
      return InPower(t, 4);
    case 4:
      return InPower(t, 5);
    case 5:
      return std::exp2(10 * (t - 1));
    case 6:
      return 1 - std::sqrt(std::max(1 - t * t, 0.f));
    case 7: {
      const float over = strength > 0 ? strength : 1.70158f;
      return t * t * ((over + 1) * t - over);
    }
    case 8:
      return InElastic(t, strength, period);
    default:
      return InBounce(t);
  }
}

float FlashAt(float t, float ways) {
  const float count = std::max(std::round(ways), 1.f);
  // The limit keeps t = 1 in the last way. With 4 ways, t = 0.9 gives 3.6: way 3, 0.6 done, and as
  // odd ways run back, 0.4. An even count therefore ends at 0.
  const float way = std::min(std::floor(t * count), count - 1);
  const float done = t * count - way;
  return int(way) % 2 == 0 ? done : 1 - done;
}

bool SameName(std::string_view a, std::string_view b) {
  size_t i = 0, j = 0;
  const auto skip = [](std::string_view text, size_t& at) {
    while (at < text.size() && (text[at] == '-' || text[at] == ' ' || text[at] == '_')) ++at;
  };
  for (;; ++i, ++j) {
    // Skipped before the ends are compared, so "out-back" and even "OutBack_" match "OutBack".
    skip(a, i);
    skip(b, j);
    if (i == a.size() || j == b.size()) return i == a.size() && j == b.size();
    if (Lower(a[i]) != Lower(b[j])) return false;
  }
}
}  // namespace

float Eased(Ease ease, float time, float strength, float period) {
  const float t = std::clamp(time, 0.f, 1.f);
  if (ease == Ease::Linear) return t;
  if (ease == Ease::Flash) return FlashAt(t, strength);
  // Makes the ends exact, which the formulas are not: InExpo would begin at 2 to the power of -10.
  // Flash is handled earlier because it may end at 0.
  if (t == 0 || t == 1 || ease == Ease::Hold) return std::floor(t);
  // OutBack is number 23 and InSine 1, so its place is 22: family 7, and remainder 1 for the
  // mirrored form.
  const int place = int(ease) - int(Ease::InSine);
  const int family = place / 3;
  switch (place % 3) {
    case 0:
      return In(family, t, strength, period);
    case 1:
      return 1 - In(family, 1 - t, strength, period);
    default:
      // Both halves meet at 0.5, as each family reaches 1 at its end.
      if (t < 0.5f) return In(family, 2 * t, strength, period) / 2;
      return 1 - In(family, 2 - 2 * t, strength, period) / 2;
  }
}

std::optional<Ease> EaseNamed(std::string_view name) {
  for (size_t i = 0; i < names.size(); ++i) {
    if (SameName(names[i], name)) return Ease(i);
  }
  return std::nullopt;
}

std::string_view NameOf(Ease ease) {
  return names[size_t(ease)];
}

float Curve::At(float time) const {
  if (keys.empty()) return 0;
  // Before the first key and after the last the curve stays at their values. In between, the next
  // key is later than this time and the one before is not, so the share never divides by zero.
  const auto next = std::upper_bound(keys.begin(), keys.end(), time,
                                     [](float t, const Key& key) { return t < key.time; });
  if (next == keys.begin()) return keys.front().value;
  const Key& before = next[-1];
  if (next == keys.end()) return before.value;
  const float share = (time - before.time) / (next->time - before.time);
  return Lerp(before.value, next->value, Eased(next->ease, share));
}

Vec3 SmoothDamp(Vec3 now, Vec3 target, Vec3& velocity, Seconds time, Seconds delta,
                float maxSpeed) {
  if (delta <= 0) return now;
  // The lower limit keeps a time of 0 from dividing by zero; the value then arrives almost at
  // once.
  const float pace = 2 / std::max(float(time), 1e-4f);
  const float dt = float(delta);
  // A target far away counts as one that the highest speed still reaches in time.
  Vec3 off = now - target;
  // With a time of 0.5 and a highest speed of 10, the farthest is 5. A target 20 away is then
  // replaced by an aim 5 away in the same direction.
  const float distance = off.Length(), farthest = maxSpeed * float(time);
  if (distance > farthest) off = off * (farthest / distance);
  const Vec3 aim = now - off;
  // The exact movement of a spring that is damped just enough not to swing.
  const Vec3 push = velocity + off * pace;
  const float fade = std::exp(-pace * dt);
  Vec3 next = aim + (off + push * dt) * fade;
  velocity = (velocity - push * (pace * dt)) * fade;
  // Measured against the real target, not the aim. If the two differences point in opposite
  // directions, the step went past it, so it stops there without speed.
  const Vec3 before = target - now, after = target - next;
  if (before.x * after.x + before.y * after.y + before.z * after.z < 0) {
    next = target;
    velocity = {};
  }
  return next;
}

float SmoothDamp(float now, float target, float& velocity, Seconds time, Seconds delta,
                 float maxSpeed) {
  // Runs along x alone, where passing the target is a plain change of sign.
  Vec3 speed{velocity, 0};
  const float next = SmoothDamp(Vec3(now, 0), Vec3(target, 0), speed, time, delta, maxSpeed).x;
  velocity = speed.x;
  return next;
}

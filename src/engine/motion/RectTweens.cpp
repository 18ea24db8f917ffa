/*
 * Moves, turns, scales and resizes rectangles over time. Most functions at the end pick a getter
 * and a setter and hand them to Move, Turn or Swing, which start a core with StartMoving and let
 * Named wrap it in a ValueTween. Paths, punches and shakes bring a core of their own, whose At
 * works out the value for a share of the movement. Punches and shakes are offsets from `_start`,
 * so SwingCore brings an earlier swing of the same kind to its end before it takes that start.
 */
#include <numbers>

#include "engine/Random.h"
#include "engine/motion/TweenCore.h"
#include "engine/scene/Object.h"

namespace {
// The screen is flat: a scale of 0 in depth would leave the thing without a way back to its own
// space, and so without touches.
Vec2 FlatScale(Rect& rect) {
  return rect.Scale().Flat();
}
void SetFlatScale(Rect& rect, Vec2 scale) {
  rect.SetScale(Vec3(scale, 1));
}

float Rotation(Rect& rect) {
  return rect.Rotation().z;
}
// Reads the other two angles anew at each write, so whatever else turns the thing about x or y is
// not undone.
void SetRotation(Rect& rect, float degrees) {
  const Vec3 now = rect.Rotation();
  rect.SetRotation({now.x, now.y, degrees});
}

/// Along a path, with the eyes on it if wanted.
class PathCore : public ValueCore {
 public:
  // The end value is a mere placeholder: At takes its places from the path and does not look at
  // `_end`.
  PathCore(Rect& rect, Path path)
      : ValueCore(AccessTo(rect, &Rect::WorldPosition, &Rect::SetWorldPosition),
                  TweenValue<Vec3>::Numbers({})),
        _rect(rect),
        _path(std::move(path)) {}

  // `forward` is the side of the thing that shall point along the way. It must have length 1,
  // because Frame takes it as it is. A `share` of 0 leaves the rotation alone.
  void LookAhead(float share, Vec3 forward) {
    _ahead = share;
    _forward = forward;
  }

 protected:
  // The path can only be fixed once the base class has set `_start`, so the order matters. Doing
  // it here and not in the constructor lets the path begin where the thing is when the movement
  // really starts.
  void Begin() override {
    ValueCore::Begin();
    _path.Begin(TweenValue<Vec3>::Value(_start));
  }
  // Gives back the place, but turns the rectangle itself on the side. Path holds shares above 1 at
  // its end, so the point looked at stops there while the thing catches up.
  TweenNumbers At(double share) const override {
    const Vec3 here = _path.At(float(share));
    if (_ahead > 0) LookAt(_path.At(float(share) + _ahead) - here);
    return TweenValue<Vec3>::Numbers(here);
  }

 private:
  void LookAt(Vec3 way) const {
    const float distance = way.Length();
    if (distance < 1e-4f) return;  // at the end: as it was
    // Undoing the frame of `_forward` and then applying that of the way turns the one direction
    // into the other. Both frames choose "up" by the same rule, which also settles the roll.
    const Matrix from = Frame(_forward), to = Frame(way / distance);
    // The turn that takes one frame onto the other.
    _rect.SetRotation((to * from.Inverse()).Degrees());
  }
  /// Three axes: forward, as far up as possible, and sideways.
  static Matrix Frame(Vec3 forward) {
    const auto dot = [](Vec3 a, Vec3 b) { return a.x * b.x + a.y * b.y + a.z * b.z; };
    // Takes from the vertical its part along `forward`, which leaves a right angle. For a
    // `forward` straight up or down nothing is left, so the x axis steps in. Along (1, 0, 0), up
    // is (0, 1, 0) and side (0, 0, 1).
    Vec3 up = Vec3(0, 1) - forward * forward.y;
    if (up.Length() < 1e-4f) up = Vec3(1, 0) - forward * dot(forward, {1, 0});
    up = up / up.Length();
    const Vec3 side{forward.y * up.z - forward.z * up.y, forward.z * up.x - forward.x * up.z,
                    forward.x * up.y - forward.y * up.x};
    return {forward, up, side, {}};
  }

  Rect& _rect;
  Path _path;
  float _ahead = 0;
  Vec3 _forward;
};

/// What is swung: each by itself, so that a thing can shake and turn at once.
enum class Swung { Place, Scale, Angle };

/// About where it is. One that is still under way comes to rest first: where it just happens to be
/// is no place to swing about.
class SwingCore : public ValueCore {
 public:
  // `by` takes the place of the end value: the subclasses read `_end` as the size of the swing,
  // not as a goal.
  SwingCore(Swung what, detail::TweenAccess access, const TweenNumbers& by)
      : ValueCore(std::move(access), by), _what(what) {}

 protected:
  void Begin() override {
    // Has to run before the base class reads the start, or the new swing would settle around a
    // spot in the middle of the old one. Swings that have not begun are passed over; they do the
    // same when their turn comes.
    TweenSystem::Of(*target).ForEach(
        [this](const TweenCore& core) {
          const auto* other = dynamic_cast<const SwingCore*>(&core);
          return other && other != this && other->_what == _what && other->_hasBegun &&
                 other->target.Get() == target.Get();
        },
        &TweenCore::Complete);
    _hasBegun = true;
    ValueCore::Begin();
  }

 private:
  Swung _what;
  bool _hasBegun = false;
};

/// There and back, ever less.
class PunchCore : public SwingCore {
 public:
  PunchCore(Swung what, detail::TweenAccess access, const TweenNumbers& by, float swings,
            float elasticity)
      : SwingCore(what, std::move(access), by), _swings(swings), _elasticity(elasticity) {}

 protected:
  TweenNumbers At(double share) const override {
    // Swings are half waves and `_swings` counts them per second: 10 over 0.5 seconds make 5.
    // Rounding to a whole number lets the sine end at 0, and there are at least 2, one to each
    // side.
    const double swings = std::max(std::round(_swings * length), 2.);
    // With 5 swings the first peak is at a share of 0.1, with 0.9 of the full size; the next is on
    // the other side at 0.3, with 0.7 times the elasticity. An elasticity of 0 keeps it on one
    // side.
    double off = std::sin(share * swings * std::numbers::pi) * (1 - share);
    if (off < 0) off *= _elasticity;
    TweenNumbers value = _start;
    for (int i = 0; i < value.count; ++i) value[i] += _end[i] * off;
    return value;
  }

 private:
  float _swings;
  float _elasticity;
};

/// From jolt to jolt, each to about the other side of the last.
class ShakeCore : public SwingCore {
 public:
  // The seed is drawn once for each shake, so that two shakes differ while Jolt can repeat its
  // answers within one.
  ShakeCore(Swung what, detail::TweenAccess access, const TweenNumbers& strength, Shaking how)
      : SwingCore(what, std::move(access), strength),
        _how(how),
        _seed(uint64_t(Random::Current().Int(0, INT32_MAX))) {}

 protected:
  TweenNumbers At(double share) const override {
    const double jolts = std::max(std::round(_how.jolts * length), 2.);
    const double place = share * jolts;
    // At a share of 1 this stays in the last stretch, at its far end, which is the resting place.
    // With 5 jolts, a share of 0.5 is 2.5: halfway from jolt 2 to jolt 3.
    const double before = std::min(std::floor(place), jolts - 1);
    const Vec3 from = Jolt(int(before), jolts), to = Jolt(int(before) + 1, jolts);
    const Vec3 off = Lerp(from, to, Eased(Ease::InOutSine, float(place - before)));
    TweenNumbers value = _start;
    // Writes three numbers, so a shake needs a value of three parts, as ShakeMove and ShakeRotate
    // give it.
    value[0] += off.x;
    value[1] += off.y;
    value[2] += off.z;
    return value;
  }

 private:
  /// The same each time it is asked: nothing need be kept.
  Vec3 Jolt(int number, double count) const {
    // The first and the last are no offset at all, so the shake leaves from rest and returns to
    // it.
    if (number == 0 || number >= int(count)) return {};
    // A generator of its own for each number. The order of the draws below is part of the result.
    Random random(_seed + uint64_t(number));
    constexpr float degree = std::numbers::pi_v<float> / 180;
    const float stray = random.Float(-_how.randomness, _how.randomness);
    // Even jolts point to about 45 degrees, odd ones to about 225, and `stray` bends both. At 45
    // the scaled cosine and sine are both 1; other angles can exceed that, and the clamp holds
    // them at full strength.
    const float angle = (45 + 180 * float(number % 2) + stray) * degree;
    const float size = _how.fadesOut ? 1 - float(number / count) : 1;
    // Scaled so that a shake along one axis alone has its full strength.
    const float side = std::numbers::sqrt2_v<float> * size;
    const Vec3 strength = TweenValue<Vec3>::Value(_end);
    return strength * Vec3(std::clamp(std::cos(angle) * side, -1.f, 1.f),
                           std::clamp(std::sin(angle) * side, -1.f, 1.f),
                           random.Float(-1.f, 1.f) * size);
  }

  Shaking _how;
  uint64_t _seed;
};

/// What was named may be a picture or a text: that finds the tween as well as its rectangle.
ValueTween Named(Component& thing, ValueCore& core) {
  core.owner = thing;
  return ValueTween(core);
}

// `get` and `set` may be members of Rect or plain functions that take one, so that parts of a
// value can be moved too.
template <class Get, class Set, class T>
ValueTween Move(Component& thing, Get get, Set set, T end, Seconds length) {
  return Named(thing, StartMoving(thing.GetRect(), get, set, end, length));
}
template <class Get, class Set, class T>
ValueTween Turn(Component& thing, Get get, Set set, T end, Seconds length) {
  ValueCore& core = StartMoving(thing.GetRect(), get, set, end, length);
  // Set before the tween is handed out. It is all that sets Turn apart from Move.
  core.SetShortestWay();
  return Named(thing, core);
}

template <class Core, class Get, class Set, class T, class... How>
ValueTween Swing(Component& thing, Swung what, Get get, Set set, T by, Seconds length, How... how) {
  Rect& rect = thing.GetRect();
  ValueCore& core = StartMoving(
      rect, length,
      std::make_unique<Core>(what, AccessTo(rect, get, set), TweenValue<T>::Numbers(by), how...));
  // The curve of a swing is already in its At; another ease would squeeze the swings together at
  // one end.
  core.ease = Ease::Linear;
  return Named(thing, core);
}

// Minimum in x and y, maximum in z and w. AnchorsTo takes them apart in the same order, so both
// corners move in one tween.
Vec4 Anchors(Rect& r) {
  return {r.AnchorMin().x, r.AnchorMin().y, r.AnchorMax().x, r.AnchorMax().y};
}
Vec4 Offsets(Rect& r) {
  return {r.OffsetMin().x, r.OffsetMin().y, r.OffsetMax().x, r.OffsetMax().y};
}
}  // namespace

ValueTween MoveTo(Component& thing, Vec2 position, Seconds length) {
  return Move(thing, &Rect::AnchoredPosition, &Rect::SetAnchoredPosition, position, length);
}
ValueTween MoveLocalTo(Component& thing, Vec3 position, Seconds length) {
  return Move(thing, &Rect::LocalPosition, &Rect::SetLocalPosition, position, length);
}
ValueTween MoveWorldTo(Component& thing, Vec3 position, Seconds length) {
  return Move(thing, &Rect::WorldPosition, &Rect::SetWorldPosition, position, length);
}
ValueTween MoveAlong(Component& thing, Path path, Seconds length) {
  Rect& rect = thing.GetRect();
  return Named(thing, StartMoving(rect, length, std::make_unique<PathCore>(rect, std::move(path))));
}
ValueTween ValueTween::LookAhead(float share, Vec3 forward) const {
  // For a tween that does not run along a path the cast gives null, and the call changes nothing.
  if (auto* path = dynamic_cast<PathCore*>(_core.Get())) path->LookAhead(share, forward);
  return *this;
}

ValueTween ScaleTo(Component& thing, Vec2 scale, Seconds length) {
  return Move(thing, FlatScale, SetFlatScale, scale, length);
}
ValueTween ScaleTo(Component& thing, float scale, Seconds length) {
  return ScaleTo(thing, Vec2{scale, scale}, length);
}
ValueTween RotateTo(Component& thing, float degrees, Seconds length) {
  return Turn(thing, Rotation, SetRotation, degrees, length);
}
ValueTween RotateTo(Component& thing, Vec3 degrees, Seconds length) {
  return Turn(thing, &Rect::Rotation, &Rect::SetRotation, degrees, length);
}
ValueTween SpinTo(Component& thing, float degrees, Seconds length) {
  // Through Move and not Turn, so the number is taken as it stands: from 0 to 720 is two full
  // turns.
  return Move(thing, Rotation, SetRotation, degrees, length);
}

ValueTween ResizeTo(Component& thing, Vec2 sizeDelta, Seconds length) {
  return Move(thing, &Rect::SizeDelta, &Rect::SetSizeDelta, sizeDelta, length);
}
ValueTween AnchorsTo(Component& thing, Vec2 min, Vec2 max, Seconds length) {
  const auto set = [](Rect& rect, Vec4 v) { rect.SetAnchors({v.x, v.y}, {v.z, v.w}); };
  return Move(thing, Anchors, set, Vec4{min.x, min.y, max.x, max.y}, length);
}
ValueTween OffsetsTo(Component& thing, Vec2 min, Vec2 max, Seconds length) {
  const auto set = [](Rect& rect, Vec4 v) { rect.SetOffsets({v.x, v.y}, {v.z, v.w}); };
  return Move(thing, Offsets, set, Vec4{min.x, min.y, max.x, max.y}, length);
}
ValueTween PivotTo(Component& thing, Vec2 pivot, Seconds length) {
  return Move(thing, &Rect::Pivot, &Rect::SetPivot, pivot, length);
}

ValueTween PunchMove(Component& thing, Vec2 by, Seconds length, float swings, float elasticity) {
  // Shares `Swung::Place` with ShakeMove, though the two write different properties: both shift
  // the thing, so the later one ends the earlier.
  return Swing<PunchCore>(thing, Swung::Place, &Rect::AnchoredPosition, &Rect::SetAnchoredPosition,
                          by, length, swings, elasticity);
}
ValueTween PunchScale(Component& thing, Vec2 by, Seconds length, float swings, float elasticity) {
  return Swing<PunchCore>(thing, Swung::Scale, FlatScale, SetFlatScale, by, length, swings,
                          elasticity);
}
ValueTween PunchRotate(Component& thing, float degrees, Seconds length, float swings,
                       float elasticity) {
  return Swing<PunchCore>(thing, Swung::Angle, Rotation, SetRotation, degrees, length, swings,
                          elasticity);
}
ValueTween ShakeMove(Component& thing, Vec3 strength, Seconds length, Shaking how) {
  return Swing<ShakeCore>(thing, Swung::Place, &Rect::LocalPosition, &Rect::SetLocalPosition,
                          strength, length, how);
}
ValueTween ShakeRotate(Component& thing, Vec3 degrees, Seconds length, Shaking how) {
  // Works on all three angles, unlike PunchRotate, which swings z alone. A strength of 0 for x and
  // y keeps the shake flat.
  return Swing<ShakeCore>(thing, Swung::Angle, &Rect::Rotation, &Rect::SetRotation, degrees, length,
                          how);
}

#pragma once

#include <array>
#include <concepts>
#include <functional>
#include <string>
#include <type_traits>
#include <vector>

#include "engine/Math.h"
#include "engine/motion/Ease.h"
#include "engine/motion/Path.h"
#include "engine/scene/Rect.h"

class Graphic;
class GroupFade;
class Image;
class LayoutElement;
class ScrollView;
class TweenCore;

/// What repeats: from the start again, or there and back in turn.
enum class Loop { Restart, Yoyo };
/// For `Loops`: without end.
inline constexpr int Forever = -1;

/// A movement that was started: of one value, or a whole sequence. It runs by itself from the next
/// motion step on, even while its object is switched off, and ends without a word when the
/// component that it moves, or the one that it belongs to, is destroyed.
///
///     MoveTo(*_pile, {0, 30}, 0.3).Ease(Ease::OutBack);
///     co_await FadeTo(*_group, 0, 0.15).Unscaled();  // goes on however it ended
///     _arrow = MoveTo(*_tip, {0, 5}, 1.66).Loops(Forever, Loop::Yoyo);
///
/// This is a handle: copies are cheap, and one that has ended, or an empty one, takes every call.
class Tween : public Wait {
 public:
  Tween() = default;

  bool Running() const;
  bool Over() override { return !Running(); }

  /// Ends it where it is: `OnEnd` is called, `OnComplete` isn't.
  void Stop() const;
  /// Jumps to the end: everything on the way is called, in order. One without end just goes on.
  void Complete() const;
  void Pause() const;
  void Play() const;
  /// Back to the start, and on from there. What has ended can't come back.
  void Restart() const;

  /// With all its loops, without its delay; endless ones are infinitely long.
  Seconds Length() const;
  /// How far it has come.
  Seconds Time() const;

 protected:
  friend class Sequence;
  explicit Tween(TweenCore& core);

  void SetEase(Ease ease, float strength, Seconds period) const;
  void SetCurve(Curve curve) const;
  void SetLoops(int count, Loop kind) const;
  void SetDelay(Seconds delay) const;
  void SetUnscaled() const;
  void SetOwner(Component& owner) const;
  void SetId(const Component& id) const;
  Component* Owner() const;
  enum class Moment { Step, Complete, End };
  void SetCallback(Moment when, Component* owner, std::function<void()> call) const;

  Ref<TweenCore> _core;
};

/// A value while it moves: up to four numbers, of which the rest stay 0.
struct TweenNumbers : std::array<double, 4> {
  int count = 1;
};
template <class T>
struct TweenValue;

namespace detail {
/// A member, bound to its owner, or anything else that can be called, as it is.
template <class C, class F>
auto Bound(C* owner, F call) {
  if constexpr (std::is_member_pointer_v<F>) {
    return [owner, call](const auto&... args) { return std::invoke(call, *owner, args...); };
  } else {
    return call;
  }
}
}  // namespace detail

/// What every kind of tween can be told, as a chain.
template <class Self>
class TweenOptions : public Tween {
 public:
  /// Of a sequence: over its whole length.
  Self Ease(::Ease ease, float strength = 0, Seconds period = 0) const {
    SetEase(ease, strength, period);
    return Me();
  }
  /// A designer's curve, over times 0 to 1.
  Self Ease(Curve curve) const {
    SetCurve(std::move(curve));
    return Me();
  }
  /// How often it plays in all.
  Self Loops(int count, Loop kind = Loop::Restart) const {
    SetLoops(count, kind);
    return Me();
  }
  Self Delay(Seconds delay) const {
    SetDelay(delay);
    return Me();
  }
  /// Goes on while the game's time stands still.
  Self Unscaled() const {
    SetUnscaled();
    return Me();
  }
  /// Ends with this component too, and is found by `StopTweens(this)`.
  Self By(Component* owner) const {
    SetOwner(*owner);
    return Me();
  }
  /// `StopTweens` finds it by this component, instead of its owner.
  Self Id(const Component& id) const {
    SetId(id);
    return Me();
  }

  /// Each time it has moved.
  template <class C, class F>
  Self OnStep(C* owner, F call) const {
    return On(Moment::Step, owner, std::move(call));
  }
  /// It has reached its end, not when it was stopped.
  template <class C, class F>
  Self OnComplete(C* owner, F call) const {
    return On(Moment::Complete, owner, std::move(call));
  }
  /// It is over either way, completed or stopped.
  template <class C, class F>
  Self OnEnd(C* owner, F call) const {
    return On(Moment::End, owner, std::move(call));
  }

 protected:
  using Tween::Tween;
  template <class C, class F>
  Self On(Moment when, C* owner, F call) const {
    SetCallback(when, owner, detail::Bound(owner, std::move(call)));
    return Me();
  }
  Self Me() const { return static_cast<const Self&>(*this); }
};

/// A value on its way. Where it starts is read when it begins, which in a sequence may be late.
class ValueTween : public TweenOptions<ValueTween> {
 public:
  /// Starts there, and puts the value there right now. One number is for all parts of it.
  template <class T>
  ValueTween From(T value) const;
  /// The end is counted from where it starts.
  ValueTween Relative() const;
  /// Moves x or y alone and leaves the other to somebody else.
  ValueTween Along(Axis axis) const;
  /// Of a path: turns the thing to what lies a share of the path ahead. `forward` is the side of it
  /// that looks there; its top stays as far up as that allows.
  ValueTween LookAhead(float share = 0.1f, Vec3 forward = {1, 0, 0}) const;

  explicit ValueTween(TweenCore& core) : TweenOptions(core) {}

 private:
  void SetFrom(const TweenNumbers& value) const;
};

namespace detail {
struct TweenAccess {
  std::function<TweenNumbers()> get;
  std::function<void(const TweenNumbers&)> set;
};
ValueTween StartTween(Component& owner, TweenAccess access, const TweenNumbers& end,
                      Seconds length);
}  // namespace detail

/// Several movements in one, with pauses and calls. What is put in no longer runs by itself. Nobody
/// need start it: whoever gets one back from a function within the same frame can still add to it.
///
///     Sequence(this).Append(ScaleTo(*_badge, 1.2f, 0.1)).Join(TintTo(*_icon, sun,
///     0.1)).Interval(0.2)
///         .Call(&CoinCounter::ShowNext);
class Sequence : public TweenOptions<Sequence> {
 public:
  /// Empty: nothing can be put in.
  Sequence() = default;
  template <std::derived_from<Component> C>
  explicit Sequence(C* owner) : Sequence(static_cast<Component&>(*owner)) {}
  explicit Sequence(Component& owner);

  /// After all that is there.
  Sequence Append(const Tween& tween) const { return Insert(End(), tween); }
  /// Together with what was put in last.
  Sequence Join(const Tween& tween) const;
  Sequence Insert(Seconds at, const Tween& tween) const;
  Sequence Interval(Seconds pause) const;
  /// Calls an operation of the owner, or a lambda, after all that is there.
  template <class F>
  Sequence Call(F call) const {
    return CallAt(End(), std::move(call));
  }
  template <class F>
  Sequence CallAt(Seconds at, F call) const {
    AddCall(at, Bind(std::move(call)));
    return *this;
  }

  using TweenOptions::OnComplete;
  using TweenOptions::OnEnd;
  using TweenOptions::OnStep;
  template <class F>
  Sequence OnStep(F call) const {
    return On(Moment::Step, Owner(), Bind(std::move(call)));
  }
  template <class F>
  Sequence OnComplete(F call) const {
    return On(Moment::Complete, Owner(), Bind(std::move(call)));
  }
  template <class F>
  Sequence OnEnd(F call) const {
    return On(Moment::End, Owner(), Bind(std::move(call)));
  }

 private:
  /// Of one loop.
  Seconds End() const;
  void AddCall(Seconds at, std::function<void()> call) const;

  template <class C>
  static C* OwnerAs(Component* owner) {
    C* found = owner ? owner->As<C>() : nullptr;
    if (owner && !found) throw std::logic_error("a sequence calls an operation its owner lacks");
    return found;
  }
  template <class C>
  std::function<void()> Bind(void (C::*call)()) const {
    return detail::Bound(OwnerAs<C>(Owner()), call);
  }
  template <class F>
  std::function<void()> Bind(F call) const {
    return call;
  }
};

// What is moved by its name: the rectangle of any component. Angles are degrees, counter-clockwise.

/// The anchored position: from the place that the layout gives it.
ValueTween MoveTo(Component& thing, Vec2 position, Seconds length);
ValueTween MoveLocalTo(Component& thing, Vec3 position, Seconds length);
ValueTween MoveWorldTo(Component& thing, Vec3 position, Seconds length);
/// Through points of the world, starting where it is, at an even pace.
ValueTween MoveAlong(Component& thing, Path path, Seconds length);
ValueTween ScaleTo(Component& thing, Vec2 scale, Seconds length);
ValueTween ScaleTo(Component& thing, float scale, Seconds length);
/// The shortest way.
ValueTween RotateTo(Component& thing, float degrees, Seconds length);
ValueTween RotateTo(Component& thing, Vec3 degrees, Seconds length);
/// With all full turns on the way: `SpinTo(icon, -360, 1).Loops(Forever)`.
ValueTween SpinTo(Component& thing, float degrees, Seconds length);
ValueTween ResizeTo(Component& thing, Vec2 sizeDelta, Seconds length);
ValueTween AnchorsTo(Component& thing, Vec2 min, Vec2 max, Seconds length);
ValueTween OffsetsTo(Component& thing, Vec2 min, Vec2 max, Seconds length);
ValueTween PivotTo(Component& thing, Vec2 pivot, Seconds length);

ValueTween TintTo(Graphic& graphic, Color color, Seconds length);
/// The alpha alone; the colour may change meanwhile.
ValueTween FadeTo(Graphic& graphic, float alpha, Seconds length);
ValueTween FadeTo(GroupFade& group, float alpha, Seconds length);
ValueTween TintTo(GroupFade& group, Color tint, Seconds length);
ValueTween FillTo(Image& image, float amount, Seconds length);
/// A setting of the graphic's own material, one number or several.
ValueTween MaterialTo(Graphic& graphic, std::string setting, float value, Seconds length);
ValueTween MaterialTo(Graphic& graphic, std::string setting, Color value, Seconds length);
/// The preferred size that a layout gives it.
ValueTween PreferTo(LayoutElement& element, Vec2 size, Seconds length);
/// To a place of the content, 0 to 1 from the lower left.
ValueTween ScrollTo(ScrollView& view, Vec2 place, Seconds length);

/// Swings about where it is, ever less: `swings` each second, each time back `elasticity` (0 to 1)
/// times as far as ahead.
ValueTween PunchMove(Component& thing, Vec2 by, Seconds length, float swings = 10,
                     float elasticity = 1);
ValueTween PunchScale(Component& thing, Vec2 by, Seconds length, float swings = 10,
                      float elasticity = 1);
ValueTween PunchRotate(Component& thing, float degrees, Seconds length, float swings = 10,
                       float elasticity = 1);

/// How a thing shakes: jolts each second, how far (degrees, up to 90) each strays from the opposite
/// of the last, and whether they get weaker.
struct Shaking {
  float jolts = 10;
  float randomness = 90;
  bool fadesOut = true;
};
ValueTween ShakeMove(Component& thing, Vec3 strength, Seconds length, Shaking how = {});
ValueTween ShakeRotate(Component& thing, Vec3 degrees, Seconds length, Shaking how = {});

// Any other value: floats, whole numbers, vectors, colours.

template <class T>
requires std::is_arithmetic_v<T>
struct TweenValue<T> {
  static TweenNumbers Numbers(T value) { return {{double(value)}, 1}; }
  static T Value(const TweenNumbers& n) {
    // Whole numbers are rounded, halves to the even one.
    if constexpr (std::is_integral_v<T>) return T(std::nearbyint(n[0]));
    return T(n[0]);
  }
};
template <>
struct TweenValue<Vec2> {
  static TweenNumbers Numbers(Vec2 v) { return {{v.x, v.y}, 2}; }
  static Vec2 Value(const TweenNumbers& n) { return {float(n[0]), float(n[1])}; }
};
template <>
struct TweenValue<Vec3> {
  static TweenNumbers Numbers(Vec3 v) { return {{v.x, v.y, v.z}, 3}; }
  static Vec3 Value(const TweenNumbers& n) { return {float(n[0]), float(n[1]), float(n[2])}; }
};
template <>
struct TweenValue<Vec4> {
  static TweenNumbers Numbers(Vec4 v) { return {{v.x, v.y, v.z, v.w}, 4}; }
  static Vec4 Value(const TweenNumbers& n) {
    return {float(n[0]), float(n[1]), float(n[2]), float(n[3])};
  }
};
template <>
struct TweenValue<Color> {
  static TweenNumbers Numbers(Color c) { return {{c.r, c.g, c.b, c.a}, 4}; }
  static Color Value(const TweenNumbers& n) {
    return {float(n[0]), float(n[1]), float(n[2]), float(n[3])};
  }
};

/// Any value of a component, by getter and setter; each may be a member function or a lambda:
/// `Animate(this, &Meter::Level, &Meter::SetLevel, 7, 0.3)`.
template <std::derived_from<Component> C, class Get, class Set, class End>
ValueTween Animate(C* owner, Get get, Set set, End end, Seconds length) {
  const auto read = detail::Bound(owner, std::move(get));
  const auto write = detail::Bound(owner, std::move(set));
  using T = std::remove_cvref_t<decltype(read())>;
  return detail::StartTween(*owner,
                            {[read] { return TweenValue<T>::Numbers(read()); },
                             [write](const TweenNumbers& n) { write(TweenValue<T>::Value(n)); }},
                            TweenValue<T>::Numbers(T(end)), length);
}

/// A field, without any getter: `Animate(this, &Meter::_level, 7, 0.3)`.
template <std::derived_from<Component> C, class B, class T, class End>
requires std::is_object_v<T> ValueTween Animate(C* owner, T B::*field, End end, Seconds length) {
  return Animate(
      owner, [owner, field] { return owner->*field; }, [owner, field](T v) { owner->*field = v; },
      end, length);
}

template <class T>
ValueTween ValueTween::From(T value) const {
  SetFrom(TweenValue<T>::Numbers(value));
  return *this;
}

// Ending many at once. A component finds what moves it, what has it for its id, and what belongs to
// it and has no other id. An object finds all that moves something there or below, or belongs
// there. What was put into a sequence is found only with that.

void StopTweens(const Component& component);
void StopTweens(const Object& branch);
void CompleteTweens(const Component& component);
void CompleteTweens(const Object& branch);
/// All that moves something there or below now, animators too, stands still until it is let go.
void HoldTweens(const Object& branch, bool hold);
inline void StopTweens(const Component* component) {
  StopTweens(*component);
}
inline void CompleteTweens(const Component* component) {
  CompleteTweens(*component);
}

#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "engine/motion/Tween.h"
#include "engine/scene/World.h"

/// Something with a place on a timeline: a value on its way, or a sequence of such. The system
/// moves those that stand alone; a sequence moves what it holds.
class TweenCore : public Entity {
 public:
  struct Callback {
    Ref<Component> owner;
    std::function<void()> call;
  };

  // How it runs: set before it begins.
  Seconds length = 0;  ///< of one loop
  Seconds delay = 0;
  int loops = 1;
  Loop loop = Loop::Restart;
  ::Ease ease = ::Ease::Linear;
  float strength = 0;
  Seconds period = 0;
  std::shared_ptr<const Curve> curve;
  bool unscaled = false;
  bool paused = false;
  bool held = false;  ///< with the branch that it moves
  double speed = 1;
  Callback onStep, onComplete, onEnd;

  // Whose it is. It ends, uncalled, with the owner or the target.
  Ref<Component> owner;
  Ref<Component> target;
  bool hasTarget = false;
  Id id = 0;  ///< of the component that stops it instead of the owner
  /// A state machine's own: nobody else stops it.
  bool isPrivate = false;

  Seconds Total() const;
  Seconds Time() const { return _time; }
  bool Ended() const { return _ended; }
  bool Orphaned() const { return !owner || (hasTarget && !target); }
  /// Something there or below, or belongs there.
  bool Moves(const Object& branch) const;

  // For those that stand alone.
  void Advance(Seconds delta);
  void Stop();
  void Complete();
  void Restart();

  // For a sequence.
  /// Goes to a time since the start, delay included, in either direction.
  void GoTo(Seconds clock);
  /// Back to the start without a call.
  void Rewind();
  /// Over without a call, with all that it holds.
  virtual void Drop();
  /// Over before its time: those who wait for the end are told.
  virtual void Break();

 protected:
  static constexpr Seconds beforeStart = -1;

  /// Reads where it starts from; once.
  virtual void Begin() {}
  /// Moves within one loop. A loop comes from before its start, so that what stands at 0 is on the
  /// way.
  virtual void Play(Seconds from, Seconds to) = 0;
  /// Puts back what a new loop starts from.
  virtual void PutBack() = 0;
  /// Whether only the place counts and not what lies on the way.
  virtual bool SkipsAhead() const = 0;

  double EasedShare(Seconds place) const;
  void Call(const Callback& callback);

 private:
  enum class Redirect { None, Restart, Complete };

  void Travel(Seconds time);
  void Run(Seconds clock);
  void TellEnd();

  Seconds _clock = 0;            // with the delay
  Seconds _time = 0;             // with all loops
  Seconds _place = beforeStart;  // in the loop
  int64_t _round = 0;
  bool _begun = false;
  bool _complete = false;
  bool _told = false;
  bool _ended = false;
  bool _running = false;
  Redirect _redirect = Redirect::None;  // asked for by one of its own callbacks
};

/// Moves one value from where it is to its end.
class ValueCore : public TweenCore {
 public:
  ValueCore(detail::TweenAccess access, const TweenNumbers& end)
      : _access(std::move(access)), _end(end) {}

  void StartFrom(const TweenNumbers& from);
  void SetRelative() { _relative = true; }
  /// One bit for each number that it moves.
  void SetParts(unsigned parts);
  /// For angles: to the nearest of all ends that look the same.
  void SetShortestWay() { _shortestWay = true; }

 protected:
  void Begin() override;
  void Play(Seconds from, Seconds to) override;
  void PutBack() override;
  bool SkipsAhead() const override { return true; }
  virtual TweenNumbers At(double share) const;
  void Apply(TweenNumbers value) const;

  detail::TweenAccess _access;
  TweenNumbers _start;
  TweenNumbers _end;

 private:
  TweenNumbers _found;  // before it was put to its start
  unsigned _parts = 15;
  bool _fixedStart = false;
  bool _relative = false;
  bool _shortestWay = false;
};

/// Others on one timeline, with calls between them.
class SequenceCore : public TweenCore {
 public:
  void Insert(Seconds at, std::unique_ptr<TweenCore> part);
  void Insert(Seconds at, Callback call);
  /// Where the last part was put.
  Seconds LastPlace() const { return _lastPlace; }

  void Drop() override;
  void Break() override;

 protected:
  void Play(Seconds from, Seconds to) override;
  void PutBack() override;
  bool SkipsAhead() const override { return false; }

 private:
  struct Item {
    Seconds at;
    std::unique_ptr<TweenCore> part;  // or a call
    Callback call;
  };
  void Add(Item item);
  void Forwards(Seconds from, Seconds to);
  void Backwards(Seconds from, Seconds to);

  std::vector<Item> _items;  // by time, then as they came
  std::vector<Item> _late;   // put in by one of the calls
  Seconds _lastPlace = 0;
  bool _playing = false;
};

/// Steps everything that runs by itself in the order in which it was started: where two move the
/// same value, the later one is seen.
class TweenSystem : public System {
 public:
  static TweenSystem& Of(const Component& component) {
    return component.GetWorld().GetSystem<TweenSystem>();
  }

  void Step(World& world) override;
  TweenCore& Add(std::unique_ptr<TweenCore> core);
  /// Out of the system's hands; null if it isn't there.
  std::unique_ptr<TweenCore> Take(const TweenCore& core);

  void Hold(const Object& branch, bool hold);

  template <class Condition>
  void ForEach(Condition&& condition, void (TweenCore::*action)()) {
    for (size_t i = 0, count = _running.size(); i < count; ++i) {
      TweenCore* core = _running[i].get();
      if (core && !core->Ended() && !core->isPrivate && condition(*core)) (core->*action)();
    }
  }

 private:
  // What has ended stays until the next step begins: nothing of its own is under way then.
  std::vector<std::unique_ptr<TweenCore>> _running;
};

// For whoever gives the movement of a value a name.

/// Starts it by itself, eased as usual. It ends with the component that it moves.
ValueCore& StartMoving(Component& target, Seconds length, std::unique_ptr<ValueCore> core);

template <class C, class Get, class Set>
detail::TweenAccess AccessTo(C& target, Get get, Set set) {
  using T = std::remove_cvref_t<std::invoke_result_t<Get, C&>>;
  return {
      [&target, get] { return TweenValue<T>::Numbers(std::invoke(get, target)); },
      [&target, set](const TweenNumbers& n) { std::invoke(set, target, TweenValue<T>::Value(n)); }};
}

template <class C, class Get, class Set, class T>
ValueCore& StartMoving(C& target, Get get, Set set, T end, Seconds length) {
  return StartMoving(
      target, length,
      std::make_unique<ValueCore>(AccessTo(target, get, set), TweenValue<T>::Numbers(end)));
}

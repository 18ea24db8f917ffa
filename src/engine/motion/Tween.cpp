/*
 * Passes what is asked of a handle on to its core, and does nothing once there is none. Options
 * are written straight into the core; a Sequence takes the cores of other tweens out of the
 * TweenSystem and keeps them as its parts. The functions at the end look through the system for
 * the tweens of a component or a branch.
 */
#include "engine/motion/Tween.h"

#include "engine/Log.h"
#include "engine/motion/TweenCore.h"

Tween::Tween(TweenCore& core) : _core(core) {}

bool Tween::Running() const {
  return bool(_core);
}

void Tween::Stop() const {
  if (_core) _core->Stop();
}
void Tween::Complete() const {
  if (_core) _core->Complete();
}
void Tween::Pause() const {
  if (_core) _core->paused = true;
}
void Tween::Play() const {
  if (_core) _core->paused = false;
}
void Tween::Restart() const {
  if (_core) _core->Restart();
}
Seconds Tween::Length() const {
  return _core ? _core->Total() : 0;
}
Seconds Tween::Time() const {
  return _core ? _core->Time() : 0;
}

// The last choice counts: a curve would win over any ease, so it is removed here.
void Tween::SetEase(Ease ease, float strength, Seconds period) const {
  if (!_core) return;
  _core->ease = ease;
  _core->strength = strength;
  _core->period = period;
  _core->curve = nullptr;
}
void Tween::SetCurve(Curve curve) const {
  if (_core) _core->curve = std::make_shared<Curve>(std::move(curve));
}
void Tween::SetLoops(int count, Loop kind) const {
  if (!_core) return;
  _core->loops = count;
  _core->loop = kind;
}
void Tween::SetDelay(Seconds delay) const {
  if (_core) _core->delay = delay;
}
void Tween::SetUnscaled() const {
  if (_core) _core->unscaled = true;
}
void Tween::SetOwner(Component& owner) const {
  if (_core) _core->owner = owner;
}
void Tween::SetId(const Component& id) const {
  if (_core) _core->id = id.GetId();
}
Component* Tween::Owner() const {
  return _core ? _core->owner.Get() : nullptr;
}

// There is one callback of each kind; setting it again replaces the one before.
void Tween::SetCallback(Moment when, Component* owner, std::function<void()> call) const {
  if (!_core) return;
  TweenCore::Callback& callback = when == Moment::Step       ? _core->onStep
                                  : when == Moment::Complete ? _core->onComplete
                                                             : _core->onEnd;
  callback = {owner, std::move(call)};
}

// Here and below the cast is unchecked: a ValueTween must be made from a ValueCore.
ValueTween ValueTween::Relative() const {
  if (_core) static_cast<ValueCore&>(*_core).SetRelative();
  return *this;
}
ValueTween ValueTween::Along(Axis axis) const {
  // One bit for each number: 1 is x, 2 is y.
  if (_core) static_cast<ValueCore&>(*_core).SetParts(axis == Axis::Horizontal ? 1 : 2);
  return *this;
}
void ValueTween::SetFrom(const TweenNumbers& value) const {
  if (_core) static_cast<ValueCore&>(*_core).StartFrom(value);
}

Sequence::Sequence(Component& owner)
    : TweenOptions(TweenSystem::Of(owner).Add(std::make_unique<SequenceCore>())) {
  _core->owner = owner;
}

Seconds Sequence::End() const {
  return _core ? _core->length : 0;
}
// An interval doesn't count as put in: after Append at 0 and Interval(0.2), this still joins at 0.
Sequence Sequence::Join(const Tween& tween) const {
  return Insert(_core ? static_cast<SequenceCore&>(*_core).LastPlace() : 0, tween);
}
// Set the delay and loops of a tween before it is put in, since the length of the sequence is
// reckoned from them here and not again.
Sequence Sequence::Insert(Seconds at, const Tween& tween) const {
  if (!tween._core) return *this;
  if (!_core) {
    LogWarning("a tween was put into a sequence that has ended: it runs by itself");
    return *this;
  }
  // Take finds only what runs by itself. A tween that is already part of a sequence stays there,
  // and nothing is put in.
  if (auto part = TweenSystem::Of(*_core->owner).Take(*tween._core)) {
    static_cast<SequenceCore&>(*_core).Insert(at, std::move(part));
  }
  return *this;
}
// Only the length grows, so a pause at the very end counts too, and the next Append starts after
// it.
Sequence Sequence::Interval(Seconds pause) const {
  if (_core) _core->length += pause;
  return *this;
}
void Sequence::AddCall(Seconds at, std::function<void()> call) const {
  if (_core) static_cast<SequenceCore&>(*_core).Insert(at, {_core->owner, std::move(call)});
}

namespace {
// What it moves counts first, whatever the id. Otherwise an id hides the owner: a tween by A with
// the id B is found by B and not by A.
bool Finds(const Component& component, const TweenCore& core) {
  if (core.target.Get() == &component) return true;
  return core.id ? core.id == component.GetId() : core.owner.Get() == &component;
}

void ForComponent(const Component& component, void (TweenCore::*action)()) {
  TweenSystem::Of(component).ForEach([&](const TweenCore& core) { return Finds(component, core); },
                                     action);
}
void ForBranch(const Object& branch, void (TweenCore::*action)()) {
  branch.GetWorld().GetSystem<TweenSystem>().ForEach(
      [&](const TweenCore& core) { return core.Moves(branch); }, action);
}
}  // namespace

void StopTweens(const Component& component) {
  ForComponent(component, &TweenCore::Stop);
}
void StopTweens(const Object& branch) {
  ForBranch(branch, &TweenCore::Stop);
}
void CompleteTweens(const Component& component) {
  ForComponent(component, &TweenCore::Complete);
}
void CompleteTweens(const Object& branch) {
  ForBranch(branch, &TweenCore::Complete);
}
// Apart from Pause: Play doesn't let go what is held here, and letting go doesn't start what was
// paused.
void HoldTweens(const Object& branch, bool hold) {
  branch.GetWorld().GetSystem<TweenSystem>().Hold(branch, hold);
}

/*
 * Turns data into effects on the scene: objects go on or off, events are raised, an animator gets
 * a number, a rect is scaled or turned. Each `UpdateState` works from the current value alone,
 * apart from the scale, which may have a tween under way from the value before.
 */
#include "ui/binding/StateObservers.h"

#include "engine/motion/Animator.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"

REGISTER_COMPONENT(BoolDataObserver);
REGISTER_COMPONENT(SetEnabledObjectObserver);
REGISTER_COMPONENT(SetEnabledObjectsObserver);
REGISTER_COMPONENT(SetEnabledForStringObserver);
REGISTER_COMPONENT(SetEnabledIfStringEqualsObserver);
REGISTER_COMPONENT(StateDataObserver);
REGISTER_COMPONENT(AnimatorStateDataObserver);
REGISTER_COMPONENT(RewardStateObserver);
REGISTER_COMPONENT(ScaleDataObserver);
REGISTER_COMPONENT(QuaternionDataObserver);

void BoolDataObserver::UpdateState() {
  const bool value = TypedData()->Value();
  OnValueChanged.Raise(value);
  (value ? OnTrue : OnFalse).Raise();
}

void SetEnabledObjectObserver::UpdateState() {
  // The comparison flips the value when `_enableWhenFalse` is set: true then switches the object
  // off and false switches it on.
  Target(_targetObject).SetActive(TypedData()->Value() != _enableWhenFalse);
}

void SetEnabledObjectsObserver::UpdateState() {
  // An empty list comes to mean the observer's own object. It is added once and stays, so later
  // updates find it there.
  if (_objects.empty()) _objects.push_back(GetObject());
  for (const Ref<Object>& object : _objects) {
    if (object) object->SetActive(TypedData()->Value() != _enableWhenFalse);
  }
}

void SetEnabledForStringObserver::UpdateState() {
  GetObject().SetActive(!TypedData()->Value().empty() != _enableWhenFalse);
}

void SetEnabledIfStringEqualsObserver::UpdateState() {
  GetObject().SetActive(TypedData()->Value() == _equalTo);
}

void StateDataObserver::UpdateState() {
  // Nothing is remembered between updates, so another update with the same number raises the event
  // again.
  if (TypedData()->Value() == _observeState) onStateObserved.Raise();
}

void AnimatorStateDataObserver::UpdateState() {
  Target(_anim).Set(_triggerName, TypedData()->Value());
}

void RewardStateObserver::UpdateState() {
  using State = RewardStateDataElement::RewardState;
  // There is no default: a number outside the three states raises nothing.
  switch (TypedData()->State()) {
    case State::NotGranted:
      return onNotGranted.Raise();
    case State::NotClaimed:
      return onNotClaimed.Raise();
    case State::Claimed:
      return onClaimed.Raise();
  }
}

void ScaleDataObserver::UpdateState() {
  Rect& target = Target(_targetTransform);
  const Vec3 scale = TypedData()->Value() * _scaleFactor;
  // Comes before both ways of setting the scale; otherwise a tween still running would write over
  // the new one. `Id(*this)` below is what lets it be found here.
  StopTweens(*this);
  if (!_animate) return target.SetScale(scale);
  const auto set = [&target](Vec3 now) { target.SetScale(now); };
  Animate(&target, &Rect::Scale, set, scale, _tweenDuration).Id(*this);
}

// The value is a turn in the world, but a rect's rotation is relative to its parent, so the
// parent's turn is taken out. Under a parent turned by 30 degrees, a value of 90 about the same
// axis gives 60.
void QuaternionDataObserver::UpdateState() {
  Rect& target = Target(_targetTransform);
  const Matrix turn = Matrix::From({}, TypedData()->Value(), {1, 1, 1});
  Object* parent = target.GetObject().Parent();
  if (!parent) return target.SetRotation(turn.Degrees());
  // Without the parents' scales, which don't turn anything.
  Matrix above = parent->GetRect().ToWorld();
  for (Vec3* axis : {&above.x, &above.y, &above.z}) {
    // An axis scaled to nothing is left as it is, since dividing by 0 would spoil it.
    if (const float length = axis->Length(); length > 0) *axis = *axis / length;
  }
  above.origin = {};
  target.SetRotation((above.Inverse() * turn).Degrees());
}

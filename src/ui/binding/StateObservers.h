#pragma once

#include <vector>

#include "engine/scene/Event.h"
#include "ui/binding/DataObserver.h"
#include "ui/binding/ProgressElements.h"
#include "ui/binding/ValueElements.h"

class Animator;

// Small things that depend on data: what is on or off, what happens, where something stands. The
// events call what the template wires to them. A node that such an observer switches on and off
// itself starts active: without having been on, it has no observer yet.

/// First `OnValueChanged`, then `OnTrue` or `OnFalse`.
class BoolDataObserver : public DataObserver<BoolDataElement> {
 public:
  Event<> OnTrue;
  Event<> OnFalse;
  Event<bool> OnValueChanged;

 private:
  void UpdateState() override;

  BOOST_DESCRIBE_CLASS(BoolDataObserver, (DataObserver<BoolDataElement>), (), (),
                       (_dataTag, OnTrue, OnFalse, OnValueChanged))
};

/// Switches an object on and off, by default its own.
class SetEnabledObjectObserver : public DataObserver<BoolDataElement> {
  void UpdateState() override;

  Ref<Object> _targetObject = MayBeMissing;
  bool _enableWhenFalse = false;

  BOOST_DESCRIBE_CLASS(SetEnabledObjectObserver, (DataObserver<BoolDataElement>), (), (),
                       (_dataTag, _targetObject, _enableWhenFalse))
};

/// The same for several.
class SetEnabledObjectsObserver : public DataObserver<BoolDataElement> {
  void UpdateState() override;

  std::vector<Ref<Object>> _objects;
  bool _enableWhenFalse = false;

  BOOST_DESCRIBE_CLASS(SetEnabledObjectsObserver, (DataObserver<BoolDataElement>), (), (),
                       (_dataTag, _objects, _enableWhenFalse))
};

/// Its object is there while a text isn't empty.
class SetEnabledForStringObserver : public DataObserver<StringDataElement> {
  void UpdateState() override;

  bool _enableWhenFalse = false;

  BOOST_DESCRIBE_CLASS(SetEnabledForStringObserver, (DataObserver<StringDataElement>), (), (),
                       (_dataTag, _enableWhenFalse))
};

/// Its object is there while a text is this one.
class SetEnabledIfStringEqualsObserver : public DataObserver<StringDataElement> {
  void UpdateState() override;

  std::string _equalTo;

  BOOST_DESCRIBE_CLASS(SetEnabledIfStringEqualsObserver, (DataObserver<StringDataElement>), (), (),
                       (_dataTag, _equalTo))
};

/// Tells when a number becomes this one.
class StateDataObserver : public DataObserver<IntDataElement> {
 public:
  Event<> onStateObserved;

 private:
  void UpdateState() override;

  int32_t _observeState = 0;

  BOOST_DESCRIBE_CLASS(StateDataObserver, (DataObserver<IntDataElement>), (), (),
                       (_dataTag, _observeState, onStateObserved))
};

/// Hands a number to an animator, whose transitions depend on it.
class AnimatorStateDataObserver : public DataObserver<IntDataElement> {
  void UpdateState() override;

  Ref<Animator> _anim = MayBeMissing;
  std::string _triggerName;

  BOOST_DESCRIBE_CLASS(AnimatorStateDataObserver, (DataObserver<IntDataElement>), (), (),
                       (_dataTag, _anim, _triggerName))
};

/// Tells how far the player has got with a reward.
class RewardStateObserver : public DataObserver<RewardStateDataElement> {
 public:
  Event<> onNotGranted;
  Event<> onNotClaimed;
  Event<> onClaimed;

 private:
  void UpdateState() override;

  BOOST_DESCRIBE_CLASS(RewardStateObserver, (DataObserver<RewardStateDataElement>), (), (),
                       (_dataTag, onNotGranted, onNotClaimed, onClaimed))
};

/// Gives an object a size, at once or growing.
class ScaleDataObserver : public DataObserver<Vector3DataElement> {
  void UpdateState() override;

  Ref<Rect> _targetTransform = MayBeMissing;
  float _scaleFactor = 1;
  bool _animate = false;
  Seconds _tweenDuration = 0.75;

  BOOST_DESCRIBE_CLASS(ScaleDataObserver, (DataObserver<Vector3DataElement>), (), (),
                       (_dataTag, _targetTransform, _scaleFactor, _animate, _tweenDuration))
};

/// Turns an object, whatever it is part of.
class QuaternionDataObserver : public DataObserver<QuaternionDataElement> {
  void UpdateState() override;

  Ref<Rect> _targetTransform = MayBeMissing;

  BOOST_DESCRIBE_CLASS(QuaternionDataObserver, (DataObserver<QuaternionDataElement>), (), (),
                       (_dataTag, _targetTransform))
};

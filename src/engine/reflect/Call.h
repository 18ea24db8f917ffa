#pragma once

#include <memory>
#include <typeinfo>

#include "engine/reflect/Property.h"

struct OperationInfo;

/// What a template wrote into an event or a clip: `"CoinCounter.ToggleShowCoins"`,
/// `["Animator.Trigger", "Open"]` or `["@Coins.active", true]`. Without a written argument the event's
/// own value goes along.
class Call {
 public:
  Call() = default;

  /// False when it is empty or its target is gone; invoking it then does nothing.
  explicit operator bool() const;
  /// What the call throws is logged. `own` is the event's value, if it has one.
  void Invoke(const std::type_info* ownType = nullptr, const void* own = nullptr) const;

  /// To an operation of a component. `argument` is of the operation's own argument type.
  Call(Component& target, const OperationInfo& operation, std::shared_ptr<const void> argument);
  /// To a field.
  Call(Property property, std::shared_ptr<const void> argument);
  const Ref<Component>& Target() const { return _target ? _target : _property.Owner(); }
  void SetTarget(Component& target);

 private:
  Ref<Component> _target;
  const OperationInfo* _operation = nullptr;
  Property _property;
  std::shared_ptr<const void> _argument;
};

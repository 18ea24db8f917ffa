#pragma once

#include <memory>
#include <typeinfo>

#include "engine/reflect/Property.h"

struct OperationInfo;

/// What a template wrote into an event or a clip: `"CoinCounter.ToggleShowCoins"`,
/// `["Animator.Trigger", "Open"]` or `["@Coins.active", true]`. An operation is called on the
/// nearest component of its class, from the node that wrote it upwards, even beyond the template's
/// own root. Without a written argument the event's own value goes along.
class Call {
 public:
  Call() = default;
  /// `owner` is the class that has the operation. `argument` is of the operation's argument type.
  Call(Component& from, const TypeInfo& owner, const OperationInfo& operation,
       std::shared_ptr<const void> argument);
  /// To an operation of the component's own class.
  Call(Component& target, const OperationInfo& operation, std::shared_ptr<const void> argument);
  /// To a field.
  Call(Property property, std::shared_ptr<const void> argument);

  /// False when it is empty, or where it came from is gone; then invoking it does nothing.
  explicit operator bool() const { return bool(From()); }
  /// What goes wrong is logged. `own` is the event's value, if it has one.
  void Invoke(const std::type_info* ownType = nullptr, const void* own = nullptr) const;

  /// Where the search begins, or whose field is set.
  const Ref<Component>& From() const { return _operation ? _from : _property.Owner(); }
  void SetFrom(Component& from);
  /// Null: none is written.
  const void* Argument() const { return _argument.get(); }
  const TypeInfo* ArgumentType() const;
  void SetArgument(std::shared_ptr<const void> argument) { _argument = std::move(argument); }

 private:
  Component* FindTarget() const;

  Ref<Component> _from;
  const TypeInfo* _owner = nullptr;
  const OperationInfo* _operation = nullptr;
  Property _property;
  std::shared_ptr<const void> _argument;
};

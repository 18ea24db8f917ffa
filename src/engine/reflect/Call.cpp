/*
 * Carries out what a `Call` holds: an operation on a component, or a write to a field.
 * `_operation` tells the two apart: with it `_from` and `_owner` count, without it `_property`
 * does. `Invoke` finds the target, settles the argument and runs, all inside `Guarded`, which gets
 * whatever is thrown on the way.
 */
#include "engine/reflect/Call.h"

#include "engine/reflect/Register.h"
#include "engine/scene/Guard.h"

namespace {
/// The event's value as the operation wants it; false when it is of quite another kind.
bool Convert(const std::type_info* from, const void* value, const TypeInfo& to, void* converted) {
  const TypeInfo* own = from ? FindType(*from) : nullptr;
  if (!own) return false;
  using Kind = TypeInfo::Kind;
  // Relies on the order in `Kind`: everything up to `Float`, bool included, counts as a number.
  const auto isNumber = [](Kind kind) { return kind <= Kind::Float || kind == Kind::Enum; };
  if (!isNumber(own->kind) || !isNumber(to.kind)) return false;
  double number = 0;
  if (own->kind == Kind::Float) {
    number = own->size == sizeof(float) ? double(*static_cast<const float*>(value))
                                        : *static_cast<const double*>(value);
  } else if (own->kind == Kind::Bool) {
    number = *static_cast<const bool*>(value);
  } else {
    number = double(ReadInteger(*own, value));
  }
  if (to.kind == Kind::Float) {
    if (to.size == sizeof(float)) {
      *static_cast<float*>(converted) = float(number);
    } else {
      *static_cast<double*>(converted) = number;
    }
    return true;
  }
  if (to.kind == Kind::Bool) {
    *static_cast<bool*>(converted) = number != 0;
    return true;
  }
  // The bound lies below 2^63, about 9.22e18, so `llrint` stays in its range, and NaN fails the
  // comparison too. It rounds to the nearest, 2.7 to 3, and `StoreInteger` decides whether that
  // fits the type.
  return std::abs(number) < 9e18 && StoreInteger(to, converted, std::llrint(number));
}
}  // namespace

Call::Call(Component& from, const TypeInfo& owner, const OperationInfo& operation,
           std::shared_ptr<const void> argument)
    : _from(from), _owner(&owner), _operation(&operation), _argument(std::move(argument)) {}

Call::Call(Component& target, const OperationInfo& operation, std::shared_ptr<const void> argument)
    : Call(target, target.GetType().info(), operation, std::move(argument)) {}

Call::Call(Property property, std::shared_ptr<const void> argument)
    : _property(std::move(property)), _argument(std::move(argument)) {}

void Call::SetFrom(Component& from) {
  if (_operation) {
    _from = from;
  } else {
    _property = _property.On(from);
  }
}

const TypeInfo* Call::ArgumentType() const {
  if (!_operation) return &_property.Type();
  return _operation->argument ? &_operation->argument() : nullptr;
}

Component* Call::FindTarget() const {
  for (const Object* object = &_from->GetObject(); object; object = object->Parent()) {
    for (const auto& component : object->Components()) {
      const ComponentType& type = component->GetType();
      if (type.info && type.info().Is(*_owner)) return component.get();
    }
  }
  return nullptr;
}

void Call::Invoke(const std::type_info* ownType, const void* own) const {
  if (!*this) return;
  Guarded(From().Get(), _operation ? "a call" : "setting a field", [&] {
    Component* target = nullptr;
    if (_operation) {
      // Looked up at each call and not remembered, so the objects' present order counts.
      target = FindTarget();
      if (!target) {
        throw std::runtime_error(fmt::format("there is no {} here or above to call {} on",
                                             _owner->name, _operation->name));
      }
    }
    const TypeInfo* wanted = ArgumentType();
    const void* argument = _argument.get();
    alignas(8) std::byte converted[8] = {};
    // A written argument goes before the event's value. Without one, a value of exactly the wanted
    // type is passed as it is, and another one is converted: 0.7 for an `int` becomes 1.
    // `converted` has room for the widest number and lives until the call is done.
    if (wanted && !argument) {
      if (ownType && *ownType == *wanted->cppType) {
        argument = own;
      } else if (Convert(ownType, own, *wanted, converted)) {
        argument = converted;
      } else {
        throw std::invalid_argument(fmt::format("{} needs a {} to go along",
                                                _operation ? _operation->name : "the field",
                                                wanted->name));
      }
    }
    if (_operation) {
      _operation->Run(_owner->Of(*target), argument);
    } else {
      _property.Write(argument);
    }
  });
}

namespace {
const TypeInfo& CallType() {
  static const TypeInfo& type = detail::NewTable<Call>(TypeInfo::Kind::Call);
  return type;
}
const bool registeredCall = detail::RegisterType(typeid(Call), "call", &CallType);
}  // namespace

#pragma once

#include <cstdint>
#include <stdexcept>
#include <type_traits>
#include <typeinfo>
#include <utility>

/// What objects and components have in common: an identity that is never used again, and handles
/// that know when it is gone.
class Entity {
 public:
  /// The key for maps and for stopping tweens by owner; never an address.
  using Id = uint64_t;

  Entity();
  virtual ~Entity();
  Entity(const Entity&) = delete;
  Entity& operator=(const Entity&) = delete;

  Id GetId() const { return _id; }
  static bool Alive(Id id) { return id != 0 && _living[uint32_t(id)] == id; }

 protected:
  /// From here on every `Ref` tests false, while the memory lasts until the frame's end.
  void EndHandles();

 private:
  // By slot, the id that lives there. The lower half of an id is its slot.
  static inline Id* _living = nullptr;
  Id _id;
};

/// Somebody used a `Ref` whose object is gone (or never was).
class DeadReference : public std::logic_error {
 public:
  explicit DeadReference(const std::type_info& type);
};

/// For described fields that a template may leave empty: `Ref<Text> _subtitle = MayBeMissing;`. All
/// others must find their node when the template is read.
inline constexpr struct MayBeMissingTag {
} MayBeMissing;

/// A weak handle on an object, a component or an interface of one. Once that is destroyed it tests
/// false, equals none and every other dead handle, and throws when used.
template <class T>
class Ref {
 public:
  Ref() = default;
  Ref(MayBeMissingTag) : _target(reinterpret_cast<T*>(uintptr_t(1))) {}  // NOLINT
  Ref(std::nullptr_t) {}                                                 // NOLINT
  Ref(T* target) : _target(target), _id(target ? IdOf(target) : 0) {}    // NOLINT
  Ref(T& target) : Ref(&target) {}                                       // NOLINT
  template <class U>
  requires(!std::is_same_v<U, T> && std::is_convertible_v<U*, T*>) Ref(const Ref<U>& other)
      : Ref(static_cast<T*>(other.Get())) {}  // NOLINT

  T* Get() const { return Entity::Alive(_id) ? _target : nullptr; }
  /// The target's identity, or 0.
  Entity::Id GetId() const { return Entity::Alive(_id) ? _id : 0; }
  bool IsMissingAllowed() const { return _target && !_id; }
  explicit operator bool() const { return Entity::Alive(_id); }
  T& operator*() const { return *Checked(); }
  T* operator->() const { return Checked(); }

  friend bool operator==(const Ref& a, const Ref& b) { return a.Get() == b.Get(); }
  friend bool operator==(const Ref& a, std::nullptr_t) { return !a; }

 private:
  static Entity::Id IdOf(T* target) {
    if constexpr (std::is_base_of_v<Entity, T>) {
      return target->GetId();
    } else {
      return dynamic_cast<const Entity&>(*target).GetId();
    }
  }
  T* Checked() const {
    if (!Entity::Alive(_id)) [[unlikely]]
      throw DeadReference(typeid(T));
    return _target;
  }

  T* _target = nullptr;
  Entity::Id _id = 0;
};

/*
 * Finds the run-time table of a C++ type. TypeOf picks a Shape at compile time: vectors, maps,
 * Rest, optionals, smart pointers, Ref and Event build their table here from small functions that
 * cast void pointers back to the concrete type, and whatever matches none of these is looked up
 * among the registered types. Each Get keeps its table in a local static, so the work is done at
 * the first request and later ones return the same reference.
 */
#pragma once

#include <cstring>
#include <map>
#include <memory>
#include <optional>
#include <unordered_map>

#include "engine/reflect/Rest.h"
#include "engine/reflect/TypeInfo.h"
#include "engine/scene/Event.h"
#include "engine/scene/Object.h"
#include "engine/scene/Ref.h"

/// The table of any type: numbers, texts, records, enumerations and conversions by their
/// registration, lists, maps, optionals and handles by their shape. Only .cpp files need this
/// header.
template <class T>
const TypeInfo& TypeOf();

namespace detail {
/// Throws with advice when there is none.
const TypeInfo& RegisteredType(const std::type_info& type);
// The maps below count on the result: on false they add no entry.
bool ReadKey(const TypeInfo& type, std::string_view text, void* key);

// The standard trait looks only at whether an assignment is declared, and a vector declares one
// whatever it holds. So containers are judged by what they hold: for a vector of unique_ptr<int>
// the trait alone says true, this says false.
template <class T>
inline constexpr bool copyable = std::is_copy_assignable_v<T>;
template <class T, class A>
inline constexpr bool copyable<std::vector<T, A>> = copyable<T>;
template <class T>
inline constexpr bool copyable<Rest<T>> = copyable<T>;
// Only the mapped type is asked, the key isn't.
template <class K, class T, class C, class A>
inline constexpr bool copyable<std::map<K, T, C, A>> = copyable<T>;
template <class K, class T, class H, class E, class A>
inline constexpr bool copyable<std::unordered_map<K, T, H, E, A>> = copyable<T>;

// Both pointers must point to living values of exactly T, since nothing here can check it.
template <class T>
void CopyValue(void* to, const void* from) {
  *static_cast<T*>(to) = *static_cast<const T*>(from);
}

/// A new table, kept for good, with what every type can do. Written so that a hundred records cost
/// little to compile: the work is done in functions that aren't templates.
TypeInfo& NewTable(TypeInfo::Kind kind, const std::type_info& type, size_t size, void* (*make)(),
                   void (*free)(void*));
template <class T>
TypeInfo& NewTable(TypeInfo::Kind kind) {
  // Without a default constructor both functions are null, the one that frees included, so whoever
  // uses the table has to expect a type that it can't make.
  if constexpr (std::is_default_constructible_v<T>) {
    return NewTable(
        kind, typeid(T), sizeof(T), []() -> void* { return new T(); },
        [](void* value) { delete static_cast<T*>(value); });
  } else {
    return NewTable(kind, typeid(T), sizeof(T), nullptr, nullptr);
  }
}

const TypeInfo& Complete(TypeInfo& type, const TypeInfo::List& list);
const TypeInfo& Complete(TypeInfo& type, const TypeInfo::Map& map);
const TypeInfo& Complete(TypeInfo& type, const TypeInfo::Holder& holder);
const TypeInfo& Complete(TypeInfo& type, const TypeInfo::Ref& ref,
                         void (*assign)(void*, const void*));
const TypeInfo& Complete(TypeInfo& type, std::vector<Call>& (*calls)(void*));

template <class T>
struct Shape {
  // When the lookup throws, the static stays unset, and the next call looks again.
  static const TypeInfo& Get() {
    static const TypeInfo& type = RegisteredType(typeid(T));
    return type;
  }
};

template <class L>
struct ListShape {
  using Item = typename L::value_type;
  // The item's table is given as a function, not as a reference. A record that holds a list of its
  // own kind would otherwise need its own table while that is still being built. The index isn't
  // checked, and an item's address is good only until the list is resized.
  static constexpr TypeInfo::List list{
      &TypeOf<Item>, [](const void* list) { return static_cast<const L*>(list)->size(); },
      [](void* list, size_t size) { static_cast<L*>(list)->resize(size); },
      [](void* list, size_t index) -> void* { return &(*static_cast<L*>(list))[index]; }};
  static const TypeInfo& Get() {
    static const TypeInfo& type = Complete(NewTable<L>(TypeInfo::Kind::List), list);
    return type;
  }
};
// This matches the default allocator only; a vector with another one has to be registered.
template <class T>
struct Shape<std::vector<T>> : ListShape<std::vector<T>> {};
// It has no bools that one could point to.
template <>
struct Shape<std::vector<bool>> {
  static const TypeInfo& Get() { return RegisteredType(typeid(std::vector<bool>)); }
};

template <class M>
struct MapShape {
  using Key = typename M::key_type;
  using Item = typename M::mapped_type;
  static constexpr TypeInfo::Map map{
      &TypeOf<Key>, &TypeOf<Item>, [](void* map) { static_cast<M*>(map)->clear(); },
      [](void* map, std::string_view text) -> void* {
        // A map that has a Place of its own takes the text as it is; for the others the text must
        // first be read as a key.
        if constexpr (requires(M & rest) { rest.Place(text); }) {
          return &static_cast<M*>(map)->Place(text);
        } else {
          Key key{};
          // A text that can't be read gives null and leaves the map as it was.
          if (!ReadKey(TypeOf<Key>(), text, &key)) return nullptr;
          // A key that is there already gives its present value, so the same text twice fills one
          // entry. A new key gets a default value first, which the caller then fills through the
          // pointer.
          return &(*static_cast<M*>(map))[std::move(key)];
        }
      },
      [](const void* map, void* context, TypeInfo::Map::Visit visit) {
        // The order is the container's own: sorted for std::map, unspecified for
        // std::unordered_map. A visit mustn't erase the entry that it is shown, because the loop
        // still stands on it.
        for (const auto& [key, value] : *static_cast<const M*>(map)) visit(context, &key, &value);
      }};
  static const TypeInfo& Get() {
    static const TypeInfo& type = Complete(NewTable<M>(TypeInfo::Kind::Map), map);
    return type;
  }
};
template <class K, class T, class C>
struct Shape<std::map<K, T, C>> : MapShape<std::map<K, T, C>> {};
template <class K, class T, class H, class E>
struct Shape<std::unordered_map<K, T, H, E>> : MapShape<std::unordered_map<K, T, H, E>> {};
template <class T>
struct Shape<Rest<T>> : MapShape<Rest<T>> {};

// Gives a shared_ptr a value of its own: it copies what it points to and lets go of the old one,
// which the other owners keep. Optionals and unique_ptrs share nothing, so nothing happens to
// them, and an empty pointer stays empty. The copy is made as a T, so what a derived class adds
// would be lost.
template <class H, class T>
void Part(void* holder) {
  if constexpr (std::is_same_v<H, std::shared_ptr<T>>) {
    H& shared = *static_cast<H*>(holder);
    if (shared) shared = std::make_shared<T>(*shared);
  }
}

template <class H, class T>
struct HolderShape {
  static constexpr TypeInfo::Holder holder{&TypeOf<T>,
                                           [](void* holder) { static_cast<H*>(holder)->reset(); },
                                           [](void* holder) -> void* {
                                             H& full = *static_cast<H*>(holder);
                                             // A full holder keeps its value, so asking twice
                                             // gives the same address; only an empty one gets a
                                             // new default value.
                                             if (!full) {
                                               if constexpr (std::is_same_v<H, std::optional<T>>) {
                                                 full.emplace();
                                               } else {
                                                 full = H(new T());
                                               }
                                             }
                                             return &*full;
                                           },
                                           [](const void* holder) -> const void* {
                                             const H& full = *static_cast<const H*>(holder);
                                             // Reading never fills the holder: null means that it
                                             // is empty.
                                             return full ? &*full : nullptr;
                                           },
                                           &Part<H, T>};
  static const TypeInfo& Get() {
    // Pointers are entered as optionals too, so that users of the table treat the three holders
    // alike.
    static const TypeInfo& type = Complete(NewTable<H>(TypeInfo::Kind::Optional), holder);
    return type;
  }
};
template <class T>
struct Shape<std::optional<T>> : HolderShape<std::optional<T>, T> {};
template <class T>
struct Shape<std::shared_ptr<T>> : HolderShape<std::shared_ptr<T>, T> {};
template <class T>
struct Shape<std::unique_ptr<T>> : HolderShape<std::unique_ptr<T>, T> {};

template <class T>
struct Shape<Ref<T>> {
  // The handle is set from an object, a component or both, and T decides which of them counts.
  static constexpr TypeInfo::Ref ref{
      &typeid(T),
      [](const void* ref) -> uint64_t { return static_cast<const Ref<T>*>(ref)->GetId(); },
      [](void* ref, Object* object, Component* component) {
        T* found = nullptr;
        // An object or its rectangle is taken from the object alone; a component that was given as
        // well is ignored.
        if constexpr (std::is_same_v<T, Object>) {
          found = object;
        } else if constexpr (std::is_same_v<T, Rect>) {
          found = object ? &object->GetRect() : nullptr;
        } else if (component) {
          // A given component must be the T itself. When it isn't, the object isn't searched for
          // another one, and the result is a miss.
          found = component->As<T>();
        } else if (object) {
          found = object->Get<T>();
        }
        *static_cast<Ref<T>*>(ref) = found;
        // A miss has assigned null by now, so the handle doesn't keep what it pointed to before.
        return found != nullptr;
      },
      [](const void* ref) { return static_cast<const Ref<T>*>(ref)->IsMissingAllowed(); }};
  static const TypeInfo& Get() {
    static const TypeInfo& type =
        Complete(NewTable<Ref<T>>(TypeInfo::Kind::Ref), ref, &CopyValue<Ref<T>>);
    return type;
  }
};

template <class... Args>
struct Shape<Event<Args...>> {
  // An event could be made by default, yet its table gets neither function for making or freeing.
  // It offers the wired calls alone; listeners added at run time don't show in it.
  static const TypeInfo& Get() {
    static const TypeInfo& type =
        Complete(NewTable(TypeInfo::Kind::Event, typeid(Event<Args...>), sizeof(Event<Args...>),
                          nullptr, nullptr),
                 [](void* event) -> std::vector<Call>& {
                   // This is the event's own list, not a copy, so what is changed through it is
                   // what Raise calls.
                   return static_cast<Event<Args...>*>(event)->WiredCalls();
                 });
    return type;
  }
};
}  // namespace detail

template <class T>
const TypeInfo& TypeOf() {
  return detail::Shape<T>::Get();
}

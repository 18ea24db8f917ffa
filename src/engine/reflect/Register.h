#pragma once

#include <boost/describe.hpp>

#include "engine/reflect/JsonValue.h"
#include "engine/reflect/TypeOf.h"
#include "engine/scene/Component.h"
#include "engine/scene/Task.h"

/// Reflection: how a class tells its fields to the rest of the program. In the .cpp of a component,
/// whose header describes its fields and operations:
///
///     REGISTER_COMPONENT(CoinCounter);
///
/// For records, whose headers are plain structs, description and registration stand in the .cpp:
///
///     BOOST_DESCRIBE_STRUCT(PlayerBalance, (), (Currency, Amount))
///     REGISTER_RECORD(PlayerBalance);
///     REGISTER_RECORD(HeartbeatResponse, DoNotLog, Immediate);   // with markers: see TypeInfo::flags
///     REGISTER_ENUM(Corner, TopLeft, TopRight);
///
/// A type that is one value in JSON brings its own conversion; `Write` may be null. The text completes
/// "expected ..." in error lines:
///
///     bool ReadDate(const JsonValue& json, DateTime& date);   // false: it is none, nothing was stored
///     void WriteDate(const DateTime& date, JsonWriter& json);
///     REGISTER_CONVERSION(DateTime, "a date", ReadDate, WriteDate);
///
/// An asset's texts are keys; templates that name them count as loaded when these are:
///
///     bool FindSprite(std::string_view key, Sprite& sprite);
///     REGISTER_ASSET(Sprite, "a picture's key", FindSprite);
///
/// In a component the first field that the class describes is its main one: `"Text": "OK"` sets it.
#define REGISTER_COMPONENT(Type)                         \
  static const ComponentType& REFLECT_NAME(component) = \
      detail::RegisterComponent<Type>(#Type)
#define REGISTER_RECORD(Type, ...)                                                          \
  static const bool REFLECT_NAME(record) = detail::RegisterRecord(typeid(Type), #Type,      \
                                                                  &detail::RecordTable<Type>, \
                                                                  detail::Flags(__VA_ARGS__))
#define REGISTER_ENUM(Type, ...)         \
  BOOST_DESCRIBE_ENUM(Type, __VA_ARGS__) \
  REGISTER_DESCRIBED_ENUM(Type)
/// For those that are described where they stand, with BOOST_DESCRIBE_NESTED_ENUM inside a class.
#define REGISTER_DESCRIBED_ENUM(Type)           \
  static const bool REFLECT_NAME(enumeration) = \
      detail::RegisterType(typeid(Type), #Type, &detail::EnumTable<Type>)
#define REGISTER_CONVERSION(Type, expected, Read, Write)                                        \
  static const bool REFLECT_NAME(conversion) =                                                  \
      detail::RegisterType(typeid(Type), #Type, []() -> const TypeInfo& {                       \
        static TypeInfo type = detail::ConversionTable<Type, Read, Write>(expected);      \
        return type;                                                                            \
      })
#define REGISTER_ASSET(Type, expected, Find)                                  \
  static const bool REFLECT_NAME(asset) =                                     \
      detail::RegisterType(typeid(Type), #Type, []() -> const TypeInfo& {     \
        static TypeInfo type = detail::AssetTable<Type, Find>(expected); \
        return type;                                                          \
      })

#define REFLECT_NAME(what) REFLECT_JOIN(what, __COUNTER__)
#define REFLECT_JOIN(a, b) REFLECT_JOIN2(a, b)
#define REFLECT_JOIN2(a, b) registered_##a##_##b

namespace detail {
using TableMaker = const TypeInfo& (*)();
bool RegisterType(const std::type_info& type, std::string_view name, TableMaker table);
bool RegisterRecord(const std::type_info& type, std::string_view name, TableMaker table,
                    uint32_t flags);

template <class... Markers>
constexpr uint32_t Flags(Markers... markers) {
  return (uint32_t(0) | ... | uint32_t(markers));
}

/// As in the source, kept for good.
std::string_view ClassName(const std::type_info& type);

struct BaseSource {
  TypeLink table;
  ptrdiff_t offset;
};

/// Puts the bases' fields first and finds the setters.
void FinishClass(TypeInfo& type, const std::vector<BaseSource>& bases);
/// The text of an asset's key; false for other kinds of values.
bool KeyOf(const JsonValue& json, std::string_view& key);

template <class C, class M>
FieldInfo MakeField(const char* name, M C::*member, bool open) {
  FieldInfo field;
  // Public names are as on the wire.
  field.name = !open && *name == '_' ? name + 1 : name;
  // A pointer to a data member is its offset, with all compilers of phones and desktops that we use.
  static_assert(sizeof(member) == sizeof(field.offset));
  std::memcpy(&field.offset, &member, sizeof(member));
  field.type = &TypeOf<M>;
  field.takesRest = isRest<M>;
  return field;
}

template <class T, class R>
void Take(T* owner, R&& result) {
  if constexpr (std::is_same_v<std::decay_t<R>, Task>) owner->Run(std::move(result));
}

template <class A>
using Stored = std::conditional_t<std::is_same_v<std::decay_t<A>, std::string_view>, std::string,
                                  std::decay_t<A>>;

template <class T, auto F, class R, class... A>
OperationInfo MakeOperation(const char* name) {
  static_assert(sizeof...(A) <= 1, "a described operation takes one argument at most");
  OperationInfo operation{.name = name};
  (void(operation.argument = &TypeOf<Stored<A>>), ...);
  operation.call = [](void* owner, [[maybe_unused]] const void* argument) {
    T* self = static_cast<T*>(owner);
    if constexpr (std::is_void_v<R>) {
      (self->*F)(*static_cast<const Stored<A>*>(argument)...);
    } else {
      Take(self, (self->*F)(*static_cast<const Stored<A>*>(argument)...));
    }
  };
  return operation;
}
template <class T, auto F, class C, class R, class... A>
OperationInfo OperationOf(const char* name, R (C::*)(A...)) {
  return MakeOperation<T, F, R, A...>(name);
}
template <class T, auto F, class C, class R, class... A>
OperationInfo OperationOf(const char* name, R (C::*)(A...) const) {
  return MakeOperation<T, F, R, A...>(name);
}

template <class T, class D>
void AddMember(TypeInfo& type) {
  if constexpr (std::is_member_function_pointer_v<std::remove_cv_t<decltype(D::pointer)>>) {
    type.operations.push_back(OperationOf<T, D::pointer>(D::name, D::pointer));
  } else {
    type.fields.push_back(
        MakeField(D::name, D::pointer, (D::modifiers & boost::describe::mod_public) != 0));
  }
}

template <class T, template <class...> class L, class... D>
void AddMembers(TypeInfo& type, L<D...>) {
  type.fields.reserve(sizeof...(D));
  (AddMember<T, D>(type), ...);
}

template <class T, class B>
BaseSource BaseOf(TypeLink table) {
  T* derived = reinterpret_cast<T*>(uintptr_t(4096));
  return {table, reinterpret_cast<char*>(static_cast<B*>(derived)) - reinterpret_cast<char*>(derived)};
}

template <class T>
const TypeInfo& ClassTable();

// The bases of components are described in their headers, those of records are registered.
template <class T, template <class...> class L, class... D>
std::vector<BaseSource> BasesOf(L<D...>) {
  if constexpr (std::is_base_of_v<Component, T>) {
    return {BaseOf<T, typename D::type>(&ClassTable<typename D::type>)...};
  } else {
    return {BaseOf<T, typename D::type>(&TypeOf<typename D::type>)...};
  }
}

template <class T>
void AddClass(TypeInfo& type) {
  using namespace boost::describe;
  AddMembers<T>(type, describe_members<T, mod_any_access | mod_any_member>());
  FinishClass(type, BasesOf<T>(describe_bases<T, mod_any_access>()));
}

template <class T>
const TypeInfo& ClassTable() {
  static TypeInfo type = [] {
    TypeInfo type;
    type.cppType = &typeid(T);
    type.size = sizeof(T);
    type.name = ClassName(typeid(T));
    type.componentOffset = BaseOf<T, Component>(nullptr).offset;
    AddClass<T>(type);
    return type;
  }();
  return type;
}

template <class T>
const ComponentType& RegisterComponent(const char* name) {
  ComponentType type = ComponentType::Describe<T>();
  type.name = name;
  type.info = &ClassTable<T>;
  return ComponentType::Register(std::move(type));
}

template <class T>
const TypeInfo& RecordTable() {
  static TypeInfo type = [] {
    TypeInfo type = Basics<T>(TypeInfo::Kind::Record);
    AddClass<T>(type);
    return type;
  }();
  return type;
}

template <template <class...> class L, class... D>
void AddValues(TypeInfo& type, L<D...>) {
  type.values = {{D::name, int64_t(D::value)}...};
}

template <class T>
const TypeInfo& EnumTable() {
  static TypeInfo type = [] {
    TypeInfo type = Basics<T>(TypeInfo::Kind::Enum);
    AddValues(type, boost::describe::describe_enumerators<T>());
    return type;
  }();
  return type;
}

template <class T, bool (*Read)(const JsonValue&, T&), void (*Write)(const T&, JsonWriter&)>
TypeInfo ConversionTable(const char* expected) {
  TypeInfo type = Basics<T>(TypeInfo::Kind::Custom);
  type.expects = expected;
  type.read = [](const JsonValue& json, void* value) { return Read(json, *static_cast<T*>(value)); };
  if constexpr (Write != nullptr) {
    type.write = [](const void* value, JsonWriter& json) {
      Write(*static_cast<const T*>(value), json);
    };
  }
  return type;
}

template <class T, bool (*Find)(std::string_view, T&)>
TypeInfo AssetTable(const char* expected) {
  TypeInfo type = Basics<T>(TypeInfo::Kind::Custom);
  type.expects = expected;
  type.isAsset = true;
  type.read = [](const JsonValue& json, void* value) {
    std::string_view key;
    // Null takes away what another file had set.
    if (json.IsNull()) return *static_cast<T*>(value) = T(), true;
    return KeyOf(json, key) && Find(key, *static_cast<T*>(value));
  };
  return type;
}
}  // namespace detail

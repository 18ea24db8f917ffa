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
///     REGISTER_RECORD(HeartbeatResponse, DoNotLog, Immediate);  // see TypeInfo::flags
///     REGISTER_ENUM(Corner, TopLeft, TopRight);
///     REGISTER_ENUM(CardId);                                    // a number with a type of its own
///
/// A type that is one value in JSON brings its own conversion. Reading answers false, and stores
/// nothing, when the value isn't one; writing may be null. The text completes "expected ..." in
/// error lines:
///
///     bool ReadDate(const JsonValue& json, DateTime& date);
///     void WriteDate(const DateTime& date, JsonWriter& json);
///     REGISTER_CONVERSION(DateTime, "a date", ReadDate, WriteDate);
///
/// An asset's texts are keys; templates that name them count as loaded when these are:
///
///     bool FindSprite(std::string_view key, Sprite& sprite);
///     REGISTER_ASSET(Sprite, "a picture's key", FindSprite);
///
/// In a component the first field that the class describes is its main one: `"Text": "OK"` sets it.
///
/// A member function that a record describes gives a value that is only sent: it is written like
/// a field, and skipped when read.
#define REGISTER_COMPONENT(Type) \
  static const ComponentType& REFLECT_NAME(component) = detail::RegisterComponent<Type>(#Type)
#define REGISTER_RECORD(Type, ...)                                 \
  static const bool REFLECT_NAME(record) = detail::RegisterRecord( \
      typeid(Type), #Type, &detail::RecordTable<Type>, detail::Flags(__VA_ARGS__))
#define REGISTER_ENUM(Type, ...)                       \
  BOOST_DESCRIBE_ENUM(Type __VA_OPT__(, ) __VA_ARGS__) \
  REGISTER_DESCRIBED_ENUM(Type)
/// For those that are described where they stand, with BOOST_DESCRIBE_NESTED_ENUM inside a class.
#define REGISTER_DESCRIBED_ENUM(Type)           \
  static const bool REFLECT_NAME(enumeration) = \
      detail::RegisterType(typeid(Type), #Type, &detail::EnumTable<Type>)
#define REGISTER_CONVERSION(Type, expected, Read, Write)                                    \
  static const bool REFLECT_NAME(conversion) =                                              \
      detail::RegisterType(typeid(Type), #Type, []() -> const TypeInfo& {                   \
        static const TypeInfo& type = detail::ConversionTable<Type, Read, Write>(expected); \
        return type;                                                                        \
      })
#define REGISTER_ASSET(Type, expected, Find)                                    \
  static const bool REFLECT_NAME(asset) =                                       \
      detail::RegisterType(typeid(Type), #Type, []() -> const TypeInfo& {       \
        static const TypeInfo& type = detail::AssetTable<Type, Find>(expected); \
        return type;                                                            \
      })

#define REFLECT_NAME(what) REFLECT_JOIN(what, __COUNTER__)
#define REFLECT_JOIN(a, b) REFLECT_JOIN2(a, b)
#define REFLECT_JOIN2(a, b) registered_##a##_##b

void WriteJson(JsonWriter& json, const TypeInfo& type, const void* value);

namespace detail {
using TableMaker = const TypeInfo& (*)();
bool RegisterType(const std::type_info& type, std::string_view name, TableMaker table);
bool RegisterRecord(const std::type_info& type, std::string_view name, TableMaker table,
                    uint32_t flags);

template <class... Markers>
constexpr uint32_t Flags(Markers... markers) {
  return (uint32_t(0) | ... | uint32_t(markers));
}

struct BaseSource {
  TypeLink table;
  ptrdiff_t offset;
};
struct FieldSource {
  const char* name;
  /// A pointer to a data member is its offset, with all our compilers.
  size_t offset;
  TypeLink type;
  bool takesRest;
};

const TypeInfo& FinishRecord(TypeInfo& type, std::initializer_list<FieldSource> fields,
                             std::initializer_list<BaseSource> bases);
/// Puts the bases' fields first and finds the setters.
void FinishClass(TypeInfo& type, std::initializer_list<BaseSource> bases);
/// The text of an asset's key; false for other kinds of values.
bool KeyOf(const JsonValue& json, std::string_view& key);

template <class C, class M>
M MemberType(M C::*);

template <class C, class M>
FieldInfo MakeField(const char* name, M C::*member) {
  FieldInfo field;
  field.name = *name == '_' ? name + 1 : name;
  field.offset = __builtin_bit_cast(size_t, member);
  field.type = &TypeOf<M>;
  field.takesRest = isRest<M>;
  if constexpr (copyable<M>) field.copy = &CopyValue<M>;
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

/// The type of such an answer. As it has no place in the record, `value` is the record itself.
template <class T, auto F>
const TypeInfo& AnswerTable() {
  static const TypeInfo& type = []() -> const TypeInfo& {
    TypeInfo& type = NewTable(TypeInfo::Kind::Custom, typeid(T), 0, nullptr, nullptr);
    type.name = "answer";
    type.read = [](const JsonValue&, void*) { return true; };
    type.write = [](const void* record, JsonWriter& json) {
      const auto answer = (static_cast<const T*>(record)->*F)();
      WriteJson(json, TypeOf<std::remove_const_t<decltype(answer)>>(), &answer);
    };
    return type;
  }();
  return type;
}

template <class D>
inline constexpr bool isFunction =
    std::is_member_function_pointer_v<std::remove_cv_t<decltype(D::pointer)>>;

template <class T, class D>
void AddMember(TypeInfo& type) {
  if constexpr (isFunction<D>) {
    type.operations.push_back(OperationOf<T, D::pointer>(D::name, D::pointer));
  } else {
    type.fields.push_back(MakeField(D::name, D::pointer));
  }
}

template <class T, class B>
BaseSource BaseOf(TypeLink table) {
  T* derived = reinterpret_cast<T*>(uintptr_t(4096));
  return {table,
          reinterpret_cast<char*>(static_cast<B*>(derived)) - reinterpret_cast<char*>(derived)};
}

template <class T>
const TypeInfo& ClassTable();

/// A component's class. Its bases are described in their headers too.
template <class T, template <class...> class L, class... D, class... B>
const TypeInfo& MakeClass(L<D...>, L<B...>) {
  TypeInfo& type = NewTable(TypeInfo::Kind::Record, typeid(T), sizeof(T), nullptr, nullptr);
  type.componentOffset = BaseOf<T, Component>(nullptr).offset;
  (AddMember<T, D>(type), ...);
  FinishClass(type, {BaseOf<T, typename B::type>(&ClassTable<typename B::type>)...});
  return type;
}

// Boost's own lists, without its filter: that would be a fifth of the compile time of a record.
template <class T>
using AllMembers = boost::describe::detail::_describe_members<T>;
template <class T>
using AllBases = boost::describe::detail::_describe_bases<T>;

template <class T>
const TypeInfo& ClassTable() {
  static const TypeInfo& type = MakeClass<T>(AllMembers<T>(), AllBases<T>());
  return type;
}

template <class T, class D>
FieldSource SourceOf() {
  if constexpr (isFunction<D>) {
    return {D::name, 0, &AnswerTable<T, D::pointer>, false};
  } else {
    using M = decltype(MemberType(D::pointer));
    return {D::name, __builtin_bit_cast(size_t, D::pointer), &TypeOf<M>, isRest<M>};
  }
}

/// A record, all of whose names are as on the wire. Its bases are registered like itself.
template <class T, template <class...> class L, class... D, class... B>
const TypeInfo& MakeRecord(L<D...>, L<B...>) {
  TypeInfo& type = NewTable<T>(TypeInfo::Kind::Record);
  if constexpr ((isFunction<D> || ...)) {
    return FinishRecord(type, {SourceOf<T, D>()...},
                        {BaseOf<T, typename B::type>(&TypeOf<typename B::type>)...});
  } else {
    // The same as `SourceOf`, without a function for each field to compile.
    return FinishRecord(
        type,
        {{D::name, __builtin_bit_cast(size_t, D::pointer),
          &TypeOf<decltype(MemberType(D::pointer))>, isRest<decltype(MemberType(D::pointer))>}...},
        {BaseOf<T, typename B::type>(&TypeOf<typename B::type>)...});
  }
}

template <class T>
const TypeInfo& RecordTable() {
  static const TypeInfo& type = MakeRecord<T>(AllMembers<T>(), AllBases<T>());
  return type;
}

template <class T>
const ComponentType& RegisterComponent(const char* name) {
  ComponentType type = ComponentType::Describe<T>();
  type.name = name;
  type.info = &ClassTable<T>;
  return ComponentType::Register(std::move(type));
}

template <class T, template <class...> class L, class... D>
const TypeInfo& MakeEnum(L<D...>) {
  TypeInfo& type = NewTable<T>(TypeInfo::Kind::Enum);
  type.isUnsigned = std::is_unsigned_v<std::underlying_type_t<T>>;
  type.values = {{D::name, int64_t(D::value)}...};
  return type;
}

template <class T>
const TypeInfo& EnumTable() {
  static const TypeInfo& type = MakeEnum<T>(boost::describe::describe_enumerators<T>());
  return type;
}

template <class T, bool (*Read)(const JsonValue&, T&), void (*Write)(const T&, JsonWriter&)>
const TypeInfo& ConversionTable(const char* expected) {
  TypeInfo& type = NewTable<T>(TypeInfo::Kind::Custom);
  type.expects = expected;
  type.read = [](const JsonValue& json, void* value) {
    return Read(json, *static_cast<T*>(value));
  };
  if constexpr (Write != nullptr) {
    type.write = [](const void* value, JsonWriter& json) {
      Write(*static_cast<const T*>(value), json);
    };
  }
  return type;
}

template <class T, bool (*Find)(std::string_view, T&)>
const TypeInfo& AssetTable(const char* expected) {
  TypeInfo& type = NewTable<T>(TypeInfo::Kind::Custom);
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

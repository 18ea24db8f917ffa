#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

class Call;
class Component;
class JsonValue;
class JsonWriter;
class Object;
struct TypeInfo;

/// What the program knows about its own types at run time: one table for each type, made from its
/// Boost.Describe list when first asked for. The JSON codec, the templates, the animations and the
/// debug panel all read these tables.

/// The table of a type; it throws an error that says what to do when the type is not registered.
using TypeLink = const TypeInfo& (*)();

struct FieldInfo {
  std::string_view name;  ///< without the leading `_` of private fields
  size_t offset = 0;
  TypeLink type = nullptr;
  /// The described setter, `SetAlpha` for `_alpha`, or null. Use `TypeInfo::Write`.
  const struct OperationInfo* setter = nullptr;
  /// A `Rest`: it takes what no other field does.
  bool takesRest = false;
  /// Of components: stores a copy of another value; null when there is no copying it.
  void (*copy)(void* to, const void* from) = nullptr;

  const TypeInfo& Type() const { return type(); }
  void* In(void* owner) const { return static_cast<char*>(owner) + offset; }
  const void* In(const void* owner) const { return static_cast<const char*>(owner) + offset; }
};

/// A member function that can be called by name, with at most one argument.
struct OperationInfo {
  std::string_view name;
  size_t offset = 0;            ///< of the class that declares it
  TypeLink argument = nullptr;  ///< null: none
  void (*call)(void* owner, const void* argument) = nullptr;

  void Run(void* owner, const void* value) const {
    call(static_cast<char*>(owner) + offset, value);
  }
};

struct EnumValue {
  std::string_view name;
  int64_t value;
};

struct TypeInfo {
  enum class Kind : uint8_t {
    Bool,
    Int,  ///< of `size` bytes, also `Unsigned`
    Unsigned,
    Float,     ///< float or double
    Text,      ///< std::string
    Enum,      ///< `values`, stored in `size` bytes
    Record,    ///< `fields`; a component's class too
    List,      ///< `list`
    Map,       ///< `map`
    Optional,  ///< `holder`: an optional, or a pointer that owns a record
    Ref,       ///< `ref`: a handle on an object or component
    Event,     ///< `calls`: what templates wired
    Call,      ///< a `Call`
    Template,  ///< a `Template<T>`
    Custom     ///< `read` and `write`
  };

  struct List {
    TypeLink item;
    size_t (*size)(const void* list);
    /// Makes room for this many; new ones have their defaults.
    void (*resize)(void* list, size_t size);
    void* (*at)(void* list, size_t index);
  };
  struct Map {
    TypeLink key;
    TypeLink item;
    void (*clear)(void* map);
    /// The value under this key, made when it is missing; null when the text isn't such a key.
    void* (*add)(void* map, std::string_view key);
    using Visit = void (*)(void* context, const void* key, const void* value);
    void (*each)(const void* map, void* context, Visit visit);
  };
  struct Holder {
    TypeLink item;
    void (*reset)(void* holder);
    void* (*fill)(void* holder);  ///< what it holds, made when it was empty
    const void* (*get)(const void* holder);
    /// Of what several may share: makes it this one's own. Null for others.
    void (*part)(void* holder);
  };
  struct Ref {
    const std::type_info* target;
    uint64_t (*get)(const void* ref);  ///< the target's id, or 0
    /// To the object, its component, or the first fitting one when that is null. False: it has
    /// none.
    bool (*set)(void* ref, Object* object, Component* component);
    /// The class says that there may be none.
    bool (*mayBeMissing)(const void* ref);
  };

  Kind kind = Kind::Record;
  std::string name;
  const std::type_info* cppType = nullptr;
  size_t size = 0;
  bool isUnsigned = false;  ///< also of enumerations
  uint32_t flags = 0;       ///< the markers of `REGISTER_RECORD`, those of the bases too

  std::vector<const TypeInfo*> bases;  ///< all, also theirs
  std::vector<FieldInfo> fields;       ///< the bases' first
  std::vector<OperationInfo> operations;
  std::vector<EnumValue> values;
  /// The field that a plain value sets: the first that the class itself describes.
  int mainField = -1;

  const List* list = nullptr;
  const Map* map = nullptr;
  const Holder* holder = nullptr;
  const Ref* ref = nullptr;
  std::vector<Call>& (*calls)(void* event) = nullptr;

  // Conversions of their own.
  const char* expects = "another kind of value";  ///< for the error text: "a date"
  bool (*read)(const JsonValue& json, void* value) = nullptr;
  void (*write)(const void* value, JsonWriter& json) = nullptr;
  /// Its texts are keys of assets, which must be loaded before they are read.
  bool isAsset = false;

  void* (*make)() = nullptr;  ///< null when it can't be made by itself
  void (*free)(void* value) = nullptr;
  void (*assign)(void* to, const void* from) = nullptr;  ///< for handles, calls and templates
  /// Where a component's own address is within the class.
  ptrdiff_t componentOffset = 0;

  /// By exact name, or else ignoring case and a leading `_`; null when there is none.
  const FieldInfo* Field(std::string_view name) const;
  const OperationInfo* Operation(std::string_view name) const;
  const EnumValue* Value(std::string_view name) const;
  const EnumValue* Value(int64_t value) const;

  bool Is(const TypeInfo& base) const;
  void* Of(Component& component) const {
    return reinterpret_cast<char*>(&component) - componentOffset;
  }

  /// Stores a field through its setter if it has one.
  void Write(void* owner, const FieldInfo& field, const void* value) const;

  /// Whether there are handles, events or calls in it, at any depth.
  bool HasLinks() const;
};

/// Whole numbers and enumerations of any size.
int64_t ReadInteger(const TypeInfo& type, const void* value);
/// False, and nothing is stored, when the number doesn't fit.
bool StoreInteger(const TypeInfo& type, void* value, int64_t number);

/// What is registered under this C++ type, or null.
const TypeInfo* FindType(const std::type_info& type);
/// The record with exactly this name, or null.
const TypeInfo* FindRecord(std::string_view name);
/// All registered records, by name.
std::vector<const TypeInfo*> AllRecords();

/// The known name nearest to a wrong one, as " (did you mean X?)", or nothing when none is near.
std::string Suggestion(std::string_view wrong, const std::vector<std::string_view>& known);

/*
 * Keeps the registry that leads from a C++ type to the function making its table, and builds,
 * finishes and searches those tables. The registration macros fill the registry from static
 * initializers; a table is made only when a lookup first asks for it, and `Entry::Info` then adds
 * the registered name and flags. `FinishClass` merges the bases into a class and links fields to
 * setters, so a table's own members must be in place before it runs. Tables are never freed, which
 * lets fields, properties and caches keep plain pointers to them.
 */
#include "engine/reflect/TypeInfo.h"

#include <boost/core/demangle.hpp>
#include <cstring>
#include <mutex>
#include <stdexcept>
#include <typeindex>

#include "engine/Letters.h"
#include "engine/reflect/Register.h"

namespace {
struct Entry {
  std::string_view name;
  detail::TableMaker table;
  uint32_t flags = 0;

  // The maker runs outside the lock, as its own function static already builds the table just
  // once. An empty name marks a table that hasn't been stamped yet, so the flags are set before
  // the name and both under one mutex shared by all entries.
  const TypeInfo& Info() const {
    // The name and the markers are known only to the registration. Assets are read on other
    // threads.
    TypeInfo& info = const_cast<TypeInfo&>(table());
    static std::mutex& mutex = *new std::mutex;
    const std::lock_guard lock(mutex);
    if (info.name.empty()) {
      info.flags |= flags;
      info.name = name;
    }
    return info;
  }
};

struct Registry {
  std::unordered_map<std::type_index, Entry> byClass;
  // Ordered, so that `AllRecords` lists by name. The keys are views of the names passed at
  // registration, which must live as long as the registry.
  std::map<std::string_view, std::type_index> records;
};

// Created on first use, so registrations from different files work in whatever order their static
// initializers run. It is never destroyed and stays usable during exit.
Registry& Types() {
  static Registry& registry = *new Registry;
  return registry;
}

std::string_view Bare(std::string_view name) {
  return name.starts_with('_') ? name.substr(1) : name;
}

// The exact pass runs over the whole list first, so an exact match beats an earlier one that
// differs in case or underscore. Within a pass the first wins; for fields that is the base's, as
// those stand in front.
template <class T>
const T* ByName(const std::vector<T>& list, std::string_view name) {
  for (const T& each : list) {
    if (each.name == name) return &each;
  }
  const std::string_view bare = Bare(name);
  for (const T& each : list) {
    if (SameLetters(Bare(each.name), bare)) return &each;
  }
  return nullptr;
}

// Edit distance ignoring case, kept in a single row: "colr" and "color" are 1 apart. Before it is
// overwritten, `row[j]` still belongs to the previous letter of `a`, and `diagonal` saves the one
// to its left.
int Distance(std::string_view a, std::string_view b) {
  std::vector<int> row(b.size() + 1);
  for (size_t j = 0; j <= b.size(); ++j) row[j] = int(j);
  for (size_t i = 1; i <= a.size(); ++i) {
    int diagonal = std::exchange(row[0], int(i));
    for (size_t j = 1; j <= b.size(); ++j) {
      const int change = diagonal + (Lower(a[i - 1]) != Lower(b[j - 1]));
      diagonal = row[j];
      row[j] = std::min({change, row[j] + 1, row[j - 1] + 1});
    }
  }
  return row.back();
}
}  // namespace

namespace detail {
// A second registration of the same type replaces the first. The result is there only to
// initialize the macro's static variable.
bool RegisterType(const std::type_info& type, std::string_view name, TableMaker table) {
  Types().byClass[type] = {name, table};
  return true;
}

bool RegisterRecord(const std::type_info& type, std::string_view name, TableMaker table,
                    uint32_t flags) {
  Types().byClass[type] = {name, table, flags};
  // Records are also found by name, so names must be unique. Thrown from a static initializer,
  // this ends the program at startup.
  if (!Types().records.emplace(name, type).second) {
    throw std::logic_error("two records are named " + std::string(name));
  }
  return true;
}

const TypeInfo& RegisteredType(const std::type_info& type) {
  if (const TypeInfo* found = FindType(type)) return *found;
  const std::string name = boost::core::demangle(type.name());
  throw std::logic_error(name +
                         " is not described: REGISTER_RECORD, REGISTER_ENUM or "
                         "REGISTER_CONVERSION is missing in its .cpp");
}

// Allocates a new table on each call; callers keep the result in a function static so that a type
// has just one, which `TypeInfo::Is` depends on.
TypeInfo& NewTable(TypeInfo::Kind kind, const std::type_info& cppType, size_t size, void* (*make)(),
                   void (*free)(void*)) {
  TypeInfo& type = *new TypeInfo;
  type.kind = kind;
  type.isUnsigned = kind == TypeInfo::Kind::Unsigned;
  type.cppType = &cppType;
  type.size = size;
  type.make = make;
  type.free = free;
  return type;
}

// Each `Complete` stores the address of what it is given, so the description must outlive the
// table.
const TypeInfo& Complete(TypeInfo& type, const TypeInfo::List& list) {
  type.name = "list";
  type.list = &list;
  return type;
}
const TypeInfo& Complete(TypeInfo& type, const TypeInfo::Map& map) {
  type.name = "map";
  type.map = &map;
  return type;
}
const TypeInfo& Complete(TypeInfo& type, const TypeInfo::Holder& holder) {
  type.name = "optional";
  type.holder = &holder;
  return type;
}
const TypeInfo& Complete(TypeInfo& type, const TypeInfo::Ref& ref,
                         void (*assign)(void*, const void*)) {
  type.name = "reference";
  type.ref = &ref;
  type.assign = assign;
  return type;
}
const TypeInfo& Complete(TypeInfo& type, std::vector<Call>& (*calls)(void*)) {
  type.name = "event";
  type.calls = calls;
  return type;
}

const TypeInfo& FinishRecord(TypeInfo& type, std::initializer_list<FieldSource> fields,
                             std::initializer_list<BaseSource> bases) {
  for (const FieldSource& field : fields) {
    // Fields of records get no `copy`, so `TypeInfo::Write` throws for one that has no setter.
    type.fields.push_back(
        {field.name, field.offset, field.type, nullptr, field.takesRest, nullptr});
  }
  FinishClass(type, bases);
  return type;
}

void FinishClass(TypeInfo& type, std::initializer_list<BaseSource> bases) {
  // Component classes come with a null `make` and aren't named by an `Entry`. Other tables must
  // stay unnamed here, or `Entry::Info` would skip their flags.
  if (type.name.empty() && !type.make) {
    type.name = boost::core::demangle(type.cppType->name());
  }
  std::vector<FieldInfo> fields;
  std::vector<OperationInfo> operations;
  int mainField = -1;
  for (const BaseSource& base : bases) {
    const TypeInfo& info = base.table();
    // Indices shift by the fields gathered so far: main field 0 of a base that follows three
    // fields becomes 3. The last base with a main field wins.
    if (info.mainField >= 0) mainField = int(fields.size()) + info.mainField;
    type.flags |= info.flags;
    type.bases.push_back(&info);
    type.bases.insert(type.bases.end(), info.bases.begin(), info.bases.end());
    for (FieldInfo field : info.fields) {
      // Offsets count from the base's start; a field at 8 in a base at 16 is at 24 in this class.
      field.offset += size_t(base.offset);
      fields.push_back(field);
    }
    for (OperationInfo operation : info.operations) {
      operation.offset += size_t(base.offset);
      operations.push_back(operation);
    }
  }
  // The first own field will land right behind those of the bases, so this must be worked out
  // before they are joined.
  type.mainField = type.fields.empty() ? mainField : int(fields.size());
  fields.insert(fields.end(), type.fields.begin(), type.fields.end());
  operations.insert(operations.end(), type.operations.begin(), type.operations.end());
  type.fields = std::move(fields);
  type.operations = std::move(operations);
  // Setters point into `type.operations`, so they are linked only once that vector is final.
  // Pointers copied from a base lead into the base's table and are cleared first.
  for (FieldInfo& field : type.fields) {
    field.setter = nullptr;
    for (const OperationInfo& operation : type.operations) {
      // The last, a derived class's own, wins.
      if (operation.argument == field.type && operation.name.starts_with("Set") &&
          SameLetters(Bare(operation.name.substr(3)), Bare(field.name))) {
        field.setter = &operation;
      }
    }
  }
}
}  // namespace detail

const TypeInfo* FindType(const std::type_info& type) {
  auto found = Types().byClass.find(type);
  return found == Types().byClass.end() ? nullptr : &found->second.Info();
}

const TypeInfo* FindRecord(std::string_view name) {
  auto found = Types().records.find(name);
  return found == Types().records.end() ? nullptr : &Types().byClass.at(found->second).Info();
}

std::vector<const TypeInfo*> AllRecords() {
  std::vector<const TypeInfo*> all;
  // Looking each one up builds its table if that hasn't happened yet.
  for (const auto& [name, type] : Types().records) all.push_back(FindRecord(name));
  return all;
}

const FieldInfo* TypeInfo::Field(std::string_view wanted) const {
  return ByName(fields, wanted);
}
const OperationInfo* TypeInfo::Operation(std::string_view wanted) const {
  return ByName(operations, wanted);
}
const EnumValue* TypeInfo::Value(std::string_view wanted) const {
  return ByName(values, wanted);
}
const EnumValue* TypeInfo::Value(int64_t value) const {
  for (const EnumValue& each : values) {
    if (each.value == value) return &each;
  }
  return nullptr;
}

// Compares addresses. No recursion is needed, as `bases` already holds the bases of bases.
bool TypeInfo::Is(const TypeInfo& base) const {
  return this == &base || std::find(bases.begin(), bases.end(), &base) != bases.end();
}

// `owner` must be the start of an object of this class, as `Of` returns it; the setter and the
// field each add their own offset.
void TypeInfo::Write(void* owner, const FieldInfo& field, const void* value) const {
  if (field.setter) {
    field.setter->Run(owner, value);
  } else {
    if (!field.copy) throw std::logic_error(std::string(field.name) + " can't be copied");
    field.copy(field.In(owner), value);
  }
}

namespace {
bool LooksForLinks(const TypeInfo& type, std::vector<const TypeInfo*>& seen) {
  const bool isLink = type.kind == TypeInfo::Kind::Ref || type.kind == TypeInfo::Kind::Event ||
                      type.kind == TypeInfo::Kind::Call;
  if (isLink) return true;
  // Records may hold their own kind.
  if (std::find(seen.begin(), seen.end(), &type) != seen.end()) return false;
  seen.push_back(&type);
  for (const FieldInfo& field : type.fields) {
    if (LooksForLinks(field.Type(), seen)) return true;
  }
  return (type.list && LooksForLinks(type.list->item(), seen)) ||
         (type.map && LooksForLinks(type.map->item(), seen)) ||
         (type.holder && LooksForLinks(type.holder->item(), seen));
}
}  // namespace

bool TypeInfo::HasLinks() const {
  static auto& known = *new std::unordered_map<const TypeInfo*, bool>;
  if (auto found = known.find(this); found != known.end()) return found->second;
  std::vector<const TypeInfo*> seen;
  // Only the type asked for is remembered. A nested type's false may merely mean that the search
  // met a type it was already looking through.
  return known[this] = LooksForLinks(*this, seen);
}

// The width comes from `size` and the sign from `isUnsigned`: the byte 0xFF reads as 255 or as -1.
// Copying the bytes avoids any demand on alignment.
int64_t ReadInteger(const TypeInfo& type, const void* value) {
  const auto read = [&]<class S, class U>(S, U) -> int64_t {
    S number;
    std::memcpy(&number, value, sizeof(number));
    return type.isUnsigned ? int64_t(U(number)) : int64_t(number);
  };
  switch (type.size) {
    case 1:
      return read(int8_t(), uint8_t());
    case 2:
      return read(int16_t(), uint16_t());
    case 4:
      return read(int32_t(), uint32_t());
    default:
      return read(int64_t(), uint64_t());
  }
}

bool StoreInteger(const TypeInfo& type, void* value, int64_t number) {
  const int bits = int(type.size) * 8;
  // One byte takes -128 to 127, or 0 to 255 when unsigned. Eight bytes skip the check, since the
  // shifts would overflow and any int64_t fits by its bits.
  if (bits < 64) {
    const int64_t lowest = type.isUnsigned ? 0 : -(int64_t(1) << (bits - 1));
    const int64_t highest = (int64_t(1) << (type.isUnsigned ? bits : bits - 1)) - 1;
    if (number < lowest || number > highest) return false;
  }
  std::memcpy(value, &number, type.size);  // the low bytes come first on all our machines
  return true;
}

std::string Suggestion(std::string_view wrong, const std::vector<std::string_view>& known) {
  std::string_view best;
  // The limit is exclusive and grows with length: under 5 letters one edit is allowed, with 6
  // letters up to three (6 / 3 + 2 = 4). On a tie the earlier name stays.
  int least = wrong.size() < 5 ? 2 : int(wrong.size()) / 3 + 2;
  if (wrong.size() > 64) return {};
  for (std::string_view each : known) {
    if (each.size() > 64) continue;
    const int distance = Distance(Bare(wrong), Bare(each));
    if (distance < least) {
      least = distance;
      best = each;
    }
  }
  return best.empty() ? "" : " (did you mean " + std::string(best) + "?)";
}

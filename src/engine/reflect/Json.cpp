/*
 * Moves data between JSON and C++ values, steered by `TypeInfo` tables. `JsonReader::Read` chooses
 * by kind and calls itself for what is inside records, lists, maps and optionals, while `_path`
 * grows and shrinks with the depth so that a fault can say where it is. After a fault in one
 * member, reading goes on with the next, so a wrong field doesn't cost the rest. `_handWritten`
 * allows shorter spellings. `WriteJson` goes the other way, and the registrations at the end
 * supply the tables for plain types, vectors, colours and boxes.
 */
#include "engine/reflect/Json.h"

#include <charconv>
#include <cmath>
#include <limits>

#include "engine/Log.h"
#include "engine/draw/text/Look.h"
#include "engine/reflect/Register.h"

using Kind = TypeInfo::Kind;

namespace {
/// For messages: what doesn't fit is logged, a few lines at most.
class MessageReader : public JsonReader {
 public:
  explicit MessageReader(const TypeInfo& type) : _type(type) {}
  // Sums up what `Fault` kept back: of 11 faults 8 get a line each, and this says 3 more.
  // `ReadJson` uses a temporary reader, so this comes right after the reading.
  ~MessageReader() override {
    if (_faults > most) LogWarning("{}: {} more such fields", _type.name, _faults - most);
  }

 private:
  static constexpr int most = 8;

  void Fault(const JsonValue&, const std::string& where, const std::string& what) override {
    if (++_faults > most) return;
    // An index follows the type's name without a dot: "[2].price" in a type "Shop" gives
    // "Shop[2].price".
    LogWarning("{}{}{}: {}; it keeps its default", _type.name, where.starts_with('[') ? "" : ".",
               where, what);
  }

  const TypeInfo& _type;
  int _faults = 0;
};

std::string_view KindName(const JsonValue& json) {
  switch (json.GetKind()) {
    case JsonValue::Kind::Null:
      return "null";
    case JsonValue::Kind::Bool:
      return "true or false";
    case JsonValue::Kind::Text:
      return "a text";
    case JsonValue::Kind::List:
      return "a list";
    case JsonValue::Kind::Object:
      return "an object";
    default:
      return "a number";
  }
}

std::string Quote(const JsonValue& json) {
  if (!json.IsText()) return std::string(KindName(json));
  const std::string_view text = json.AsText();
  // Cut after 60 bytes: a text of 60 is shown whole, one of 61 loses its last and gets "..."
  // instead.
  return '"' + std::string(text.substr(0, 60)) + (text.size() > 60 ? "...\"" : "\"");
}

template <class T>
bool ParseWhole(std::string_view text, T& number) {
  const char* end = text.data() + text.size();
  const auto result = std::from_chars(text.data(), end, number);
  // The whole text has to be used up: "12" passes, "12a" and an empty text don't.
  return result.ec == std::errc() && result.ptr == end;
}

/// Whole numbers of all sizes, from either kind of JSON number.
bool ReadWhole(const JsonValue& json, const TypeInfo& type, void* value) {
  // These reach beyond an `int64_t`, for example 2^63, and so take a way of their own. The others
  // pass through 64 signed bits, and `StoreInteger` refuses what doesn't fit, such as 300 for a
  // `uint8_t`.
  if (type.size == 8 && type.isUnsigned) {
    return json.GetInteger(*static_cast<uint64_t*>(value));
  }
  int64_t number;
  return json.GetInteger(number) && StoreInteger(type, value, number);
}

bool ReadReal(const JsonValue& json, const TypeInfo& type, void* value) {
  if (!json.IsNumber()) return false;
  const double number = json.AsNumber();
  if (type.size == sizeof(double)) {
    if (!std::isfinite(number)) return false;
    *static_cast<double*>(value) = number;
  } else {
    // Put as a negation so that NaN is refused as well. 1e39 is a fine double but lies beyond the
    // largest float, about 3.4e38.
    if (!(std::abs(number) <= std::numeric_limits<float>::max())) return false;
    *static_cast<float*>(value) = float(number);
  }
  return true;
}

std::vector<std::string_view> NamesOf(const std::vector<EnumValue>& values) {
  std::vector<std::string_view> names;
  for (const EnumValue& value : values) names.push_back(value.name);
  return names;
}
}  // namespace

namespace detail {
// Names in a JSON object are texts, so other keys have to be parsed from them. An enum's key is
// looked up by name first and then taken as a number, the form in which `WriteJson` writes it.
// False means that the text can't be such a key.
bool ReadKey(const TypeInfo& type, std::string_view text, void* key) {
  if (type.kind == Kind::Text) {
    static_cast<std::string*>(key)->assign(text);
    return true;
  }
  if (type.kind == Kind::Enum) {
    if (const EnumValue* value = type.Value(text)) return StoreInteger(type, key, value->value);
  }
  if (type.isUnsigned && type.size == 8) {
    return ParseWhole(text, *static_cast<uint64_t*>(key));
  }
  int64_t number;
  return type.kind != Kind::Custom && ParseWhole(text, number) && StoreInteger(type, key, number);
}

bool KeyOf(const JsonValue& json, std::string_view& key) {
  // Set even when the result is false, so the result has to be looked at before the key is used.
  key = json.AsText();
  return json.IsText();
}
}  // namespace detail

// The steps "items", 2 and "price" give "items[2].price". A step by name has the index -1.
std::string JsonReader::Path() const {
  std::string path;
  for (const Step& step : _path) {
    if (step.index >= 0) {
      path += fmt::format("[{}]", step.index);
    } else {
      if (!path.empty()) path += '.';
      path += step.name;
    }
  }
  return path;
}

// Gives false in any case, so that a caller can report and fail in one expression, as in
// `type.read(json, value) || Wrong(json, type.expects)`.
bool JsonReader::Wrong(const JsonValue& json, std::string_view expected) {
  Fault(json, Path(), fmt::format("expected {}, found {}", expected, Quote(json)));
  return false;
}

bool JsonReader::ReadLink(const JsonValue& json, const TypeInfo&, void*) {
  return Wrong(json, "nothing: references don't travel");
}

bool JsonReader::ReadAsset(const JsonValue& json, const TypeInfo& type, void* value) {
  return type.read(json, value) || Wrong(json, type.expects);
}

// False when anything inside didn't fit; `Fault` has heard of it by then. Null is no fault for
// plain values: bools, numbers, enums and records keep what they hold, while a map is cleared and
// an optional is reset.
bool JsonReader::Read(const JsonValue& json, const TypeInfo& type, void* value) {
  switch (type.kind) {
    case Kind::Bool:
      if (json.IsNull()) return true;
      if (json.GetKind() != JsonValue::Kind::Bool) return Wrong(json, "true or false");
      *static_cast<bool*>(value) = json.AsBool();
      return true;
    case Kind::Int:
    case Kind::Unsigned:
      if (json.IsNull() || ReadWhole(json, type, value)) return true;
      return Wrong(json,
                   json.IsNumber() ? "a whole number in the field's range" : "a whole number");
    case Kind::Float:
      if (json.IsNull() || ReadReal(json, type, value)) return true;
      return Wrong(json, json.IsNumber() ? "a number in the field's range" : "a number");
    case Kind::Text:
      if (!json.IsNull() && !json.IsText()) return Wrong(json, "a text");
      static_cast<std::string*>(value)->assign(json.AsText());
      return true;
    case Kind::Enum: {
      if (json.IsNull()) return true;
      if (json.IsText()) {
        const EnumValue* found = type.Value(json.AsText());
        if (found) return StoreInteger(type, value, found->value);
        return Wrong(json, fmt::format("a {}{}", type.name,
                                       Suggestion(json.AsText(), NamesOf(type.values))));
      }
      // Values that we don't know yet are kept: a newer server may send them on.
      return ReadWhole(json, type, value) || Wrong(json, fmt::format("a {}", type.name));
    }
    case Kind::Record:
      return ReadRecord(json, type, value);
    case Kind::List:
      return ReadList(json, type, value);
    case Kind::Map:
      return ReadMap(json, type, value);
    case Kind::Optional:
      if (json.IsNull()) {
        type.holder->reset(value);
        return true;
      }
      return Read(json, type.holder->item(), type.holder->fill(value));
    case Kind::Custom:
      // For an asset a null that `read` refuses is a fault. For the other custom types it counts
      // as fitting.
      if (type.isAsset) return ReadAsset(json, type, value);
      if (type.read(json, value) || json.IsNull()) return true;
      return Wrong(json, type.expects);
    default:
      return ReadLink(json, type, value);
  }
}

bool JsonReader::ReadRecord(const JsonValue& json, const TypeInfo& type, void* value) {
  if (json.IsNull()) return true;
  if (!json.IsObject()) {
    // Shorter spellings: a list gives the fields' values in order, and anything else that isn't an
    // object goes to the main field, if the type has one.
    if (_handWritten && json.IsList()) return ReadFieldsInOrder(json, type, value);
    if (_handWritten && type.mainField >= 0) {
      const FieldInfo& main = type.fields[size_t(type.mainField)];
      return Read(json, main.Type(), main.In(value));
    }
    return Wrong(json, "an object");
  }
  bool fits = true;
  const size_t count = type.fields.size();
  size_t next = 0;  // members mostly come in the fields' order
  _path.push_back({{}, -1});
  for (const JsonValue& member : json) {
    const std::string_view name = member.Name();
    const FieldInfo* field = nullptr;
    // Goes round the fields once at most, starting behind the last match. With fields a, b, c and
    // members in that order, each is found at the first look. With members c, a, the first takes
    // three looks, which leaves `next` at 3; it wraps to 0 and finds a at once.
    for (size_t i = 0; i < count && !field; ++i) {
      if (next == count) next = 0;
      if (type.fields[next].name == name) field = &type.fields[next];
      ++next;
    }
    if (!field) field = type.Field(name);
    _path.back().name = name;
    if (field) {
      // `&=` and not `&&`, which would leave the remaining members unread after the first one that
      // doesn't fit.
      fits &= Read(member, field->Type(), field->In(value));
    } else if (_handWritten || _refusesUnknown) {
      fits &= ReadUnnamed(member, type, value);
    }
  }
  _path.pop_back();
  return fits;
}

// The first field marked `takesRest` is a map that collects such members, each under its own name.
// Only without one is the member a fault; the message then proposes a similar name and says in
// which macro a forgotten field would belong.
bool JsonReader::ReadUnnamed(const JsonValue& member, const TypeInfo& type, void* value) {
  for (const FieldInfo& field : type.fields) {
    if (!field.takesRest) continue;
    const TypeInfo::Map& rest = *field.Type().map;
    return Read(member, rest.item(), rest.add(field.In(value), member.Name()));
  }
  std::vector<std::string_view> names;
  for (const FieldInfo& field : type.fields) names.push_back(field.name);
  Fault(member, Path(),
        fmt::format("there is no such field{}, or {} of {} lacks it",
                    Suggestion(member.Name(), names),
                    type.make ? "BOOST_DESCRIBE_STRUCT" : "BOOST_DESCRIBE_CLASS", type.name));
  return false;
}

bool JsonReader::ReadFieldsInOrder(const JsonValue& json, const TypeInfo& type, void* value) {
  // Too many values are refused before any is read. Fewer leave the later fields alone: [3, 4] for
  // a `Box` sets `x` and `y`, while `width` and `height` keep theirs.
  if (size_t(json.Count()) > type.fields.size()) {
    return Wrong(json, fmt::format("at most {} values", type.fields.size()));
  }
  bool fits = true;
  auto field = type.fields.begin();
  _path.push_back({{}, -1});
  for (const JsonValue& item : json) {
    _path.back().name = field->name;
    fits &= Read(item, field->Type(), field->In(value));
    ++field;
  }
  _path.pop_back();
  return fits;
}

bool JsonReader::ReadList(const JsonValue& json, const TypeInfo& type, void* value) {
  const TypeInfo::List& list = *type.list;
  if (!json.IsNull() && !json.IsList()) return Wrong(json, "a list");
  // First empty: what comes must not be mixed with what was there.
  list.resize(value, 0);
  // Brought to its full length once, before any item is read, so that the places `at` gives don't
  // move while they are filled.
  list.resize(value, size_t(json.Count()));
  bool fits = true;
  const TypeInfo& item = list.item();
  _path.push_back({{}, 0});
  for (const JsonValue& each : json) {
    if (json.IsNull()) break;
    // The step in `_path` doubles as the counter. It is fetched anew each time, since reading an
    // item may push further steps and so move this one.
    fits &= Read(each, item, list.at(value, size_t(_path.back().index)));
    ++_path.back().index;
  }
  _path.pop_back();
  return fits;
}

bool JsonReader::ReadMap(const JsonValue& json, const TypeInfo& type, void* value) {
  const TypeInfo::Map& map = *type.map;
  if (!json.IsNull() && !json.IsObject()) return Wrong(json, "an object");
  // A file that builds on another one changes and adds single entries.
  if (!_handWritten || json.IsNull()) map.clear(value);
  bool fits = true;
  const TypeInfo& item = map.item();
  _path.push_back({{}, -1});
  for (const JsonValue& each : json) {
    if (json.IsNull()) break;
    _path.back().name = each.Name();
    // No place means that the name can't be a key, such as "abc" in a map with numbers as keys.
    // This entry alone is left out then.
    if (void* place = map.add(value, each.Name())) {
      fits &= Read(each, item, place);
    } else {
      Fault(each, Path(), fmt::format("the name is no {}", map.key().name));
      fits = false;
    }
  }
  _path.pop_back();
  return fits;
}

bool ReadJson(const JsonValue& json, const TypeInfo& type, void* value) {
  return MessageReader(type).Read(json, type, value);
}

// True means that the text was JSON, not that each field fitted; misfits are only logged.
bool ReadJson(std::string_view text, const TypeInfo& type, void* value) {
  static thread_local std::vector<JsonValue> spare;
  constexpr size_t kMostSpare = (4 << 20) / sizeof(JsonValue);
  // The memory for the values is kept per thread for the next call. `exchange` leaves `spare`
  // empty meanwhile, so a call made during the reading gets memory of its own.
  JsonDocument document(text, {}, std::exchange(spare, {}));
  if (!document) {
    LogWarning("{}: no JSON in line {}: {}", type.name, document.ErrorLine(), document.Error());
    return false;
  }
  ReadJson(document.Root(), type, value);
  // Must come after the reading, as the document's values lie in this memory. More than 4 MiB
  // isn't kept, so one huge message doesn't hold its memory for good.
  spare = document.TakeMemory();
  if (spare.capacity() > kMostSpare) spare = {};
  return true;
}

// Enums go out as numbers, which works for values without a name too. An empty optional becomes
// null, and so does a kind or custom type that has no way to be written.
void WriteJson(JsonWriter& json, const TypeInfo& type, const void* value) {
  switch (type.kind) {
    case Kind::Bool:
      return json.Bool(*static_cast<const bool*>(value));
    case Kind::Int:
    case Kind::Unsigned:
    case Kind::Enum:
      // The cast brings back the upper half of a `uint64_t`, which would be negative as a signed
      // number: 2^64 - 1 and not -1.
      if (type.isUnsigned) return json.Unsigned(uint64_t(ReadInteger(type, value)));
      return json.Int(ReadInteger(type, value));
    case Kind::Float:
      if (type.size == sizeof(double)) return json.Double(*static_cast<const double*>(value));
      return json.Float(*static_cast<const float*>(value));
    case Kind::Text:
      return json.Text(*static_cast<const std::string*>(value));
    case Kind::Record:
      json.BeginObject();
      for (const FieldInfo& field : type.fields) {
        json.Name(field.name);
        WriteJson(json, field.Type(), field.In(value));
      }
      return json.EndObject();
    case Kind::List: {
      const TypeInfo& item = type.list->item();
      json.BeginList();
      for (size_t i = 0, count = type.list->size(value); i < count; ++i) {
        // `at` wants a pointer to something it may change; here its result is only read.
        WriteJson(json, item, type.list->at(const_cast<void*>(value), i));
      }
      return json.EndList();
    }
    case Kind::Map: {
      struct Context {
        JsonWriter& json;
        const TypeInfo& key;
        const TypeInfo& item;
      } context{json, type.map->key(), type.map->item()};
      json.BeginObject();
      // The lambda captures nothing and gets what it needs through the pointer to `Context` that
      // `each` passes along.
      type.map->each(value, &context, [](void* to, const void* key, const void* item) {
        const Context& context = *static_cast<Context*>(to);
        // A name in JSON has to be a text, so the key 7 becomes "7", which `ReadKey` parses again.
        // Enum keys go the same way.
        context.json.Name(context.key.kind == Kind::Text ? *static_cast<const std::string*>(key)
                          : context.key.isUnsigned
                              ? std::to_string(uint64_t(ReadInteger(context.key, key)))
                              : std::to_string(ReadInteger(context.key, key)));
        WriteJson(context.json, context.item, item);
      });
      return json.EndObject();
    }
    case Kind::Optional: {
      const void* held = type.holder->get(value);
      return held ? WriteJson(json, type.holder->item(), held) : json.Null();
    }
    case Kind::Custom:
      return type.write ? type.write(value, json) : json.Null();
    default:
      return json.Null();
  }
}

// The types that everybody has.
namespace {
template <class T, TypeInfo::Kind kind>
const TypeInfo& Plain() {
  // Registration takes only this function's address; the table is made at the first call and
  // shared from then on.
  static const TypeInfo& type = detail::NewTable<T>(kind);
  return type;
}

template <class T>
bool RegisterNumber(std::string_view name) {
  // `char` is signed on some platforms and unsigned on others, and its kind follows that.
  constexpr Kind kind = std::is_floating_point_v<T> ? Kind::Float
                        : std::is_unsigned_v<T>     ? Kind::Unsigned
                                                    : Kind::Int;
  return detail::RegisterType(typeid(T), name, &Plain<T, kind>);
}

// The array is there for the calls that fill it at start-up. `long` and `long long` are both
// listed although they may be equally wide, because they are different types, each with its own
// `typeid`.
const bool registeredPlainTypes[] = {
    detail::RegisterType(typeid(bool), "bool", &Plain<bool, Kind::Bool>),
    detail::RegisterType(typeid(std::string), "text", &Plain<std::string, Kind::Text>),
    RegisterNumber<char>("number"),
    RegisterNumber<int8_t>("number"),
    RegisterNumber<uint8_t>("number"),
    RegisterNumber<int16_t>("number"),
    RegisterNumber<uint16_t>("number"),
    RegisterNumber<int>("number"),
    RegisterNumber<unsigned>("number"),
    RegisterNumber<long>("number"),
    RegisterNumber<unsigned long>("number"),
    RegisterNumber<long long>("number"),
    RegisterNumber<unsigned long long>("number"),
    RegisterNumber<float>("number"),
    RegisterNumber<double>("number")};

/// [x, y], and for hand-written values of more axes also one number for all.
template <class V, int least>
bool ReadVector(const JsonValue& json, V& vector) {
  float numbers[4] = {};
  if (!json.IsList() || json.Count() < least || json.Count() > int(sizeof(V) / sizeof(float))) {
    return false;
  }
  // Starts from the present value, so axes that are left out keep theirs: [1, 2] read into a
  // `Vec3` of (5, 6, 7) gives (1, 2, 7). The copy back comes last, so an item that doesn't fit
  // leaves the vector as it was. `V` has to consist of plain floats, four at most.
  std::memcpy(numbers, &vector, sizeof(V));
  int i = 0;
  for (const JsonValue& item : json) {
    if (!ReadReal(item, TypeOf<float>(), &numbers[i++])) return false;
  }
  std::memcpy(&vector, numbers, sizeof(V));
  return true;
}
template <class V>
void WriteVector(const V& vector, JsonWriter& json) {
  float numbers[sizeof(V) / sizeof(float)];
  std::memcpy(numbers, &vector, sizeof(V));
  json.BeginList();
  for (float number : numbers) json.Float(number);
  json.EndList();
}

bool ReadScale(const JsonValue& json, Vec3& vector) {
  float all;
  // A single number counts for all axes: 2 gives (2, 2, 2). Anything else has to be a list of two
  // or three.
  if (!ReadReal(json, TypeOf<float>(), &all)) return ReadVector<Vec3, 2>(json, vector);
  vector = {all, all, all};
  return true;
}

REGISTER_CONVERSION(Vec2, "[x, y]", (ReadVector<Vec2, 2>), WriteVector<Vec2>);
REGISTER_CONVERSION(Vec3, "[x, y, z]", ReadScale, WriteVector<Vec3>);
REGISTER_CONVERSION(Vec4, "four numbers", (ReadVector<Vec4, 4>), WriteVector<Vec4>);

// `std::vector<bool>` packs its elements into bits, which have no address for `TypeInfo::List::at`
// to give, so it is converted as a whole and not read as a list.
bool ReadFlags(const JsonValue& json, std::vector<bool>& list) {
  if (!json.IsList()) return false;
  list.clear();
  for (const JsonValue& item : json) list.push_back(item.AsBool());
  return true;
}
void WriteFlags(const std::vector<bool>& list, JsonWriter& json) {
  json.BeginList();
  for (bool each : list) json.Bool(each);
  json.EndList();
}
using Flags = std::vector<bool>;
REGISTER_CONVERSION(Flags, "a list of true and false", ReadFlags, WriteFlags);
}  // namespace

// The order counts: `WriteJson` writes the fields in it, and a hand-written [3, 4, 10, 20] means
// `x`, `y`, `width`, `height`.
BOOST_DESCRIBE_STRUCT(Box, (), (x, y, width, height))
REGISTER_RECORD(Box);

namespace {
bool ReadColor(const JsonValue& json, Color& color) {
  // A list needs three numbers at least; a fourth that is left out keeps its present value.
  return json.IsText() ? ParseColor(json.AsText(), color) : ReadVector<Color, 3>(json, color);
}
REGISTER_CONVERSION(Color, "a colour (\"ink 28%\", \"#14213D\")", ReadColor, WriteVector<Color>);
}  // namespace

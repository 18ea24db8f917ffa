/*
 * Resolves a path such as "Text.color" to an owner, a class table and a field, and then moves
 * values between that field and up to four floats. `Find` searches by name once; `Get`, `Set` and
 * `Write` follow the stored pointers and ask the owner reference again on each call, so they do
 * nothing once the owner is gone. Template values are parsed into `PropertyValue` by the
 * conversion registered here, and `FromTemplate` fits them to the field before they go to `Set`.
 */
#include "engine/reflect/Property.h"

#include "engine/reflect/Register.h"

namespace {
using Kind = TypeInfo::Kind;

int NumbersIn(const TypeInfo& type) {
  switch (type.kind) {
    case Kind::Bool:
    case Kind::Int:
    case Kind::Unsigned:
    case Kind::Float:
    case Kind::Enum:
      return 1;
    // Vectors and colours are recognised by their C++ type, as no kind stands for them. Texts,
    // lists and the like end at 0, which makes `Set` return at once.
    default:
      for (const auto& [known, count] :
           {std::pair(&typeid(Vec2), 2), std::pair(&typeid(Vec3), 3), std::pair(&typeid(Vec4), 4),
            std::pair(&typeid(Color), 4)}) {
        if (*type.cppType == *known) return count;
      }
      return 0;
  }
}

/// What designers call the fields of the rectangle.
std::string_view RectField(std::string_view name) {
  if (name == "position") return "anchoredPosition";
  if (name == "size") return "sizeDelta";
  return name;
}

std::vector<std::string_view> FieldNames(const TypeInfo& type) {
  std::vector<std::string_view> names;
  for (const FieldInfo& field : type.fields) names.push_back(field.name);
  return names;
}

// Relies on x, y, z and w lying one after another as floats; `index` must be 0 to 3.
float& Number(Vec4& numbers, int index) {
  return (&numbers.x)[index];
}

bool ReadPropertyValue(const JsonValue& json, PropertyValue& value) {
  value = {};
  Color color;
  if (json.IsNumber()) {
    value.numbers.x = float(json.AsNumber());
  } else if (json.GetKind() == JsonValue::Kind::Bool) {
    value.numbers.x = json.AsBool();
  } else if (json.IsText()) {
    if (!TypeOf<Color>().read(json, &color)) return false;
    value = {{color.r, color.g, color.b, color.a}, 4};
  } else if (json.IsList() && json.Count() >= 1 && json.Count() <= 4) {
    // The default count of 1 must go first: [1, 2, 3] then fills x, y and z and ends with a count
    // of 3.
    value.count = 0;
    for (const JsonValue& item : json) {
      if (!item.IsNumber()) return false;
      Number(value.numbers, value.count++) = float(item.AsNumber());
    }
  } else {
    return false;
  }
  return true;
}
REGISTER_CONVERSION(PropertyValue, "a number, a list of numbers or a colour", ReadPropertyValue,
                    nullptr);
}  // namespace

Property Property::Find(Object& object, std::string_view path, std::string* error) {
  Property property;
  const auto fail = [&](std::string why) {
    if (error) *error = std::move(why);
    return Property();
  };
  const size_t dot = path.find('.');
  if (dot == path.npos) {
    property._owner = object.GetRect();
    property._class = &detail::ClassTable<Rect>();
    // The switch has no `FieldInfo`. An owner with a null `_field` stands for it, which `Get`,
    // `Type` and `Write` test for.
    if (path == "active") {
      property._count = 1;
      return property;
    }
    property._field = property._class->Field(RectField(path));
    property._yDown = path == "position" || path == "anchoredPosition";
  } else {
    const std::string_view name = path.substr(0, dot);
    for (const auto& component : object.Components()) {
      const ComponentType& type = component->GetType();
      if (type.name != name || !type.info) continue;
      property._owner = *component;
      property._class = &type.info();
      break;
    }
    if (!property._class) return fail(fmt::format("{} has no {}", object.Name(), name));
    property._field = property._class->Field(path.substr(dot + 1));
  }
  if (!property._field) {
    // Without a dot, `dot + 1` wraps from npos to 0, so the whole path is compared with the known
    // names.
    return fail(fmt::format("there is no field {}{}", path,
                            Suggestion(path.substr(dot + 1), FieldNames(*property._class))));
  }
  property._count = uint8_t(NumbersIn(property._field->Type()));
  return property;
}

Property::operator bool() const {
  return bool(_owner);
}

const TypeInfo& Property::Type() const {
  return _field ? _field->Type() : TypeOf<bool>();
}

Vec4 Property::Get() const {
  Vec4 numbers;
  Component* owner = _owner.Get();
  if (!owner) return numbers;
  if (!_field) {
    numbers.x = owner->GetObject().IsActive();
    return numbers;
  }
  const TypeInfo& type = Type();
  // `Of` steps back from the component's address to the start of its class, where the field's
  // offset counts from.
  const void* value = _field->In(_class->Of(*owner));
  switch (type.kind) {
    case Kind::Bool:
      numbers.x = *static_cast<const bool*>(value);
      break;
    case Kind::Float:
      numbers.x = type.size == sizeof(float) ? *static_cast<const float*>(value)
                                             : float(*static_cast<const double*>(value));
      break;
    case Kind::Custom:
      std::memcpy(&numbers, value, _count * sizeof(float));
      break;
    default:
      numbers.x = float(ReadInteger(type, value));
  }
  return numbers;
}

void Property::Set(Vec4 numbers) const {
  if (_count == 0) return;
  const TypeInfo& type = Type();
  // Holds the value in the field's own type, because `Write` passes on an untyped pointer.
  alignas(8) std::byte value[sizeof(Vec4)] = {};
  switch (type.kind) {
    case Kind::Bool:
      *reinterpret_cast<bool*>(value) = numbers.x >= 0.5f;
      break;
    case Kind::Float: {
      const double wide = numbers.x;
      std::memcpy(
          value,
          type.size == sizeof(float) ? static_cast<void*>(&numbers.x) : const_cast<double*>(&wide),
          type.size);
      break;
    }
    case Kind::Custom:
      std::memcpy(value, &numbers, _count * sizeof(float));
      break;
    default:
      // What isn't a number or is beyond the field's range changes nothing.
      if (!(std::abs(numbers.x) < 9e18f)) return;
      // The check above keeps `llrint` within int64_t, which ends near 9.22e18; `StoreInteger`
      // then refuses, say, 300 for an unsigned byte.
      if (!StoreInteger(type, value, std::llrint(double(numbers.x)))) return;
  }
  Write(value);
}

void Property::Write(const void* value) const {
  Component* owner = _owner.Get();
  if (!owner) return;
  if (_field) {
    _class->Write(_class->Of(*owner), *_field, value);
  } else {
    owner->GetObject().SetActive(*static_cast<const bool*>(value));
  }
}

Vec4 Property::FromTemplate(const PropertyValue& value) const {
  Vec4 numbers = value.numbers;
  // A rotation of 30 becomes {0, 0, 30, 0}, a scale of 2 becomes {2, 2, 2, 0}. A null `_field`
  // comes with a `_count` of 0 or 1, so its name isn't read through null here.
  if (value.count == 1 && _count == 3) {
    // One number scales all axes, but turns about the one that a flat picture turns about.
    numbers = _field->name == "rotation" ? Vec4{0, 0, numbers.x, 0}
                                         : Vec4{numbers.x, numbers.x, numbers.x, 0};
  } else if (value.count == 2 && _count == 3 && _field->name == "scale") {
    numbers.z = 1;
  } else if (value.count == 3 && _count == 4) {
    numbers.w = 1;  // a colour without alpha
  }
  // Comes after the filling in above: [100, 50] for a position becomes {100, -50}.
  if (_yDown) numbers.y = -numbers.y;
  return numbers;
}

// The class isn't checked. `owner` must be of the class the field was found in, since the same
// offset is applied to it.
Property Property::On(Component& owner) const {
  Property copy = *this;
  copy._owner = owner;
  return copy;
}

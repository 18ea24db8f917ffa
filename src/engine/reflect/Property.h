#pragma once

#include <string>
#include <string_view>

#include "engine/Math.h"
#include "engine/scene/Ref.h"

class Component;
class Object;
struct FieldInfo;
struct TypeInfo;

/// A value of an animation's track as the template wrote it: up to four numbers. A plain number
/// stands for all axes of a scale and for the turn about z, a text is a colour.
struct PropertyValue {
  Vec4 numbers;
  int count = 1;
};

/// One field of an object or of its components, found once by name and then read and written
/// without any search: "Text.color", "Image.fillAmount"; of the object itself "active", "position",
/// "size", "scale", "rotation" and all other fields of `Rect`. Writing goes through the field's
/// setter. With its owner gone it tests false, and nothing happens.
class Property {
 public:
  Property() = default;
  /// Empty, with the reason in `error`, when there is no such field.
  static Property Find(Object& object, std::string_view path, std::string* error = nullptr);

  explicit operator bool() const;

  /// How many numbers it is made of: 1 for float, int and bool, up to 4 for a colour; 0 for what
  /// can't be animated, like texts.
  int Count() const { return _count; }
  Vec4 Get() const;
  /// Whole numbers are rounded, a bool is on from 0.5.
  void Set(Vec4 numbers) const;
  void Set(float number) const { Set(Vec4{number, 0, 0, 0}); }
  void Set(Vec3 v) const { Set(Vec4{v.x, v.y, v.z, 0}); }
  void Set(Color c) const { Set(Vec4{c.r, c.g, c.b, c.a}); }
  /// What a template's value means here: y counts down in files and up in code.
  Vec4 FromTemplate(const PropertyValue& value) const;

  /// For any kind of field: its type, and a value of that type for it.
  const TypeInfo& Type() const;
  void Write(const void* value) const;

  /// The component (a `Rect` for the object's own fields) and the field, for two animations to see
  /// that they want the same.
  const Ref<Component>& Owner() const { return _owner; }
  bool operator==(const Property& other) const {
    return _owner == other._owner && _field == other._field;
  }
  /// The same field of a copy.
  Property On(Component& owner) const;

 private:
  Ref<Component> _owner;
  const FieldInfo* _field = nullptr;  // null with an owner: the object's switch
  const TypeInfo* _class = nullptr;
  uint8_t _count = 0;
  bool _yDown = false;
};

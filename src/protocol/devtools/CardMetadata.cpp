/*
 * Describes and registers the field tree that the card editor works on, and converts a field's
 * plain value from and to JSON. The variant can't be described by members as the structs are, so
 * ReadValue and WriteValue are registered as its conversion.
 */
#include "protocol/devtools/CardMetadata.h"

#include "engine/reflect/Register.h"

REGISTER_ENUM(FieldMetadata::FieldMetaType, Integer, Float, Boolean, String, Array, Object);
BOOST_DESCRIBE_STRUCT(FieldValueMapping, (), (Name, Value))
BOOST_DESCRIBE_STRUCT(FieldMetadata, (),
                      (Name, Type, ChildType, Value, Metadata, Children, DefaultObjectType))
BOOST_DESCRIBE_STRUCT(AbilityMetadata, (), (AbilityName, AbilityFields))
REGISTER_RECORD(FieldValueMapping);
REGISTER_RECORD(FieldMetadata);
REGISTER_RECORD(AbilityMetadata);

namespace {
// Returns false for lists and objects and leaves the value as it was; such contents belong in
// Children.
bool ReadValue(const JsonValue& json, FieldValue& value) {
  int64_t number;
  switch (json.GetKind()) {
    case JsonValue::Kind::Null:
      return value = {}, true;
    case JsonValue::Kind::Bool:
      return value = json.AsBool(), true;
    case JsonValue::Kind::Text:
      return value = std::string(json.AsText()), true;
    case JsonValue::Kind::List:
    case JsonValue::Kind::Object:
      return false;
    default:
      // Whole numbers stay int64_t, so that large ones keep all their digits. If GetInteger fails,
      // or the number isn't of kind Int, it is held as a double.
      if (json.GetKind() == JsonValue::Kind::Int && json.GetInteger(number)) {
        value = number;
      } else {
        value = json.AsNumber();
      }
      return true;
  }
}

void WriteValue(const FieldValue& value, JsonWriter& json) {
  // One overload for each alternative of FieldValue, so that a flag is written as a flag and an
  // empty value as null.
  struct Writer {
    JsonWriter& json;

    void operator()(std::monostate) const { json.Null(); }
    void operator()(bool flag) const { json.Bool(flag); }
    void operator()(int64_t number) const { json.Int(number); }
    void operator()(double number) const { json.Double(number); }
    void operator()(const std::string& text) const { json.Text(text); }
  };
  std::visit(Writer{json}, value);
}

REGISTER_CONVERSION(FieldValue, "a plain value", ReadValue, WriteValue);
}  // namespace

#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <variant>
#include <vector>

/// A card as the card editor sees it: fields that say themselves what they are, so that the editor
/// need not know the card format.

struct FieldValueMapping {
  std::string Name;   ///< in the list of choices
  std::string Value;  ///< what the field gets
};

/// What a plain field holds; nothing in lists and objects.
using FieldValue = std::variant<std::monostate, bool, int64_t, double, std::string>;

struct FieldMetadata {
  enum class FieldMetaType : int32_t { Integer, Float, Boolean, String, Array, Object };

  std::string Name;
  FieldMetaType Type = FieldMetaType::Integer;
  FieldMetaType ChildType = FieldMetaType::Integer;  ///< of a list's items
  FieldValue Value;
  /// The choices, when the field has no free value.
  std::optional<std::vector<FieldValueMapping>> Metadata;
  std::vector<FieldMetadata> Children;  ///< an object's members, a list's items
  std::string DefaultObjectType;        ///< where a list's new item finds its contents
};

struct AbilityMetadata {
  std::string AbilityName;
  std::vector<FieldMetadata> AbilityFields;
};

#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "engine/Math.h"

/// What players call each other: "Ada#1234". The number tells those of the same name apart.
struct PlayerNameAndHash {
  std::string Name;
  std::string NameOverride;  ///< shown in place of the name when it isn't blank
  int32_t HashId = 0;

  /// Reads "Ada#1234", as players type it: the number has exactly four digits,
  /// of whatever keyboard.
  static std::optional<PlayerNameAndHash> Parse(std::string_view text);
  /// Whether nobody would see this name: white space, and characters that are never drawn.
  static bool IsBlank(std::string_view name);

  bool IsValid() const { return !Name.empty() && HashId >= 0; }
  const std::string& GetDisplayName() const;
  /// "Ada#1234"
  std::string ToString() const;
  /// With markup: the number smaller, and a little paler than the text's own colour.
  std::string ToRichText(Color textColor) const;
  /// Writes it into a `Text`, with the number as in `ToRichText`.
  template <class Label>
  void SetFullNameWithFormatting(Label& label) const {
    label.SetText(ToRichText(label.GetColor()));
  }
};

#pragma once

#include <concepts>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "engine/device/DateTime.h"

/// A value to be put into a text.
struct FormatValue {
  FormatValue(std::integral auto whole) : value(int64_t(whole)) {}     // NOLINT
  FormatValue(std::floating_point auto part) : value(double(part)) {}  // NOLINT
  FormatValue(std::string text) : value(std::move(text)) {}            // NOLINT
  FormatValue(std::string_view text) : value(std::string(text)) {}     // NOLINT
  FormatValue(const char* text) : value(std::string(text)) {}          // NOLINT
  FormatValue(DateTime time) : value(time) {}                          // NOLINT

  std::variant<int64_t, double, std::string, DateTime> value;
};

/// Numbers and dates are written as is usual in a language, such as "de" or "en"; the empty one
/// writes them with a decimal point and English names, whatever the player speaks.
namespace Format {
void SetLanguage(std::string language);
const std::string& Language();

/// `how` is a letter and the number of digits: "N0" groups thousands, "F2" doesn't, "D2" fills
/// whole numbers up with zeros. Halves are rounded away from zero.
std::string Number(double value, std::string_view how, const std::string& language = Language());
/// `how` is a pattern such as "MMMM dd, yyyy", "d" for the language's short date, or "O" for the
/// ISO form that reads back.
std::string Date(DateTime time, std::string_view how, const std::string& language = Language());

/// Fills in "{0}", "{1:N0}" and so on; "{{" is a brace. What has no value stays as it stands, so
/// that a slip in a translation is seen and does no harm.
std::string Text(std::string_view pattern, const std::vector<FormatValue>& values);
}  // namespace Format

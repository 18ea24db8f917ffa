#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <type_traits>

#include "engine/device/Reporting.h"

/// What is told along with an analytics event: a number, a text, a switch, or none. Only 64-bit
/// whole numbers and doubles are told as numbers; those who read the reports rely on all others
/// being texts.
class AnalyticsValue {
 public:
  AnalyticsValue(std::nullptr_t) {}                                     // NOLINT
  AnalyticsValue(std::string text) : _value(std::move(text)) {}         // NOLINT
  AnalyticsValue(std::string_view text) : _value(std::string(text)) {}  // NOLINT
  AnalyticsValue(const char* text) : _value(std::string(text)) {}       // NOLINT
  AnalyticsValue(int64_t number) : _value(number) {}                    // NOLINT
  AnalyticsValue(double number) : _value(number) {}                     // NOLINT
  AnalyticsValue(bool on) : _value(on ? "True" : "False") {}            // NOLINT
  template <class T>
  requires std::is_arithmetic_v<T> AnalyticsValue(T number)
      : _value(fmt::format("{}", number)) {}  // NOLINT
  template <class T>
  AnalyticsValue(const std::optional<T>& value)  // NOLINT
      : _value(value ? AnalyticsValue(*value)._value : std::nullopt) {}

  const std::optional<AppAnalytics::Value>& Typed() const { return _value; }

 private:
  std::optional<AppAnalytics::Value> _value;
};

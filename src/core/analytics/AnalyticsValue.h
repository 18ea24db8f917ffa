#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <type_traits>

#include "engine/device/Reporting.h"

/// What goes along with an analytics event: a number, a text, a switch, or none.
class AnalyticsValue {
 public:
  AnalyticsValue(std::nullptr_t) {}                                             // NOLINT
  AnalyticsValue(std::string text) : _plain(text), _typed(text) {}              // NOLINT
  AnalyticsValue(std::string_view text) : AnalyticsValue(std::string(text)) {}  // NOLINT
  AnalyticsValue(const char* text) : AnalyticsValue(std::string(text)) {}       // NOLINT
  AnalyticsValue(int64_t number) : _plain(number), _typed(number) {}            // NOLINT
  AnalyticsValue(double number) : _plain(number), _typed(number) {}             // NOLINT
  AnalyticsValue(bool on) : _plain(on), _typed(on ? "True" : "False") {}        // NOLINT
  template <class T>
  requires std::is_integral_v<T> AnalyticsValue(T number)
      : _plain(int64_t(number)), _typed(fmt::format("{}", number)) {}  // NOLINT
  AnalyticsValue(float number)                                         // NOLINT
      : _plain(double(number)), _typed(fmt::format("{}", number)) {}
  template <class T>
  AnalyticsValue(const std::optional<T>& value) {  // NOLINT
    if (value) *this = AnalyticsValue(*value);
  }

  /// As it is in the game.
  const std::optional<AppAnalytics::Value>& Plain() const { return _plain; }
  /// Only 64-bit whole numbers and doubles as numbers: those who read the reports of players rely
  /// on all others being texts.
  const std::optional<AppAnalytics::Value>& Typed() const { return _typed; }

 private:
  std::optional<AppAnalytics::Value> _plain, _typed;
};

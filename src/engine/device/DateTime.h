#pragma once

#include <compare>
#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <string_view>

/// A length of time in steps of 100 ns. Its parts are those of "2 days, 5 hours, 10 minutes"; all
/// of them are negative when the span is.
struct TimeSpan {
  int64_t ticks = 0;

  static constexpr int64_t kTicksPerSecond = 10'000'000;
  static TimeSpan FromSeconds(double seconds);
  static constexpr TimeSpan FromMinutes(int64_t minutes) {
    return {minutes * 60 * kTicksPerSecond};
  }
  static constexpr TimeSpan FromHours(int64_t hours) { return FromMinutes(hours * 60); }
  static constexpr TimeSpan FromDays(int64_t days) { return FromHours(days * 24); }

  constexpr int Days() const { return int(ticks / kTicksPerSecond / 86400); }
  constexpr int Hours() const { return int(ticks / kTicksPerSecond / 3600 % 24); }
  constexpr int Minutes() const { return int(ticks / kTicksPerSecond / 60 % 60); }
  constexpr int Seconds() const { return int(ticks / kTicksPerSecond % 60); }
  constexpr double TotalSeconds() const { return double(ticks) / kTicksPerSecond; }

  constexpr TimeSpan operator+(TimeSpan o) const { return {ticks + o.ticks}; }
  constexpr TimeSpan operator-(TimeSpan o) const { return {ticks - o.ticks}; }
  constexpr TimeSpan operator-() const { return {-ticks}; }
  constexpr auto operator<=>(const TimeSpan&) const = default;
};

/// A moment between the years 1 and 9999, counted in steps of 100 ns since the first. Comparing and
/// subtracting mean the moments, whatever clock they were read from.
struct DateTime {
  /// `Unspecified` comes from texts without a zone, and counts as UTC.
  enum class Kind { Unspecified, Utc, Local };
  struct Parts {
    int year = 1, month = 1, day = 1, hour = 0, minute = 0, second = 0;
  };

  int64_t ticks = 0;
  Kind kind = Kind::Unspecified;

  /// What the clocks of this device show, unless a test or the debug panel has set them.
  static DateTime UtcNow();
  static DateTime Now();
  /// Takes the place of the device's clock; none gives it back.
  static void SetClock(std::function<DateTime()> utcNow);

  static DateTime From(Parts parts, Kind kind = Kind::Utc);
  static DateTime Min() { return {}; }
  static DateTime Max() { return {3155378975999999999}; }
  static DateTime FromUnixSeconds(int64_t seconds);
  /// The earliest of these that lies after a moment; `Max()`: none does.
  static DateTime FirstAfter(const DateTime& moment, std::span<const DateTime> all);

  Parts ToParts() const;
  DateTime ToUtc() const;
  /// In this device's time zone.
  DateTime ToLocal() const;
  int64_t ToUnixSeconds() const;

  /// ISO 8601 with seven decimals, such as "2026-12-24T18:30:00.0000000Z": reads back as the same
  /// moment. Local times end in their distance from UTC, unspecified ones in nothing.
  std::string ToText() const;
  /// ISO 8601 with or without time, decimals and zone. None for anything else.
  static std::optional<DateTime> Parse(std::string_view text);

  /// Ticks and kind in one number, for storing.
  int64_t ToBinary() const;
  static DateTime FromBinary(int64_t binary);

  /// Stay within the years 1 and 9999.
  DateTime operator+(TimeSpan span) const;
  DateTime operator-(TimeSpan span) const { return *this + -span; }
  TimeSpan operator-(const DateTime& other) const { return {ToUtc().ticks - other.ToUtc().ticks}; }
  std::strong_ordering operator<=>(const DateTime& other) const {
    return ToUtc().ticks <=> other.ToUtc().ticks;
  }
  bool operator==(const DateTime& other) const { return ToUtc().ticks == other.ToUtc().ticks; }
};

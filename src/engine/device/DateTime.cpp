/*
 * Keeps a moment as ticks since the start of the year 1 with a kind, UTC, local or unspecified,
 * and converts it to and from calendar parts, Unix seconds, text and a single number. Changes
 * between UTC and local go through `ZoneTicks`, which asks the system how far the zone is ahead at
 * that moment. `Now` builds on `UtcNow`, so a clock set by `SetClock` governs both.
 */
#include "engine/device/DateTime.h"

#include <chrono>
#include <ctime>

#include "engine/reflect/Register.h"

namespace {
constexpr int64_t kTicksPerSecond = TimeSpan::kTicksPerSecond;
constexpr int64_t kSecondsUntil1970 = 62135596800;
// The two highest bits carry the kind in `ToBinary`, so ticks have to stay below them.
constexpr int64_t kUtcFlag = int64_t(1) << 62;
constexpr int64_t kLocalFlag = int64_t(1) << 63;

// While empty, the system's clock counts.
std::function<DateTime()> clockInPlace;

int64_t Clamp(int64_t ticks) {
  return std::clamp<int64_t>(ticks, 0, DateTime::Max().ticks);
}

// How far local time is ahead of UTC.
int64_t ZoneTicks(int64_t utcTicks) {
  // Expects UTC, as the distance changes with daylight saving time. It is 0 if the system can't
  // tell.
  time_t seconds = utcTicks / kTicksPerSecond - kSecondsUntil1970;
  tm local{};
  return localtime_r(&seconds, &local) ? local.tm_gmtoff * kTicksPerSecond : 0;
}

/// Reads a text from left to right; once something doesn't fit, all that follows fails.
struct Reader {
  std::string_view rest;
  bool fits = true;

  bool Skip(char c) {
    if (!fits || !rest.starts_with(c)) return false;
    rest.remove_prefix(1);
    return true;
  }
  // Unlike `Skip`, which leaves `fits` alone for optional characters, a miss here fails the whole
  // reading.
  void Expect(char c) { fits = Skip(c); }
  // Takes exactly `count` digits. After a failure the value means nothing, so callers must look at
  // `fits` before they use it.
  int Digits(size_t count) {
    int value = 0;
    fits = fits && rest.size() >= count;
    for (size_t i = 0; fits && i < count; ++i) {
      fits = rest[i] >= '0' && rest[i] <= '9';
      value = value * 10 + (rest[i] - '0');
    }
    if (fits) rest.remove_prefix(count);
    return value;
  }
};

bool Exists(const DateTime::Parts& p) {
  // `From` doesn't check its parts, so 30 February has to be caught here.
  std::chrono::year_month_day date(std::chrono::year(p.year), std::chrono::month(p.month),
                                   std::chrono::day(p.day));
  return p.year >= 1 && date.ok() && p.hour < 24 && p.minute < 60 && p.second < 60;
}

bool ReadDate(const JsonValue& json, DateTime& date) {
  auto read = DateTime::Parse(json.AsText());
  if (read) date = *read;
  return read.has_value();
}
void WriteDate(const DateTime& date, JsonWriter& json) {
  json.Text(date.ToText());
}
REGISTER_CONVERSION(DateTime, "a date and time as \"2026-12-24T18:30:00Z\"", ReadDate, WriteDate);
}  // namespace

TimeSpan TimeSpan::FromSeconds(double seconds) {
  return {int64_t(std::llround(seconds * kTicksPerSecond))};
}

DateTime DateTime::UtcNow() {
  if (clockInPlace) return clockInPlace().ToUtc();
  using Ticks = std::chrono::duration<int64_t, std::ratio<1, kTicksPerSecond>>;
  auto since1970 = std::chrono::system_clock::now().time_since_epoch();
  return {
      std::chrono::duration_cast<Ticks>(since1970).count() + kSecondsUntil1970 * kTicksPerSecond,
      Kind::Utc};
}

DateTime DateTime::Now() {
  return UtcNow().ToLocal();
}

void DateTime::SetClock(std::function<DateTime()> utcNow) {
  clockInPlace = std::move(utcNow);
}

DateTime DateTime::From(Parts p, Kind kind) {
  std::chrono::sys_days date(std::chrono::year_month_day(
      std::chrono::year(p.year), std::chrono::month(p.month), std::chrono::day(p.day)));
  int64_t seconds = int64_t(date.time_since_epoch().count()) * 86400 + kSecondsUntil1970 +
                    p.hour * 3600 + p.minute * 60 + p.second;
  return {Clamp(seconds * kTicksPerSecond), kind};
}

DateTime DateTime::FromUnixSeconds(int64_t seconds) {
  // Limited before the multiplication, which could otherwise overflow.
  seconds =
      std::clamp(seconds, -kSecondsUntil1970, Max().ticks / kTicksPerSecond - kSecondsUntil1970);
  return {(seconds + kSecondsUntil1970) * kTicksPerSecond, Kind::Utc};
}

DateTime DateTime::FirstAfter(const DateTime& moment, std::span<const DateTime> all) {
  // The moments may come in any order. If none is strictly later, the answer is `Max()`.
  DateTime first = Max();
  for (const DateTime& each : all) {
    if (each > moment) first = std::min(first, each);
  }
  return first;
}

int64_t DateTime::ToUnixSeconds() const {
  return ToUtc().ticks / kTicksPerSecond - kSecondsUntil1970;
}

DateTime::Parts DateTime::ToParts() const {
  int64_t seconds = ticks / kTicksPerSecond;
  std::chrono::year_month_day date{
      std::chrono::sys_days(std::chrono::days(seconds / 86400 - kSecondsUntil1970 / 86400))};
  // 3725 seconds into the day give 1 hour, 2 minutes and 5 seconds.
  int ofDay = int(seconds % 86400);
  return {int(date.year()),          int(unsigned(date.month())),
          int(unsigned(date.day())), ofDay / 3600,
          ofDay / 60 % 60,           ofDay % 60};
}

DateTime DateTime::ToUtc() const {
  // An unspecified time is taken for UTC, its ticks unchanged.
  if (kind != Kind::Local) return {ticks, Kind::Utc};
  // The zone's distance holds at the moment itself, which the first guess is near enough to.
  int64_t guess = ticks - ZoneTicks(ticks);
  // Local 12:00 in a zone two hours ahead is first guessed as 10:00 UTC, and the distance is then
  // asked for that moment. Around a change of the clocks the two answers can differ.
  return {Clamp(ticks - ZoneTicks(guess)), Kind::Utc};
}

DateTime DateTime::ToLocal() const {
  if (kind == Kind::Local) return *this;
  return {Clamp(ticks + ZoneTicks(ticks)), Kind::Local};
}

std::string DateTime::ToText() const {
  Parts p = ToParts();
  std::string text = fmt::format("{:04}-{:02}-{:02}T{:02}:{:02}:{:02}.{:07}", p.year, p.month,
                                 p.day, p.hour, p.minute, p.second, ticks % kTicksPerSecond);
  if (kind == Kind::Utc) text += 'Z';
  if (kind == Kind::Local) {
    // Local 12:00 that is 10:00 UTC gives 120 and "+02:00"; -210 gives "-03:30". The sign is
    // written apart, hence the absolute values.
    int64_t minutes = (ticks - ToUtc().ticks) / kTicksPerSecond / 60;
    text += fmt::format("{}{:02}:{:02}", minutes < 0 ? '-' : '+', std::abs(minutes) / 60,
                        std::abs(minutes) % 60);
  }
  return text;
}

std::optional<DateTime> DateTime::Parse(std::string_view text) {
  Reader reader{text};
  Parts p;
  p.year = reader.Digits(4);
  reader.Expect('-');
  p.month = reader.Digits(2);
  reader.Expect('-');
  p.day = reader.Digits(2);
  int64_t fraction = 0;
  // A date alone will do; its time is then midnight. Seconds and their fraction may be missing
  // too.
  if (reader.Skip('T') || reader.Skip(' ')) {
    p.hour = reader.Digits(2);
    reader.Expect(':');
    p.minute = reader.Digits(2);
    if (reader.Skip(':')) p.second = reader.Digits(2);
    if (reader.Skip('.')) {
      // The first digit counts tenths: ".25" adds two tenths and five hundredths of a second. A
      // point needs at least one digit after it.
      int64_t worth = kTicksPerSecond / 10;
      do {
        fraction += reader.Digits(1) * worth;
        worth /= 10;  // what is finer than a tick doesn't count
      } while (reader.fits && !reader.rest.empty() && std::isdigit(uint8_t(reader.rest[0])));
    }
  }
  int64_t zone = 0;
  Kind kind = Kind::Unspecified;
  if (reader.Skip('Z')) {
    kind = Kind::Utc;
  } else if (int sign = reader.Skip('+') ? 1 : reader.Skip('-') ? -1 : 0) {
    kind = Kind::Local;
    int hours = reader.Digits(2);
    // The colon is optional, so "+0200" reads like "+02:00".
    reader.Skip(':');
    zone = sign * (hours * 60 + reader.Digits(2)) * 60 * kTicksPerSecond;
  }
  // Failures gather until here. Text left over is refused too, and `From` may only see parts that
  // exist.
  if (!reader.fits || !reader.rest.empty() || !Exists(p)) return std::nullopt;
  DateTime read = From(p, kind);
  read.ticks += fraction;
  if (kind != Kind::Local) return read;
  // The digits belong to the zone in the text: "12:00+02:00" is 10:00 UTC, which then becomes
  // local time on this device.
  return DateTime{Clamp(read.ticks - zone), Kind::Utc}.ToLocal();
}

// Local times are kept as their moment, so that they survive a move to another zone.
int64_t DateTime::ToBinary() const {
  if (kind == Kind::Local) return ToUtc().ticks | kLocalFlag;
  return kind == Kind::Utc ? ticks | kUtcFlag : ticks;
}

DateTime DateTime::FromBinary(int64_t binary) {
  // With the flags removed and the rest clamped, any number gives a time within the range.
  int64_t ticks = Clamp(binary & ~(kUtcFlag | kLocalFlag));
  if (binary & kLocalFlag) return DateTime{ticks, Kind::Utc}.ToLocal();
  return {ticks, binary & kUtcFlag ? Kind::Utc : Kind::Unspecified};
}

DateTime DateTime::operator+(TimeSpan span) const {
  int64_t sum;
  // A sum too large for 64 bits ends at the limit the span points to. The kind stays, and a local
  // time moves by the span without regard to clock changes in between.
  if (__builtin_add_overflow(ticks, span.ticks, &sum)) sum = span.ticks < 0 ? 0 : Max().ticks;
  return {Clamp(sum), kind};
}

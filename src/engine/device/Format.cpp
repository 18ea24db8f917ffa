/*
 * Writes numbers and dates through ICU and fills them into text patterns. `Text` walks a pattern
 * from brace to brace and gives each value to `One`, which picks `Number` or `Date` by the type it
 * holds. Finished number formatters are kept for each pair of format and language; the current
 * language is one shared setting that serves where a caller names none.
 */
#include "engine/device/Format.h"

#include <unicode/locid.h>
#include <unicode/numberformatter.h>
#include <unicode/smpdtfmt.h>

#include <charconv>

namespace {
std::string currentLanguage = "en";

icu::Locale LocaleOf(const std::string& language) {
  return language.empty() ? icu::Locale::getEnglish() : icu::Locale(language.c_str());
}

// Making a formatter takes far longer than using it, and counters use theirs every frame.
const icu::number::LocalizedNumberFormatter& Formatter(std::string_view how,
                                                       const std::string& language) {
  static std::map<std::pair<std::string, std::string>, icu::number::LocalizedNumberFormatter> made;
  // The key holds the language too, so a change of language needs no clearing. A map's entries
  // don't move when others are added, so references handed out earlier stay good.
  auto [place, isNew] = made.try_emplace({std::string(how), language});
  if (!isNew) return place->second;

  using namespace icu::number;
  int digits = -1;
  // Reads the digits after the letter: "N0" gives 0, while a plain "N" leaves -1, which means two
  // decimals for N and F, and a width of one for D.
  std::from_chars(how.data() + std::min<size_t>(1, how.size()), how.data() + how.size(), digits);
  auto formatter = NumberFormatter::withLocale(LocaleOf(language)).roundingMode(UNUM_ROUND_HALFUP);
  char kind = how.empty() ? 'G' : how[0];
  if (kind == 'N' || kind == 'F') {
    formatter = formatter.precision(Precision::fixedFraction(digits < 0 ? 2 : digits))
                    .grouping(kind == 'N' ? UNUM_GROUPING_ON_ALIGNED : UNUM_GROUPING_OFF);
  } else if (kind == 'D') {
    formatter = formatter.precision(Precision::integer())
                    .grouping(UNUM_GROUPING_OFF)
                    .integerWidth(IntegerWidth::zeroFillTo(std::max(1, digits)));
  } else {
    formatter = formatter.precision(Precision::maxFraction(15)).grouping(UNUM_GROUPING_OFF);
  }
  return place->second = formatter;
}

std::string One(const FormatValue& given, std::string_view how) {
  if (auto* text = std::get_if<std::string>(&given.value)) return *text;
  if (auto* time = std::get_if<DateTime>(&given.value)) return Format::Date(*time, how);
  if (auto* part = std::get_if<double>(&given.value)) return Format::Number(*part, how);
  int64_t whole = std::get<int64_t>(given.value);
  // Written without a detour through `double`, which holds whole numbers exactly only up to 2^53:
  // 9007199254740993 would end in 2.
  return how.empty() ? fmt::format("{}", whole) : Format::Number(double(whole), how);
}
}  // namespace

void Format::SetLanguage(std::string language) {
  currentLanguage = std::move(language);
}
const std::string& Format::Language() {
  return currentLanguage;
}

std::string Format::Number(double value, std::string_view how, const std::string& language) {
  UErrorCode status = U_ZERO_ERROR;
  std::string text;
  Formatter(how, language).formatDouble(value, status).toString(status).toUTF8String(text);
  // In English, -0.4 with "F0" is rounded to "-0".
  return text == "-0" ? "0" : text;
}

std::string Format::Date(DateTime time, std::string_view how, const std::string& language) {
  if (how.empty() || how == "O") return time.ToText();
  UErrorCode status = U_ZERO_ERROR;
  std::unique_ptr<icu::DateFormat> format;
  if (how == "d") {
    format.reset(icu::DateFormat::createDateInstance(icu::DateFormat::kShort, LocaleOf(language)));
  } else {
    format = std::make_unique<icu::SimpleDateFormat>(
        icu::UnicodeString::fromUTF8({how.data(), int(how.size())}), LocaleOf(language), status);
  }
  // A pattern that ICU refuses still gives a readable date.
  if (!format || U_FAILURE(status)) return time.ToText();
  // The time's own parts are shown, in whatever zone they were counted.
  format->setTimeZone(*icu::TimeZone::getGMT());
  icu::UnicodeString text;
  std::string utf8;
  // Relabelled as UTC without changing the ticks, so a local 18:30 is shown as 18:30.
  DateTime asItStands{time.ticks, DateTime::Kind::Utc};
  return format->format(double(asItStands.ToUnixSeconds()) * 1000, text).toUTF8String(utf8);
}

std::string Format::Text(std::string_view pattern, const std::vector<FormatValue>& values) {
  std::string text;
  while (!pattern.empty()) {
    size_t brace = pattern.find_first_of("{}");
    text += pattern.substr(0, brace);
    if (brace == std::string_view::npos) break;
    pattern.remove_prefix(brace);
    if (pattern.starts_with("{{") || pattern.starts_with("}}")) {
      text += pattern[0];
      pattern.remove_prefix(2);
      continue;
    }
    size_t end = pattern.find('}');
    size_t index = 0;
    // Without a closing brace this is empty, so no number is found and the brace is kept as text.
    std::string_view inside = pattern.substr(1, end == std::string_view::npos ? 0 : end - 1);
    auto [rest, error] = std::from_chars(inside.data(), inside.data() + inside.size(), index);
    std::string_view how(rest, inside.data() + inside.size() - rest);
    if (pattern[0] == '}' || error != std::errc() || index >= values.size() ||
        !(how.empty() || how[0] == ':')) {
      // Just the one brace is passed over, and the search goes on right behind it: with two
      // values, "{5}" comes out as "{5}", piece by piece.
      text += pattern[0];
      pattern.remove_prefix(1);
      continue;
    }
    // Drops the colon: "{1:N0}" has left ":N0" behind its index, and "N0" is handed on.
    text += One(values[index], how.substr(std::min<size_t>(1, how.size())));
    pattern.remove_prefix(end + 1);
  }
  return text;
}

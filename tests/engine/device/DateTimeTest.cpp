/*
 * Checks how DateTime reads, writes, compares and keeps to its limits, and how Format writes
 * numbers, dates and patterns, largely from tables of input and expected text. Local times depend
 * on the process's time zone, so a test that needs a certain one holds a Zone until its end.
 */
#include "engine/device/DateTime.h"
#include "engine/device/Format.h"

namespace {
/// The device's time zone, for one test.
struct Zone {
  explicit Zone(const char* name) {
    setenv("TZ", name, 1);
    tzset();
  }
  ~Zone() {
    unsetenv("TZ");
    tzset();
  }
};
}  // namespace

TEST(DateTime, TextsReadBackAsTheSameMoment) {
  // The sign counts westward: CET-1 is one hour ahead of UTC, and the rules add summer time. The
  // last two texts carry the offsets that this zone has in July and December.
  Zone zone("CET-1CEST,M3.5.0,M10.5.0/3");
  for (const char* text :
       {"0001-01-01T00:00:00.0000000", "9999-12-31T23:59:59.9999999Z",
        "2024-02-29T12:00:00.1234567Z", "1969-12-31T23:59:59.9999999Z",
        "2026-07-01T00:00:00.0000000+02:00", "2026-12-01T00:00:00.0000000+01:00"}) {
    auto read = DateTime::Parse(text);
    ASSERT_TRUE(read) << text;
    EXPECT_EQ(read->ToText(), text);
    // The binary form has to keep the kind of time as well: none, Z or an offset.
    DateTime binary = DateTime::FromBinary(read->ToBinary());
    EXPECT_EQ(binary.ToText(), text);
  }
}

TEST(DateTime, ReadsWhatOthersWriteAndNothingElse) {
  Zone zone("UTC");
  // Digits past the seventh are cut, not rounded: .123456789 ends in 4567. An offset is converted
  // to the device's zone: 18:30 at -0500 is 23:30, written with +00:00 and not Z.
  const std::pair<const char*, const char*> cases[] = {
      {"2026-12-24", "2026-12-24T00:00:00.0000000"},
      {"2026-12-24T18:30Z", "2026-12-24T18:30:00.0000000Z"},
      {"2026-12-24 18:30:05.5Z", "2026-12-24T18:30:05.5000000Z"},
      {"2026-12-24T18:30:05.123456789Z", "2026-12-24T18:30:05.1234567Z"},
      {"2026-12-24T18:30:00-0500", "2026-12-24T23:30:00.0000000+00:00"}};
  for (auto [text, expected] : cases) {
    auto read = DateTime::Parse(text);
    ASSERT_TRUE(read) << text;
    EXPECT_EQ(read->ToText(), expected);
  }
  for (const char* text :
       {"", "2026", "2026-02-29", "2026-13-01", "0000-01-01", "2026-12-24T24:00:00",
        "2026-12-24T18:30:00.Z", "2026-12-24T18:30:00Zz", "tomorrow"}) {
    EXPECT_FALSE(DateTime::Parse(text)) << text;
  }
}

TEST(DateTime, ComparesMomentsAndStaysWithinItsYears) {
  Zone zone("CET-1");
  DateTime utc = DateTime::From({2026, 12, 24, 18, 30, 0});
  EXPECT_EQ(utc.ToLocal(), utc);
  EXPECT_EQ(utc.ToLocal().ToParts().hour, 19);
  // From 18:30 on the 24th to midnight on the 27th are 2 days, 5 hours and 30 minutes. Hours gives
  // what the days leave over, not 53.
  EXPECT_EQ((DateTime::From({2026, 12, 27, 0, 0, 0}) - utc).Days(), 2);
  EXPECT_EQ((DateTime::From({2026, 12, 27, 0, 0, 0}) - utc).Hours(), 5);
  EXPECT_LT((utc - DateTime::Max()).Days(), 0);
  // Four million days are more than the years 1 to 9999 hold, so the sum stops at the end.
  EXPECT_EQ(DateTime::Max() + TimeSpan::FromDays(4'000'000), DateTime::Max());
  EXPECT_EQ((DateTime::Min() - TimeSpan{INT64_MAX}).ticks, 0);
}

TEST(Format, NumbersAndDatesFollowTheLanguage) {
  // Halves go away from zero: 2.5 gives 3, and -1234.5 gives -1,235. D2 is a least width, so
  // longer numbers stay whole.
  const std::tuple<double, const char*, const char*, const char*> cases[] = {
      {12500, "N0", "en", "12,500"},    {12500, "N0", "de", "12.500"},
      {1250, "N0", "es", "1.250"},      {-1234.5, "N0", "en", "-1,235"},
      {2.5, "N0", "en", "3"},           {0.25, "F1", "de", "0,3"},
      {0.25, "F1", "", "0.3"},          {7, "D2", "en", "07"},
      {1234567, "D2", "en", "1234567"}, {3.25, "", "de", "3,25"},
      {0.004, "N", "en", "0.00"}};
  for (auto [value, how, language, expected] : cases) {
    EXPECT_EQ(Format::Number(value, how, language), expected) << value << how << language;
  }
  DateTime day = DateTime::From({2026, 3, 5, 23, 59, 59});
  EXPECT_EQ(Format::Date(day, "MMMM dd, yyyy", "en"), "March 05, 2026");
  EXPECT_EQ(Format::Date(day, "MMMM dd, yyyy", "de"), "März 05, 2026");
}

TEST(Format, FillsInWhatThereIsAndLeavesSlipsVisible) {
  // A place with no argument, an unknown name or no closing brace stays as written; doubled braces
  // give one.
  const std::pair<const char*, const char*> cases[] = {{"{0} / {1:N0}", "5 / 1,000"},
                                                       {"{1} before {0}", "1000 before 5"},
                                                       {"{{0}} {0}", "{0} 5"},
                                                       {"{2} {x} {0", "{2} {x} {0"},
                                                       {"{0:D3}", "005"},
                                                       {"}1", "}1"},
                                                       {"", ""}};
  for (auto [pattern, expected] : cases) EXPECT_EQ(Format::Text(pattern, {5, 1000}), expected);
  EXPECT_EQ(Format::Text("{0}#{1:D4}", {"Kiko", 42}), "Kiko#0042");
}

/*
 * Checks the short texts for remaining time and the keys under which card and tutorial texts are
 * looked up. The time texts are compared in a full and a condensed form, from a span, from plain
 * seconds and from a moment on a clock that stands still.
 */
#include "core/DateTimeExtensions.h"
#include "protocol/collection/CardDbRecord.h"
#include "protocol/tutorial/FtueRecord.h"
#include "ui/kit/LocalizationUtilities.h"

namespace {
using namespace DateTimeExtensions;

TEST(TimeTextsTest, TheLastUnitCountsTheOneThatHasBegun) {
  constexpr int minute = 60, hour = 60 * minute, day = 24 * hour;
  // The last unit shown is rounded down and then raised by one. 90 seconds are one whole minute,
  // so "2m"; exactly an hour is "1h 1m" in full, but "2h" condensed, where hours come last. One
  // second less carries over to "1h 0m" and "1h". Negative spans read like zero.
  const struct {
    int seconds;
    const char *full, *condensed;
  } cases[] = {
      {0, "1m", "1m"},
      {30, "1m", "1m"},
      {90, "2m", "2m"},
      {hour - minute - 1, "59m", "59m"},
      {hour - 1, "1h 0m", "1h"},
      {hour, "1h 1m", "2h"},
      {day - hour - 1, "23h 0m", "23h"},
      {day - 30, "1d 0h 0m", "1d 0h"},
      {day, "1d 0h 1m", "1d 1h"},
      {5 * day - 30, "5d 0h 0m", "5d 0h"},
      {2 * day + 5 * hour + 10 * minute, "2d 5h 11m", "2d 6h"},
      {-90, "1m", "1m"},
      {-3 * day, "1m", "1m"},
  };
  for (const auto& [seconds, full, condensed] : cases) {
    const TimeSpan span = TimeSpan::FromSeconds(seconds);
    EXPECT_EQ(TimespanToTimeRemainingString(span, false), full);
    EXPECT_EQ(TimespanToTimeRemainingString(span, true), condensed);
    EXPECT_EQ(SecondsToTimeRemaining(seconds), full);
  }
}

TEST(TimeTextsTest, CountsFromNowInAnyTimeZone) {
  const DateTime now = DateTime::From({2026, 12, 24, 18});
  // The clock belongs to the type and outlives this test, so it has to be reset at the end.
  DateTime::SetClock([now] { return now; });
  EXPECT_EQ(ToTimeRemainingString((now + TimeSpan::FromHours(3)).ToLocal(), false), "3h 1m");
  DateTime::SetClock({});
}

TEST(TextKeysTest, AreThoseOfTheTextTable) {
  CardDbRecord card;
  card.card_class = CardClassDuvo;
  card.canonical_name = "Spike";
  EXPECT_EQ(LocalizationUtilities::GetCardNameLocKey(card), "card.name.CardClassDuvo.Spike");
  EXPECT_EQ(LocalizationUtilities::GetCardDescriptionLocKey(card),
            "card.description.CardClassDuvo.Spike");
  FtueRecord hint;
  hint.ID = "Decks";
  // The index counts from 0 and the key from 1; -1 asks for the key without a number.
  EXPECT_EQ(LocalizationUtilities::GetFtueTextLocKey(hint, 0), "ftue.text.Decks1");
  EXPECT_EQ(LocalizationUtilities::GetFtueTextLocKey(hint, -1), "ftue.text.Decks");
}
}  // namespace

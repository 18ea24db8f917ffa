/*
 * Checks the ranks page in a running game by dispatching answers to it and reading what it shows.
 * One test counts the requests the page sends when a board's reset time has passed, the other
 * follows the places of live matches from update to update.
 */
#include <gtest/gtest.h>

#include "core/GameEventDispatcher.h"
#include "menu/dashboard/WidgetCarouselSpectate.h"
#include "protocol/players/LeaderboardCommands.h"
#include "tests/harness/Game.h"
#include "ui/ways/GoTo.h"

namespace {
TEST(RanksPage, ABoardThatIsLateWithItsResetIsNotAskedForInAHurry) {
  harness::Game game;
  harness::Phone& phone = game.Begin();
  phone.Tap("RanksTab");
  phone.See("LeftColumn > TextRank");
  // Opening the page may ask by itself, so only requests after this point matter.
  const size_t asked = game.Received("GetLeaderboardsRequest").size();

  GetLeaderboardsResponse late{.Leaderboards = LeaderboardMap()};
  // This is one second after the beginning of 1970, so the reset is long overdue in each answer.
  late.Leaderboards->Place("TavosToday") = {.Name = "TavosToday", .UnixExpireTime = 1};
  const auto hearsTheOldTime = [&] {
    phone.Container().DispatchEvent(late);
    game.Play(1);
  };
  for (int i = 0; i < 3; ++i) hearsTheOldTime();
  EXPECT_EQ(phone.TextOf("ResetTimer"), "---");
  EXPECT_EQ(game.Received("GetLeaderboardsRequest").size(), asked);
}

TEST(RanksPage, AMatchKeepsItsPlaceWhileItCanBeSeen) {
  harness::Game game;
  harness::Phone& phone = game.Begin();
  phone.Tap("RanksTab");
  Object& rows = phone.See("MatchRows");
  const auto after = [&](const auto& event) {
    phone.Container().DispatchEvent(event);
    game.Frame();
    std::string shown;
    for (const Object* row : rows.Children()) {
      // Each row ends with a bar, so an empty row shows as a bar alone.
      for (auto* button : row->FindAll<WidgetCarouselSpectateButton>()) shown += button->MatchId();
      shown += "|";
    }
    return shown;
  };
  const auto list = [&](std::string_view ids) {
    LobbyUpdateResponse lobby;
    for (const char id : ids) lobby.match_info_list.push_back({.id = {id}});
    return after(lobby);
  };
  // A row holds three matches, so seven of them fill two rows and begin a third.
  EXPECT_EQ(list("abcdefg"), "abc|def|g|");
  const Ref<WidgetCarouselSpectateButton> last =
      rows.Child(2)->Find<WidgetCarouselSpectateButton>();
  // Of the old ones b and g are left and stay where they are, h moves into the place of a, and the
  // emptied middle row remains.
  EXPECT_EQ(list("ghb"), "hb||g|") << "a new one takes the first free place";
  // Only when the page is opened anew do the matches close up.
  EXPECT_EQ(after(TabChangedEvent{MenuPage::LeaderboardAndTV}), "hbg|");
  // The button of g has moved along and wasn't built again.
  EXPECT_EQ(rows.FindAll<WidgetCarouselSpectateButton>().back(), last.Get());
  EXPECT_EQ(list(""), "|");
}
}  // namespace

#include <gtest/gtest.h>

#include "core/GameEventDispatcher.h"
#include "menu/dashboard/WidgetCarouselSpectate.h"
#include "protocol/players/LeaderboardCommands.h"
#include "tests/harness/Game.h"

namespace {
TEST(RanksPage, ABoardThatIsLateWithItsResetIsNotAskedForInAHurry) {
  harness::Game game;
  harness::Phone& phone = game.Begin();
  phone.Tap("RanksTab");
  phone.See("LeftColumn > TextRank");
  const size_t asked = game.Received("GetLeaderboardsRequest").size();

  GetLeaderboardsResponse late{.Leaderboards = LeaderboardMap()};
  late.Leaderboards->Place("TavosToday") = {.Name = "TavosToday", .UnixExpireTime = 1};
  const auto hearsTheOldTime = [&] {
    phone.Container().DispatchEvent(late);
    game.Play(1);
  };
  for (int i = 0; i < 3; ++i) hearsTheOldTime();
  EXPECT_EQ(phone.TextOf("ResetTimer"), "---");
  EXPECT_EQ(game.Received("GetLeaderboardsRequest").size(), asked);
}

TEST(RanksPage, AMatchKeepsItsButtonWhenItsRowGoes) {
  harness::Game game;
  harness::Phone& phone = game.Begin();
  phone.Tap("RanksTab");
  Object& rows = phone.See("MatchRows");
  const auto list = [&](std::string_view ids) {
    LobbyUpdateResponse lobby;
    for (const char id : ids) lobby.match_info_list.push_back({.id = {id}});
    phone.Container().DispatchEvent(lobby);
    game.Frame();
    std::string shown;
    for (const Object* row : rows.Children()) {
      for (auto* button : row->FindAll<WidgetCarouselSpectateButton>()) shown += button->MatchId();
      shown += "|";
    }
    return shown;
  };
  EXPECT_EQ(list("abcdefg"), "abc|def|g|");
  const Ref<WidgetCarouselSpectateButton> last =
      rows.Child(2)->Find<WidgetCarouselSpectateButton>();
  EXPECT_EQ(list("gb"), "gb|");
  EXPECT_EQ(rows.Find<WidgetCarouselSpectateButton>(), last.Get());
  EXPECT_EQ(list(""), "|");
}
}  // namespace

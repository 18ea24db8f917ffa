/*
 * Checks three small pieces of the menu by their static functions alone, without a game or a
 * screen: the header colour between two pages, the choice and order of live matches, and the text
 * key for a friend's presence. Each test feeds in plain values and compares the result.
 */
#include <gmock/gmock.h>

#include "menu/dashboard/WidgetCarouselSpectate.h"
#include "menu/navigation/NavigationBars.h"
#include "menu/people/ContactInteractions.h"

namespace {
TEST(DashboardHeader, BlendsTheColoursOfNeighbouringPages) {
  const std::vector<Color> colors{{0, 0, 0, 0}, {1, 0, 0, 1}, {0, 1, 0, 1}};
  // The positions 0 to 1 span all pages. With three colours there are two gaps, so 0.25 lies at
  // 0.25 * 2 = 0.5, halfway from the first to the second. Outside the range the nearest end holds,
  // and what is not a number gives the first colour.
  const std::pair<float, Color> cases[] = {{0, colors[0]},
                                           {0.25f, {0.5f, 0, 0, 0.5f}},
                                           {0.5f, colors[1]},
                                           {1, colors[2]},
                                           {-0.1f, colors[0]},
                                           {1.2f, colors[2]},  // while the pages spring back
                                           {std::nanf(""), colors[0]}};
  for (const auto& [position, color] : cases)
    EXPECT_TRUE(DashboardHeader::ColorAt(colors, position) == color) << position;
  // A single page has no neighbour to blend with, whatever the position.
  EXPECT_TRUE(DashboardHeader::ColorAt(std::span(colors).first(1), 0.7f) == colors[0]);
}

TEST(LiveMatches, ThoseNearestToTheirEndComeFirst) {
  const auto select = [](std::vector<std::vector<int32_t>> scores) {
    std::vector<MatchInfo> matches;
    // The id is the place in the input, so "10" means that the second match comes first.
    for (auto& each : scores)
      matches.push_back(
          {.id = std::to_string(matches.size()), .names = {"a", "b"}, .scores = each});
    std::string order;
    for (const MatchInfo& each : WidgetCarouselSpectate::SelectMatches(matches)) order += each.id;
    return order;
  };
  EXPECT_EQ(select({{18, 25}, {21, 30}}), "10");
  EXPECT_EQ(select({{19, 19, 19}, {19, 10}, {19, 19}}), "210");
  // The match without scores isn't among the chosen, and equal ones keep their order.
  EXPECT_EQ(select({{}, {1, 1}, {1, 1}, {1, 1}}), "123");
}

TEST(ContactInteractions, SaysWhatAFriendIsDoing) {
  using enum PlayerVisibility;
  // Being invisible outweighs everything, and a match outweighs the friend's own text, which is
  // shown as it is. Only when both are missing does the plain online key remain.
  const std::pair<PlayerContactPresence, std::string> cases[] = {
      {{PlayerInvisible, "soup", {"m", GameType::Ranked}}, "menus.contacts.offline"},
      {{PlayerOnline, "", {}}, "menus.contacts.online"},
      {{PlayerOnline, "soup", {}}, "soup"},
      {{PlayerOnline, "soup", {"m", GameType::Tutorial}}, "menus.contacts.statusTutorial"},
      {{PlayerOnline, "", {"m", GameType::Ranked, true}}, "menus.contacts.statusSpectating"},
      {{PlayerOnline, "", {"m", GameType::Journey}}, "menus.contacts.statusPlayingGame"}};
  for (const auto& [presence, key] : cases)
    EXPECT_EQ(ContactInteractions::StatusKey(presence), key);
}
}  // namespace

// What the player looks at stays when the server tells the same again, as after every cut: rows
// that are made anew blink.
#include "data/DatabaseLoader.h"
#include "tests/harness/Game.h"

namespace {
struct View {
  const char* name;
  std::vector<const char*> way;
  const char* row;
};

class ToldAgain : public testing::TestWithParam<View> {};

TEST_P(ToldAgain, ItsRowsStay) {
  harness::Game game;
  harness::Phone& phone = game.Begin();
  for (const char* step : GetParam().way) phone.Tap(step);
  const Ref<Object> row(phone.See(GetParam().row));
  phone.Service<DatabaseLoader>().RequestDatabases();
  game.Play(3);
  EXPECT_TRUE(row);
}

INSTANTIATE_TEST_SUITE_P(
    , ToldAgain,
    testing::Values(View{"Missions", {"Missions"}, "Static Hair"},
                    View{"News", {"News"}, "Magic Hour"},
                    View{"Tournament", {"EventsTab", "Turbo Draft"}, "PVPChallengeScreen > 120"},
                    View{"Emotes", {"CollectionTab", "EmotesToggle"}, "Slot_*[2]"}),
    [](const auto& info) { return std::string(info.param.name); });
}  // namespace

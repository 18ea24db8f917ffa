/*
 * Checks how practice opponents are dealt into rows, and that options opened with a choice of
 * modes lead to the team builder.
 */
#include <gtest/gtest.h>

#include "core/scenes/ScreenManager.h"
#include "modes/practice/PracticeOptionsPayload.h"
#include "tests/harness/Game.h"

TEST(PracticeOptions, EveryOpponentHasAPlaceInTheRows) {
  // The lengths add up to the opponents: 11 gives 5 + 3 + 3, and 15 gives 4 + 4 + 4 + 3.
  const std::pair<int, std::vector<int>> cases[] = {
      {1, {1}}, {9, {3, 3, 3}}, {11, {5, 3, 3}}, {15, {4, 4, 4, 3}}, {16, {4, 4, 4, 4}}};
  for (const auto& [opponents, rows] : cases) {
    EXPECT_EQ(PracticeOptionsPayload::RowLengths(opponents), rows) << opponents;
  }
}

TEST(PracticeOptions, WithAChoiceOfModesTheTeamBuilderCanBePractised) {
  harness::Game game;
  harness::Phone& phone = game.Begin();
  phone.Service<ScreenManager>().Get<PracticeOptionsPayload>([](PracticeOptionsPayload& options) {
    options.Initialize(true);
    options.Open();
  });
  phone.Tap("Drafted");
  phone.Tap("Main");
  phone.See("GroupOffer > Title");
}

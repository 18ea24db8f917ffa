/*
 * Checks the figures worked out from a deck: cards by cost, the expected hand and coins by day,
 * and the rows of the team banner. The functions are called as static methods on hand-made
 * records, with no game behind them.
 */
#include <gtest/gtest.h>

#include "collection/decks/DeckTeamCosmeticsBanner.h"
#include "collection/decks/ExpectedCardsOnDayGraph.h"

namespace {
using Pips = std::vector<PipGraphColumnData>;

CardDbRecord FigureCard(std::string name, int cost, CardType type = CardType::Friend) {
  return {.canonical_name = std::move(name), .card_type = type, .cost = cost};
}

// The list holds pointers into the given vector, so the vector has to outlive it.
CardList ListOfAll(const std::vector<CardDbRecord>& cards) {
  CardList list;
  for (const CardDbRecord& card : cards) list.push_back(&card);
  return list;
}

TEST(DeckFigures, DearCardsShareTheLastColumnAndReflectionStandsInAllOthers) {
  const std::vector cards{FigureCard("A", 2), FigureCard("B", 2, CardType::Power),
                          FigureCard("C", 9), FigureCard("Reflection", 99, CardType::Power)};
  // Columns stand for costs 1, 2, 3 and 4 or more, each as friends, then powers. C costs 9 and
  // falls in the last; Reflection adds a power to the other three.
  EXPECT_EQ(CardsByCostGraph::Columns(ListOfAll(cards), 4), (Pips{{0, 1}, {1, 2}, {0, 1}, {1, 0}}));
  // The plain mean would be 112 / 4 = 28, so costs are adjusted first.
  EXPECT_FLOAT_EQ(ExpectedCardsOnDayGraph::GetAvgAdjustedCoinCostPerCard(ListOfAll(cards)), 4);
}

TEST(DeckFigures, TheExpectedHandFollowsCostsDrawsAndSuperpowers) {
  // In the case of the halves the hand totals 5, 6, 7, 9, 10, 10. Half of 5 is 2.5, giving 2
  // friends and 3 powers; half of 7 is 3.5, giving 4 and 3. With free cards the later columns are
  // just the new draws.
  const struct {
    const char* what;
    std::vector<CardDbRecord> deck;
    Pips hands;
  } cases[] = {
      {"no cards", {}, {{}, {}}},
      {"one card a day is played from the second on",
       {FigureCard("A", 2)},
       {{5}, {6}, {6}, {7}, {6}, {6}}},
      {"halves go to the even number",
       {FigureCard("A", 9), FigureCard("B", 9, CardType::Power)},
       {{2, 3}, {3, 3}, {4, 3}, {4, 5}, {5, 5}, {5, 5}}},
      {"what is played draws", {FigureCard("Brainiac", 2)}, {{5}, {7}, {9}, {10}}},
      {"free cards are all played, and draw nothing",
       {FigureCard("Brainiac", 0)},
       {{5}, {1}, {1}, {2}}},
  };
  for (const auto& each : cases) {
    EXPECT_EQ(ExpectedCardsOnDayGraph::Columns(ListOfAll(each.deck), int(each.hands.size())),
              each.hands)
        << each.what;
  }
}

TEST(DeckFigures, APiggyBankPaysFromTheFourthDay) {
  const std::vector cards{FigureCard("PiggyBank", 2)};
  for (const auto& [day, coins] : {std::pair{3, 3.f}, {4, 5.f}, {9, 11.f}, {12, 12.f}}) {
    EXPECT_EQ(ExpectedCardsOnDayGraph::GetAdjustedCoinsEarnedToday(ListOfAll(cards), day), coins);
  }
}

TEST(DeckTeam, EveryOtherRowTakesTheOddFriend) {
  const std::map<int, std::vector<int>> rowSizes{
      {0, {}}, {4, {4}}, {5, {2, 3}}, {9, {3, 3, 3}}, {10, {3, 4, 3}}, {11, {3, 4, 3, 1}}};
  for (const auto& [friends, expected] : rowSizes) {
    std::vector<int> sizes;
    for (const int row : DeckTeamCosmeticsBanner::RowsOf(friends)) {
      // Counts on rows in rising order: if an earlier row came back, resize would cut off the
      // later counts, and a skipped row would show as 0.
      sizes.resize(size_t(row) + 1);
      ++sizes.back();
    }
    EXPECT_EQ(sizes, expected) << friends;
  }
}
}  // namespace

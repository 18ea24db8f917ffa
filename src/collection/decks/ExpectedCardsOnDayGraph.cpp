/*
 * Estimates a hand day by day from catalogue records alone. `Columns` carries the hand along: what
 * yesterday's coins couldn't play stays, today's draw is added, and the sum is capped. The average
 * cost decides how many cards are played, and the draw per coin how many more they bring. The
 * steps are static functions without state, so each can be worked out by itself.
 */
#include "collection/decks/ExpectedCardsOnDayGraph.h"

#include <cmath>

#include "core/ServiceLocator.h"
#include "data/cards/CardDatabaseService.h"
#include "engine/reflect/Register.h"

REGISTER_COMPONENT(ExpectedCardsOnDayGraph);

namespace {
/// Cards that bring more cards, by how many they bring on average.
const struct {
  float cards;
  std::vector<std::string_view> names;
} kCardDrawers[] = {
    {2, {"Negatron", "Brainiac", "DoubleTrouble", "Bloomshooter", "Prepare", "Venomous"}},
    {1.6f, {"Waterer"}},
    {1.5f, {"Recruiter", "Rachelle", "Minerva"}},
    {1, {"HighRoller",   "Favoritism",  "MagicBeans",  "PizzaParty",   "LowVoltage",
         "Jolt",         "SeedPacket",  "Subwoofer",   "SpearAttack",  "IP",
         "Makeover",     "Mezzagrowth", "Disturbance", "Disintegrate", "PowerSpike",
         "DoubleDip",    "Generator",   "EnergyBoost", "Campfire",     "Brainstorm",
         "SpellYaLater", "Suspend",     "Swap",        "BouncePad",    "Universal"}},
    {0.8f, {"Pearle"}},
    {0.6f, {"Onecent"}},
    {0.4f, {"PiggyBank"}},
};

/// Cards that bring coins: this many from one day on, and as many again from another.
constexpr struct {
  std::string_view name;
  float coins;
  int firstDay, secondDay;
} kCoinEarners[] = {{"PiggyBank", 1, 4, 9}, {"Universal", 1, 6, 10}, {"Telepath", 0.5f, 5, 9}};

/// The catalogue's 99 stands for a cost that varies, and is about 3.
constexpr int kReflectionDiscount = 96;
}  // namespace

// The number of columns in the graph decides how many days are worked out.
void ExpectedCardsOnDayGraph::InjectData(std::span<const int32_t> cardIds) {
  auto* graph = Get<PipGraphWidget>();
  graph->DisplayCardData(
      Columns(GetService<CardDatabaseService>()->GetRecords(cardIds), graph->GetNumCategories()));
}

// Take ten cards of cost 3, six friends and four powers, none of them in the tables above. Day 1
// draws 4 + 1 = 5, split 3 and 2. One coin and then two buy nothing, so days 2 and 3 hold 6 and 7.
// Day 3's three coins play one card, and day 4 draws two: 7 - 1 + 2 = 8.
std::vector<PipGraphColumnData> ExpectedCardsOnDayGraph::Columns(const CardList& deck, int days) {
  std::vector<PipGraphColumnData> columns(size_t(days), PipGraphColumnData{});
  // Without this, the opening draw would show up as powers, since a share of 0 friends leaves the
  // whole hand to them.
  if (deck.empty()) return columns;
  const int friends = GetNumFriendsInDeck(deck), both = friends + GetNumPowersInDeck(deck);
  // Superpowers among the cards don't count towards the split.
  const float share = both == 0 ? 0 : float(friends) / float(both);
  int hand = 0;
  for (int day = 1; day <= days; ++day) {
    hand = std::min(GetCardsRemainingAfterDay(deck, day - 1, hand) + GetCardsDrawnOnDay(deck, day),
                    MaxCardsInHand);
    // Only the friends are rounded and the powers take the rest, so both add up to the hand.
    const int friendsInHand = int(std::nearbyint(share * float(hand)));
    columns[size_t(day - 1)] = {friendsInHand, hand - friendsInHand};
  }
  return columns;
}

float ExpectedCardsOnDayGraph::GetTotalExpectedCardDrawInDeck(const CardList& deck) {
  float total = 0;
  for (const CardDbRecord* card : deck) {
    for (const auto& drawers : kCardDrawers) {
      if (std::ranges::count(drawers.names, card->canonical_name) > 0) total += drawers.cards;
    }
  }
  return total;
}

float ExpectedCardsOnDayGraph::GetTotalAdjustedCoinCostOfDeck(const CardList& deck) {
  int total = 0;
  for (const CardDbRecord* card : deck) {
    total += card->cost - (card->canonical_name == "Reflection" ? kReflectionDiscount : 0);
  }
  return float(total);
}

float ExpectedCardsOnDayGraph::GetAvgAdjustedCoinCostPerCard(const CardList& deck) {
  if (deck.empty()) return 0;
  return GetTotalAdjustedCoinCostOfDeck(deck) / GetTotalAdjustedCardsInDeck(deck);
}

// If a deck of total cost 120 brings 6 cards, each coin brings 6 / 120 = 0.05.
float ExpectedCardsOnDayGraph::GetAvgCardsDrawnPerCoinSpent(const CardList& deck) {
  const float cost = GetTotalAdjustedCoinCostOfDeck(deck);
  return cost > 0 ? GetTotalExpectedCardDrawInDeck(deck) / cost : 0;
}

int ExpectedCardsOnDayGraph::GetNumFriendsInDeck(const CardList& deck) {
  return int(std::ranges::count(deck, CardType::Friend, &CardDbRecord::card_type));
}

int ExpectedCardsOnDayGraph::GetNumPowersInDeck(const CardList& deck) {
  return int(std::ranges::count(deck, CardType::Power, &CardDbRecord::card_type));
}

// The cap holds for the day's own coins, not for what cards add. On day 9, a PiggyBank and a
// Telepath make it 9 + 2 * 1 + 2 * 0.5 = 12.
float ExpectedCardsOnDayGraph::GetAdjustedCoinsEarnedToday(const CardList& deck, int day) {
  float coins = float(std::min(day, MaxCoinsEarnedAtStartOfDay));
  for (const CardDbRecord* card : deck) {
    for (const auto& earner : kCoinEarners) {
      if (card->canonical_name != earner.name) continue;
      coins += earner.coins * float((day >= earner.firstDay) + (day >= earner.secondDay));
    }
  }
  return coins;
}

int ExpectedCardsOnDayGraph::GetCardsAffordedOnDay(const CardList& deck, int day) {
  const float average = GetAvgAdjustedCoinCostPerCard(deck);
  if (average <= 0) return MaxCardsInHand;
  // Rounded down, as a card can't be bought in part: 5 coins at an average of 2.6 play one card.
  // Coins left over aren't carried to the next day.
  return int(std::floor(GetAdjustedCoinsEarnedToday(deck, day) / average));
}

int ExpectedCardsOnDayGraph::GetCardsRemainingAfterDay(const CardList& deck, int day,
                                                       int cardsInHand) {
  return std::max(0, cardsInHand - GetCardsAffordedOnDay(deck, day));
}

int ExpectedCardsOnDayGraph::GetCardsDrawnAtStartOfDay(int day) {
  return day == 1 ? CardsDrawnAtStartOfGame : CardsDrawnAtStartOfDay;
}

float ExpectedCardsOnDayGraph::GetCardsDrawnFromPlayingCardsOnDay(const CardList& deck, int day) {
  // Day 1 asks for the day before it, on which nothing was played.
  if (day <= 0) return 0;
  return GetAdjustedCoinsEarnedToday(deck, day) * GetAvgCardsDrawnPerCoinSpent(deck);
}

// Cards played yesterday bring theirs today. The sum is rounded once, at the end, so fractions
// aren't lost on the way: 0.6 + 1 + 0 gives 2.
int ExpectedCardsOnDayGraph::GetCardsDrawnOnDay(const CardList& deck, int day) {
  return int(std::nearbyint(GetCardsDrawnFromPlayingCardsOnDay(deck, day - 1) +
                            float(GetCardsDrawnAtStartOfDay(day)) +
                            float(GetSuperPowerDrawOnDay(day))));
}

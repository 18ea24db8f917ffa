#pragma once

#include "collection/decks/DeckStatistics.h"

/// How many cards a deck's player may expect to hold on each day of a match, on the
/// `PipGraphWidget` beside it. It is a rough model: he draws what the rules and his cards give him,
/// and plays as many cards of average cost as the day's coins pay for. Days count from 1.
class ExpectedCardsOnDayGraph : public Component, public ICardTemplateInjectable {
 public:
  static constexpr int CardsDrawnAtStartOfGame = 4;
  static constexpr int CardsDrawnAtStartOfDay = 1;
  static constexpr int MaxCoinsEarnedAtStartOfDay = 10;
  static constexpr int MaxCardsInHand = 10;

  void InjectData(std::span<const int32_t> cardIds) override;
  /// The hand after each day's draw, split as the deck is into friends and powers.
  static std::vector<PipGraphColumnData> Columns(const CardList& deck, int days);

  static float GetTotalExpectedCardDrawInDeck(const CardList& deck);
  static float GetTotalAdjustedCoinCostOfDeck(const CardList& deck);
  static float GetTotalAdjustedCardsInDeck(const CardList& deck) { return float(deck.size()); }
  static float GetAvgAdjustedCoinCostPerCard(const CardList& deck);
  /// 0 for a deck that costs nothing.
  static float GetAvgCardsDrawnPerCoinSpent(const CardList& deck);
  static int GetNumFriendsInDeck(const CardList& deck);
  static int GetNumPowersInDeck(const CardList& deck);

  static float GetAdjustedCoinsEarnedToday(const CardList& deck, int day);
  /// A whole hand of a deck that costs nothing.
  static int GetCardsAffordedOnDay(const CardList& deck, int day);
  static int GetCardsRemainingAfterDay(const CardList& deck, int day, int cardsInHand);
  static int GetCardsDrawnAtStartOfDay(int day);
  static int GetSuperPowerDrawOnDay(int day) { return day == 1 || day == 4 || day == 6; }
  static float GetCardsDrawnFromPlayingCardsOnDay(const CardList& deck, int day);
  static int GetCardsDrawnOnDay(const CardList& deck, int day);

 private:
  BOOST_DESCRIBE_CLASS(ExpectedCardsOnDayGraph, (Component), (), (), ())
};

#pragma once

#include "cards/card/DynamicCardContainer.h"
#include "collection/grid/CardGrid.h"

struct SpeechBubbleLineCommand;

/// The options of the dropdown, in its order.
enum class CardsSorts { Upgradeable, Card_Level, Class, Name, Cost, Health, Recently_Unlocked };

/// The collection's tab of cards: all that there are, owned or not, with their levels and marks. A
/// tap opens a card's details and takes its marks off.
class CardsCollectionScreen : public CardGrid {
 public:
  /// Fills the grid, the first time.
  void Initialize();
  bool IsInitialized() const { return _isInitialized; }
  /// The cards follow with the next filter.
  void SetSort(CardsSorts sort) { ShowSort(int(sort)); }
  /// Whoever follows the mark of cards that can rise sees them first, however he has sorted,
  /// filtered and scrolled before.
  void LeadToUpgradeable();
  /// Instead of all others.
  void SetFilter(FilterType type, const FilterValue& value);

  void Created() override;
  void Enabled() override;

 private:
  CardList Candidates() const override;
  GroupingType GroupingOf(int sort) const override;
  void SetUpCell(DynamicCardContainer& cell, int32_t cardId) override;
  std::string ClassNote(CardClass cardClass) const override;

  void OnCardsChanged();
  void OnMarkSeen(const DynamicCardContainer::MarkSeenEvent& event);
  void OnSpeechLine(const SpeechBubbleLineCommand& line);

  bool _isInitialized = false;

  BOOST_DESCRIBE_CLASS(CardsCollectionScreen, (CardGrid), (), (), ())
};

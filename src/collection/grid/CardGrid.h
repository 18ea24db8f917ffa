#pragma once

#include "cards/card/DynamicCardContainer.h"
#include "collection/filters/FilteredList.h"
#include "collection/grid/LabeledSection.h"
#include "data/filters/CardGroupingControl.h"
#include "engine/ui/controls/Dropdown.h"

/// Cards in a grid of any length, in labelled sections by the chosen sort: what the collection and
/// the deck builder share.
class CardGrid : public FilteredList {
 public:
  SmartScrollRect& InventoryScrollRect() const { return *_list; }
  Rect& InventoryContentParent() const;
  /// Their ids, in the order in which they stand.
  const std::vector<int32_t>& ShownCards() const { return _filteredAndSortedCards; }
  /// Glides until the card stands that far below the top. False: it isn't shown.
  bool ScrollToCard(int32_t cardId, Seconds length, float margin = 0);

  void OnSortChanged(int sort);
  void OnReverseSort();
  void OnOpenFilters();

 protected:
  using GroupingType = CardGroupingControl::GroupingType;

  /// Before the filter. Superpowers among them are left out.
  virtual CardList Candidates() const = 0;
  /// Of an option of the dropdown.
  virtual GroupingType GroupingOf(int sort) const = 0;
  /// The cell shows the card already: what a tap does is still to be said.
  virtual void SetUpCell(DynamicCardContainer& cell, int32_t cardId) = 0;
  /// Beside the name of a class's section.
  virtual std::string ClassNote(CardClass) const { return {}; }
  /// Of the top of the list, by a bar that lies over it.
  virtual float CoveredHeight() const { return 0; }

  /// In the dropdown; the cards follow when they are next arranged.
  void ShowSort(int sort);
  bool IsReversed() const { return _reverseSort; }
  /// The cells that show this card.
  std::vector<DynamicCardContainer*> CellsOf(int32_t cardId);
  /// The card's "new" is taken off for good.
  void ForgetNew(int32_t cardId);

 private:
  void ShowFiltered() override;
  void CreateSortedSections();
  Rect& MakeHeader(const CardSection& section);
  void UpdateSubjectData(int index, Rect& cell);
  CardList AllCards() const;

  // Set in the template.
  Template<DynamicCardContainer> _cardContainer;
  Template<LabeledSection> _sectionHeaderTemplate;
  Ref<Dropdown> _sortDropdown;
  Ref<Rect> _reverseIcon;

  int _currentSort = 0;
  bool _reverseSort = false;
  std::vector<int32_t> _filteredAndSortedCards;

  BOOST_DESCRIBE_CLASS(CardGrid, (FilteredList), (OnSortChanged, OnReverseSort, OnOpenFilters), (),
                       (_cardContainer, _sectionHeaderTemplate, _sortDropdown, _reverseIcon))
};

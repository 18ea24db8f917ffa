#pragma once

#include "collection/filters/FilteredList.h"
#include "protocol/collection/DeckModel.h"

class Button;
class Deck;
class FavoriteFilterButton;
class Text;
struct DeckCreated;

/// The player's decks and the ready-made ones as banners, the newest first. A new deck, or a copy,
/// opens in the builder.
class DeckList : public FilteredList {
 public:
  /// Reads the decks anew; the player stays where he has scrolled to.
  void RefreshDeckList();
  /// To the middle of the window, if it is in the list.
  void ScrollToDeck(const DeckModel& deck);

  void OnNewDeck();
  void OnOpenFilters();
  /// Favourites stay chosen.
  void OnClearFilters() override;
  void OnClickFavoriteFilter();

  void Created() override;
  void RectChanged() override;

 private:
  void ShowFiltered() override;
  void DetermineGridSize();
  void OnDecksChanged();
  void OnDeckCreated(const DeckCreated& event);
  /// It says so while a new deck or a copy is on its way.
  void SetNewDeckButtonState();

  // Set in the template.
  Template<Deck> _deckTemplate;
  Ref<Button> _newDeckButton;
  Ref<Text> _newDeckTextLabel;
  Ref<FavoriteFilterButton> _favoriteFilterButton;
  /// A page that is narrower has two columns.
  float _threeColumnsFrom = 450;
  float _columnGap = 30;

  std::vector<DeckModel> _filteredDecks;
  /// Whoever takes a star away finds the deck where it was, until he filters anew.
  std::vector<DeckModel> _staying;
  bool _initialized = false;

  BOOST_DESCRIBE_CLASS(DeckList, (FilteredList), (OnNewDeck, OnOpenFilters, OnClickFavoriteFilter),
                       (),
                       (_deckTemplate, _newDeckButton, _newDeckTextLabel, _favoriteFilterButton,
                        _threeColumnsFrom, _columnGap))
};

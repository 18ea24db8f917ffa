#pragma once

#include <map>
#include <set>

#include "collection/grid/CardGrid.h"
#include "protocol/collection/DeckModel.h"

class Deck;
class DeckTeamCosmeticsBanner;
class FavoriteButton;
class Grid;
struct AddToDeck;
struct EquipDeckCosmetic;
struct RemoveFromDeck;
struct UnequipDeckCosmetic;

/// The options of the dropdown, in its order.
enum class DeckBuilderSorts { Class, Name, Cost, Health, Recently_Unlocked };

/// Where a deck is built: its team, name and figures on top, its twelve places at the left, the
/// player's cards at the right. Cards come and go through their details, by a tap on an empty
/// place, or by a swap when the deck is full.
///
/// It shows and changes the deck service's `EditedDeck`.
class DeckBuilder : public CardGrid {
 public:
  /// Opens the deck, which becomes the selected one.
  void Initialize(const DeckModel& deck);
  /// There is a deck. Until then nothing is edited or saved.
  bool IsInitialized() const { return getEditableDeck().Id != 0; }
  const SelectedDeckInfo& EditedDeckInfo() const { return _edited; }
  /// The default one until the catalogue has told which cards there are.
  DeckModel getEditableDeck() const;
  void SaveDeck();
  /// Reads the player's cards anew, and then brings the new card into view.
  void RefreshInventory();
  /// What the player has searched for before may hide it, and is forgotten.
  void SetNewCard(int32_t cardId);

  /// Into a full deck by a swap.
  void TryAddCardToEditableDeck(int32_t cardId);
  void RemoveCardFromEditableDeck(int32_t cardId);
  /// Both or neither.
  void ReplaceCardInDeck(int32_t cardToReplace, int32_t replacement);

  void OnPlaceholderClick();
  void OnNameTapped();
  void OnNameEdited(const std::string& name);
  void OnClickFavorite();
  void OnClickSwapProfessional();
  void OnOpenTextSearch();
  /// Off: the bar for sorting and filtering makes room for more cards.
  void OnToggleSortUI(bool value);

  void Created() override;
  void Enabled() override;
  void RectChanged() override;

 private:
  CardList Candidates() const override;
  GroupingType GroupingOf(int sort) const override;
  void SetUpCell(DynamicCardContainer& cell, int32_t cardId) override;
  float CoveredHeight() const override;
  Task ScrollToNewCard();

  bool IsInDeck(int32_t cardId) const;
  bool CanAdd(int32_t cardId) const;
  void Save(const DeckModel& deck);
  void AddCardToEditableDeck(DeckModel deck, int32_t added);
  /// In the order of the column.
  void SortDeck(std::vector<int32_t>& cardIds) const;

  void ShowDeck();
  /// The strips at the left.
  void CreateDeckCards(const DeckModel& deck);
  void MarkInDeck(DynamicCardContainer& cell, bool isInDeck);
  void OpenDetailsOnTap(DynamicCardContainer& view);

  void OnAddToDeck(const AddToDeck& event);
  void OnRemoveFromDeck(const RemoveFromDeck& event);
  void OnSelectDeckCosmetic(const EquipDeckCosmetic& event);
  void OnRemoveDeckCosmetic(const UnequipDeckCosmetic& event);
  /// Its skins are chosen there.
  bool IsDeckPreviewed() const;

  // Set in the template.
  Ref<Deck> _bannerDeckView;
  Ref<DeckTeamCosmeticsBanner> _teamBanner;
  Ref<FavoriteButton> _favoriteButton;
  Ref<Grid> _parentForPlaceholders, _parentForDeckCards;
  Template<> _placeholderTemplate;
  Template<DynamicCardContainer> _deckCardContainer;
  Ref<Rect> _filterUI;
  Ref<Object> _searchBar;

  SelectedDeckInfo _edited;
  std::map<int32_t, Ref<DynamicCardContainer>> _deckCards;
  int32_t _newlyPurchasedCardId = -1;
  std::set<int32_t> _newCards;  // when the deck was opened
  TaskHandle _scrollToNewCard;

  BOOST_DESCRIBE_CLASS(DeckBuilder, (CardGrid),
                       (OnPlaceholderClick, OnNameTapped, OnNameEdited, OnClickFavorite,
                        OnClickSwapProfessional, OnOpenTextSearch, OnToggleSortUI),
                       (),
                       (_bannerDeckView, _teamBanner, _favoriteButton, _parentForPlaceholders,
                        _parentForDeckCards, _placeholderTemplate, _deckCardContainer, _filterUI,
                        _searchBar))
};

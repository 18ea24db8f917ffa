#pragma once

#include <optional>
#include <set>

#include "core/scenes/CoversMenu.h"
#include "engine/scene/Component.h"
#include "protocol/collection/CardDbRecord.h"
#include "protocol/collection/DeckModel.h"

class CardsCollectionScreen;
class DeckBuilder;
class DeckList;
class EditDeckButton;
class Toggle;
struct CardDetailsClosed;
struct DeckSelected;

/// The menu's collection page: decks, cards, pros, skins and emotes, each on its tab. It follows
/// links from elsewhere, explains each tab at the first visit, and takes the marks off the cards
/// that the player has looked at when he moves on.
class CollectionsWrapper : public Component, public IHasPages {
 public:
  /// Where a link leads.
  enum class Tab { None, Skins, Cards, DeckBuilder, Emotes, Decks, Pros };
  /// What is shown. Its numbers are not those of `Tab`.
  enum class CollectionState { None, Decks, Cards, Skins, Emotes, Pros };

  /// Where the page opens the next time.
  struct DeepLink {
    CollectionsWrapper::Tab Tab = CollectionsWrapper::Tab::None;
    DeckModel DeckBuilderDeck;
    CardDbRecord DeckBuilderCard;  ///< to bring into view; it goes before the deck
  };
  /// For the next `OnOpen`.
  void NavigateTo(const DeepLink& link) { _incomingLink = link; }

  /// The player has come to the page, or a link has arrived while he is there.
  void OnOpen();
  /// It comes into view before he is there.
  void Fill();
  CollectionState CurrentCollectionState() const { return _currentState; }
  /// The builder is one of its own.
  int CurrentPage() const override;

  void OpenSkins();
  void OpenDecks();
  void OpenCards();
  void OpenPros();
  void OpenEmotes();
  /// A deck with id 0 stands for the selected one. For a ready-made one the list is shown, and why.
  void OpenDeckEditor(const DeckModel& deck);
  /// On the selected deck, with this card in view.
  void OpenDeckEditor(const CardDbRecord& card);

  // For the tabs.
  void ToggleDecks(bool on);
  void ToggleCards(bool on);
  void ToggleSkins(bool on);
  void ToggleEmotes(bool on);
  void TogglePros(bool on);
  /// From the list of decks into the builder, or back.
  void OnClickDeckButton();

  void Created() override;

 private:
  void OpenTab();
  void Follow(const DeepLink& link);
  /// Tells the tab even when it is chosen already.
  void Choose(Toggle& tab);
  void Enter(CollectionState state);
  /// The builder is open on the tab of decks, instead of the list.
  bool Builds() const;
  void ToggleDeckBuilder(bool on, const DeckModel& deck);
  void TellThatDeckIsReadyMade();
  void OnDeckSelected(const DeckSelected& event);
  /// What he plays with next is the deck that he has built.
  void HandInDeck();
  /// When the player has selected another deck elsewhere, such as on the road or on another phone.
  void LeaveUnselectedDeck();
  /// The one that is being built may have been thrown away on another phone.
  void LeaveDeletedDeck();
  void UpdateDeckButton();
  void ResetEmoteCollectionScreen();
  /// Those that stood there when the player came.
  void ViewCardsInSight();
  void MarkCardsAsSeen();
  void ShowFtue();
  void TryShowResearchedEftue();
  bool ShowsCards() const { return _isCurrentPage && _currentState == CollectionState::Cards; }

  void OnCardDetailsClosed(const CardDetailsClosed& event);

  // Set in the template.
  Ref<Object> _decksLayer, _cardsLayer, _prosLayer, _wardrobeLayer, _emotesLayer;
  Ref<Object> _desk;  // the list of decks, or the builder
  Ref<DeckList> _deckList;
  Ref<DeckBuilder> _deckBuilder;
  Ref<CardsCollectionScreen> _cards;
  Ref<Toggle> _decksToggle, _cardsToggle, _prosToggle, _skinsToggle, _emotesToggle;
  Ref<EditDeckButton> _editDeckButton;

  std::optional<DeepLink> _incomingLink;
  CollectionState _currentState = CollectionState::None;
  bool _isOpening = false;         // tabs change by themselves: only the last explains itself
  bool _isCurrentPage = false;     // of the menu's five
  std::set<int32_t> _viewedCards;  // on the tab of cards, since they were last marked

  BOOST_DESCRIBE_CLASS(CollectionsWrapper, (Component),
                       (ToggleDecks, ToggleCards, ToggleSkins, ToggleEmotes, TogglePros,
                        OnClickDeckButton),
                       (),
                       (_decksLayer, _cardsLayer, _prosLayer, _wardrobeLayer, _emotesLayer, _desk,
                        _deckList, _deckBuilder, _cards, _decksToggle, _cardsToggle, _prosToggle,
                        _skinsToggle, _emotesToggle, _editDeckButton))
};

#pragma once

#include <optional>
#include <set>

#include "collection/card/DynamicCardContainer.h"
#include "engine/scene/Component.h"
#include "protocol/collection/CardDbRecord.h"
#include "protocol/collection/DeckModel.h"

class Toggle;

/// The menu's collection page: decks, cards, pros, skins and emotes, each on its tab. It follows
/// links from elsewhere, explains each tab at the first visit, and takes the marks off the cards
/// that the player has looked at when he moves on.
class CollectionsWrapper : public Component {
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
  std::optional<DeepLink> incomingLink;

  /// The player has come to the page, or a link has arrived while he is there.
  void OnOpen();
  CollectionState CurrentCollectionState() const { return _currentState; }

  // For the tabs.
  void ToggleDecks(bool on);
  void ToggleCards(bool on);
  void ToggleSkins(bool on);
  void ToggleEmotes(bool on);
  void TogglePros(bool on);

 private:
  /// True: the player wasn't there yet.
  bool Enter(CollectionState state);

  // Set in the template.
  Ref<Object> _decksLayer, _cardsLayer, _prosLayer, _wardrobeLayer, _emotesLayer;

  CollectionState _currentState = CollectionState::None;

  BOOST_DESCRIBE_CLASS(CollectionsWrapper, (Component),
                       (ToggleDecks, ToggleCards, ToggleSkins, ToggleEmotes, TogglePros), (),
                       (_decksLayer, _cardsLayer, _prosLayer, _wardrobeLayer, _emotesLayer))
};

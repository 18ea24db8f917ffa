#pragma once

#include "engine/scene/Component.h"
#include "protocol/collection/CardDbRecord.h"
#include "protocol/collection/DeckModel.h"

/// The menu's collection page: cards, skins, emotes, decks and pros, each on its tab.
class CollectionsWrapper : public Component {
 public:
  enum class Tab { None, Skins, Cards, DeckBuilder, Emotes, Decks, Pros };
  /// Where the page opens the next time.
  struct DeepLink {
    CollectionsWrapper::Tab Tab = CollectionsWrapper::Tab::None;
    DeckModel DeckBuilderDeck;
    CardDbRecord DeckBuilderCard;
  };
  std::optional<DeepLink> incomingLink;

  void OnOpen();

 private:
  BOOST_DESCRIBE_CLASS(CollectionsWrapper, (Component), (), (), ())
};

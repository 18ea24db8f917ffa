#pragma once

#include <vector>

#include "protocol/Command.h"
#include "protocol/board/CardData.h"

/// Cards on their way from the deck into a hand and from there onto the board, and what is known of
/// both players' hands and decks.

/// From where a drawn card flies in.
enum class eAnimateDrawCardFromLocation : int32_t {
  Instant,
  FromDeck,
  FromSP,  ///< the superpower meter
  Nothing,
};

/// The player's own draw. The card already lies in its slot.
struct AnimateDrawnCard : ICommand {
  int32_t card_id = 0;
  int32_t slot_id = 0;
  eAnimateDrawCardFromLocation animationStyle = eAnimateDrawCardFromLocation::Instant;
};

/// A draw of which only the card's back is seen.
struct AnimateHiddenDrawnCard : ICommand {
  ::PlayerId PlayerId = ::PlayerId::P0;
  int32_t SourceCardId = 0;  ///< the card that made the player draw
};

struct AnimatePlayedCard : ICommand {
  int32_t card_id = 0;
  int32_t slot_id_origin = 0;
  int32_t slot_id_destination = 0;
  CardData Card;
};

/// For the play history.
struct RecordLastCardPlayedCommand : ICommand {
  CardData card_data;
  int32_t slot_id = 0;
};

struct UpdatePlayerHandCardCount : ICommand {
  int32_t player0CardsInHand = 0;
  int32_t player1CardsInHand = 0;
};

/// The deck of one player and what has been drawn from it, by the cards' ids in the catalogue.
struct SetPackTrackerWidgetCommand : ICommand {
  PlayerId player_id = PlayerId::P0;
  std::vector<int32_t> cards_in_pack;
  std::vector<int32_t> cards_drawn_from_pack;  ///< a card stands here as often as it was drawn
};

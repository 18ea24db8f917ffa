/*
 * Describes and registers the commands that show cards being drawn and played, and those that keep
 * the hand counts, the play history and the deck tracker up to date.
 */
#include "protocol/board/DrawnAndPlayedCards.h"

#include "engine/reflect/Register.h"

REGISTER_ENUM(eAnimateDrawCardFromLocation, Instant, FromDeck, FromSP, Nothing);
// A visible draw names the card and its slot. The hidden one below has just the player and the
// card that caused it, so the drawn card's id isn't given away. A played card brings its whole
// CardData along.
BOOST_DESCRIBE_STRUCT(AnimateDrawnCard, (ICommand), (card_id, slot_id, animationStyle))
BOOST_DESCRIBE_STRUCT(AnimateHiddenDrawnCard, (ICommand), (PlayerId, SourceCardId))
BOOST_DESCRIBE_STRUCT(AnimatePlayedCard, (ICommand),
                      (card_id, slot_id_origin, slot_id_destination, Card))
BOOST_DESCRIBE_STRUCT(RecordLastCardPlayedCommand, (ICommand), (card_data, slot_id))
BOOST_DESCRIBE_STRUCT(UpdatePlayerHandCardCount, (ICommand),
                      (player0CardsInHand, player1CardsInHand))
BOOST_DESCRIBE_STRUCT(SetPackTrackerWidgetCommand, (ICommand),
                      (player_id, cards_in_pack, cards_drawn_from_pack))
REGISTER_RECORD(AnimateDrawnCard);
REGISTER_RECORD(AnimateHiddenDrawnCard);
REGISTER_RECORD(AnimatePlayedCard);
REGISTER_RECORD(RecordLastCardPlayedCommand);
REGISTER_RECORD(UpdatePlayerHandCardCount);
REGISTER_RECORD(SetPackTrackerWidgetCommand);

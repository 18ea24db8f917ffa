#pragma once

#include "protocol/board/CardAssist.h"
#include "server/match/rules/State.h"

namespace server {
class Player;
}

namespace server::match {

// The three answers that light the board for a player who drags a card. A card that he can't play
// now, or doesn't have, gets answers without any room.

SendTargetedLocationCardSlotCommand TargetedSlots(const State& state, Side side, int cardId);
SendPlayableCardSlotsCommand PlayableSlots(const State& state, Side side, int cardId);
SendAffectedCardSlotsForAllSlotsCommand AffectedSlots(const State& state, Side side, int cardId);

/// Sends the one that is asked for. False: the command isn't about a dragged card.
bool AnswerDrag(Player& player, const State& state, Side side, const AnyCommand& command);

}  // namespace server::match

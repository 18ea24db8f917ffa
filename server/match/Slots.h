#pragma once

#include "protocol/board/CardData.h"
#include "server/match/Plan.h"

namespace server::match {

// The places and the cards of a match as the client knows them. A slot is the same in every match.

constexpr int kLevels = 5;  ///< the floors, and the line between Basement and Lobby

CardSlotData BoardSlot(const State& state, int column, TrackLevelType level);
CardSlotData RoomSlot(const State& state, Room room);
int32_t SlotIdOf(Room room);
/// `kNoRoom` for all other slots.
Room RoomOfSlot(int32_t slotId);

// Each side has ten places of each.
CardSlotData HandSlot(Side side, int place);
CardSlotData DraftSlot(Side side, int place);
CardSlotData DeckSlot(Side side, int place);

/// In its owner's skin.
CardData FaceOf(const Card& card, const CardSlotData& slot, const Plan& plan);
/// For those who mustn't know it.
CardData BackOf(const Card& card, const CardSlotData& slot);

/// Works once a day.
bool IsLimited(const Card& card);

}  // namespace server::match

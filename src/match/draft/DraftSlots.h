#pragma once

#include <vector>

#include "engine/scene/Template.h"
#include "net/playback/ScheduledCommand.h"
#include "protocol/board/BoardCards.h"

class CardSlot;

/// What the views of drafts and decks share: each stands below a `PlayerOwner`, and makes the slots
/// that the server announces for its side.
namespace DraftSlots {
using Offer = ConsumableCommand<PopulateOrInstantiateCardSlotCommand>;

bool IsInOwnDraft(const Component& view, const CardSlotData& slot);
bool IsInOwnDeck(const Component& view, const CardSlotData& slot);
bool IsInOwnHand(const Component& view, const CardSlotData& slot);
/// A player never sees the opponent's side; a spectator sees both.
bool MayBeSeen(const Component& view);

/// Gives the data to the slot that the board has for them, or to a new one that fills `place`.
void Take(const Offer& offer, const Template<CardSlot>& source, Object& place);

/// The first with fewer children than `room`; null when there is none.
Object* FirstWithRoom(const std::vector<Ref<Object>>& places, int room);
/// The first row with room, else the shortest one, else the view itself.
Object& RowFor(const Component& view, const std::vector<Ref<Object>>& rows, int room);
}  // namespace DraftSlots

/*
 * Numbers the places where cards can lie and describes cards for the client. Board slots count
 * from 1 by column and level; hands, drafts and deck displays have blocks of twenty from 21, 41
 * and 61, ten for each side. Board numbers must stay below 21 to remain distinct.
 */
#include "server/match/Slots.h"

#include "server/match/Audience.h"

namespace server::match {
namespace {
// A place must stay below this, or side 0's place 10 would get the number of side 1's place 0.
constexpr int kPlaces = 10;

/// The client tells slots apart by location, level and track, so each place is a track of its own.
CardSlotData OwnSlot(CardLocationType ofSide0, int firstId, Side side, int place) {
  // Place 3 in side 1's hand gets 21 + 10 + 3 = 34. The location below relies on side 1's value
  // coming right after side 0's.
  return {.id = firstId + side * kPlaces + place,
          .location_type = CardLocationType(int(ofSide0) + side),
          .track_id = place};
}

int32_t BoardSlotId(int column, TrackLevelType level) {
  return 1 + column * kLevels + int(level);
}
}  // namespace

CardSlotData BoardSlot(const State& state, int column, TrackLevelType level) {
  const int32_t id = BoardSlotId(column, level);
  // A place on the board without a room still gets a slot, with chance 0.
  const Room room = RoomOfSlot(id);
  return {id, CardLocationType::InTrack, level, column, room == kNoRoom ? 0 : state.chances[room]};
}

CardSlotData RoomSlot(const State& state, Room room) {
  return BoardSlot(state, ColumnOf(room), LevelOf(FloorOf(room)));
}

int32_t SlotIdOf(Room room) {
  return BoardSlotId(ColumnOf(room), LevelOf(FloorOf(room)));
}

Room RoomOfSlot(int32_t slotId) {
  // Searching by SlotIdOf keeps both directions in step; a number that belongs to no room gives
  // kNoRoom.
  for (Room room = 0; room < kRooms; ++room) {
    if (SlotIdOf(room) == slotId) return room;
  }
  return kNoRoom;
}

CardSlotData HandSlot(Side side, int place) {
  return OwnSlot(CardLocationType::InInventoryPlayer0, 21, side, place);
}
CardSlotData DraftSlot(Side side, int place) {
  return OwnSlot(CardLocationType::InDraftPlayer0, 41, side, place);
}
CardSlotData DeckSlot(Side side, int place) {
  return OwnSlot(CardLocationType::InDeckDisplayPlayer0, 61, side, place);
}

CardData FaceOf(const Card& card, const CardSlotData& slot, const Plan& plan) {
  const Seat& seat = plan.seats[card.owner];
  const int32_t printedId = card.printed->Id();
  const auto shine = seat.shine.find(printedId);
  // A copied record is sent only when it differs from the card's own. A card without an entry for
  // shine gets level 0.
  return {.id = card.id,
          .card_db_record = card.printed->record,
          .card_slot = slot,
          .owner_id = IdOf(card.owner),
          .current_health = card.health,
          .current_cost = card.printed->record.cost,
          .is_limited = IsLimited(card),
          .is_glitched = card.glitched,
          .is_fractured = card.fractured,
          .has_been_triggered = card.usedToday,
          .bloomify_count = card.bloom,
          .temp_card_db_record =
              card.copycat && card.copycat != card.printed ? card.copycat->record : CardDbRecord(),
          .Cosmetic = {.CosmeticId = std::max(seat.deck.GetDeckCosmetic(printedId).CosmeticId, 0),
                       .CardId = printedId},
          .CardFXLevel = shine == seat.shine.end() ? 0 : shine->second};
}

CardData BackOf(const Card& card, const CardSlotData& slot) {
  // Only number, place and owner are the card's own; its record is replaced by the hidden one.
  return {.id = card.id,
          .card_db_record = {.card_template_id = CardDbRecord::kHiddenId},
          .card_slot = slot,
          .owner_id = IdOf(card.owner)};
}

bool IsLimited(const Card& card) {
  return std::ranges::any_of(card.printed->abilities, &Ability::onceADay);
}

}  // namespace server::match

/*
 * Works out which slots light up while a player drags a card. AnswerDrag picks the answer by the
 * type of the command, and all three answers start from RoomsFor, which gives no rooms unless the
 * card can be played right now. TargetedSlots also looks at the card's abilities to tell whether
 * one room, a column, a floor or a whole block is meant. Nothing here changes the state.
 */
#include "server/match/DragHelp.h"

#include "protocol/match/PlayerActions.h"
#include "server/Player.h"
#include "server/match/Audience.h"
#include "server/match/Slots.h"

namespace server::match {
namespace {
// Empty if the side doesn't hold the card, if it isn't its turn, or if the match has been won.
Rooms RoomsFor(const State& state, Side side, int cardId) {
  const Card* card = state.sides[side].Find(cardId);
  return card && side == state.current && !state.winner ? PlayableRooms(state, *card) : Rooms();
}

std::vector<int32_t> SlotIdsOf(const Rooms& rooms) {
  std::vector<int32_t> ids;
  for (Room room : rooms) ids.push_back(SlotIdOf(room));
  return ids;
}

/// Where the card acts, seen from where it is dropped. `Here`: that room is what matters.
Where AimOf(const PrintedCard& card) {
  if (card.IsFriend()) {
    // A column or floor counts only if the card acts on it at once.
    const Ability first = card.abilities.empty() ? Ability() : card.abilities.front();
    const bool isLine = first.where == Where::Column || first.where == Where::Floor;
    return isLine && first.when == When::Played ? first.where : Where::Here;
  }
  // One ability that depends on the exact room decides for the whole card, wherever it stands in
  // the list: Lobby followed by Here gives Here. Otherwise the first ability with a place counts,
  // and Suspend stands for a column.
  Where aim = Where::Nowhere;
  for (const Ability& ability : card.abilities) {
    if (ability.where == Where::Here || ability.where == Where::NextDoor ||
        ability.does == Effect::Override) {
      return Where::Here;
    }
    if (aim == Where::Nowhere) {
      aim = ability.does == Effect::Suspend ? Where::Column : ability.where;
    }
  }
  return aim;
}

/// The reach of a Power for which it doesn't matter where it is dropped.
Rooms BlockOf(Where where) {
  Rooms rooms;
  if (where == Where::Nowhere) return rooms;
  // Each condition rules out rooms for one floor only, so a place that names none of the three
  // floors keeps every room.
  for (Room room = 0; room < kRooms; ++room) {
    const Floor floor = FloorOf(room);
    if ((where != Where::Basement || floor == Floor::Basement) &&
        (where != Where::Lobby || floor == Floor::Lobby) &&
        (where != Where::Mezzanine || floor == Floor::Mezzanine)) {
      rooms.push_back(room);
    }
  }
  return rooms;
}
}  // namespace

SendTargetedLocationCardSlotCommand TargetedSlots(const State& state, Side side, int cardId) {
  SendTargetedLocationCardSlotCommand answer{
      .card_slot_ids = SlotIdsOf(RoomsFor(state, side, cardId)), .player_id = IdOf(side)};
  const Card* card = state.sides[side].Find(cardId);
  const Where aim = card ? AimOf(*card->printed) : Where::Here;
  answer.show_singular_slot = aim == Where::Here;
  answer.target_column = aim == Where::Column;
  answer.target_row = aim == Where::Floor;
  const bool isBlock = aim != Where::Here && aim != Where::Column && aim != Where::Floor;
  // The rooms where it may be dropped give way to those it reaches. A card that can't be played
  // has no rooms and must stay so, or the board would light up for it.
  if (isBlock && !answer.card_slot_ids.empty()) answer.card_slot_ids = SlotIdsOf(BlockOf(aim));
  return answer;
}

SendPlayableCardSlotsCommand PlayableSlots(const State& state, Side side, int cardId) {
  const Card* card = state.sides[side].Find(cardId);
  // An unknown card still gets an answer, with no slots and an empty record.
  return {.card_slot_ids = SlotIdsOf(RoomsFor(state, side, cardId)),
          .player_id = IdOf(side),
          .SourceCard = card ? card->printed->record : CardDbRecord()};
}

SendAffectedCardSlotsForAllSlotsCommand AffectedSlots(const State& state, Side side, int cardId) {
  using enum SlotEffectPreview;
  SendAffectedCardSlotsForAllSlotsCommand answer;
  for (Room room : RoomsFor(state, side, cardId)) {
    CardSlotAffectedIds drop{.slot_id = SlotIdOf(room)};
    // Each room is tried as if the card were dropped there, so the client has the effects of every
    // possible drop at once and needn't ask again for each room.
    for (const Affected& each : Preview(state, {cardId, room})) {
      drop.affected_slots.push_back(
          {SlotIdOf(each.room), each.helped ? PositiveEffect : NegativeEffect});
    }
    answer.affected_slot_map.push_back(std::move(drop));
  }
  return answer;
}

bool AnswerDrag(Player& player, const State& state, Side side, const AnyCommand& command) {
  if (const auto* targeted = command.As<GetTargetedLocationCardSlotsCommand>()) {
    player.Send(TargetedSlots(state, side, targeted->card_id));
  } else if (const auto* playable = command.As<GetPlayableCardSlotsCommand>()) {
    player.Send(PlayableSlots(state, side, playable->card_id));
  } else if (const auto* affected = command.As<GetAffectedCardSlotsCommand>()) {
    player.Send(AffectedSlots(state, side, affected->card_id));
  } else if (command.As<CardDragCanceledCommand>()) {
    player.Send(ClearPlayableCardSlotsCommand{});
  } else {
    return false;
  }
  return true;
}

}  // namespace server::match

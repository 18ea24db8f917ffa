#include "server/match/DragHelp.h"

#include "protocol/match/PlayerActions.h"
#include "server/Player.h"
#include "server/match/Audience.h"
#include "server/match/Slots.h"

namespace server::match {
namespace {
Rooms RoomsFor(const State& state, Side side, int cardId) {
  const Card* card = state.sides[side].Find(cardId);
  return card && side == state.current && !state.winner ? PlayableRooms(state, *card) : Rooms();
}

std::vector<int32_t> SlotIdsOf(const Rooms& rooms) {
  std::vector<int32_t> ids;
  for (Room room : rooms) ids.push_back(SlotIdOf(room));
  return ids;
}

/// What a Power reaches that doesn't care where it is dropped.
Rooms BlockOf(Where where) {
  Rooms rooms;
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
  if (!card || card->printed->abilities.empty()) {
    answer.show_singular_slot = true;
    return answer;
  }
  // The first ability says what it is about. Of a Friend's, only a line that it acts on at once.
  const Ability& ability = card->printed->abilities.front();
  const bool actsOnLine = ability.when == When::Played &&
                          (ability.where == Where::Column || ability.where == Where::Floor);
  if ((card->printed->IsFriend() && !actsOnLine) || ability.where == Where::Here ||
      ability.where == Where::NextDoor || ability.does == Effect::Override) {
    answer.show_singular_slot = true;
  } else if (ability.where == Where::Column || ability.does == Effect::Suspend) {
    answer.target_column = true;
  } else if (ability.where == Where::Floor) {
    answer.target_row = true;
  } else if (!answer.card_slot_ids.empty()) {
    answer.card_slot_ids = SlotIdsOf(BlockOf(ability.where));
  }
  return answer;
}

SendPlayableCardSlotsCommand PlayableSlots(const State& state, Side side, int cardId) {
  const Card* card = state.sides[side].Find(cardId);
  return {.card_slot_ids = SlotIdsOf(RoomsFor(state, side, cardId)),
          .player_id = IdOf(side),
          .SourceCard = card ? card->printed->record : CardDbRecord()};
}

SendAffectedCardSlotsForAllSlotsCommand AffectedSlots(const State& state, Side side, int cardId) {
  using enum SlotEffectPreview;
  SendAffectedCardSlotsForAllSlotsCommand answer;
  for (Room room : RoomsFor(state, side, cardId)) {
    CardSlotAffectedIds drop{.slot_id = SlotIdOf(room)};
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

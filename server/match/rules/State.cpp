/*
 * Small lookups and sums on the match's state, which keep its ids, scores and incomes within their
 * limits.
 */
#include "server/match/rules/State.h"

#include <algorithm>

namespace server::match {

const Card* Holdings::Find(int cardId) const {
  const auto found =
      std::find_if(hand.begin(), hand.end(), [&](const Card& card) { return card.id == cardId; });
  return found == hand.end() ? nullptr : &*found;
}

// Ids count up from 1, because 0 stands for an open room and for a pass.
Card State::NewCard(const PrintedCard& printed, Side owner) {
  return {.printed = &printed, .id = ++lastCardId, .owner = owner, .health = printed.record.health};
}

Room State::RoomOf(int cardId) const {
  for (Room room = 0; room < kRooms; ++room) {
    if (rooms[room] && rooms[room].id == cardId) return room;
  }
  return kNoRoom;
}

void State::SetScore(Side side, int score) {
  sides[side].score = std::max(score, 0);
}

int State::ChanceTonight(Room room) const {
  const Light& light = lights[ColumnOf(room)];
  return light.kind == Light::Kind::Rolled ? chances[room] : light.Chance(FloorOf(room));
}

// Starting at 3 with 2 more each day and a limit of 10, day 3 brings 7 and day 5 brings 10, not
// 11.
int State::Income(int ofDay) const {
  const MatchSettings& settings = book->Settings();
  return std::min(settings.StartingCurrency + (ofDay - 1) * settings.IncomeIncreasePerRound,
                  settings.MaxIncomePerRound);
}

}  // namespace server::match

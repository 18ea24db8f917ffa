#pragma once

#include <span>

#include "server/match/rules/Events.h"

namespace server::match {

// The rules of `docs/rules.md`. They know no socket, clock or JSON: a match is its seed and its
// moves. Whoever wants to know what happens passes `events`.

/// A card into a room, or a pass.
struct Move {
  int cardId = 0;
  Room room = kNoRoom;

  bool IsPass() const { return cardId == 0; }
  bool operator==(const Move&) const = default;
};

/// An empty house, and nobody has cards yet. The dice say who begins.
State NewState(const RuleBook& book, uint64_t seed);
/// Shuffles it. Cards that the book doesn't know are left out.
void SetDeck(State& state, Side side, std::span<const int32_t> cards,
             std::span<const int32_t> superpowers);
/// Those that have been earned; in the beginning, the first.
void DealSuperpowers(State& state, Events* events = nullptr);
/// A card of the deck that the player has chosen for his first hand.
void TakeFromDeck(State& state, const Card& card);
/// The next card is a Friend whom the first morning's coins can pay for, if the deck has one.
void PutOpeningOnTop(State& state, Side side);
/// Deals what is missing from the first hands, and lets the first morning come.
void Begin(State& state, Events* events = nullptr);

/// Where its owner could play this card of his hand, if it were his turn.
Rooms PlayableRooms(const State& state, const Card& card);
/// For the player whose turn it is.
bool IsLegal(const State& state, Move move);
/// The pass is the first.
std::vector<Move> LegalMoves(const State& state);
/// A legal move, with all that comes of it. The second pass brings the night, and the next morning
/// or the end.
void Apply(State& state, Move move, Events* events = nullptr);
/// What the Friends do each night before the light comes, for whoever wants to reckon with it.
void HappenEachNight(State& state);

/// A Friend whom a card could help or harm.
struct Affected {
  Room room;
  bool helped;
};
/// Of a legal move. Where chance decides, all whom it could hit.
Few<Affected, kRooms> Preview(const State& state, Move move);

}  // namespace server::match

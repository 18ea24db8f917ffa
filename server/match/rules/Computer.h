#pragma once

#include "server/match/rules/Rules.h"

namespace server::match {

/// How well the computer plays. The numbers are those of a request for a practice match.
enum class Difficulty {
  Easy,    ///< plays all that he can pay for, but the worst of the moves that he thinks of
  Normal,  ///< the best single move, with an eye on the nights to come
  Hard,    ///< the first move of the best way to spend the whole day, as it looks the next morning
};

/// A legal move for the player whose turn it is. The computer tries moves on copies of the state,
/// from which it has wiped what a player can't know: the other hand, the order of the decks, and
/// what the dice will say. It takes a millisecond, and with full hands some twenty.
Move ChooseMove(const State& state, Difficulty difficulty, Dice& dice);

/// The one that it would rather have in a deck or a first hand that holds these.
const PrintedCard* ChooseCard(std::span<const PrintedCard* const> offered,
                              std::span<const int32_t> taken);

}  // namespace server::match

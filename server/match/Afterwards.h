#pragma once

#include "protocol/match/GameOver.h"
#include "server/match/Plan.h"

namespace server::match {

/// What one side has done in a match that missions ask about.
struct Deeds {
  int friendsPlayed = 0;
  int powersPlayed = 0;
  int coinsSpent = 0;
  int friendsLit = 0;
  std::map<const PrintedCard*, int> played;
  std::map<const PrintedCard*, int> tavos;
};
void CountDeeds(const Events& events, std::array<Deeds, 2>& deeds);

/// How a match has ended.
struct Outcome {
  Side winner = 0;
  /// What the loser has done, if it wasn't decided on the board.
  TerminationType reason = TerminationNormal;
  int seconds = 0;
  std::array<Deeds, 2> deeds;
};

/// Gives the people in the seats all that comes of their match: rewards, rating and the rewards of
/// ranks, statistics, missions, their way in the mode, and the opponent among the recent ones. A
/// match that was given up in its first rounds counts only for the rating and the mode.
GameOverCommandV2 Settle(const Plan& plan, const State& state, const Outcome& outcome);

/// The results as a viewer is told them, however late: what the match has brought stays, but his
/// missions, and how everybody stands, are as they are now. Whoever only watched is shown no
/// rewards, as he gets none, and no change of rating: his screen would stay on the old one.
GameOverCommandV2 AsToldTo(Player& viewer, PlayerId id, GameOverCommandV2 results);

/// The results show a new flag then, whether higher or lower.
bool ChangesRank(const Player& player, const PlayerGameResult& result);

}  // namespace server::match

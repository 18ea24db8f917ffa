/*
 * Describes the outcome of a match and finds one player's side of it. The game over command holds
 * two complete `PlayerGameResult` values, and `ResultOf` tells them apart by their `Id`.
 */
#include "protocol/match/GameOver.h"

#include "engine/reflect/Register.h"

REGISTER_ENUM(TerminationType, TerminationNormal, TerminationPlayerLostConnection,
              TerminationPlayerQuit);
BOOST_DESCRIBE_STRUCT(PlayerGameResult, (),
                      (PlayerName, Id, TerminatorId, ProId, Tavos, StatsPrev, StatsCurr,
                       TavoBalancePrev, TavoBalanceCurr, PremiumBalancePrev, PremiumBalanceCurr,
                       TokenBalancePrev, TokenBalanceCurr, ActivationBalanceCurr,
                       ActivationBalancePrev, TerminationReason, RewardEntry, Missions,
                       EventMissions, PlayerInfo, MatchRewards))
BOOST_DESCRIBE_STRUCT(GameOverCommandV2, (ICommand),
                      (WinnerId, WasRanked, GameType, WinnerResult, LoserResult, ShowResults,
                       ShowStats, ChallengeId, JourneyNodeId))
BOOST_DESCRIBE_STRUCT(CentralCircuitShowButtonCommand, (ICommand), (Won, Lost))
BOOST_DESCRIBE_STRUCT(PlayerLeaderboardResults, (), (Rank, Score))
REGISTER_RECORD(PlayerGameResult);
REGISTER_RECORD(GameOverCommandV2);
REGISTER_RECORD(CentralCircuitShowButtonCommand);
REGISTER_RECORD(PlayerLeaderboardResults);

// The pointer leads into this command, so it must not outlive it, and callers have to check for
// null. If the loser's `Id` is P0 and the winner's is not, P0 fails the first test and gets
// `LoserResult`. The winner is tested first, so in a command left at its defaults, where both ids
// are P0, P0 gets `WinnerResult`.
const PlayerGameResult* GameOverCommandV2::ResultOf(PlayerId player) const {
  if (WinnerResult.Id == player) return &WinnerResult;
  return LoserResult.Id == player ? &LoserResult : nullptr;
}

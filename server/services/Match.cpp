#include "protocol/lobby/LiveMatches.h"
#include "protocol/lobby/MatchRequests.h"
#include "server/Matches.h"
#include "server/Service.h"

namespace server {
namespace {
// Against the computer it begins at once.
void Practice(Player& player, const MatchPlayPracticeRequest& request) {
  BeginMatch(player, request.GameMode, GameType::Practice);
}
void PlayDailyChallenge(Player& player, const MatchPlayDailyChallengeRequest&) {
  BeginMatch(player, GameMode::Scenario, GameType::DailyChallenge);
}
void PlayJourney(Player& player, const MatchPlayJourneyRequest&) {
  BeginMatch(player, GameMode::Scenario, GameType::Journey);
}

// For these an opponent has to be found. There is nobody else on this machine, so the player waits
// until he gives up.
void PlayRanked(Player&, const MatchPlayRankedRequest&) {}
void PlayTeamBuilder(Player&, const MatchPlayTeamBuilderRequest&) {}
void PlayPvpChallenge(Player&, const MatchPlayPvpChallengeRequest&) {}

CancelMatchmakingResponse GiveUp(Player& player, const CancelMatchmakingRequest&) {
  return {.Success = !player.InMatch()};
}

MatchJoinResponse Watch(Player& player, const MatchJoinRequest& request) {
  for (const MatchInfo& each : player.Get<LobbyUpdateResponse>().match_info_list) {
    if (each.id == request.matchId) return {};
  }
  return {.ErrorMsg = "This match is over."};
}

/// The match goes on where the player lost it.
void Rejoin(Player& player, const MatchRejoinRequest& request) {
  if (!player.InMatch()) {
    return player.ChangeScene("MainMenuMapScene", ChangeSceneReason::FailedToRejoin);
  }
  player.ChangeScene("GameSceneContainer", ChangeSceneReason::RejoinMatch);
  player.Replay(request.LastSyncId);
}

void Quit(Player& player, const MatchQuitCommand&) {
  player.EndMatch();
}

const Service match{Practice,        PlayDailyChallenge,
                    PlayJourney,     PlayRanked,
                    PlayTeamBuilder, PlayPvpChallenge,
                    GiveUp,          Watch,
                    Rejoin,          Quit};
}  // namespace
}  // namespace server

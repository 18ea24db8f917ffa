#include "net/commands/MatchRequests.h"
#include "server/Service.h"

namespace server {
namespace {
/// The match goes on where the player lost it.
void Rejoin(Player& player, const MatchRejoinRequest& request) {
  player.ChangeScene("GameSceneContainer", ChangeSceneReason::RejoinMatch);
  player.Replay(request.LastSyncId);
}

void Quit(Player& player, const MatchQuitCommand&) {
  player.EndMatch();
}

const Service match{Rejoin, Quit};
}  // namespace
}  // namespace server

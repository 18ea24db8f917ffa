#include "server/Profile.h"

#include "data/PlayerInfoService.h"
#include "server/Player.h"

namespace server {

PlayerInfoAndStats Profile(const Player& player) {
  PlayerInfoAndStats profile =
      player.Get<GetPlayerStatsResponse>().PlayerInfoAndStats.value_or(PlayerInfoAndStats());
  if (!player.InMatch()) profile.Presence.CurrentMatch = {};
  return profile;
}

void SetProfile(Player& player, const PlayerInfoAndStats& profile) {
  player.Set(GetPlayerStatsResponse{.PlayerInfoAndStats = profile});
}

}  // namespace server

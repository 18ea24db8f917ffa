#include "server/Profile.h"

#include <boost/json/parse.hpp>

#include "data/PlayerInfoService.h"
#include "server/Player.h"

namespace json = boost::json;

namespace server {

PlayerInfoAndStats Profile(const Player& player) {
  return player.Get<GetPlayerStatsResponse>().PlayerInfoAndStats.value_or(PlayerInfoAndStats());
}

void SetProfile(Player& player, const PlayerInfoAndStats& profile) {
  // The profiles of others stand beside it, under their ids.
  const json::value* known = player.Find("GetPlayerStatsResponse");
  json::object all = known && known->is_object() ? known->get_object() : json::object();
  all["PlayerInfoAndStats"] = json::parse(ToJson(profile));
  player.Set("GetPlayerStatsResponse", all);
}

}  // namespace server

#include "server/Matches.h"

#include <boost/json/serialize.hpp>

#include "engine/device/Crypto.h"
#include "protocol/lobby/GameModeOffer.h"
#include "protocol/lobby/MatchRequests.h"
#include "server/Player.h"
#include "server/Profile.h"

namespace server {

void BeginMatch(Player& player, GameMode mode, GameType type) {
  player.EndMatch();
  PlayerInfoAndStats profile = Profile(player);
  profile.Presence.CurrentMatch = {.Id = NewGuid(), .GameType = type};
  SetProfile(player, profile);
  player.Play(MatchIdCommand{.MatchId = profile.Presence.CurrentMatch.Id});

  GameModeDatabase modes;
  if (const boost::json::value* known = player.Find("MatchGameModesResponse")) {
    FromJson(boost::json::serialize(known->at("GameModeDb")), modes);
  }
  GameModeSelectedCommand selected{.game_mode_selected = {.id = mode}, .GameType = type};
  for (const GameModeDbRecord& each : modes.game_modes) {
    if (each.id == mode) selected.game_mode_selected = each;
  }
  player.Play(selected);
}

}  // namespace server

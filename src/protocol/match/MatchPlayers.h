#pragma once

#include <string>
#include <vector>

#include "protocol/Command.h"
#include "protocol/match/PlayerId.h"
#include "protocol/players/PlayerInfoAndStats.h"

/// Which side this client plays, or `Spectator`.
struct SetCurrentPlayerIdCommand : ICommand {
  PlayerId value = PlayerId::P0;
};

struct SetPlayerInfoCommand : ICommand {
  ::PlayerId PlayerId = ::PlayerId::P0;
  PlayerInfoAndStats Info;
};

/// Who is watching.
struct InGameSpectatorUpdateCommand : ICommand {
  std::vector<std::string> spectator_names;
};

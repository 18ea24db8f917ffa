#pragma once

#include <string>
#include <vector>

#include "match/PlayerId.h"
#include "net/Command.h"
#include "net/commands/PlayerInfoAndStats.h"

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

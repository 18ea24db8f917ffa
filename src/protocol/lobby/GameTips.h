#pragma once

#include <optional>
#include <vector>

#include "protocol/Command.h"

/// What somebody who plays the game too has to say.
struct GameTip {
  std::string UserName;
  std::string Text;
};

struct GetGameTipsRequest : ICommand {};
struct GetGameTipsResponse : IImmediateCommand {
  std::optional<std::vector<GameTip>> Tips;
  int32_t ShowCount = 0;
};

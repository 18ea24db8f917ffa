#pragma once

#include <cstdint>
#include <string>

#include "protocol/Command.h"

/// Gives the name that a new player has entered.
struct PlayerConvertAnonymousRequest : ICommand {
  std::string UserId;
  std::string Name;
};
struct PlayerConvertAnonymousResponse : IImmediateCommand {
  std::string Error;
  std::string AcceptedName;  ///< as the server has stored it
};

/// The client doesn't send it.
struct SetPlayerNameCommand : ICommand {
  int32_t player_id = 0;
  std::string Name;
  std::string UserId;
};

/// The player no longer wants his Apple account to be used here.
struct AppleAuthRevokeTokenRequest : ICommand {
  std::string Token;  ///< the code of his last sign-in; never logged
};
struct AppleAuthRevokeTokenResponse : IImmediateCommand {};

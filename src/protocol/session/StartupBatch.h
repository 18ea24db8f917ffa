#pragma once

#include "protocol/Command.h"
#include "protocol/CommandConverter.h"

struct DatabaseInitializationRequest : ICommand {
  std::vector<ClientOriginatingHeader> RequestBatch;
};
struct DatabaseInitializationResponse : IImmediateCommand {
  std::vector<std::string> ResponseBatch;  ///< each a whole message
};

/// What requests and answers have in common whose data the server only sends when they have
/// changed.
struct VersionedRequest {
  std::string DataVersion;  ///< that the client has; empty: none
};
struct VersionedResponse {
  std::string DataVersion;
};

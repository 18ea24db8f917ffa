#pragma once

#include "protocol/Command.h"
#include "protocol/CommandConverter.h"

struct DatabaseInitializationRequest : ICommand {
  std::vector<ClientOriginatingHeader> RequestBatch;
};
struct DatabaseInitializationResponse : IImmediateCommand {
  std::vector<std::string> ResponseBatch;  ///< each a whole message
};

/// Common to requests and answers whose data the server sends only when they have changed.
struct VersionedRequest {
  std::string DataVersion;  ///< that the client has; empty: none
};
struct VersionedResponse {
  std::string DataVersion;
};

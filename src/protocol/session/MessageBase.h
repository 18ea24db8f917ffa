#pragma once

#include <cstdint>

/// What one player lets another one know, by way of the server.
struct MessageBase {
  int32_t SenderPlayerId = 0;
  int32_t TargetPlayerId = 0;
};

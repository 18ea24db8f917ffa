#pragma once

#include "engine/device/Device.h"
#include "protocol/Command.h"

/// A session has begun, or the connection was reset.
struct ConnectionStateChanged {
  bool IsConnected = false;
};

/// The phone has found or lost a network.
struct NetworkReachabilityChanged {
  Reachability currentReachability = Reachability::None;
  Reachability previousReachability = Reachability::None;
};

/// Whatever belongs to the player is forgotten now.
struct PlayerLogOut : IImmediateCommand {};

/*
 * Compares the device's reachability with that of the frame before, beginning with the state at
 * initialization, so that only changes send an event.
 */
#include "core/ConnectionTracker.h"

#include "core/GameEventDispatcher.h"
#include "protocol/session/ConnectionEvents.h"

void ConnectionTracker::Initialize() {
  _reachabilityState = Device::Current().GetReachability();
}

void ConnectionTracker::EachFrame() {
  const Reachability now = Device::Current().GetReachability();
  const Reachability before = std::exchange(_reachabilityState, now);
  if (now != before) DispatchEvent(NetworkReachabilityChanged{now, before});
}

#pragma once

#include "core/ServiceLocator.h"
#include "engine/device/Device.h"

/// Announces `NetworkReachabilityChanged` whenever the phone finds, loses or changes its network.
class ConnectionTracker : public Component, public IContainerService {
 public:
  void Initialize() override;
  void EachFrame() override;

 private:
  Reachability _reachabilityState = Reachability::None;
};

#pragma once

#include <string>
#include <string_view>

#include "core/ServiceLocator.h"

/// Knows the device by an id that stays the same for as long as the game is installed.
class DeviceIdentifier : public Component, public IContainerService {
 public:
  static constexpr std::string_view kAppStateDeviceId = "DeviceIdentifier_SystemInfoVersion";

  void Initialize() override { GetUUID(true); }
  std::string GetUUID(bool inLog) const;
};

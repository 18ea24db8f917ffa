#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

/// The screen of the account's road, for who stands below it: `ScreenManager` gets it by this.
class IDiscoveryRoad {
 public:
  static constexpr std::string_view kScreen = "ScreenDiscoveryRoad";
  virtual ~IDiscoveryRoad() = default;
  virtual void Open(std::optional<uint32_t> previousPoints) = 0;
};

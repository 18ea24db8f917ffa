#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

/// The screen of the account's road, for code in a layer below it: `ScreenManager` gets it by this.
class IDiscoveryRoad {
 public:
  static constexpr std::string_view kScreen = "ScreenDiscoveryRoad";
  virtual ~IDiscoveryRoad() = default;
  virtual void Open(std::optional<uint32_t> previousPoints) = 0;
};

/// Lies over all screens, like what celebrates a purchase, and would hide what the road has to
/// show, or be hidden by it: the road waits until it has gone.
class ICoversRoad {
 public:
  virtual ~ICoversRoad() = default;
  /// False while it wants the road to come.
  virtual bool CoversRoad() const { return true; }
};

#pragma once

#include <optional>

#include "data/DatabaseService.h"
#include "net/Ask.h"
#include "protocol/modes/DailyDrip.h"

/// Today's present has been read again.
struct DailyDripUpdated {};

/// The card shop has a present for the player every day. He takes it with a tap, and sees what he
/// was given.
class DailyDripService : public DatabaseService {
 public:
  /// None until the server has sent it.
  const std::optional<ShopInventoryDailyDrip>& InventoryDailyDrip() const {
    return _inventoryDailyDrip;
  }
  void RequestDailyDrip() { Request(); }
  /// A pop-up says so when it can't be had.
  Asked<ClaimDailyDripResponse> ClaimDailyDrip();

  void Initialize() override;
  std::vector<AnyCommand> GetStartupCommands() override { return {GetDailyDripRequest{}}; }
  bool IsLoaded() const override { return _inventoryDailyDrip.has_value(); }
  void Unload() override;

 private:
  void OnDailyDrip(const GetDailyDripResponse& response);
  void OnClaimed(const ClaimDailyDripResponse& response);
  void Fail(Ending how);

  std::optional<ShopInventoryDailyDrip> _inventoryDailyDrip;
};

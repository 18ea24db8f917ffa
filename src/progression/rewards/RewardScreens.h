#pragma once

#include <functional>
#include <vector>

#include "core/scenes/ScreenManager.h"
#include "protocol/progression/Reward.h"

// The screens that the services of this room open by themselves, as far as they ask them.

/// `ScreenRewardsCollected`: one reward after the other.
class IRewardsCollected {
 public:
  virtual ~IRewardsCollected() = default;
  virtual void Present(std::vector<Reward> rewards, bool hideCurrencyWidgets,
                       bool disableCurrencyDetails, std::function<void()> onClose) = 0;
};

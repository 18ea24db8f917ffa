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

/// `ProLevelRewardCollected`: what a pro's new level has brought.
class IProLevelRewardCollected {
 public:
  virtual ~IProLevelRewardCollected() = default;
  virtual void Show(uint32_t professionalId, const Reward& reward, uint32_t level) = 0;
};

/// `ScreenDiscoveryRoad`: the way from these research points to those that the player has now.
class IDiscoveryRoad {
 public:
  virtual ~IDiscoveryRoad() = default;
  virtual void Open(uint32_t previousResearchPoints) = 0;
};

template <class I>
void OpenScreen(const Component& asker, const char* name, std::function<void(I&)> action) {
  asker.GetService<ScreenManager>()->Get(name, [action = std::move(action)](Component& screen) {
    if (I* found = screen.As<I>()) action(*found);
  });
}

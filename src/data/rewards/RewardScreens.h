#pragma once

#include <cstdint>
#include <functional>
#include <string_view>
#include <vector>

struct ProfessionalLevel;
struct Reward;

// The screens that show rewards, for the services and tiles below them: `ScreenManager` gets them
// by these.

/// What the player has just been given.
class IRewardsCollected {
 public:
  static constexpr std::string_view kScreen = "ScreenRewardsCollected";
  virtual ~IRewardsCollected() = default;
  virtual void Present(const std::vector<Reward>& rewards, bool hideCurrencyWidgets,
                       bool disableCurrencyDetails, std::function<void()> onCloseComplete) = 0;
  /// The player looks at it: what else he is given can join what it shows.
  virtual bool TakesMore() const = 0;
};

/// What a pro's level has just brought.
class IProRewardCollected {
 public:
  static constexpr std::string_view kScreen = "ProLevelRewardCollected";
  virtual ~IProRewardCollected() = default;
  virtual void Celebrate(uint32_t professionalId, const Reward& reward, uint32_t level) = 0;
};

/// What a pro's level brings.
class IProRewardDetails {
 public:
  static constexpr std::string_view kScreen = "ProLevelRewardDetails";
  virtual ~IProRewardDetails() = default;
  virtual void ShowLevel(const ProfessionalLevel& level) = 0;
};

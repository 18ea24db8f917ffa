#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "protocol/Command.h"
#include "protocol/progression/Reward.h"

/// The numbers of this match's rules.
struct MatchSettings {
  int32_t TavosToWin = 0;
  int32_t StartingCurrency = 0;
  int32_t MaxCurrency = 0;
  int32_t MaxCurrencyKeptBetweenRounds = 0;
  int32_t IncomeIncreasePerRound = 0;
  int32_t MaxIncomePerRound = 0;
  std::vector<int32_t> SuperpowerHeartThresholds;
  int32_t MinRoundToRecordWinLoss = 0;
  int32_t PenthouseHealthBonus = 0;
  int32_t PostGameCleanupDelaySeconds = 0;
  int32_t NumOfCardsToDraft = 0;
};

struct MatchSettingsCommand : ICommand {
  MatchSettings Settings;
};

/// What the pause menu says about a scenario.
struct MatchMetaDataCommand : ICommand {
  std::string Title;
  std::string Description;
  std::string Hint;
  std::string HostAsset;  ///< the picture of whoever tells it
  ::Reward Reward;
  int32_t JourneyNodeId = 0;  ///< 0 or less: not on the journey
};

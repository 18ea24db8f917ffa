#pragma once

#include <map>
#include <string>
#include <vector>

#include "protocol/Command.h"
#include "protocol/progression/Mission.h"

/// By "Daily", "Weekly" and "Card", which has those of all cards.
using MissionLists = std::map<std::string, std::vector<Mission>>;

struct GetActiveMissionsRequest : ICommand {
  bool AssignNewMissions = true;  ///< in place of those that have expired
};
struct GetActiveMissionsResponse : IImmediateCommand {
  MissionLists Missions;
  std::string DailyRefreshCurrency;
  uint32_t DailyRefreshCost = 0;
  std::string WeeklyRefreshCurrency;
  uint32_t WeeklyRefreshCost = 0;
};

struct ClaimMissionRequest : ICommand {
  int32_t MissionId = 0;  ///< `PlayerDataId`
};
struct ClaimMissionResponse : IImmediateCommand {
  std::vector<RewardClaim> RewardClaims;
  ::Mission Mission;      ///< the claimed one
  MissionLists Missions;  ///< all, as they are now
  std::string Error;
};

/// Buys new daily missions.
struct RefreshDailyMissionsRequest : ICommand {};
struct RefreshDailyMissionsResponse : IImmediateCommand {
  MissionLists Missions;
  std::string DailyRefreshCurrency;
  uint32_t DailyRefreshCost = 0;
  std::string Error;
};
struct RefreshWeeklyMissionsRequest : ICommand {};
struct RefreshWeeklyMissionsResponse : IImmediateCommand {
  MissionLists Missions;
  std::string WeeklyRefreshCurrency;
  uint32_t WeeklyRefreshCost = 0;
  std::string Error;
};

/// How an event presents itself.
struct EventMissionTexts {
  std::string Title;
  std::string BannerAssetKey;
  std::string BannerBackgroundAssetKey;
  std::string ButtonAssetKey;
  std::string ButtonBackgroundAssetKey;
};

struct GetActiveEventMissionsRequest : ICommand {};
struct GetActiveEventMissionsResponse : IImmediateCommand, EventMissionTexts {
  std::vector<EventMission> EventMissions;
};

struct ClaimEventMissionRequest : ICommand {
  int32_t EventMissionId = 0;  ///< `GameDataId`
};
struct ClaimEventMissionResponse : IImmediateCommand, EventMissionTexts {
  std::vector<RewardClaim> RewardClaims;
  ::EventMission EventMission;  ///< the claimed one
  std::vector<::EventMission> EventMissions;
  std::string Error;
};

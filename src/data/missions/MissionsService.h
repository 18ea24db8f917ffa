#pragma once

#include <optional>

#include "data/DatabaseService.h"
#include "data/cards/CardEvents.h"
#include "net/Ask.h"
#include "protocol/progression/MissionCommands.h"
#include "protocol/shop/Currency.h"

struct GameOverCommandV2;

/// The missions have been replaced.
struct MissionsReceived {};

/// The player has claimed one, and what came of it.
struct MissionClaimed {
  ::Mission Mission;
  std::vector<RewardClaim> RewardClaims;
};

/// New missions are being paid for: until they are there, the hub takes no touches.
struct ToggleClickShield {
  bool Active = false;
};

/// The player's missions: daily and weekly ones, which expire, and those that belong to a card.
/// They are read again when the first of them expires and after each match.
class MissionsService : public DatabaseService {
 public:
  static constexpr std::string_view GroupPrefixCard = "Card";

  /// By `Mission::PlayerDataId`.
  Asked<ClaimMissionResponse> ClaimMission(int32_t missionId);
  // Buy new ones instead of those that there are. The caller knows that the player can pay.
  Asked<RefreshDailyMissionsResponse> RefreshDailyMissions();
  Asked<RefreshWeeklyMissionsResponse> RefreshWeeklyMissions();

  /// Empty until they are loaded.
  const MissionLists& Missions() const { return _missions; }
  /// "Daily", "Weekly" or "Card"; empty when there is no such list.
  const std::vector<Mission>& MissionsOf(const std::string& list) const;
  Currency DailyRefreshCurrency() const { return _dailyRefreshCurrency; }
  uint32_t DailyRefreshCost() const { return _dailyRefreshCost; }
  Currency WeeklyRefreshCurrency() const { return _weeklyRefreshCurrency; }
  uint32_t WeeklyRefreshCost() const { return _weeklyRefreshCost; }

  /// Where rewards wait to be claimed.
  struct Notifications {
    bool Timed = false;
    bool Deck = false;  ///< for a card of the selected deck
    bool Other = false;

    bool operator==(const Notifications&) const = default;
  };
  Notifications CheckNotifications() const;
  /// When the first mission of "Daily" or "Weekly" expires; `DateTime::Max()`: none does.
  DateTime GetExpiration(const std::string& list) const;
  std::string_view WhatExpires() const override { return "missions"; }
  std::vector<Mission> GetCardMissions(int32_t cardTemplateId) const;
  /// Without the claimed ones, in the order in which they are shown.
  std::vector<Mission> GetMissionsSortedByCompletion() const;
  int GetNumUnclaimedMissions() const;

  void Initialize() override;
  std::vector<AnyCommand> GetStartupCommands() override { return {GetActiveMissionsRequest{}}; }
  bool IsLoaded() const override { return _missionsLoaded; }
  void Unload() override;

 private:
  std::vector<DateTime> Ends() const override;
  std::string Contents() const override;
  void OnActiveMissions(const GetActiveMissionsResponse& response);
  void OnClaimed(const ClaimMissionResponse& response);
  void OnDailyRefreshed(const RefreshDailyMissionsResponse& response);
  void OnWeeklyRefreshed(const RefreshWeeklyMissionsResponse& response);
  void OnGameOver(const GameOverCommandV2& result);

  void UpdateWithReceivedMissions(const MissionLists& missions);
  /// What a deed or a match has changed may come without the other lists.
  void TakeChanges(const MissionLists& changed);
  template <Command Answer>
  Asked<Answer> Buy(const AnyCommand& request, Currency currency, std::function<uint32_t()> cost);
  void LiftClickShield();

  MissionLists _missions;
  Currency _dailyRefreshCurrency = Currency::Unknown;
  uint32_t _dailyRefreshCost = 0;
  Currency _weeklyRefreshCurrency = Currency::Unknown;
  uint32_t _weeklyRefreshCost = 0;
  bool _missionsLoaded = false;
  bool _isBuying = false;
};

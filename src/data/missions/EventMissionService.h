#pragma once

#include <optional>

#include "data/DatabaseService.h"
#include "net/Ask.h"
#include "protocol/progression/MissionCommands.h"

struct GameOverCommandV2;

/// The event's missions have been replaced.
struct EventMissionsReceived {};

/// The player has claimed one, and what came of it.
struct EventMissionClaimed {
  ::EventMission EventMission;
  std::vector<RewardClaim> RewardClaims;
};

/// The player has seen how long the event lasts.
struct EventMissionExpirationSeen {};

/// The missions of the event that is on, if there is one, and how it presents itself. They are read
/// again when the first of them ends and after each match.
class EventMissionService : public DatabaseService {
 public:
  /// By `EventMission::GameDataId`.
  Asked<ClaimEventMissionResponse> ClaimEventMission(int32_t eventMissionId);

  const std::vector<EventMission>& EventMissions() const;
  const EventMissionTexts& Texts() const { return _texts; }

  /// Rewards wait to be claimed.
  bool CheckNotifications() const;
  std::string_view WhatExpires() const override { return "missions"; }

  void Initialize() override;
  std::vector<AnyCommand> GetStartupCommands() override {
    return {GetActiveEventMissionsRequest{}};
  }
  bool IsLoaded() const override { return _eventMissions.has_value(); }
  void Unload() override;

 private:
  std::vector<DateTime> Ends() const override;
  void OnActiveEventMissions(const GetActiveEventMissionsResponse& response);
  void OnClaimed(const ClaimEventMissionResponse& response);
  void OnGameOver(const GameOverCommandV2& result);
  void UpdateWithReceivedEventMissions(const std::vector<EventMission>& missions);
  /// What a claim or a match has changed may come without the others.
  void TakeChanges(const std::vector<EventMission>& changed);

  std::optional<std::vector<EventMission>> _eventMissions;
  EventMissionTexts _texts;
};

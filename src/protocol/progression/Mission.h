#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "engine/device/DateTime.h"
#include "protocol/progression/Reward.h"

struct MissionMetadata {
  std::string GroupName;      ///< the group's title
  std::string GroupAssetKey;  ///< its icon
};

/// Something to achieve in matches, for rewards. Finished when `Progress` has reached `Goal`.
struct Mission {
  static constexpr std::string_view GroupDaily = "Daily";
  static constexpr std::string_view GroupWeekly = "Weekly";

  int32_t GameDataId = 0;  ///< the kind of mission
  std::string Name;
  std::string Description;
  std::string Group;  ///< "Daily", "Weekly" or "Card_103"
  std::vector<Reward> Rewards;
  int32_t Goal = 0;
  MissionMetadata Metadata;
  int32_t PlayerDataId = 0;  ///< this player's one
  int32_t Progress = 0;
  bool Claimed = false;
  std::optional<DateTime> Expiration;

  bool IsFinished() const { return Progress >= Goal; }
  /// Whose mission it is; 0 when it belongs to no card.
  int32_t GetCardId() const;
  /// Below 0: this one is shown first. Finished ones lead, then the daily ones, then what has the
  /// smallest part of its goal left.
  int CompareTo(const Mission& other) const;
};

/// A mission of an event, open to all for some days.
struct EventMission {
  int32_t GameDataId = 0;
  std::string Name;
  std::string Description;
  DateTime Start;
  DateTime End;
  std::vector<Reward> Rewards;
  int32_t Goal = 0;
  int32_t Progress = 0;
  bool Claimed = false;

  bool IsFinished() const { return Progress >= Goal; }
};

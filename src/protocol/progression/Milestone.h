#pragma once

#include <map>
#include <span>
#include <string>
#include <vector>

#include "protocol/CommandConverter.h"
#include "protocol/lobby/GameModes.h"
#include "protocol/progression/MilestoneQuotas.h"

struct Reward;

struct GrantCurrency {
  std::string CurrencyType;  ///< of a `Currency` value
  int32_t Amount = 0;
};
struct GrantCardByte {
  uint32_t CardId = 0;
  int32_t Amount = 0;
};

/// Something that is shown with a picture.
struct BackgroundReward {
  std::string Name;
  std::string Thumbnail;
};
struct ArcadeReward {
  std::string Name;
  std::string Thumbnail;
};

/// What the player gets instead of something that he has already.
struct ResearcherRewardRebate {
  std::string CurrencyType;
  int32_t Amount = 0;
};
struct ResearcherReward {
  std::string Type;  ///< as in `RewardType`
  uint32_t Id = 0;
  int32_t Amount = 0;
  ResearcherRewardRebate Rebate;
  std::string Pool;  ///< "Standard" or "Special"

  /// What it brings of a currency, or what comes instead of an item; without a type: nothing.
  Reward GetMoney() const;
};

struct RewardPackContents {
  std::vector<uint32_t> CardIds;
};
struct ResearchPackResult {
  uint32_t CardId = 0;     ///< 0: no card
  std::string RebateType;  ///< the currency that came instead; empty: none
};

/// A pack with cards of one place: the road gives them, the shop sells them.
struct ResearchPack {
  uint32_t Id = 0;  ///< 0: none
  std::string Name;
  uint32_t JourneyLocationId = 0;
  RewardPackContents Contents;
  uint32_t RebateAmount = 0;
  uint32_t Cost = 0;
  uint32_t SortOrder = 0;
  bool AllContentsOwned = false;
  ResearchPackResult Result;

  /// Below 0: this one comes first.
  int CompareTo(const ResearchPack& other) const {
    return SortOrder < other.SortOrder ? -1 : SortOrder > other.SortOrder;
  }
};

/// All that a milestone gives.
struct MilestoneRewards {
  static constexpr std::string_view RewardPoolStandard = "Standard";
  static constexpr std::string_view RewardPoolSpecial = "Special";

  std::vector<int32_t> GrantPros;
  std::vector<GrantCurrency> GrantCurrencies;
  std::vector<GrantCardByte> GrantCardBytes;
  std::vector<GameType> GrantGameTypes;
  std::vector<uint32_t> CutsceneRewards;
  std::vector<BackgroundReward> BackgroundRewards;
  std::vector<ArcadeReward> ArcadeRewards;
  std::vector<uint32_t> JourneyLocations;
  std::vector<uint32_t> ProDeckIds;
  std::vector<uint32_t> PvpChallengeIds;
  std::vector<ResearchPack> ResearchPacks;
  std::string RandomRewardPool;  ///< from which a researcher draws; blank: no researcher
  std::vector<ResearcherReward> ResearcherRewards;

  void AddRewards(const MilestoneRewards& other);
};

/// A stop on the road of the account's level.
struct PlayerMilestone {
  uint32_t Id = 0;
  bool Active = false;
  std::string Name;
  std::string Type;
  MilestoneQuotas Quotas;
  MilestoneRewards Rewards;
  bool HideRevealSequence = false;  ///< reaching it isn't celebrated
  bool Achieved = false;

  bool IsFreeMilestone() const { return Quotas.Empty(); }
  bool HasGameTypeRewards() const { return !Rewards.GrantGameTypes.empty(); }
  bool HasProRewards() const { return !Rewards.GrantPros.empty(); }
  bool HasProDeckRewards() const { return !Rewards.ProDeckIds.empty(); }
  bool HasCurrencyRewards() const { return GetCurrencyRewardCount() > 0; }
  int GetCurrencyRewardCount() const {
    return int(Rewards.GrantCurrencies.size() + Rewards.GrantCardBytes.size());
  }
  bool HasBackgroundRewards() const { return !Rewards.BackgroundRewards.empty(); }
  bool HasArcadeRewards() const { return !Rewards.ArcadeRewards.empty(); }
  bool HasRandomResearcherReward() const;
  /// It opens a place of the journey.
  bool HasJourneyLocationRewards() const { return !Rewards.JourneyLocations.empty(); }
  bool HasCutsceneRewards() const { return !Rewards.CutsceneRewards.empty(); }
};

/// The milestones around a number of research points; null where the road ends.
struct MilestoneBounds {
  const PlayerMilestone* Previous = nullptr;
  const PlayerMilestone* Next = nullptr;
};

/// For milestones in the order of their quotas. A quota that equals the points is reached.
namespace MilestoneExtensionMethods {
using Milestones = std::span<const PlayerMilestone>;

/// Of the last one that is reached; also 0 when none is.
int GetIndex(Milestones milestones, uint32_t points);
/// From 1.
inline int GetLevel(Milestones milestones, uint32_t points) {
  return GetIndex(milestones, points) + 1;
}
const PlayerMilestone* GetNextMilestone(Milestones milestones, uint32_t points);
MilestoneBounds GetBounds(Milestones milestones, uint32_t points);
}  // namespace MilestoneExtensionMethods

/// Asks where the player stands, and has the server check whether he has reached something.
struct CheckPlayerMilestonesRequest : ICommand {};
struct CheckPlayerMilestonesResponse : IImmediateCommand {
  OperationResult Result;
  std::vector<PlayerMilestone> AllMilestones;
  std::vector<PlayerMilestone> Achieved;                    ///< just now
  std::map<uint32_t, MilestoneRewards> RewardsByMilestone;  ///< given just now, by its id
  uint32_t CurrentResearchPoints = 0;
};

/// The client doesn't use them.
struct GetPlayerMilestonesRequest : ICommand {
  std::vector<std::string> MilestoneTypes;
};
struct GetPlayerMilestonesResponse : IImmediateCommand {
  OperationResult Result;
  std::vector<PlayerMilestone> Milestones;
};

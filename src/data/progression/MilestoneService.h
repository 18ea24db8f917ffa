#pragma once

#include <optional>

#include "data/DatabaseService.h"
#include "data/player/PlayerInfoService.h"
#include "protocol/progression/Milestone.h"
#include "protocol/progression/Reward.h"

struct TransitionSceneEnded;

/// The player's research points may have changed. Both are the same when it isn't known how many
/// there were.
struct PlayerMilestonesUpdated {
  uint32_t CurrentXp = 0;
  uint32_t PreviousXp = 0;
};

/// What the latest milestones have given and the road shows, in this order. Each leaves its list
/// once the player has seen it. The server tells it only once, so the phone keeps what is left.
struct RoadRewards {
  /// From where the road leads him there; none when he has seen it all.
  std::optional<uint32_t> Since;
  std::vector<BackgroundReward> BackgroundRewards;
  std::vector<uint32_t> CutsceneRewards;
  std::vector<int32_t> NewPros;
  std::vector<GameType> NewGameTypes;
  // The packs, by what they turned out to hold.
  std::vector<uint32_t> ActivatedCards;
  std::vector<Reward> Rebates;  ///< bytes instead of a card
  std::vector<ResearchPack> CardPacks;
  std::vector<uint32_t> ProDeckIds;
  std::vector<Reward> CurrencyRewards;  ///< with card bytes
  std::vector<::ResearcherReward> ResearcherRewards;
};

/// The road of the account's level: its milestones, and how far the player has come with his
/// research points. Whoever does something that earns points asks it to `Request`; when the server
/// says that a milestone is reached, it has all that changes read again and opens the road, which
/// shows the rewards. Whoever is called away before he has seen them all, or closes the game, finds
/// the road again when he is back in the menu.
///
/// Levels count the milestones from 1. References are good until the next answer: keep ids.
class MilestoneService : public DatabaseService, public IResearchRoad {
 public:
  /// The feature lever under which pros are only there once they have been discovered.
  static constexpr const char* LeverName = "DiscoveryByMilestone";
  /// Of rewards that aren't in the list of all rewards.
  static constexpr uint32_t kUnlistedRewardId = UINT32_MAX;

  /// In the order of their quotas. Empty until they are loaded.
  const std::vector<PlayerMilestone>& OrderedMilestones() const;
  /// Where among them those are that open a place of the journey.
  const std::vector<int32_t>& LocationMilestoneIndices() const { return _locationMilestoneIndices; }
  uint32_t CurrentResearchPoints() const { return _currentResearchPoints; }
  uint32_t CurrentResearchLevel() const override { return _currentResearchLevel; }

  // At which level something opens; -1: no milestone brings it.
  int GetLevelForProUnlock(int32_t proId) const override;
  int GetLevelForGameTypeUnlock(GameType gameType) const override;
  int GetLevelForProDeckUnlock(uint32_t deckId) const;
  int GetLevelForJourneyLocationUnlock(int32_t locationId) const;
  int GetLevelForJourneyDistrictUnlock(int32_t districtId) const;

  /// 0 when it isn't on the road.
  int GetMilestoneLevel(const PlayerMilestone& milestone) const;
  /// An empty one when there is none.
  const PlayerMilestone& GetMilestone(uint32_t milestoneId) const;
  /// Numbers the places of the journey in the order in which the road opens them.
  int GetLocationNumber(uint32_t locationId) const;
  /// The player has the research points for this card.
  bool ReachedPackResearchRequirementForCard(int32_t cardId) const;
  /// An empty one when no milestone gives it.
  ResearchPack GetResearchPackFromMilestone(uint32_t researchPackId) const;

  /// A milestone is reached, and the road that will show it isn't there yet.
  bool IsOpeningRoad() const { return _openingRoad.Running(); }
  RoadRewards& NewRewards() { return _newRewards; }
  /// After a change to them.
  void KeepRewards();
  /// The player has seen all that the road had to show.
  void ClearRewards();

  void Initialize() override;
  std::vector<AnyCommand> GetStartupCommands() override { return {CheckPlayerMilestonesRequest{}}; }
  bool IsLoaded() const override { return _orderedMilestones.has_value(); }
  void Unload() override;

 private:
  void OnArrived(const TransitionSceneEnded& event);
  void OnCheckPlayerMilestonesResponse(const CheckPlayerMilestonesResponse& response);
  void SetMilestones(std::vector<PlayerMilestone> milestones);
  void HandleRewards(const std::map<uint32_t, MilestoneRewards>& rewardsByMilestone);
  void MarkNewContent(const PlayerMilestone& milestone, const MilestoneRewards& rewards);
  void Gather(const MilestoneRewards& rewards);
  void GatherPack(const ResearchPack& pack);
  Task ShowResearchRoad(uint32_t previousResearchPoints);
  bool IsMenuReady() const;
  bool IsTimeForRoad() const;

  std::optional<std::vector<PlayerMilestone>> _orderedMilestones;
  std::vector<int32_t> _locationMilestoneIndices;
  uint32_t _currentResearchPoints = 0;
  uint32_t _currentResearchLevel = 0;
  RoadRewards _newRewards;
  TaskHandle _openingRoad;
};

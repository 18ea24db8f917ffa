#pragma once

#include <set>

#include "data/DatabaseService.h"
#include "net/Ask.h"
#include "protocol/progression/Journey.h"
#include "protocol/progression/RewardCommands.h"

struct GameOverCommandV2;
struct RewardsClaimed;

/// The journey, or the player's progress on it, has been read again.
struct JourneyNodesUpdated {};

/// The story map: districts with places, and at each place challenges. A place or a district is
/// open as soon as one challenge in it is. Lists are in the order in which players see them. What
/// isn't there is an empty record, with id 0; references are good until the next answer: keep ids.
class JourneyService : public DatabaseService {
 public:
  static constexpr int32_t EventDistrictID = 10;

  /// For a challenge without a match: the player has seen its cutscene. Without a connection it is
  /// told in the next session.
  Asked<RecordNodeCompletedResponse> MarkNodeComplete(uint32_t nodeId);
  Asked<GetJourneyDataResponse> ReadJourney();

  const std::vector<JourneyDistrict>& JourneyDistricts() const { return _districts; }
  const std::vector<JourneyLocation>& JourneyLocations() const { return _locations; }
  const std::vector<JourneyNode>& JourneyNodes() const { return _nodes; }
  const std::vector<PlayerJourneyNode>& PlayerNodes() const { return _playerNodes; }

  const JourneyNode& GetNode(int32_t nodeId) const;
  const PlayerJourneyNode& GetPlayerNode(int32_t nodeId) const;
  bool IsNodeUnlocked(int32_t nodeId) const { return GetPlayerNode(nodeId).Id != 0; }
  // By their ids.
  const std::set<int32_t>& UnlockedNodes() const { return _unlockedNodes; }
  const std::set<int32_t>& UnlockedLocations() const { return _unlockedLocations; }
  const std::set<int32_t>& UnlockedDistricts() const { return _unlockedDistricts; }
  bool IsNodeComplete(int32_t nodeId) const { return GetPlayerNode(nodeId).Complete; }
  /// He has completed it and not claimed its rewards yet, which wait where it is described.
  bool HasUnclaimedRewards(int32_t nodeId) const { return !ClaimOf(nodeId).RewardEntries.empty(); }
  /// For all of them.
  ClaimRewardsRequest ClaimOf(int32_t nodeId) const;

  const JourneyDistrict& GetJourneyDistrict(CardClass cardClass) const;
  const JourneyDistrict& GetJourneyDistrict(int32_t id) const;
  const JourneyDistrict& GetEventDistrict() const { return GetJourneyDistrict(EventDistrictID); }
  static bool IsEventDistrict(int32_t id) { return id == EventDistrictID; }
  bool IsDistrictUnlocked(int32_t id) const { return _unlockedDistricts.contains(id); }
  std::vector<JourneyLocation> GetDistrictLocations(int32_t districtId) const;
  std::vector<JourneyLocation> GetEventDistrictLocations() const {
    return GetDistrictLocations(EventDistrictID);
  }

  const JourneyLocation& GetDistrictLocation(int32_t locationId) const;
  const JourneyDistrict& GetDistrictOfLocation(int32_t locationId) const {
    return GetJourneyDistrict(GetDistrictLocation(locationId).DistrictId);
  }
  bool IsLocationUnlocked(int32_t id) const { return _unlockedLocations.contains(id); }
  std::vector<JourneyNode> GetLocationNodes(int32_t locationId) const;
  struct LocationStatus {
    int Completed = 0;
    int Total = 0;

    bool IsComplete() const { return Total > 0 && Completed == Total; }
  };
  LocationStatus GetLocationStatus(int32_t locationId) const;
  /// He hasn't been there since it opened, or has left rewards there.
  bool HasSomethingNew(int32_t locationId) const;
  /// How many places are completed.
  int CompleteLocations() const { return _completeLocations; }

  void Initialize() override;
  std::vector<AnyCommand> GetStartupCommands() override { return {GetJourneyDataRequest{}}; }
  bool IsLoaded() const override { return _isLoaded; }
  void Unload() override;

 private:
  void OnJourneyData(const GetJourneyDataResponse& response);
  /// Even when the answer comes after the request was given up. It is asked for here, otherwise a
  /// reward wouldn't belong to the story any more.
  void OnRecorded(const RecordNodeCompletedResponse&) { ReadJourney(); }
  void OnGameOver(const GameOverCommandV2& result) { ReadJourney(); }
  void OnRewardsClaimed(const RewardsClaimed& event);
  /// The player may have closed the game before the server could hear of them.
  void TellSeenStories();
  /// A challenge without a match has no results where its rewards could be claimed.
  void ClaimStories();
  void MarkNewlyCompleted(const std::vector<PlayerJourneyNode>& nodes);
  void CountCompletedNodes();
  void FindUnlocked();

  std::vector<JourneyDistrict> _districts;
  std::vector<JourneyLocation> _locations;
  std::vector<JourneyNode> _nodes;
  std::vector<PlayerJourneyNode> _playerNodes;
  std::set<int32_t> _unlockedNodes;
  std::set<int32_t> _unlockedLocations;
  std::set<int32_t> _unlockedDistricts;
  int _completeLocations = 0;
  std::set<int32_t> _claimedStories;  // or refused
  bool _isLoaded = false;
};

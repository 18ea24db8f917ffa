#include "protocol/progression/Journey.h"

#include "protocol/lobby/MatchRequests.h"
#include "protocol/progression/Milestone.h"
#include "protocol/progression/RewardCommands.h"
#include "server/Modes.h"
#include "server/Rewards.h"
#include "server/Service.h"
#include "server/match/Hall.h"
#include "server/match/Plans.h"

namespace server {
namespace {
constexpr uint32_t kFirstEntry = 70000;

/// Null when it isn't open to the player.
const JourneyNode* FindOpen(const GetJourneyDataResponse& journey, int32_t nodeId) {
  const auto node = std::ranges::find(*journey.Nodes, nodeId, &JourneyNode::Id);
  const bool isOpen = std::ranges::count(*journey.PlayerNodes, nodeId, &PlayerJourneyNode::Id) != 0;
  return isOpen && node != journey.Nodes->end() ? &*node : nullptr;
}

bool OpenFirst(GetJourneyDataResponse& journey, int32_t location) {
  const auto first = std::ranges::find(*journey.Nodes, location, &JourneyNode::Location);
  if (first == journey.Nodes->end() ||
      std::ranges::count(*journey.PlayerNodes, first->Id, &PlayerJourneyNode::Id) != 0) {
    return false;
  }
  journey.PlayerNodes->push_back({.Id = first->Id});
  return true;
}

bool IsOpenedByRoad(const Player& player, int32_t location) {
  const auto road = player.Get<CheckPlayerMilestonesResponse>();
  return std::ranges::any_of(road.AllMilestones, [&](const PlayerMilestone& stop) {
    return std::ranges::count(stop.Rewards.JourneyLocations, uint32_t(location)) != 0;
  });
}

/// The district's next place, unless the road opens that.
void OpenNextPlace(const Player& player, GetJourneyDataResponse& journey, int32_t location) {
  const std::vector<JourneyLocation>& places = *journey.Locations;
  const auto done = std::ranges::find(places, location, &JourneyLocation::Id);
  if (done == places.end()) return;
  const auto next = std::find_if(done + 1, places.end(), [&](const JourneyLocation& each) {
    return each.DistrictId == done->DistrictId;
  });
  if (next != places.end() && !IsOpenedByRoad(player, next->Id)) OpenFirst(journey, next->Id);
}

/// Its rewards can be claimed, and the next challenge is open. Gives the entries; none: it was
/// complete before, or isn't open.
std::vector<RewardEntry> CompleteNode(Player& player, int32_t nodeId) {
  auto journey = player.Get<GetJourneyDataResponse>();
  std::vector<PlayerJourneyNode>& open = *journey.PlayerNodes;
  const auto node = std::ranges::find(*journey.Nodes, nodeId, &JourneyNode::Id);
  const auto own = std::ranges::find(open, nodeId, &PlayerJourneyNode::Id);
  if (node == journey.Nodes->end() || own == open.end() || own->Complete) return {};
  own->Complete = true;
  uint32_t entry = kFirstEntry + uint32_t(nodeId) * 10;
  for (const Reward& reward : node->Rewards) {
    own->RewardEntries.push_back({.Id = ++entry, .RewardId = reward.Id});
  }
  const std::vector<RewardEntry> entries = own->RewardEntries;
  const auto next = std::find_if(node + 1, journey.Nodes->end(), [&](const JourneyNode& each) {
    return each.Location == node->Location;
  });
  if (next == journey.Nodes->end()) {
    OpenNextPlace(player, journey, node->Location);
  } else if (!std::ranges::count(open, next->Id, &PlayerJourneyNode::Id)) {
    open.push_back({.Id = next->Id});
  }
  player.Set(journey);
  return entries;
}

/// Matches are won, not reported. The others have no results where their rewards could be claimed:
/// they are given at once.
void ReportNode(Player& player, const RecordNodeCompletedRequest& request) {
  const auto journey = player.Get<GetJourneyDataResponse>();
  const JourneyNode* node = FindOpen(journey, int32_t(request.NodeId));
  std::vector<RewardEntry> entries;
  if (node && !node->HasScenario()) entries = CompleteNode(player, node->Id);
  player.Send(RecordNodeCompletedResponse());
  if (!entries.empty()) player.Send(ClaimRewards(player, {.RewardEntries = entries}));
}

/// The first challenge of a place is easy, and from the third on they are hard.
void PlayNode(Player& player, const MatchPlayJourneyRequest& request) {
  using match::Difficulty;
  const auto journey = player.Get<GetJourneyDataResponse>();
  const JourneyNode* node = FindOpen(journey, request.NodeId);
  if (!node || node->ScenarioId != request.ScenarioId) return match::Refuse(player);
  std::optional<match::Plan> plan =
      PlanOfScenario(player, GameType::Journey, node->ScenarioId,
                     Difficulty(std::clamp(node->Order - 1, 0, int(Difficulty::Hard))));
  if (!plan) return match::Refuse(player);
  plan->story = {.Title = node->Data.Title,
                 .Description = node->Data.Description,
                 .Hint = node->Data.Hint,
                 .HostAsset = node->Data.CharacterAssetKey,
                 .Reward = node->Rewards.empty() ? Reward() : node->Rewards.front(),
                 .JourneyNodeId = node->Id};
  if (Admit(*plan)) player.GetHall().Begin(std::move(*plan));
}

const Service journey{DataFile{"journey.json"}, ReportNode, PlayNode};
}  // namespace

void OpenPlace(Player& player, int32_t location) {
  auto journey = player.Get<GetJourneyDataResponse>();
  if (OpenFirst(journey, location)) player.Set(journey);
}

bool HasJourneyRewardsWaiting(const Player& player, int32_t nodeId) {
  const auto journey = player.Get<GetJourneyDataResponse>();
  const auto own = std::ranges::find(*journey.PlayerNodes, nodeId, &PlayerJourneyNode::Id);
  return own != journey.PlayerNodes->end() &&
         !std::ranges::all_of(own->RewardEntries, &RewardEntry::Claimed);
}

void CountForJourney(Player& player, const MatchResult& result) {
  if (result.won) CompleteNode(player, result.journeyNodeId);
}

}  // namespace server

/*
 * Opens a journey's challenges one after another as the player completes them. The stored response
 * holds all the nodes and, in PlayerNodes, those open to him, complete or not; the order of nodes
 * and places in it decides what comes next. CompleteNode marks a node, stores the journey and
 * calls GetJourney, which asks FindNext what each completed node opens. A node without a scenario
 * is completed by a report, one with a scenario by a won match.
 */
#include "protocol/progression/Journey.h"

#include "protocol/lobby/MatchRequests.h"
#include "protocol/progression/Milestone.h"
#include "server/Service.h"
#include "server/match/Hall.h"
#include "server/match/Plans.h"
#include "server/services/Modes.h"

namespace server {
namespace {
constexpr uint32_t kFirstEntry = 70000;

bool IsOpen(const GetJourneyDataResponse& journey, int32_t nodeId) {
  return std::ranges::count(*journey.PlayerNodes, nodeId, &PlayerJourneyNode::Id) != 0;
}

/// Null when it isn't open to the player.
const JourneyNode* FindOpen(const GetJourneyDataResponse& journey, int32_t nodeId) {
  const auto node = std::ranges::find(*journey.Nodes, nodeId, &JourneyNode::Id);
  return IsOpen(journey, nodeId) && node != journey.Nodes->end() ? &*node : nullptr;
}

/// The first challenge of a place; null when it is open already.
const JourneyNode* FindNewPlace(const GetJourneyDataResponse& journey, int32_t location) {
  const auto first = std::ranges::find(*journey.Nodes, location, &JourneyNode::Location);
  return first == journey.Nodes->end() || IsOpen(journey, first->Id) ? nullptr : &*first;
}

// Looks at all the milestones, whether he has reached them or not, so a place that the road will
// open later isn't opened early.
bool IsOpenedByRoad(const Player& player, int32_t location) {
  const auto road = player.Get<CheckPlayerMilestonesResponse>();
  return std::ranges::any_of(road.AllMilestones, [&](const PlayerMilestone& stop) {
    return std::ranges::count(stop.Rewards.JourneyLocations, uint32_t(location)) != 0;
  });
}

/// What follows a challenge: the next one of its place, and after the last the district's next
/// place, unless the road opens that. Null when it is open already.
const JourneyNode* FindNext(const Player& player, const GetJourneyDataResponse& journey,
                            const JourneyNode& node) {
  // The node must be an element of this journey's list, not a copy, because its position is worked
  // out from its address.
  const std::vector<JourneyNode>& nodes = *journey.Nodes;
  const auto next =
      std::find_if(nodes.begin() + (&node - nodes.data()) + 1, nodes.end(),
                   [&](const JourneyNode& each) { return each.Location == node.Location; });
  if (next != nodes.end()) return IsOpen(journey, next->Id) ? nullptr : &*next;

  const std::vector<JourneyLocation>& places = *journey.Locations;
  const auto done = std::ranges::find(places, node.Location, &JourneyLocation::Id);
  if (done == places.end()) return nullptr;
  // Places of other districts are stepped over: if places 1 and 3 share a district and 2 doesn't,
  // 3 follows 1. Only the nearest one counts; if it is open, or left to the road, nothing further
  // is tried.
  const auto place = std::find_if(done + 1, places.end(), [&](const JourneyLocation& each) {
    return each.DistrictId == done->DistrictId;
  });
  if (place == places.end()) return nullptr;
  const JourneyNode* first = FindNewPlace(journey, place->Id);
  return first && !IsOpenedByRoad(player, place->Id) ? first : nullptr;
}

/// Opens what follows all that he has completed: some of it may be new in the city.
GetJourneyDataResponse GetJourney(Player& player, const GetJourneyDataRequest&) {
  auto journey = player.Get<GetJourneyDataResponse>();
  const std::vector<JourneyNode>& nodes = journey.Nodes.value();
  std::vector<PlayerJourneyNode>& open = journey.PlayerNodes.value();
  const size_t known = open.size();
  // Visits just the entries there were at the start, by index, since push_back can move them.
  // FindNext sees the ones added meanwhile, so two completed nodes can't open the same one twice.
  for (size_t i = 0; i < known; ++i) {
    const auto node = std::ranges::find(nodes, open[i].Id, &JourneyNode::Id);
    if (!open[i].Complete || node == nodes.end()) continue;
    if (const JourneyNode* next = FindNext(player, journey, *node))
      open.push_back({.Id = next->Id});
  }
  if (open.size() != known) player.Set(journey);
  return journey;
}

/// Its rewards can be claimed, and what follows is open. Nothing comes of one that was complete
/// before, or isn't open.
void CompleteNode(Player& player, int32_t nodeId) {
  auto journey = player.Get<GetJourneyDataResponse>();
  std::vector<PlayerJourneyNode>& open = *journey.PlayerNodes;
  const auto node = std::ranges::find(*journey.Nodes, nodeId, &JourneyNode::Id);
  const auto own = std::ranges::find(open, nodeId, &PlayerJourneyNode::Id);
  if (node == journey.Nodes->end() || own == open.end() || own->Complete) return;
  own->Complete = true;
  // Each node has ten entry ids of its own: node 12 starts from 70120, so its rewards get 70121,
  // 70122 and so on up to 70130, and node 13 goes on with 70131. More than ten rewards would run
  // into the next node's ids.
  uint32_t entry = kFirstEntry + uint32_t(nodeId) * 10;
  for (const Reward& reward : node->Rewards) {
    own->RewardEntries.push_back({.Id = ++entry, .RewardId = reward.Id});
  }
  player.Set(journey);
  // Reads the journey from the player again, so it has to come after Set, or it would miss the
  // completed node.
  GetJourney(player, {});
}

/// Matches are won, not reported.
RecordNodeCompletedResponse ReportNode(Player& player, const RecordNodeCompletedRequest& request) {
  const auto journey = player.Get<GetJourneyDataResponse>();
  const JourneyNode* node = FindOpen(journey, int32_t(request.NodeId));
  // A node with a scenario is passed over here, and the answer is the same empty one.
  if (node && !node->HasScenario()) CompleteNode(player, node->Id);
  return {};
}

/// The first challenge of a place is easy, and from the third on they are hard.
void PlayNode(Player& player, const MatchPlayJourneyRequest& request) {
  using match::Difficulty;
  const auto journey = player.Get<GetJourneyDataResponse>();
  const JourneyNode* node = FindOpen(journey, request.NodeId);
  if (!node || node->ScenarioId != request.ScenarioId) return match::Refuse(player);
  // An Order of 1 gives difficulty 0. The clamp keeps an Order of 0 from going below that, and
  // late challenges from going beyond Hard.
  std::optional<match::Plan> plan =
      PlanOfScenario(player, GameType::Journey, node->ScenarioId,
                     Difficulty(std::clamp(node->Order - 1, 0, int(Difficulty::Hard))));
  if (!plan) return match::Refuse(player);
  // The story shows the first reward only, while CompleteNode makes an entry for every one.
  plan->story = {.Title = node->Data.Title,
                 .Description = node->Data.Description,
                 .Hint = node->Data.Hint,
                 .HostAsset = node->Data.CharacterAssetKey,
                 .Reward = node->Rewards.empty() ? Reward() : node->Rewards.front(),
                 .JourneyNodeId = node->Id};
  if (Admit(*plan)) player.GetHall().Begin(std::move(*plan));
}

const Service journey{DataFile{"journey.json"}, GetJourney, ReportNode, PlayNode};
}  // namespace

// Opens a place without a completed challenge before it. Calling it again changes nothing, as an
// open place isn't found as new.
void OpenPlace(Player& player, int32_t location) {
  auto journey = player.Get<GetJourneyDataResponse>();
  const JourneyNode* first = FindNewPlace(journey, location);
  if (!first) return;
  journey.PlayerNodes->push_back({.Id = first->Id});
  player.Set(journey);
}

bool HasJourneyRewardsWaiting(const Player& player, int32_t nodeId) {
  const auto journey = player.Get<GetJourneyDataResponse>();
  const auto own = std::ranges::find(*journey.PlayerNodes, nodeId, &PlayerJourneyNode::Id);
  // With no entries all_of is true, so a node that is open but not completed, or has no rewards,
  // has nothing waiting.
  return own != journey.PlayerNodes->end() &&
         !std::ranges::all_of(own->RewardEntries, &RewardEntry::Claimed);
}

void CountForJourney(Player& player, const MatchResult& result) {
  // A lost match leaves the node open for another try. An id that isn't among the open nodes does
  // nothing, as CompleteNode returns early.
  if (result.won) CompleteNode(player, result.journeyNodeId);
}

}  // namespace server

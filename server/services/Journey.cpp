#include "protocol/progression/Journey.h"

#include "server/Service.h"

namespace server {
namespace {
constexpr uint32_t kFirstEntry = 70000;

/// Its rewards can be claimed, and the place's next challenge is open.
RecordNodeCompletedResponse CompleteNode(Player& player,
                                         const RecordNodeCompletedRequest& request) {
  auto journey = player.Get<GetJourneyDataResponse>();
  std::vector<PlayerJourneyNode>& open = *journey.PlayerNodes;
  const auto node = std::ranges::find(*journey.Nodes, int32_t(request.NodeId), &JourneyNode::Id);
  const auto own = std::ranges::find(open, int32_t(request.NodeId), &PlayerJourneyNode::Id);
  // Matches are won, not reported.
  if (node == journey.Nodes->end() || own == open.end() || own->Complete || node->HasScenario()) {
    return {};
  }
  own->Complete = true;
  uint32_t entry = kFirstEntry + request.NodeId * 10;
  for (const Reward& reward : node->Rewards) {
    own->RewardEntries.push_back({.Id = ++entry, .RewardId = reward.Id});
  }
  const auto next = std::find_if(node + 1, journey.Nodes->end(), [&](const JourneyNode& each) {
    return each.Location == node->Location;
  });
  if (next != journey.Nodes->end() && !std::ranges::count(open, next->Id, &PlayerJourneyNode::Id)) {
    open.push_back({.Id = next->Id});
  }
  player.Set(journey);
  return {};
}

const Service journey{DataFile{"journey.json"}, CompleteNode};
}  // namespace
}  // namespace server

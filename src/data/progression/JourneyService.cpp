/*
 * Keeps the journey as the server tells it: districts with their locations, the nodes in these,
 * and the player's progress. `OnJourneyData` stores what an answer brings, then works out what is
 * unlocked and complete, and claims the rewards of finished stories, which are the nodes without a
 * scenario. A finished story is also noted on this side, so that the first answer after loading
 * can show which ones the server has missed. Lookups give an empty record for an unknown id, not
 * null.
 */
#include "data/progression/JourneyService.h"

#include "core/analytics/AnalyticsWrapper.h"
#include "core/state/AppState.h"
#include "core/state/NewContent.h"
#include "core/state/StateKeys.h"
#include "data/rewards/RewardService.h"
#include "protocol/match/GameOver.h"

REGISTER_DATABASE_SERVICE(JourneyService);

namespace {
template <class T, class M, class V>
const T& First(const std::vector<T>& list, M T::*member, V value) {
  // One empty record for each type, static because a reference to it is returned. Callers
  // recognise it by its id of 0. A reference to a found record is good only until the list is
  // replaced.
  static const T none;
  const auto found = std::ranges::find(list, value, member);
  return found == list.end() ? none : *found;
}
template <class T>
std::vector<T> FindAll(const std::vector<T>& list, int32_t T::*member, int32_t value) {
  // Copies in the order of the list, so the result outlasts the next answer from the server.
  std::vector<T> all;
  std::ranges::copy_if(list, std::back_inserter(all),
                       [&](const T& each) { return each.*member == value; });
  return all;
}
}  // namespace

void JourneyService::Initialize() {
  Listen(&JourneyService::OnJourneyData);
  Listen(&JourneyService::OnRecorded);
  Listen(&JourneyService::OnGameOver);
  Listen(&JourneyService::OnRewardsClaimed);
}

void JourneyService::Unload() {
  _isLoaded = false;
  _districts.clear();
  _locations.clear();
  _nodes.clear();
  _playerNodes.clear();
  _unlockedNodes.clear();
  _unlockedLocations.clear();
  _unlockedDistricts.clear();
  _completeLocations = 0;
  // With this, a claim that was refused is tried again after the next load. As `_isLoaded` is
  // false again too, stories that the server has missed are told once more.
  _claimedStories.clear();
  DatabaseService::Unload();
}

void JourneyService::OnJourneyData(const GetJourneyDataResponse& response) {
  // A part that is absent from the answer leaves what is stored as it was.
  if (response.Districts) _districts = *response.Districts;
  if (response.Locations) _locations = *response.Locations;
  if (response.Nodes) _nodes = *response.Nodes;
  if (response.PlayerNodes) {
    // The first answer tells nothing new.
    if (!_playerNodes.empty()) MarkNewlyCompleted(*response.PlayerNodes);
    _playerNodes = *response.PlayerNodes;
  }
  CountCompletedNodes();
  FindUnlocked();
  // Only for the first answer since loading. The sets and counts are already renewed here, and the
  // event goes out last, so that listeners find everything in place.
  if (!std::exchange(_isLoaded, true)) TellSeenStories();
  ClaimStories();
  ExecuteLoad(JourneyNodesUpdated{});
}

void JourneyService::TellSeenStories() {
  for (const NewContentRecord& seen : GetService<NewContentPlayerPreference>()->GetRecordsOfType(
           eNewContentType::JourneyNodeCompleted)) {
    // A match is complete when the server says so.
    if (GetNode(seen.Id).HasScenario()) continue;
    // A story that was seen but isn't complete on the server is reported again, though not while
    // its node is locked.
    if (IsNodeUnlocked(seen.Id) && !IsNodeComplete(seen.Id)) MarkNodeComplete(uint32_t(seen.Id));
  }
}

void JourneyService::ClaimStories() {
  for (const JourneyNode& node : _nodes) {
    if (node.HasScenario() || !IsNodeComplete(node.Id) || !HasUnclaimedRewards(node.Id)) continue;
    // The answer has the journey read again, whatever it says of them then.
    if (!_claimedStories.insert(node.Id).second) continue;
    Ask<ClaimRewardsResponse>(*this, ClaimOf(node.Id),
                              {.OnFailure = [this, id = node.Id](const auto& reply) {
                                // After a refusal the id stays, and the claim isn't repeated with
                                // every answer. After another failure it is taken out, and the
                                // next journey answer tries again.
                                if (reply.How != Ending::Refused) _claimedStories.erase(id);
                              }});
  }
}

void JourneyService::OnRewardsClaimed(const RewardsClaimed& event) {
  bool isConcerned = false;
  for (PlayerJourneyNode& node : _playerNodes) {
    // `|=` calls `Settle` for every entry. With `||` the calls after the first hit would be left
    // out.
    for (RewardEntry& entry : node.RewardEntries) isConcerned |= event.Settle(entry);
  }
  if (isConcerned) ExecuteLoad(JourneyNodesUpdated{});
}

void JourneyService::MarkNewlyCompleted(const std::vector<PlayerJourneyNode>& nodes) {
  for (const PlayerJourneyNode& node : nodes) {
    if (!node.Complete || IsNodeComplete(node.Id)) continue;
    GetService<NewContentPlayerPreference>()->AddRecords(
        {eNewContentType::JourneyNodeCompleted, node.Id});
  }
}

void JourneyService::CountCompletedNodes() {
  const int count = int(std::ranges::count_if(_playerNodes, &PlayerJourneyNode::Complete));
  auto* state = GetService<AppState>();
  // The last count told is kept in `AppState`, which `Unload` here doesn't touch, so a new load
  // with the same count publishes nothing. A jump from 4 to 6 gives one event, with 6.
  if (count == 0 || count == state->GetStateVariable(StateKeys::kJourneyNodesUnlocked, 0)) return;
  AnalyticsWrapper::PublishAnalyticsEvent(
      *this, AnalyticsWrapper::JourneyChallengesCompleted + std::to_string(count));
  state->SetStateVariable(StateKeys::kJourneyNodesUnlocked, count);
}

void JourneyService::FindUnlocked() {
  // Built anew from the stored lists each time, so nothing stays unlocked that no longer is.
  _unlockedNodes.clear();
  _unlockedLocations.clear();
  _unlockedDistricts.clear();
  _completeLocations = 0;
  for (const JourneyNode& node : _nodes) {
    if (!IsNodeUnlocked(node.Id)) continue;
    _unlockedNodes.insert(node.Id);
    const JourneyLocation& location = GetDistrictLocation(node.Location);
    // A node whose location isn't in the list still counts as unlocked, but it opens no location
    // and no district.
    if (location.Id == 0) continue;
    _unlockedLocations.insert(location.Id);
    if (GetJourneyDistrict(location.DistrictId).Id != 0) {
      _unlockedDistricts.insert(location.DistrictId);
    }
  }
  for (const JourneyLocation& location : _locations) {
    // Adds 1 for a complete location and 0 for another.
    _completeLocations += GetLocationStatus(location.Id).IsComplete();
  }
}

Asked<RecordNodeCompletedResponse> JourneyService::MarkNodeComplete(uint32_t nodeId) {
  _claimedStories.erase(nodeId);  // watching it again tries again
  // Noted before the server is asked: if the message is lost, `TellSeenStories` finds the record
  // after a later load and reports the story again.
  GetService<NewContentPlayerPreference>()->AddRecords(
      {eNewContentType::JourneyNodeCompleted, int(nodeId)});
  return Ask<RecordNodeCompletedResponse>(*this, RecordNodeCompletedRequest{.NodeId = nodeId},
                                          {.Subject = fmt::format("story {}", nodeId),
                                           .IsWish = true,
                                           .OnFailure = [this](const auto&) {
                                             // It may have been recorded all the same.
                                             Request();
                                           }});
}

Asked<GetJourneyDataResponse> JourneyService::ReadJourney() {
  // Without an answer what he has won would seem lost.
  const GetJourneyDataRequest question;
  // The question is copied into the handler, which may run long after this method has returned.
  return Ask<GetJourneyDataResponse>(
      *this, question, {.OnFailure = [this, question](const auto&) { ReadLater(question); }});
}

const JourneyNode& JourneyService::GetNode(int32_t nodeId) const {
  return First(_nodes, &JourneyNode::Id, nodeId);
}
const PlayerJourneyNode& JourneyService::GetPlayerNode(int32_t nodeId) const {
  return First(_playerNodes, &PlayerJourneyNode::Id, nodeId);
}
const JourneyDistrict& JourneyService::GetJourneyDistrict(CardClass cardClass) const {
  return First(_districts, &JourneyDistrict::Class, cardClass);
}
const JourneyDistrict& JourneyService::GetJourneyDistrict(int32_t id) const {
  return First(_districts, &JourneyDistrict::Id, id);
}
const JourneyLocation& JourneyService::GetDistrictLocation(int32_t locationId) const {
  return First(_locations, &JourneyLocation::Id, locationId);
}

ClaimRewardsRequest JourneyService::ClaimOf(int32_t nodeId) const {
  const std::vector<Reward>& offered = GetNode(nodeId).Rewards;
  ClaimRewardsRequest claim;
  // Fills two lists in step: each entry has its claim info at the same index. Example: of three
  // entries one is claimed already, one brings bytes for card 12 and one something else; the
  // request gets two entries, with card ids 12 and 0.
  for (const RewardEntry& entry : GetPlayerNode(nodeId).RewardEntries) {
    if (!entry.Granted() || entry.Claimed) continue;
    const Reward* reward = GetService<RewardService>()->GetRewardFromCache(entry.RewardId);
    const auto own = std::ranges::find(offered, entry.RewardId, &Reward::Id);
    // The cache is asked first, and the rewards listed in the node itself stand in for what it
    // lacks. If neither knows the reward, it is claimed all the same, with card id 0.
    if (!reward && own != offered.end()) reward = &*own;
    const bool isBytes = reward && reward->Type == RewardType::CardBytes;
    claim.RewardEntries.push_back(entry);
    claim.ClaimInfos.push_back({.CardId = isBytes ? uint32_t(reward->Data.FirstId()) : 0});
  }
  return claim;
}

bool JourneyService::HasSomethingNew(int32_t locationId) const {
  const auto hasRewards = [&](const JourneyNode& node) {
    return node.Location == locationId && HasUnclaimedRewards(node.Id);
  };
  // Either is enough: a record that the location itself is new, or a reward waiting in one of its
  // nodes.
  return GetService<NewContentPlayerPreference>()->HasRecord(
             {eNewContentType::JourneyLocation, locationId}) ||
         std::ranges::any_of(_nodes, hasRewards);
}

std::vector<JourneyLocation> JourneyService::GetDistrictLocations(int32_t districtId) const {
  return FindAll(_locations, &JourneyLocation::DistrictId, districtId);
}
std::vector<JourneyNode> JourneyService::GetLocationNodes(int32_t locationId) const {
  return FindAll(_nodes, &JourneyNode::Location, locationId);
}

JourneyService::LocationStatus JourneyService::GetLocationStatus(int32_t locationId) const {
  LocationStatus status;
  // Counted afresh from the nodes at each call: three nodes of which two are complete give 2 of 3.
  // For an unknown location no node is counted.
  for (const JourneyNode& node : _nodes) {
    if (node.Location != locationId) continue;
    ++status.Total;
    status.Completed += IsNodeComplete(node.Id);
  }
  return status;
}

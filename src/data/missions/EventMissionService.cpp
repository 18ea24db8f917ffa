/*
 * Keeps the event's missions and texts and handles claims. A full answer from the server replaces
 * the stored list; a match or a claim may bring only some missions, which TakeChanges merges
 * before it asks for the full list. Both ways end in UpdateWithReceivedEventMissions, which stores
 * the list and announces it.
 */
#include "data/missions/EventMissionService.h"

#include "core/analytics/AnalyticsWrapper.h"
#include "core/state/StateKeys.h"
#include "data/cards/CardEvents.h"
#include "data/currency/CurrencyService.h"
#include "data/rewards/RewardService.h"
#include "engine/Log.h"
#include "net/playback/Player.h"
#include "protocol/match/GameOver.h"

REGISTER_DATABASE_SERVICE(EventMissionService);

void EventMissionService::Initialize() {
  Listen(&EventMissionService::OnActiveEventMissions);
  Listen(&EventMissionService::OnClaimed);
  Listen(&EventMissionService::OnGameOver);
}

void EventMissionService::Unload() {
  _eventMissions.reset();
  DatabaseService::Unload();
}

const std::vector<EventMission>& EventMissionService::EventMissions() const {
  // Gives callers a valid reference before anything has loaded; CheckNotifications then finds
  // nothing to claim.
  static const std::vector<EventMission> none;
  return _eventMissions ? *_eventMissions : none;
}

void EventMissionService::UpdateWithReceivedEventMissions(
    const std::vector<EventMission>& missions) {
  _eventMissions = missions;
  ExecuteLoad(EventMissionsReceived{});
}

void EventMissionService::TakeChanges(const std::vector<EventMission>& changed) {
  // The merge works on a copy, so the stored list changes in one step. An empty change is
  // announced and followed by a request, too.
  std::vector<EventMission> all = EventMissions();
  Replace(all, changed, &EventMission::GameDataId);
  UpdateWithReceivedEventMissions(all);
  Request();
}

void EventMissionService::OnActiveEventMissions(const GetActiveEventMissionsResponse& response) {
  _texts = response;
  UpdateWithReceivedEventMissions(response.EventMissions);
}

void EventMissionService::OnGameOver(const GameOverCommandV2& result) {
  const PlayerGameResult* own = result.ResultOf(GetService<Player>()->currentId);
  // A result without an entry for this player changes nothing and requests nothing.
  if (own) TakeChanges(own->EventMissions);
}

Asked<ClaimEventMissionResponse> EventMissionService::ClaimEventMission(int32_t eventMissionId) {
  const auto fail = [this](const auto& reply) {
    // A refusal that did arrive is handled by OnClaimed; this is for silence only.
    if (reply.HasAnswer) return;
    ReadAgain<EventMissionService, CurrencyService>(*this);
    GetService<RewardService>()->ShowClaimFailed(reply.How);
  };
  return Ask<ClaimEventMissionResponse>(
      *this, ClaimEventMissionRequest{.EventMissionId = eventMissionId}, {.OnFailure = fail});
}

void EventMissionService::OnClaimed(const ClaimEventMissionResponse& response) {
  if (!response.Error.empty()) {
    // He may have it already, from a claim whose answer was lost.
    ReadAgain<EventMissionService, CurrencyService>(*this);
    return LogError("{}", response.Error);
  }
  AnalyticsWrapper::PublishNextCount(*this, AnalyticsWrapper::EventMissionsCompleted,
                                     StateKeys::kEventMissionsCompleted);

  DispatchEvent(EventMissionClaimed{response.EventMission, response.RewardClaims});
  // An answer without a title leaves the earlier texts in place.
  if (!response.Title.empty()) _texts = response;
  TakeChanges(response.EventMissions);
  GetService<RewardService>()->ProcessRewardClaims(response.RewardClaims);
  for (const Reward& reward : response.EventMission.Rewards) {
    // The first id names the card. Without one there is no card to report the bytes for.
    if (reward.Type != RewardType::CardBytes || reward.Data.Ids.empty()) continue;
    TellCardBytes(*this, reward.Data.Ids[0], reward.Amount);
  }
}

bool EventMissionService::CheckNotifications() const {
  return std::ranges::any_of(EventMissions(), [](const EventMission& mission) {
    return mission.IsFinished() && !mission.Claimed;
  });
}

std::vector<DateTime> EventMissionService::Ends() const {
  return EndsOf(EventMissions(), &EventMission::End);
}

/*
 * Switches marks on the menu's tabs and buttons by asking the data services whether something
 * waits there. Each widget subscribes to the events that can change its answer and also works the
 * answer out once itself, since such an event may have passed before the widget came. What waits
 * is kept in the services; the widgets hold no copy of it. The marks for event rewards and for the
 * drip also follow the menu's page and go out when theirs is opened.
 */
#include "menu/navigation/MenuBadges.h"

#include "core/IdentityClient.h"
#include "core/ListenToAny.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "data/game/NewsFeedService.h"
#include "data/modes/CentralCircuitService.h"
#include "data/modes/DailyChallengeService.h"
#include "data/modes/PvpChallengeService.h"
#include "data/progression/JourneyService.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "data/rewards/DailyDripService.h"
#include "data/rewards/RewardService.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Text.h"
#include "net/NetworkedConnection.h"
#include "protocol/menu/Articles.h"
#include "protocol/session/ConnectionEvents.h"

REGISTER_ENUM(WidgetUnseenCollectionItems::UnseenAlertStyle, Count, Alert);
REGISTER_COMPONENT(WidgetUnseenCollectionItems);
REGISTER_COMPONENT(WidgetUnreadNews);
REGISTER_COMPONENT(WidgetUnclaimedEventReward);
REGISTER_COMPONENT(WidgetUnclaimedDrip);
REGISTER_COMPONENT(WidgetConnectionStatus);

using DatabaseSeviceMethods::WhenLoaded;
using Page = MainMenuNavigation::Page;

// The run at the end gives the mark its first state; without it the template's would stay until
// some event came.
void WidgetUnseenCollectionItems::Enabled() {
  auto* bus = GetService<GameEventDispatcher>();
  bus->AddListener<UnseenCosmeticsUpdated>([this](const auto&) { Run(UpdateAfterLoad()); }, this);
  ListenToAny<ProsReceived, JourneyNodesUpdated>(*this, &WidgetUnseenCollectionItems::Update);
  Listen(&WidgetUnseenCollectionItems::OnNewContent);
  Run(UpdateAfterLoad());
}

void WidgetUnseenCollectionItems::OnNewContent(const NewContentUpdatedEvent& event) {
  if (std::ranges::count(_types, event.ContentType) > 0) Run(UpdateAfterLoad());
}

// Waits for all three databases, whichever types this mark counts. Several of these may wait at
// once; each ends in the same full recount, so their order doesn't matter.
Task WidgetUnseenCollectionItems::UpdateAfterLoad() {
  co_await Until([this] {
    return GetService<ProfessionalDatabaseService>()->IsLoaded() &&
           GetService<CosmeticDatabaseService>()->IsLoaded() &&
           GetService<CardDatabaseService>()->IsLoaded();
  });
  Update();
}

// Counts anew each time instead of keeping a running sum. With counts of 2 and 3 for two types the
// total is 5: the Count style writes "5", the Alert style "!". A total of 0 hides the mark in
// either style.
void WidgetUnseenCollectionItems::Update() {
  int total = 0;
  for (const eNewContentType type : _types) total += CountUnseen(type);
  const bool counts = _style == UnseenAlertStyle::Count;
  if (_exclamationObject) _exclamationObject->SetActive(!counts);
  if (_numberObject) _numberObject->SetActive(counts);
  _count->SetText(counts ? std::to_string(total) : "!");
  _notificationObject->SetActive(total > 0);
}

int WidgetUnseenCollectionItems::CountUnseen(eNewContentType type) const {
  switch (type) {
    case eNewContentType::Cosmetic:
      return int(GetService<CosmeticDatabaseService>()->LoadUnseenCosmetics().size());
    case eNewContentType::Professional:
      return GetService<ProfessionalDatabaseService>()->GetUnclaimedLevelRewardsCount();
    case eNewContentType::CardLevel:
      return GetService<CardDatabaseService>()->GetCardCountWithBreadcrumbs();
    case eNewContentType::Card:
      return GetService<NewContentPlayerPreference>()->CountRecords(type);
    // Counts places, not what is new in them: a location with several new things adds 1.
    case eNewContentType::JourneyLocation: {
      const auto* journey = GetService<JourneyService>();
      return int(std::ranges::count_if(
          journey->JourneyLocations(),
          [journey](const auto& location) { return journey->HasSomethingNew(location.Id); }));
    }
    // A type without a case adds nothing, so a mark that lists only such types stays hidden.
    default:
      return 0;
  }
}

void WidgetUnreadNews::Started() {
  ListenToAny<ArticlesUpdated, ArticleTracked>(*this, &WidgetUnreadNews::Refresh);
  Refresh();
}

void WidgetUnreadNews::Refresh() {
  _unreadBubble->SetActive(GetService<NewsFeedService>()->GetUnreadCount() > 0);
}

void WidgetUnclaimedEventReward::Enabled() {
  Listen(&WidgetUnclaimedEventReward::OnTabChanged);
  Listen(&WidgetUnclaimedEventReward::OnRewardEntry);
  Listen(&WidgetUnclaimedEventReward::OnDailyChallenge);
  Check();
}

// Opening the events page puts the mark out even if a prize is still unclaimed. Turning to another
// page asks the services again, so the mark can come back.
void WidgetUnclaimedEventReward::OnTabChanged(const MainMenuNavigation::TabChangedEvent& event) {
  if (event.newPage == Page::Events) return _alertGO->SetActive(false);
  Check();
}

void WidgetUnclaimedEventReward::OnDailyChallenge(const DailyChallengeUpdated&) {
  ShowIfUnclaimed(GetService<DailyChallengeService>()->Data().RewardEntry);
}

void WidgetUnclaimedEventReward::OnRewardEntry(const RewardEntryUpdated& event) {
  if (event.RewardEntry.Id == GetService<DailyChallengeService>()->Data().RewardEntry.Id)
    ShowIfUnclaimed(event.RewardEntry);
}

// Can only switch the mark on. If it also switched it off, a claimed daily reward would wipe out
// the mark that a challenge or the circuit has set in Check.
void WidgetUnclaimedEventReward::ShowIfUnclaimed(const RewardEntry& entry) {
  const bool isLookedAt = FindAbove<MainMenuNavigation>()->IsOn(Page::Events);
  if (entry.Granted() && !entry.Claimed && !isLookedAt) _alertGO->SetActive(true);
}

// Starts from off, and each of the three sources can only switch the mark on, so the result is the
// same in whatever order they load.
void WidgetUnclaimedEventReward::Check() {
  _alertGO->SetActive(false);
  WhenLoaded(*GetService<PvpChallengeService>(), *this, [this](PvpChallengeService& challenges) {
    for (const PvpChallenge& each : challenges.ActivePvpChallenges()) {
      if (each.Status.HasClaimableRewards()) _alertGO->SetActive(true);
    }
  });
  WhenLoaded(*GetService<CentralCircuitService>(), *this, [this](CentralCircuitService& run) {
    if (run.HasClaimableReward()) _alertGO->SetActive(true);
  });
  WhenLoaded(*GetService<DailyChallengeService>(), *this,
             [this](DailyChallengeService& daily) { ShowIfUnclaimed(daily.Data().RewardEntry); });
}

void WidgetUnclaimedDrip::Enabled() {
  ListenToAny<DailyDripUpdated>(*this, &WidgetUnclaimedDrip::Update);
  Listen(&WidgetUnclaimedDrip::OnTabChanged);
  Update();
}

void WidgetUnclaimedDrip::OnTabChanged(const MainMenuNavigation::TabChangedEvent& event) {
  if (event.newPage == Page::Shop) return _alertGO->SetActive(false);
  Update();
}

// There is a single source here, so the mark can be set both ways in one step.
void WidgetUnclaimedDrip::Update() {
  WhenLoaded(*GetService<DailyDripService>(), *this, [this](DailyDripService& drip) {
    const bool isLookedAt = FindAbove<MainMenuNavigation>()->IsOn(Page::Shop);
    const auto& today = drip.InventoryDailyDrip();
    _alertGO->SetActive(today && !today->Claimed && !isLookedAt);
  });
}

// Adds the fade if the node has none, so that OnConnection can take it unchecked.
void WidgetConnectionStatus::Created() {
  GetObject().GetOrAdd<GroupFade>().SetAlpha(0);
  Listen(&WidgetConnectionStatus::OnConnection);
}

// Whoever comes here without a connection has to see it, too.
void WidgetConnectionStatus::Started() {
  if (!GetService<NetworkedConnection>()->IsAccepted()) OnConnection({false});
}

void WidgetConnectionStatus::OnConnection(const ConnectionStateChanged& state) {
  // A player who has logged out waits for no connection.
  const bool isUp = state.IsConnected || !GetService<IdentityClient>()->User();
  GroupFade& fade = *Get<GroupFade>();
  // Without this, a quick loss and return would leave two tweens pulling at the same alpha.
  StopTweens(fade);
  FadeTo(fade, isUp ? 0 : 1, _fadeTime);
  if (_waitingImage) _waitingImage->Play(isUp ? "Connected" : "Reconnecting");
}

/*
 * Keeps the dashboard's buttons in step with the services behind them. The mission and Byte Zone
 * buttons draw themselves from the services' present state, once when they come up and again on
 * each update event, so an event that came too early is no loss. What has to wait, the hint about
 * a reward and the countdown, runs as a task of its button. Stored state decides whether a mark or
 * a hint is still due. The Byte Zone button also keeps its lock in a field that its click and its
 * celebration read, and opens its screen behind a loading screen.
 */
#include "menu/dashboard/DashboardButtons.h"

#include "core/DateTimeExtensions.h"
#include "core/ListenToAny.h"
#include "core/audio/AudioManagerService.h"
#include "core/scenes/ScreenManager.h"
#include "core/state/AppState.h"
#include "core/state/StateKeys.h"
#include "data/currency/CurrencyService.h"
#include "data/missions/EventMissionService.h"
#include "data/missions/MissionsService.h"
#include "data/player/PlayerInfoService.h"
#include "data/player/TutorialService.h"
#include "engine/Log.h"
#include "engine/device/Format.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Particles.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "modes/bytezone/ByteZoneScreen.h"
#include "net/NetworkedConnection.h"
#include "net/presence/Place.h"
#include "net/presence/PresenceManager.h"
#include "progression/missions/ScreenSpecialMissions.h"
#include "protocol/lobby/MatchRequests.h"
#include "protocol/session/LoadingScreenCommands.h"
#include "ui/binding/DataSubject.h"
#include "ui/binding/LookElements.h"
#include "ui/binding/ValueElements.h"
#include "ui/text/TextAutoStyler.h"
#include "ui/ways/Explain.h"
#include "ui/ways/Play.h"

REGISTER_COMPONENT(RankedButton);
REGISTER_COMPONENT(MissionsDashboardButton);
REGISTER_COMPONENT(SpecialMissionsDashboardButton);
REGISTER_COMPONENT(ByteZoneDashboardButton);

namespace {
// One key for two lookups: the feature's lock and the entry in the currency unlocks that holds its
// price.
constexpr const char* kByteZoneFeature = "ByteZone";
}

// The request is made inside the callback, so PlayWhenReady decides when it goes out.
void RankedButton::StartRankedPlay() {
  PlayWhenReady(*this,
                [this] { GetService<PresenceManager>()->PlayGame(MatchPlayRankedRequest{}); });
}

void MissionsDashboardButton::Enabled() {
  ListenToAny<MissionsReceived>(*this, &MissionsDashboardButton::Refresh);
  Refresh();
}

void MissionsDashboardButton::Refresh() {
  const auto* missions = GetService<MissionsService>();
  // A default Notifications stands for nothing to report, so a difference in whatever the
  // comparison covers counts as a waiting reward.
  const bool rewardsWait = missions->CheckNotifications() != MissionsService::Notifications();
  // With _ignoreFirstNotification set, one unclaimed mission gives 1 > 1 and no mark, two give a
  // mark. The hint below goes by rewardsWait alone, so it can come while the mark is off.
  _notification->SetActive(_ignoreFirstNotification ? missions->GetNumUnclaimedMissions() > 1
                                                    : rewardsWait);
  const bool isNews = rewardsWait && GetService<TutorialService>()->ShouldShowTutorial(
                                         StateKeys::kFtueCompleteMission);
  // Missions may be received again while ExplainReward still waits for the player to come home;
  // the running task is then left to finish instead of a second one being started.
  if (isNews && !_explaining.Running()) _explaining = Run(ExplainReward());
}

Task MissionsDashboardButton::ExplainReward() {
  // A card's new level may have ended the mission: that is celebrated where the player is, and the
  // hint is about what he finds here.
  const auto* presence = GetService<PresenceManager>();
  while (!presence->IsComingHome() && !Place(*this).IsHome()) co_await Pause(0.2);
  // The wait above has no limit, and the reward may have been claimed meanwhile. So the service is
  // asked again instead of relying on what Refresh saw.
  const bool isLeft =
      GetService<MissionsService>()->CheckNotifications() != MissionsService::Notifications();
  if (isLeft) Explain(*this, StateKeys::kFtueCompleteMission);
}

void SpecialMissionsDashboardButton::OnClick() {
  GetService<ScreenManager>()->Get<ScreenSpecialMissions>(
      [](ScreenSpecialMissions& missions) { missions.Open(); });
}

void SpecialMissionsDashboardButton::Enabled() {
  ListenToAny<EventMissionsReceived>(*this, &SpecialMissionsDashboardButton::Refresh);
  ListenToAny<EventMissionExpirationSeen>(*this, &SpecialMissionsDashboardButton::ShowNotification);
  Refresh();
  Run(CountDown());
}

// Without event missions the button stays as it was. The early return also matters for the
// checkmark, because all_of is true for an empty list and would show an event as finished. Of the
// two labels the claim goes first, and the timer is left out for an event whose expiration is
// DateTime::Max, which has no end to count down to.
void SpecialMissionsDashboardButton::Refresh() {
  const auto* event = GetService<EventMissionService>();
  if (event->EventMissions().empty()) return;
  const bool canClaim = event->CheckNotifications();
  _labelClaim->SetActive(canClaim);
  _labelTimer->SetActive(!canClaim && event->GetExpiration() != DateTime::Max());
  _checkmark->SetActive(std::ranges::all_of(event->EventMissions(), &EventMission::IsFinished));

  DataSubject& data = *Get<DataSubject>();
  data.Set(AssetKeyDataElement(event->Texts().ButtonAssetKey), "ButtonAssetKey");
  data.Set(AssetKeyDataElement(event->Texts().ButtonBackgroundAssetKey),
           "ButtonBackgroundAssetKey");
  ShowNotification();
}

// Runs on the real clock, so a slowed or halted game time does not hold it up. The pause stands in
// the loop's step, which means that the first text is set at once. The expiration is read anew
// every second, and a new event is picked up without starting the task again.
Task SpecialMissionsDashboardButton::CountDown() {
  for (;; co_await Pause(1, Pause::Clock::Real)) {
    const DateTime end = GetService<EventMissionService>()->GetExpiration();
    Get<DataSubject>()->Set(StringDataElement(DateTimeExtensions::ToTimeRemainingString(end, true)),
                            "Expiration");
  }
}

// The stored expiration tells which event the player has looked at. If it equals the current one
// the mark is off; a following event with another end brings it back. With nothing stored,
// DateTime::Min stands in, which differs from a real end, so the mark is on.
void SpecialMissionsDashboardButton::ShowNotification() {
  const std::string stored =
      GetService<AppState>()->GetStateVariable(StateKeys::kLastEventMissionExpirationSeen, "");
  const std::optional<DateTime> seen = DateTime::Parse(stored);
  // A blank value is normal for a player who has not seen an event yet. Only text that should have
  // been a time is worth a warning, and it too counts as not seen.
  if (!seen && stored.find_first_not_of(" \t\r\n") != std::string::npos) {
    LogWarning("{} is no time: \"{}\"", StateKeys::kLastEventMissionExpirationSeen, stored);
  }
  _notification->SetActive(seen.value_or(DateTime::Min()) !=
                           GetService<EventMissionService>()->GetExpiration());
}

void ByteZoneDashboardButton::Started() {
  if (GetService<PlayerInfoService>()->IsLoaded()) {
    ShowLock();
    ShowRequirement();
  }
  ListenToAny<FeatureUnlocksUpdated>(*this, &ByteZoneDashboardButton::ShowLock);
  ListenToAny<CurrencyUnlocksUpdated>(*this, &ByteZoneDashboardButton::ShowRequirement);
  Listen(&ByteZoneDashboardButton::OnTabChanged);
  // Comes after ShowLock, which sets _isLocked. If the player's info is not loaded yet, _isLocked
  // is still true and nothing is celebrated here; the next change to the home tab tries again.
  CelebrateUnlock();
}

void ByteZoneDashboardButton::OnTabChanged(const MainMenuNavigation::TabChangedEvent& event) {
  if (event.newPage == MainMenuNavigation::Page::Home) CelebrateUnlock();
}

void ByteZoneDashboardButton::ShowLock() {
  _isLocked = !GetService<PlayerInfoService>()->IsFeatureUnlocked(kByteZoneFeature);
  _buttonGraphic->SetColor(_isLocked ? _lockedColor : Color{1, 1, 1, 1});
  _buttonGraphic->SetMaterial(_isLocked ? _lockedMaterial : nullptr);
  _lockedText->GetObject().SetActive(_isLocked);
}

// Apart from ShowLock because the price has its own update event. Until the unlocks are known and
// have an entry for this feature, the text stays as it is.
void ByteZoneDashboardButton::ShowRequirement() {
  const auto& unlocks = GetService<PlayerInfoService>()->CurrencyUnlocks();
  if (!unlocks || !unlocks->contains(kByteZoneFeature)) return;
  const CurrencyUnlock& needed = unlocks->at(kByteZoneFeature);
  _lockedText->Say("<sprite name=LockIcon>\nUnlocks at\n{0}",
                   {TextAutoStyler::FormatCost(Format::Number(needed.Amount, "N0"),
                                               CurrencyService::ParseCurrency(needed.Currency))});
}

// The order of the conditions counts: Explain stands last, so the one hint is not used up while
// the button is locked or when a stored arcade expiration shows that the player has been inside.
void ByteZoneDashboardButton::CelebrateUnlock() {
  const bool wasInside =
      !GetService<AppState>()->GetStateVariable(StateKeys::kLastArcadeExpirationSeen, "").empty();
  // The hint is given once, and with it the show.
  if (_isLocked || wasInside || !Explain(*this, StateKeys::kFtueUnlockByteZone)) return;
  _unlockParticles->Play();
  GetService<AudioManagerService>()->Play("event:/UI/Unlock Dashboard Button");
  _anim->Play("Unlock");
}

void ByteZoneDashboardButton::OnClick() {
  if (_isLocked) {
    Explain(*this, StateKeys::kFtueByteZoneLocked, true);
  } else if (GetService<NetworkedConnection>()->IsNetworkAndServerReachable(true)) {
    // The callback may run after the button is gone, so it holds a Ref and tests it instead of
    // capturing this.
    DispatchEvent(ShowLoadingScreenCommand{*this, LoadingStyle::Transition, [self = Ref(*this)] {
                                             if (self) self->OpenBehindLoadingScreen();
                                           }});
  }
}

void ByteZoneDashboardButton::OpenBehindLoadingScreen() {
  // Handed to both outcomes below, since a screen that fails to load must not leave the loading
  // screen standing. It is captured by value because it may be called after this method has
  // returned.
  const auto uncover = [self = Ref(*this)] {
    if (self) self->DispatchEvent(HideLoadingScreenCommand{self});
  };
  GetService<ScreenManager>()->Get<ByteZoneScreen>(
      [uncover](ByteZoneScreen& zone) {
        // Open first, then uncover, so that the dashboard does not show between the two.
        zone.Open();
        uncover();
      },
      {.OnFailed = uncover});
}

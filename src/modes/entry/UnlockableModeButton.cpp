/*
 * Drives the buttons that lead to the game modes: whether each looks open or locked, what it shows
 * of today's offer, and which screen a click opens. Both kinds of button first wait for their
 * services to load, then pass the lock state to `ModeButton::InjectData` and `RecordUnlock`, and
 * do so again when those services, the unlocks or the texts change. `RecordUnlock` compares with
 * what `AppState` remembers, which is how an unlock is noticed as new. Clicks go through
 * `ScreenManager`, which hands the screen to a callback that fills and opens it.
 */
#include "modes/entry/UnlockableModeButton.h"

#include "cards/rewards/RewardWidget.h"
#include "core/ListenToAny.h"
#include "core/analytics/AnalyticsWrapper.h"
#include "core/scenes/ScreenManager.h"
#include "core/state/AppState.h"
#include "core/state/StateKeys.h"
#include "data/game/GameModeDatabaseService.h"
#include "data/game/NewsFeedService.h"
#include "data/modes/CentralCircuitService.h"
#include "data/modes/DailyChallengeService.h"
#include "data/modes/PvpChallengeService.h"
#include "data/player/PlayerInfoService.h"
#include "data/progression/MilestoneService.h"
#include "data/rewards/RewardService.h"
#include "engine/device/Texts.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Text.h"
#include "engine/ui/UiRoot.h"
#include "engine/ui/controls/Control.h"
#include "modes/challenges/PVPChallengeScreen.h"
#include "modes/challenges/PvpChallengeDataSubject.h"
#include "modes/daily/DailyChallengeScreen.h"
#include "modes/entry/GameModeScreen.h"
#include "modes/practice/PracticeOptionsPayload.h"
#include "modes/run/CentralCircuitScreens.h"
#include "modes/run/CentralCircuitSummaryScreens.h"
#include "net/NetworkedConnection.h"
#include "net/presence/Place.h"
#include "protocol/lobby/MatchRequests.h"
#include "ui/binding/DataSubject.h"
#include "ui/binding/ValueElements.h"
#include "ui/ways/Play.h"

REGISTER_COMPONENT(UnlockableModeButton);
REGISTER_COMPONENT(UnlockableModeButtonPvpChallenge);

namespace {
// Ties a mode to the key under which its last seen state is kept and to the event reported when it
// opens.
struct Unlock {
  GameType type;
  std::string_view stateKey;
  const char* analyticsEvent;
};
// A mode without a row here, such as Practice, is neither remembered nor reported.
constexpr Unlock kUnlocks[] = {
    {GameType::DailyChallenge, StateKeys::kDailyChallengeUnlocked, "unlocked_DailyChallenge"},
    {GameType::TeamBuilder, StateKeys::kTeamBuilderUnlocked, "unlocked_Teambuilder"},
    {GameType::CentralCircuit, StateKeys::kCentralCircuitUnlocked, "unlocked_CentralCircuit"},
    {GameType::PvpChallenge, StateKeys::kPvpChallengeUnlocked, "unlocked_PvpChallenge"}};

/// The level on a lock comes from the account's road.
bool KnowsLevels(const Component& context) {
  return context.GetService<PlayerInfoService>()->IsLoaded() &&
         context.GetService<MilestoneService>()->IsLoaded();
}

template <class Screen>
void OpenRunScreen(const Component& context) {
  // Each run screen gets the same single call, so a type used here must have an `Initialize`
  // without arguments.
  context.GetService<ScreenManager>()->Get<Screen>([](Screen& screen) { screen.Initialize(); });
}
}  // namespace

// The template may leave out any of the three parts, so each is checked. The two roots get
// opposite states, so one look replaces the other.
void ModeButton::InjectData(bool isUnlocked, const std::string& lockedText) {
  if (_lockedTextMesh) _lockedTextMesh->SetText(lockedText);
  if (_rootUnlocked) _rootUnlocked->SetActive(isUnlocked);
  if (_rootLocked) _rootLocked->SetActive(!isUnlocked);
}

// The stored state follows the lock in both directions. With false stored and the mode open, the
// call reports the event, stores true and returns true; the next call finds true and returns
// false. If the mode is locked again, false is stored, and a later opening counts as new once
// more.
bool ModeButton::RecordUnlock(GameType type, bool isUnlocked) {
  const Unlock* unlock = std::ranges::find(kUnlocks, type, &Unlock::type);
  if (unlock == std::end(kUnlocks)) return false;
  auto* state = GetService<AppState>();
  // Has to be read before the new state is stored below, or no unlock would look new.
  const bool isNew = isUnlocked && !state->GetStateVariable(unlock->stateKey, false);
  if (isNew) AnalyticsWrapper::PublishAnalyticsEvent(*this, unlock->analyticsEvent);
  state->SetStateVariable(unlock->stateKey, isUnlocked);
  return isNew;
}

// Gives 0 when there is no `PvpChallengeDataSubject` on this object.
uint32_t ModeButton::ChallengeId() const {
  const auto* challenge = Get<PvpChallengeDataSubject>();
  return challenge ? challenge->ChallengeId() : 0;
}

void ModeButton::StartPvpChallenge() {
  // The id is read at the click and copied into the callback, which therefore doesn't need this
  // button any more.
  GetService<ScreenManager>()->Get<PVPChallengeScreen>(
      [id = ChallengeId()](PVPChallengeScreen& screen) {
        screen.GetObject().SetActive(true);
        screen.Init(id);
        screen.Open();
      });
}

Task UnlockableModeButton::InitializeWhenLoaded() {
  co_await NextFrame();  // what is subscribed from here on lasts while the button is switched off
  // `Initialize` reads levels, rewards, today's offers and the daily challenge, so it must not run
  // before all of these are there.
  co_await Until([this] {
    return KnowsLevels(*this) && GetService<RewardService>()->IsLoaded() &&
           GetService<GameModeDatabaseService>()->IsLoaded() &&
           GetService<DailyChallengeService>()->IsLoaded();
  });
  // `Enabled` starts this task each time, but the subscriptions are made just once. A second set
  // would run `Initialize` twice for one change.
  if (!std::exchange(_isListening, true)) {
    ListenToAny<FeatureUnlocksUpdated>(*this, &UnlockableModeButton::Initialize);
    Follow<GameModeDatabaseService, DailyChallengeService, CentralCircuitService>(
        *this, &UnlockableModeButton::Initialize);
    Texts::Changed().Add(this, &UnlockableModeButton::Initialize);
  }
  Initialize();
}

// Safe to repeat: it works everything out from the services again, and is also the handler of the
// subscriptions made above.
void UnlockableModeButton::Initialize() {
  if (_gameType == GameType::Practice) return;  // always open
  const auto [isUnlocked, lockedText] =
      GetService<PlayerInfoService>()->IsGameTypeUnlocked(_gameType);
  if (_gameType == GameType::DailyChallenge) {
    // Comes before the reward is shown, because `InitDailyChallengeRewardUI` takes the reward from
    // `_gameData`.
    _gameData = GetService<GameModeDatabaseService>()->GetCarouselMessage(GameMode::Scenario);
    InitDailyChallengeRewardUI();
  } else if (_gameType == GameType::TeamBuilder) {
    _gameData = GetService<GameModeDatabaseService>()->GetCarouselMessage(GameMode::TeamBuilder);
  } else if (_gameType == GameType::CentralCircuit) {
    _gameData = {.Header = "VAZAVIZ ARIRUVO"};
    InitCentralCircuitRewardUI();
  }
  if (auto* data = Get<DataSubject>()) data->Set(StringDataElement(_gameData.Header), "Header");
  InjectData(isUnlocked, lockedText);
  // `RecordUnlock` stands first in the condition, so the state is stored and reported even for a
  // button without particles.
  if (RecordUnlock(_gameType, isUnlocked) && _unlockParticles) Run(PlayUnlockFXOnceSeen());
}

// Looks again at short intervals instead of waiting for an event, because what `IsSeen` tests
// depends on several things: the page, the hints, the scroll position and covering screens.
Task UnlockableModeButton::PlayUnlockFXOnceSeen() {
  while (!IsSeen()) co_await Pause(0.1);
  _unlockParticles->SetActive(true);
}

// Seen means that the page is active, no news article is being shown, the button's position lies
// within the outermost page, and nothing covers it.
bool UnlockableModeButton::IsSeen() const {
  const UiRoot* page = UiRoot::Of(GetObject());
  if (!page || !page->IsActiveAndEnabled()) return false;
  // The first visit to the page begins with its hints.
  if (GetService<NewsFeedService>()->CurrentArticle()) return false;
  const Rect& screen = page->Outermost().GetRect();
  // Only the button's position is tested, not its whole area, so a button that is partly cut off
  // still counts while that point is inside. Both are compared in the page's own coordinates,
  // whatever its scale.
  const Vec3 place = screen.ToLocal(GetRect().WorldPosition());
  return screen.LocalBox().Contains({place.x, place.y}) && Place(*this).IsUncovered();
}

void UnlockableModeButton::InitDailyChallengeRewardUI() {
  if (!_rewardWidget) return;
  const Reward& reward = _gameData.GameData.Reward;
  // Hidden as well as shown here, since a later offer may come without a reward.
  _rewardWidget->GetObject().SetActive(reward.IsValid());
  if (reward.IsValid())
    _rewardWidget->Initialize(reward, GetService<DailyChallengeService>()->Data().RewardEntry, {});
}

// The widget appears only while the run has a reward to claim, and goes when a later `Initialize`
// finds none.
void UnlockableModeButton::InitCentralCircuitRewardUI() {
  if (!_rewardWidget) return;
  const auto* run = GetService<CentralCircuitService>();
  _rewardWidget->GetObject().SetActive(run->HasClaimableReward());
  if (run->HasClaimableReward())
    _rewardWidget->Initialize(run->Status().SimulateReward(),
                              CentralCircuitStatus::SimulateRewardEntry(false), {});
}

void UnlockableModeButton::OnClick() {
  switch (_gameType) {
    case GameType::Practice:
      return StartPractice();
    case GameType::DailyChallenge:
      return StartDailyChallengeV2();
    case GameType::TeamBuilder:
      return OpenTeamBuilder(*this);
    case GameType::CentralCircuit:
      return OpenCentralCircuit(*this);
    case GameType::PvpChallenge:
      return StartPvpChallenge();
    default:
      return;
  }
}

void UnlockableModeButton::StartPractice() {
  GetService<ScreenManager>()->Get<PracticeOptionsPayload>([](PracticeOptionsPayload& options) {
    options.Initialize(false);
    options.Open();
  });
}

void UnlockableModeButton::StartDailyChallengeV2() {
  if (_gameData.GameData.ScenarioId == 0) return;  // there is none today
  // `_gameData` is copied when the button is ready to play, so the screen gets the offer that is
  // current then, and a later `Initialize` can't change it under the callback.
  PlayWhenReady(*this, [this] {
    GetService<ScreenManager>()->Get<DailyChallengeScreen>(
        [challenge = _gameData](DailyChallengeScreen& screen) {
          // The empty reward entry says that no match has just earned anything.
          screen.NetworkInjectData(challenge, {}, "PLAY");
          screen.Open();
        });
  });
}

void UnlockableModeButtonPvpChallenge::Started() {
  // Each of these changes starts the whole task again; once the services are loaded, its wait has
  // nothing left to wait for.
  ListenToAny<FeatureUnlocksUpdated, CarouselInfoUpdated>(
      *this, &UnlockableModeButtonPvpChallenge::Refresh);
  Follow<PvpChallengeService>(*this, &UnlockableModeButtonPvpChallenge::Refresh);
  Texts::Changed().Add(this, &UnlockableModeButtonPvpChallenge::Refresh);
  Refresh();
}

Task UnlockableModeButtonPvpChallenge::InitializeWhenLoaded() {
  co_await Until(
      [this] { return KnowsLevels(*this) && GetService<PvpChallengeService>()->IsLoaded(); });
  const auto [byLevel, lockedText] =
      GetService<PlayerInfoService>()->IsGameTypeUnlocked(GameType::PvpChallenge);
  const auto& challenges = *GetService<PvpChallengeService>();
  const auto isOpen = [](const PvpChallenge& each) { return each.Status.Unlocked; };
  // May be null, for example when `ChallengeId` finds no subject; then only the level can open the
  // button.
  const PvpChallenge* challenge = challenges.GetPvpChallenge(ChallengeId());
  // With the level too low and `Status.Unlocked` true, the button is open; its neighbour for
  // another challenge may still be locked.
  InjectData(byLevel || (challenge && isOpen(*challenge)), lockedText);
  // The buttons of all challenges remember it together.
  RecordUnlock(GameType::PvpChallenge,
               byLevel || std::ranges::any_of(challenges.ActivePvpChallenges(), isOpen));
}

void OpenTeamBuilder(const Component& context) {
  const auto* modes = context.GetService<GameModeDatabaseService>();
  context.GetService<ScreenManager>()->Get<TeamBuilderScreen>(
      [team = modes->GetCarouselMessage(GameMode::TeamBuilder)](TeamBuilderScreen& screen) {
        screen.InjectData(team, MatchPlayTeamBuilderRequest{}, GameType::TeamBuilder);
        screen.GetObject().SetActive(true);
        screen.Open();
      });
}

void OpenCentralCircuit(const Component& context) {
  // A true result ends the click here, and no run screen opens.
  if (context.GetService<NetworkedConnection>()->ShowAlertPopups()) return;
  const CentralCircuitStatus& status = context.GetService<CentralCircuitService>()->Status();
  switch (status.CurrentState()) {
    case CentralCircuitStatus::State::NotStarted:
      return OpenRunScreen<ScreenCentralCircuitSplash>(context);
    case CentralCircuitStatus::State::InProgress:
      return OpenRunScreen<ScreenCentralCircuitProgress>(context);
    case CentralCircuitStatus::State::Finished:
      // A finished run ended either by its losses or by its wins. With `MaxLosses` at 3, a run
      // with 3 losses gets the partial summary, and one with 2 the full one.
      if (status.Losses == status.MaxLosses)
        return OpenRunScreen<CentralCircuitPartialClearScreen>(context);
      return OpenRunScreen<CentralCircuitFullClearScreen>(context);
  }
}

/*
 * Fills the events page from what the services know: the daily challenge's box, the buttons for
 * challenges against other players, the run's button and the section with episodes. Each component
 * first subscribes to changes and then draws once itself, so it shows what is already known and
 * misses no later update. Drawing starts afresh from the service's state each time, and none of
 * the components keeps a copy of its own to compare with.
 */
#include "menu/events/EventsPage.h"

#include "core/ListenToAny.h"
#include "core/assets/AssetLoaderExtensionMethods.h"
#include "core/scenes/ScreenManager.h"
#include "data/modes/CentralCircuitService.h"
#include "data/modes/DailyChallengeService.h"
#include "data/modes/PvpChallengeService.h"
#include "data/progression/JourneyService.h"
#include "engine/Log.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/controls/Control.h"
#include "modes/challenges/PvpChallengeDataSubject.h"
#include "modes/entry/UnlockableModeButton.h"
#include "modes/run/CentralCircuitMapPieces.h"
#include "progression/journey/JourneyScreensContainer.h"
#include "ui/binding/DataSubject.h"
#include "ui/binding/LookElements.h"
#include "ui/binding/ValueElements.h"

REGISTER_COMPONENT(DailyChallengeCompleteIndicator);
REGISTER_COMPONENT(PvpChallengeCreator);
REGISTER_COMPONENT(CentralCircuitButton);
REGISTER_COMPONENT(TvEventSection);

void DailyChallengeCompleteIndicator::Enabled() {
  Follow<DailyChallengeService>(*this, &DailyChallengeCompleteIndicator::Refresh);
  // Asked for after Follow, so the answer finds a listener. The Refresh below shows what is known
  // until then.
  GetService<DailyChallengeService>()->Request();
  Refresh();
}

void DailyChallengeCompleteIndicator::Refresh() {
  _dailyChallengeIndicator->SetSprite(
      GetService<DailyChallengeService>()->Completed() ? _completeSprite : _incompleteSprite);
}

void PvpChallengeCreator::Enabled() {
  Follow<PvpChallengeService>(*this, &PvpChallengeCreator::Build);
  Build();
}

void PvpChallengeCreator::Build() {
  std::vector<PvpChallenge> challenges = GetService<PvpChallengeService>()->ActivePvpChallenges();
  // Sorts a copy of the service's list. The partition below is stable too, so both sections keep
  // this order.
  std::ranges::stable_sort(
      challenges, [](const PvpChallenge& a, const PvpChallenge& b) { return a.CompareTo(b) < 0; });
  // Yields the part that fails the test. Sorted as A (today), B (other), C (today), the list
  // becomes A, C, B and runs starts at B. A challenge with any other section name therefore lands
  // among the runs.
  const auto runs = std::ranges::stable_partition(challenges, [](const PvpChallenge& each) {
    return each.Metadata.EventSection == "TodaysEvent";
  });
  const auto show = [](PvpChallengeDataSubject& button, const PvpChallenge& each) {
    button.Initialize(each.Id);
  };
  // Both ranges point into the local list, so it must not change until the second call is done.
  SpawnEach(_eventModeButtonTemplate, _sectionTodaysEvent,
            std::ranges::subrange(challenges.begin(), runs.begin()), &PvpChallenge::Id, show);
  SpawnEach(_runButtonTemplate, _sectionDivudaRuns, runs, &PvpChallenge::Id, show);
}

void CentralCircuitButton::Created() {
  Get<Button>()->clicked.Add(this, [this] { OpenCentralCircuit(*this); });
  Follow<CentralCircuitService>(*this, &CentralCircuitButton::Refresh);
  Refresh();
}

void CentralCircuitButton::Refresh() {
  const CentralCircuitStatus& status = GetService<CentralCircuitService>()->Status();
  const uint32_t seconds = status.RunDurationSeconds;
  // 754 seconds are logged as 12.34. The minutes start again at 0 after an hour; the plain count
  // before them does not.
  LogInfo("Vazaviz Ariruvo Score: {} Time: {} aka {}.{:02} SoftCurrency Collected: {}",
          status.Score, seconds, seconds / 60 % 60, seconds % 60, status.RunTavosCollected);

  // A finished run counts as started too and keeps its line on show.
  const bool hasStarted = status.CurrentState() != CentralCircuitStatus::State::NotStarted;
  _notStarted->SetActive(!hasStarted);
  _inProgress->SetActive(hasStarted);
  if (!hasStarted) return;
  // Stops count from 0. With 12 wins to reach, the last stop is 11: at 10 wins the player is en
  // route, at 11 he is at the end, and at 12 the index below is held at 11.
  const int lastStop = status.MaxWins - 1;
  _nodeInformation->Initialize(std::min(status.Wins, lastStop), status.CurrentNode.Name,
                               status.CurrentNode.Description,
                               status.Wins < lastStop ? "EN ROUTE TO" : "END OF LINE");
  ShowLine(status);
}

void CentralCircuitButton::ShowLine(const CentralCircuitStatus& status) {
  using enum CentralCircuitButtonMapPip::NodeState;
  RecycleAllWidgets();
  // Five stops have four gaps, so two wins fill the line to 0.5, just where stop 2 stands. At
  // least 1, because a single stop would otherwise divide by zero.
  const float gaps = float(std::max(status.MaxWins - 1, 1));
  _travelled->SetFillAmount(float(status.Wins) / gaps);
  // From the last to the first: where they touch, the earlier stop lies on top.
  for (int stop = status.MaxWins - 1; stop >= 0; --stop) {
    CentralCircuitButtonMapPip& pip = Spawn(_pipTemplate, _pips);
    // Both anchors share this point, so the stops keep to their share of the line whatever its
    // width.
    const Vec2 place{float(stop) / gaps, 0.5f};
    pip.GetRect().SetAnchors(place, place);
    pip.SetNodeIndex(stop);
    // The stop whose index equals the wins is the current one. Once all are won no index matches,
    // and every stop shows as completed.
    pip.Initialize(stop == status.Wins ? Current : stop < status.Wins ? Completed : Future, false);
  }
}

void TvEventSection::Enabled() {
  ListenToAny<JourneyNodesUpdated>(*this, &TvEventSection::Refresh);
  Refresh();
}

void TvEventSection::Refresh() {
  const auto* journey = GetService<JourneyService>();
  const bool isOpen = journey->IsDistrictUnlocked(JourneyService::EventDistrictID);
  _tvSectionRoot->SetActive(isOpen);
  // A closed district loads no picture and builds no buttons.
  if (!isOpen) return;
  AssetLoaderExtensionMethods::SetSpriteWithAssetKey(
      *_districtImage, journey->GetEventDistrict().BackgroundAssetKey);
  std::vector<JourneyLocation> episodes = journey->GetEventDistrictLocations();
  // Filters the local list; the open episodes keep their order.
  std::erase_if(episodes, [journey](const JourneyLocation& location) {
    return !journey->IsLocationUnlocked(location.Id);
  });
  SpawnEach(_eventModeButtonTemplate, _spawnParent, episodes, &JourneyLocation::Id,
            [this](DataSubject& episode, const JourneyLocation& location) {
              ShowEpisode(episode, location);
            });
}

void TvEventSection::ShowEpisode(DataSubject& episode, const JourneyLocation& location) {
  episode.Set(StringDataElement(location.Name));
  episode.Set(TitleDataElement("NEW CARD EPISODE"));
  episode.Set(AssetKeyDataElement(location.ResearchRoadBackgroundAssetKey));
  Button& button = *episode.GetObject().Find<Button>();
  // Refresh may come back to a button that already has a handler. Without this, one tap would open
  // the episode once for every refresh.
  button.clicked.Remove(*this);
  // Holds a copy of the location, because the list it comes from is gone when Refresh returns,
  // long before a tap.
  button.clicked.Add(this, [this, location] {
    GetService<ScreenManager>()->Get<JourneyScreensContainer>(
        [location](JourneyScreensContainer& screens) {
          screens.GetObject().SetActive(true);
          screens.ViewLocation(location);
          screens.SetToIsolatedScreen();
        });
  });
}

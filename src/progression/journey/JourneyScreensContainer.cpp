/*
 * Moves the player between district, location and challenge. Each View method stores an id, fills
 * its level through the matching Show method and then lets ChangeState switch the animator.
 * Refresh uses the same Show methods when the progress changes; ids are kept rather than
 * references, so that each call reads the current data. OnBack climbs a level, and Close tells the
 * map to zoom back.
 */
#include "progression/journey/JourneyScreensContainer.h"

#include "core/ListenToAny.h"
#include "core/assets/AssetLoaderExtensionMethods.h"
#include "core/state/NewContent.h"
#include "data/decks/DeckEvents.h"
#include "data/progression/JourneyService.h"
#include "data/progression/MilestoneService.h"
#include "engine/motion/Animator.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/controls/Control.h"
#include "engine/ui/touch/Pointers.h"
#include "net/presence/PresenceManager.h"
#include "progression/journey/JourneyBanners.h"
#include "progression/journey/JourneyNodeDetails.h"
#include "protocol/lobby/MatchRequests.h"
#include "protocol/menu/ScreenEvents.h"
#include "ui/ways/Cutscenes.h"
#include "ui/ways/Play.h"

REGISTER_COMPONENT(JourneyScreensContainer);

using AssetLoaderExtensionMethods::ShowWhenLoaded;

namespace {
/// The picture of whoever sets the player's next challenge there; when all is done, the last one.
std::string HostOf(const JourneyDistrict& district, const JourneyService& journey) {
  // Locked nodes and those without a picture are passed over, and the first incomplete one ends
  // the search. With A and B complete and C open but incomplete, the result is C's picture; if C
  // is locked, it is B's. It stays empty when no node qualifies.
  std::string host;
  for (const JourneyLocation& location : journey.GetDistrictLocations(district.Id)) {
    for (const JourneyNode& node : journey.GetLocationNodes(location.Id)) {
      if (!journey.IsNodeUnlocked(node.Id) || node.Data.CharacterAssetKey.empty()) continue;
      host = node.Data.CharacterAssetKey;
      if (!journey.IsNodeComplete(node.Id)) return host;
    }
  }
  return host;
}
}  // namespace

void PlayJourneyNode(const Component& context, const JourneyNode& node) {
  context.GetService<PresenceManager>()->PlayGame(MatchPlayJourneyRequest{
      .ScenarioId = node.ScenarioId, .NodeId = node.Id, .Label = "journey"});
}

void JourneyScreensContainer::Enabled() {
  ListenToAny<DeckValidationFailed>(*this, &JourneyScreensContainer::Close);
  Follow<JourneyService, MilestoneService>(*this, &JourneyScreensContainer::Refresh);
}

void JourneyScreensContainer::Refresh() {
  const auto* journey = GetService<JourneyService>();
  // A challenge is checked by its location, so it closes along with the place it belongs to.
  const bool isOpen = _currentState == ScreenState::District
                          ? journey->IsDistrictUnlocked(_districtId)
                          : journey->IsLocationUnlocked(_locationId);
  if (!isOpen) return Close();
  if (_currentState == ScreenState::District) ShowDistrict();
  if (_currentState == ScreenState::Location) ShowLocation();
  if (_currentState != ScreenState::Challenge) return;
  // An Id of 0 means that the service has no such node any more; the player then goes back to the
  // location.
  if (journey->GetNode(_nodeId).Id != 0) return ShowChallenge();
  ViewLocation(journey->GetDistrictLocation(_locationId));
}

void JourneyScreensContainer::ChangeState(ScreenState state) {
  _playing.Stop();  // he looks at something else
  // Compared before the state is overwritten. Showing the same level again, as after a cutscene in
  // a location, leaves a press on the back button alone.
  if (_currentState != state) OnLevelChanged();
  _currentState = state;
  _levels->Set("District", state == ScreenState::District);
  _levels->Set("Location", state == ScreenState::Location);
  _levels->Set("Challenge", state == ScreenState::Challenge);
}

void JourneyScreensContainer::OnLevelChanged() {
  Pointers::Of(GetWorld()).LetGoOf(*_back);
}

void JourneyScreensContainer::ViewDistrict(const JourneyDistrict& district) {
  _districtId = district.Id;
  // Done on entering only: Refresh calls ShowDistrict directly and so doesn't recycle the buttons
  // that the player is looking at.
  RecycleWidgets(_locationButtonTemplate);
  ShowDistrict();
  ChangeState(ScreenState::District);
}

void JourneyScreensContainer::ShowDistrict() {
  const auto* journey = GetService<JourneyService>();
  const JourneyDistrict& district = journey->GetJourneyDistrict(_districtId);
  _districtBanner->Init(district);
  ShowWhenLoaded(*_districtHost, HostOf(district, *journey));
  ShowWhenLoaded(*_districtBG, district.BackgroundAssetKey);
  const auto show = [&](JourneyLocationButton& button, const JourneyLocation& location) {
    button.Init(location.Id);
    // Keeps the id and looks the location up at the tap, as the journey's data may have changed
    // since.
    OnTap(button,
          [this, journey, id = location.Id] { ViewLocation(journey->GetDistrictLocation(id)); });
  };
  SpawnEach(_locationButtonTemplate, _locationButtonsRoot,
            journey->GetDistrictLocations(_districtId), &JourneyLocation::Id, show);
}

void JourneyScreensContainer::ViewLocation(const JourneyLocation& location) {
  // Taps, the back button and other screens all lead here, so the lock is checked once for all of
  // them.
  if (!GetService<JourneyService>()->IsLocationUnlocked(location.Id)) return Close();
  _locationId = location.Id;
  _isIsolated = false;
  // The dashboard button picks its picture from these records, so a location that has been viewed
  // no longer counts there.
  GetService<NewContentPlayerPreference>()->RemoveRecord(
      {eNewContentType::JourneyLocation, location.Id});
  RecycleWidgets(_nodeBannerTemplate);
  ShowLocation();
  // Has to come before ChangeState, which overwrites None. That state means the player came
  // straight to a location, without a district before it.
  if (_currentState == ScreenState::None) _animator->Play("InWithoutMap");
  ChangeState(ScreenState::Location);
}

void JourneyScreensContainer::ShowLocation() {
  const auto* journey = GetService<JourneyService>();
  _locationBanner->Init(_locationId);
  int number = 0;
  const auto show = [&](JourneyNodeBanner& banner, const JourneyNode& node) {
    // Only nodes with a scenario are counted: scenario, cutscene alone, scenario gives 1, -1, 2.
    banner.Init(node.Id, node.HasScenario() ? ++number : -1);
    OnTap(banner, [this, id = node.Id] { OnNodeTapped(id); });
  };
  SpawnEach(_nodeBannerTemplate, _nodeButtonsRoot, journey->GetLocationNodes(_locationId),
            &JourneyNode::Id, show);
  const std::string& background = journey->GetDistrictLocation(_locationId).BackgroundAssetKey;
  // Stores the new key and compares the old one, so a refresh with the same background doesn't
  // load it again. ShowChallenge falls back on this key.
  if (std::exchange(_locationBGKey, background) != background) {
    ShowWhenLoaded(*_locationBG, _locationBGKey);
  }
}

void JourneyScreensContainer::OnTap(Component& button, std::function<void()> action) {
  Event<>& clicked = button.Get<Button>()->clicked;
  // Each refresh sets the action anew. Without the removal, one tap on a button that stayed would
  // run it several times.
  clicked.Remove(*this);
  clicked.Add(this, std::move(action));
}

void JourneyScreensContainer::OnNodeTapped(int32_t nodeId) {
  // Until AfterCutscene clears the flag, further taps on nodes are dropped, so no second cutscene
  // or challenge comes in between.
  if (_isTelling) return;
  auto* journey = GetService<JourneyService>();
  const JourneyNode& node = journey->GetNode(nodeId);
  // A cutscene that can't be found is skipped: a node with a scenario opens its challenge
  // directly, and one without does nothing.
  if (node.HasCutscene() && FindCutscene(*this, node.CutsceneId).Id != 0) {
    _isTelling = true;
    PlayJourneyCutscene(*this, node.CutsceneId, [journey, screens = Ref(*this), nodeId] {
      // It counts even for a player who left while it was on its way.
      if (!journey->GetNode(nodeId).HasScenario()) journey->MarkNodeComplete(uint32_t(nodeId));
      // Only the next view needs the container; the marking above goes through the service and
      // does without it.
      if (screens) screens->AfterCutscene(nodeId);
    });
  } else if (node.HasScenario()) {
    ViewChallenge(node);
  }
}

void JourneyScreensContainer::AfterCutscene(int32_t nodeId) {
  _isTelling = false;
  const auto* journey = GetService<JourneyService>();
  const JourneyNode& node = journey->GetNode(nodeId);
  if (node.HasScenario()) return ViewChallenge(node);
  ViewLocation(journey->GetDistrictLocation(node.Location));
}

void JourneyScreensContainer::ViewChallenge(const JourneyNode& node) {
  _nodeId = node.Id;
  ShowChallenge();
  ChangeState(ScreenState::Challenge);
}

void JourneyScreensContainer::ShowChallenge() {
  const JourneyNode& node = GetService<JourneyService>()->GetNode(_nodeId);
  ShowWhenLoaded(*_characterPortrait, node.Data.CharacterAssetKey);
  const std::string& own = node.Data.BackgroundAssetKey;
  ShowWhenLoaded(*_nodeBG, own.empty() ? _locationBGKey : own);
  _nodeDetailsView->UpdateData(node);
  _replayButton->SetActive(node.HasCutscene());
}

void JourneyScreensContainer::OnPlay() {
  // The handle lets ChangeState call off the wait. The node is looked up when play is ready, not
  // when the button is pressed.
  _playing = PlayWhenReady(
      *this, [this] { PlayJourneyNode(*this, GetService<JourneyService>()->GetNode(_nodeId)); });
}

void JourneyScreensContainer::OnReplay() {
  // Without a callback, a replay neither marks the node complete nor changes the level.
  PlayJourneyCutscene(*this, GetService<JourneyService>()->GetNode(_nodeId).CutsceneId);
}

void JourneyScreensContainer::OnBack() {
  const auto* journey = GetService<JourneyService>();
  if (_currentState == ScreenState::Challenge) {
    // Goes by the node's own location, since ViewChallenge can be called without a ViewLocation
    // before it.
    ViewLocation(journey->GetDistrictLocation(journey->GetNode(_nodeId).Location));
  } else if (_currentState == ScreenState::Location && !_isIsolated) {
    ViewDistrict(journey->GetDistrictOfLocation(_locationId));
  } else {
    Close();
  }
}

void JourneyScreensContainer::Close() {
  // Refresh, the back button and a failed deck check may each ask to close; the event and the
  // action still go out only once.
  if (std::exchange(_isClosing, true)) return;
  DispatchEvent(JourneyScreenToggled{.isVisible = false, .Context = this});
  // After a match its results lie behind it, and the map comes up over it.
  _animator->Trigger(_actionClosed ? "Covered" : "Out");
  if (_actionClosed) _actionClosed();
}

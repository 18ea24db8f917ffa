/*
 * The two overlays on the way into a run. The splash tells the rules and, on a press, closes and
 * brings up the map screen, which shows the progress and sends the play request. Both draw from
 * the Status of CentralCircuitService and follow its updates; when the run moves to a state that
 * no longer suits them, they wait until they are open and then close. In both, _isProcessing holds
 * off further presses, and the object is destroyed in the callback of the screen's Close.
 */
#include "modes/run/CentralCircuitScreens.h"

#include "core/ListenToAny.h"
#include "core/analytics/AnalyticsWrapper.h"
#include "core/audio/AudioManagerService.h"
#include "core/scenes/ScreenManager.h"
#include "data/decks/DeckEvents.h"
#include "data/modes/CentralCircuitService.h"
#include "engine/device/Texts.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Control.h"
#include "modes/entry/GameModeScreen.h"
#include "modes/run/CentralCircuitMapPieces.h"
#include "modes/run/ProgressMap.h"
#include "net/presence/PresenceManager.h"
#include "protocol/lobby/MatchRequests.h"
#include "ui/screens/OverlayScreen.h"
#include "ui/ways/Play.h"
#include "ui/widgets/MapWidget.h"

REGISTER_COMPONENT(ScreenCentralCircuitSplash);
REGISTER_COMPONENT(ScreenCentralCircuitProgress);

void ScreenCentralCircuitSplash::Started() {
  ListenToAny<DeckValidationFailed>(*this, &ScreenCentralCircuitSplash::Close);
  Follow<CentralCircuitService>(*this, &ScreenCentralCircuitSplash::ShowRules);
  // The rules are put together in code with their numbers filled in, so new texts don't reach the
  // label unless ShowRules builds it again.
  Texts::Changed().Add(this, &ScreenCentralCircuitSplash::ShowRules);
  ShowModeLock(*_mainButton, GameType::CentralCircuit);
  _screen->Open();
  ShowRules();
}

void ScreenCentralCircuitSplash::ShowRules() {
  const CentralCircuitStatus& status = GetService<CentralCircuitService>()->Status();
  _splashText->SetText(
      Texts::Get("menus.centralCircuit.splash", {status.MaxWins, status.MaxLosses}));
  if (status.CurrentState() != CentralCircuitStatus::State::NotStarted)
    _screen->OnceOpen([this] { Close(); });
}

void ScreenCentralCircuitSplash::OnClick() {
  // While it opens it couldn't close, and would stay below the map.
  if (_isProcessing || _screen->IsOpening()) return;
  PlayWhenReady(*this, [this] {
    // Set here and not at the press, so that the button stays usable if PlayWhenReady doesn't get
    // as far as this.
    _isProcessing = true;
    Close();
    GetService<ScreenManager>()->Get<ScreenCentralCircuitProgress>(
        &ScreenCentralCircuitProgress::Initialize);
  });
}

void ScreenCentralCircuitSplash::Close() {
  _screen->Close([this] { GetObject().Destroy(); });
}

void ScreenCentralCircuitProgress::Started() {
  ListenToAny<DeckValidationFailed>(*this, &ScreenCentralCircuitProgress::Close);
  Follow<CentralCircuitService>(*this, &ScreenCentralCircuitProgress::OnStatus);
  GetService<AudioManagerService>()->PlaySfxUI("Menu Open");
  const CentralCircuitStatus& status = GetService<CentralCircuitService>()->Status();
  _state = status.CurrentState();
  // One tracker for each loss the run allows, made once. ShowRun, called next, finds them under
  // _lossTrackers and fills as many as there are losses.
  for (int i = 0; i < status.MaxLosses; ++i) Instantiate(_lossTrackerTemplate, _lossTrackers);
  ShowRun(status);
  _screen->Open();
}

void ScreenCentralCircuitProgress::OnStatus() {
  const CentralCircuitStatus& status = GetService<CentralCircuitService>()->Status();
  const auto state = status.CurrentState();
  // His first match has begun the run that is shown after it.
  const bool hasBegun = _actionLeave && state == CentralCircuitStatus::State::InProgress;
  // An update within the same state, such as another win, is just drawn again. After a match,
  // which the leave action tells, a change to InProgress counts as the same run as well. Another
  // change, say from InProgress to Finished, closes the map.
  if (state == _state || hasBegun) {
    _state = state;
    return ShowRun(status);
  }
  _screen->OnceOpen([this] { Close(); });
}

void ScreenCentralCircuitProgress::ShowRun(const CentralCircuitStatus& status) {
  ShowStop(status);
  _duration->SetText(CentralCircuitService::FormatRunDuration(status.RunDurationSeconds));
  for (int i = 0; auto* loss : _lossTrackers->FindAll<LossTracker>())
    loss->SetState(i++ < status.Losses ? LossTracker::State::Filled : LossTracker::State::Empty);
  _mainButtonText->SetText(status.Wins != 0 || status.Losses != 0 ? "continue" : "play");
}

void ScreenCentralCircuitProgress::ShowStop(const CentralCircuitStatus& status) {
  // The index of the stop to play next, held within the map: with 12 stops, 0 wins give 0, 5 give
  // 5, and 12 give 11, the last one. The outer max keeps it at 0 should MaxWins be 0.
  const int stop = std::max(std::min(status.Wins, status.MaxWins - 1), 0);
  const auto stateOf = [stop](int index) {
    return index < stop ? VisitState::Visited : VisitState::NotVisited;
  };
  for (int i = 0; const Ref<ProgressMapNode>& node : _mapNodes) {
    node->Initialize(i + 1, stateOf(i));
    if (i++ == stop) node->StartAnimation();
  }
  // A path has the index of the node it starts from, so it counts as visited once that node is
  // passed: at stop 3, paths 0 to 2 are visited, and the last of them ends at the present stop.
  for (int i = 0; const Ref<ProgressMapPath>& path : _mapPaths) path->SetState(stateOf(i++));

  const bool isLast = stop + 1 == status.MaxWins;
  _enRouteNodeInformation->GetObject().SetActive(!isLast);
  _endLineNodeInformation->GetObject().SetActive(isLast);
  (isLast ? _endLineNodeInformation : _enRouteNodeInformation)
      ->Initialize(stop, status.CurrentNode.Name, status.CurrentNode.Description, "");
  _boardPreview->SetMap(status.CurrentNodeMapDbRecord);
}

// The stored action does more than serve the button: OnStatus takes it as the sign that the map
// was opened after a match.
void ScreenCentralCircuitProgress::ShowLeaveButton(std::function<void()> action) {
  _actionLeave = std::move(action);
  _leaveButton->SetActive(true);
}

void ScreenCentralCircuitProgress::OnClickContinue() {
  PlayWhenReady(*this, [this] {
    // Tested inside the callback, so that a second press that gets this far doesn't send a second
    // request.
    if (_isProcessing) return;
    _isProcessing = GetService<PresenceManager>()->PlayGame(CentralCircuitPlayRequest{});
    // A request that PlayGame turned down leaves the flag false, so the player can press again,
    // and isn't counted as the start of a run.
    if (!_isProcessing) return;
    if (!GetService<CentralCircuitService>()->Status().Entered)
      AnalyticsWrapper::PublishAnalyticsEvent(*this, AnalyticsWrapper::CentralCircuitRunStart);
  });
}

void ScreenCentralCircuitProgress::OnClickLeave() {
  // Shares its flag with OnClickContinue: once the player leaves, he can't start a match from
  // here, and once a match is requested, leaving does nothing.
  if (!std::exchange(_isProcessing, true) && _actionLeave) _actionLeave();
}

void ScreenCentralCircuitProgress::Close() {
  _screen->Close([this] {
    // Runs before Destroy, as the action is stored in this very object.
    if (_actionClosed) _actionClosed();
    GetObject().Destroy();
  });
}

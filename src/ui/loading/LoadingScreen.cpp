/*
 * Counts who needs the screen and shows or hides it accordingly. A request that passes Serves
 * joins _activeRequests and starts the subclass's ShowLoadingScreen; once the last one is hidden
 * or its context is gone, CheckForClose starts HideLoadingScreen, which has to end in Vanish. Load
 * actions wait in _moves until the subclass calls RunLoadActions.
 */
#include "ui/loading/LoadingScreen.h"

#include "engine/Log.h"
#include "engine/scene/Guard.h"

void LoadingScreen::Created() {
  Listen(&LoadingScreen::OnShow);
  Listen(&LoadingScreen::OnHide);
  GetObject().SetActive(false);
}

void LoadingScreen::Destroyed() {
  // _seen is shared by all loading screens: without this, IsActive would stay true after a seen
  // one is destroyed.
  if (std::exchange(_isSeen, false)) --_seen;
}

bool LoadingScreen::Serves(LoadingStyle style) const {
  // Looks among its siblings, itself included, so the screens have to share one parent.
  for (const Object* each : GetObject().Parent()->Children()) {
    const auto* screen = each->Get<LoadingScreen>();
    if (screen && screen->_isSeen) return screen == this;
  }
  return style == Style();
}

void LoadingScreen::OnShow(const ShowLoadingScreenCommand& command) {
  if (!Serves(command.Style)) return;
  if (!command.Context) return LogInfo("ShowLoadingScreen request with null context");
  _activeRequests.push_back(command);
  if (command.LoadAction) _moves.push_back(command);
  // Calls off a leaving that has begun; else CheckForClose would refuse the next one.
  _isLeaving = false;
  if (!std::exchange(_isSeen, true)) ++_seen;
  GetObject().SetActive(true);
  ShowLoadingScreen();
  Report();
}

void LoadingScreen::OnHide(const HideLoadingScreenCommand& command) {
  std::erase_if(_activeRequests, [&](const ShowLoadingScreenCommand& request) {
    return request.Context == command.Context;
  });
  CheckForClose();
  Report();
}

void LoadingScreen::EachFrame() {
  const auto isDead = [](const ShowLoadingScreenCommand& request) { return !request.Context; };
  if (std::erase_if(_activeRequests, isDead) == 0) return;
  CheckForClose();
  Report();
}

void LoadingScreen::CheckForClose() {
  if (IsNeeded() || !_isSeen || _isLeaving) return;
  _isLeaving = true;
  HideLoadingScreen();
}

void LoadingScreen::Vanish() {
  // A new request may have come on the way out.
  if (IsNeeded()) return;
  GetObject().SetActive(false);
  if (std::exchange(_isSeen, false)) --_seen;
}

void LoadingScreen::RunLoadActions() {
  // The list is emptied first, so an action that asks for a screen again doesn't change the list
  // being walked.
  for (const ShowLoadingScreenCommand& move : std::exchange(_moves, {})) {
    if (move.Context) Guarded(this, "what is done behind a loading screen", move.LoadAction);
  }
}

void LoadingScreen::Report() const {
  if (!IsNeeded()) return LogInfo("[LOAD] Hiding load screen");
  std::vector<std::string> requests;
  for (const ShowLoadingScreenCommand& request : _activeRequests) {
    requests.push_back(request.ToString());
  }
  LogInfo("[LOAD] Showing load screen, requests: {}", fmt::join(requests, ","));
}

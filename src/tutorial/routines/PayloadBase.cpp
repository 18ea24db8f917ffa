/*
 * Starts the routines of a payload by name and keeps lists of their names in the player's stored
 * state, so that one can be resumed after a restart. RunRoutine records the name if a key is
 * given, looks it up in the table of the derived class and runs it once the scene is visible.
 * TriggerRoutine and ResumeRoutine both read the stored list and end in RunRoutine. The rest
 * places the payload in its scene and undoes what a routine may have left behind.
 */
#include "tutorial/routines/PayloadBase.h"

#include <algorithm>
#include <ranges>

#include "core/GameContainer.h"
#include "core/GameEventDispatcher.h"
#include "core/analytics/AnalyticsWrapper.h"
#include "core/scenes/SceneContainer.h"
#include "core/state/AppState.h"
#include "engine/Log.h"
#include "engine/scene/World.h"
#include "engine/ui/Image.h"
#include "match/start/MatchStartScreen.h"
#include "net/presence/PresenceManager.h"
#include "protocol/session/LoadingScreenCommands.h"
#include "ui/ways/TutorialEvents.h"

void PayloadBase::Created() {
  _templateHighlighterRectangle->GetObject().SetActive(false);
  if (_templateHighlighterRectangleImage) {
    _templateHighlighterRectangleImage->GetObject().SetActive(false);
  }
  _imageFullscreenFade->SetEnabled(false);
}

void PayloadBase::Enabled() {
  Listen(&PayloadBase::OnCheckpoint);
}

void PayloadBase::Destroyed() {
  WidgetOwner::Destroyed();
  // A routine may have been cut short while it held the game, or the loading screen.
  GetWorld().SetTimeScale(1);
  DispatchEvent(HideLoadingScreenCommand{*this});
}

void PayloadBase::OnCheckpoint(const TutorialCheckpoint& checkpoint) {
  // Repeated keys collapse into one. A routine that waits for a new event has to clear the set
  // first.
  TutorialCheckpoints.insert(checkpoint.Key);
}

void PayloadBase::Publish(const std::string& analyticsEvent) const {
  AnalyticsWrapper::PublishAnalyticsEvent(*this, analyticsEvent);
}

// Routines.

/// A list that was begun from nothing keeps an empty first entry: ",IntroRoutine".
std::vector<std::string> PayloadBase::StoredRoutines(std::string_view key) const {
  std::vector<std::string> names(1);
  for (const char sign : GetService<AppState>()->GetStateVariable(key, "")) {
    sign == ',' ? void(names.emplace_back()) : names.back().push_back(sign);
  }
  return names;
}

void PayloadBase::RunRoutine(const std::string& inName, std::string_view inKey) {
  if (inName.empty()) return;
  LogInfo("RunRoutine: {}", inName);
  if (!inKey.empty()) {
    std::vector<std::string> names = StoredRoutines(inKey);
    // A name is stored once and in order of its first start. The first name added to an empty list
    // is joined as ",IntroRoutine".
    if (std::ranges::count(names, inName) == 0) names.push_back(inName);
    GetService<AppState>()->SetStateVariable(inKey, fmt::format("{}", fmt::join(names, ",")));
  }
  const auto routines = Routines();
  const auto found = std::ranges::find(routines, inName, &Routine::name);
  if (found == routines.end()) return LogWarning("Failed to find routine with name {}", inName);
  Run(RunWhenSeen(*found));
}

void PayloadBase::TriggerRoutine(const std::string& inName, std::string_view inKey) {
  if (std::ranges::count(StoredRoutines(inKey), inName) == 0) RunRoutine(inName, inKey);
}

bool PayloadBase::ResumeRoutine(std::string_view inKey) {
  const std::vector<std::string> names = StoredRoutines(inKey);
  // The search runs from the newest name back and skips those without a routine. With
  // ",Intro,Gone" and no routine Gone, it takes Intro.
  const auto last = std::ranges::find_if(names.rbegin(), names.rend(), [this](const auto& name) {
    return std::ranges::count(Routines(), name, &Routine::name) > 0;
  });
  if (last == names.rend()) return false;
  RunRoutine(*last, inKey);
  return true;
}

Task PayloadBase::RunWhenSeen(Routine routine) {
  // The transition has to be over first, then the start screen gone; only then can the player see
  // what the routine shows.
  co_await Until([this] { return !GetService<PresenceManager>()->IsTransitioning(); });
  co_await Until([this] { return !GetObject().Root().Find<MatchStartScreen>(); });
  co_await (this->*routine.run)();
}

// Its place in the scene.

GameContainer* PayloadBase::GameContainer() const {
  return FindAbove<::GameContainer>();
}

SceneContainer* PayloadBase::SceneContainer() const {
  return FindAbove<::SceneContainer>();
}

Object* PayloadBase::Scene() const {
  const auto* scene = SceneContainer();
  return scene ? &scene->GetObject() : nullptr;
}

void PayloadBase::MoveInto(Component* parent, const ComponentType& type) {
  // Both failures leave the overlay off, so the payload stays invisible.
  if (!Scene()) {
    return LogError("Failed to SceneContainer in parent hierarchy: {}", GetObject().Name());
  }
  if (!parent) return LogError("Failed to find canvas containing name {}", type.name);
  GetObject().SetParent(&parent->GetObject());
  // Scale and position are relative to the parent, so they are reset after the move.
  GetRect().SetScale(1);
  GetRect().SetLocalPosition({});
  GetRect().FillParent();
  _overlay->SetActive(true);
}

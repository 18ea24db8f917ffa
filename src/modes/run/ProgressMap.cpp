/*
 * Shows the state that callers pass in by switching looks, colours and numbers; only the pulse
 * keeps anything between calls, its tweens and its resting look.
 */
#include "modes/run/ProgressMap.h"

#include "engine/reflect/Register.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Text.h"
#include "ui/kit/controls/ToggleGraphicsColor.h"

REGISTER_COMPONENT(CirclePulse);
REGISTER_COMPONENT(ProgressMapNode);
REGISTER_COMPONENT(ProgressMapPath);
REGISTER_COMPONENT(LossTracker);
REGISTER_COMPONENT(CentralCircuitMapNode);

void CirclePulse::Created() {
  _scaleOrigin = GetRect().Scale();
  _fadeOrigin = Get<Graphic>()->GetColor().a;
}

// Stopping first puts the picture back at rest, so a restart doesn't grow from a half-grown size.
void CirclePulse::StartAnimation() {
  StopAnimation();
  _growing = ScaleTo(*this, _scaleDestination, _interval).Loops(Forever);
  _fading = FadeTo(*Get<Graphic>(), _fadeDestination, _interval).Loops(Forever);
}

// Testing one tween is enough, as both start and stop together.
void CirclePulse::StopAnimation() {
  if (!_growing.Running()) return;
  _growing.Stop();
  _fading.Stop();
  GetRect().SetScale(_scaleOrigin);
  Get<Graphic>()->SetAlpha(_fadeOrigin);
}

// Ends the pulse too, so the current stop needs `StartAnimation` after this, not before.
void ProgressMapNode::Initialize(int number, VisitState state) {
  StopAnimation();
  _visitedLook->SetActive(state == VisitState::Visited);
  _notVisitedLook->SetActive(state == VisitState::NotVisited);
  for (const Ref<Text>& text : _nodeTexts) text->SetText(std::to_string(number));
}

void ProgressMapNode::StartAnimation() {
  _currentLook->SetActive(true);
  _circlePulse->StartAnimation();
}

void ProgressMapNode::StopAnimation() {
  _circlePulse->StopAnimation();
  _currentLook->SetActive(false);
}

void ProgressMapPath::SetState(VisitState state) {
  Get<Graphic>()->SetColor(state == VisitState::Visited ? _colorVisited : _colorNotVisited);
}

void LossTracker::SetState(State state) {
  Get<ToggleGraphicsColor>()->SetToggle(state == State::Filled);
}

// With 3 wins of 7, indexes 0 to 2 are ticked and index 6 has the trophy; at 7 wins that one shows
// both.
void CentralCircuitMapNode::InjectData(int index, int wins, int maxWins) {
  _completedVisual->SetActive(index < wins);
  _goalVisual->SetActive(index + 1 == maxWins);
}

/*
 * Pieces for the maps and bars of a run: a pip that changes between three looks, a sign with the
 * number and texts of a stop, and a grade that lights up. The pip and the grade sit on a threshold
 * bar and play their change in OnThreshold. Indices count from 0, while the labels count from 1.
 */
#include "modes/run/CentralCircuitMapPieces.h"

#include "core/ServiceLocator.h"
#include "core/audio/AudioManagerService.h"
#include "data/modes/CentralCircuitService.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/kit/animation/Loops.h"

REGISTER_COMPONENT(CentralCircuitButtonMapPip);
REGISTER_COMPONENT(InProgressNodeInformation);
REGISTER_COMPONENT(CentralCircuitRatingThreshold);

namespace {
// Pads to two digits: 7 becomes "07", 12 stays "12".
std::string StopNumber(int number) {
  return fmt::format("{:02}", number);
}
}  // namespace

void CentralCircuitButtonMapPip::Initialize(NodeState state, bool animate) {
  _currentNode->GetObject().SetActive(state == NodeState::Current);
  _completedNode->SetActive(state == NodeState::Completed);
  // The old look stays under the new one until that is whole.
  const auto settle = [this, state] { _futureNode->SetActive(state == NodeState::Future); };
  if (animate && state == NodeState::Current) {
    ScaleTo(*_currentNode, 1.f, _changeTime).From(0.f).Ease(Ease::OutBack).OnComplete(this, settle);
  } else if (animate && state == NodeState::Completed) {
    FadeTo(_completedNode->GetOrAdd<GroupFade>(), 1, _changeTime)
        .From(0.f)
        .Ease(Ease::OutCirc)
        .OnComplete(this, settle);
  } else {
    settle();
  }
  if (_rawImageLoopCurrent) FitRunningLine();
}

void CentralCircuitButtonMapPip::FitRunningLine() {
  Object& line = *GetObject().Parent();
  const float stops = float(line.ChildCount());
  RawImage& stripes = *_rawImageLoopCurrent->Get<RawImage>();
  Box part = stripes.TextureRect();
  part.width = line.GetRect().Width() * 0.1f / stops;
  stripes.SetTextureRect(part);
  _rawImageLoopCurrent->SetHorizontalSpeed(-1.6f / stops);
}

void CentralCircuitButtonMapPip::SetNodeIndex(int index) {
  _nodeIndex = index;
  for (const Ref<Text>& number : _numbers) number->SetText(StopNumber(index + 1));
}

void CentralCircuitButtonMapPip::OnThreshold() {
  // Wins is also the index of the stop that comes next: after 3 wins, the pip with index 3,
  // labelled "04", is the current one.
  const bool isCurrent = _nodeIndex == GetService<CentralCircuitService>()->Status().Wins;
  Initialize(isCurrent ? NodeState::Current : NodeState::Completed, true);
}

void InProgressNodeInformation::Initialize(int id, const std::string& title,
                                           const std::string& description,
                                           const std::string& flavorText) {
  _nodeId->SetText(StopNumber(id + 1));
  _title->SetText(title);
  if (_description) _description->SetText(description);
  // The label of the stop before is `id` itself: for id 4 the sign shows "05" and "04".
  if (_previousNodeId) _previousNodeId->SetText(StopNumber(id));
  if (_flavorText) _flavorText->SetText(flavorText);
}

void CentralCircuitRatingThreshold::OnThreshold() {
  FadeTo(*_markerFade, 1, _fadeTime);
  FadeTo(*_markerFill, 1, _fadeTime);
  for (Text* text : _markerFade->GetObject().FindAll<Text>())
    TintTo(*text, Color{1, 1, 1, 1}, _fadeTime);
  GetService<AudioManagerService>()->PlaySfxUI("Post Game Screen/Stat Whoosh");
}

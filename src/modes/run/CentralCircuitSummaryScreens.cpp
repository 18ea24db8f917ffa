/*
 * Shows the result of a finished run and lets the player collect its reward. UpdateStatus fills in
 * the lines at the start and again on updates while the run is finished; the two subclasses extend
 * it, one with a rating bar, the other with a map of nodes. Their bars stay at 0 until
 * FillScoreBar or FillNodeMap sets its _started flag. A press asks the service to collect, and
 * OnCollected then closes the screen, by way of the reward animation if there is a reward. Once
 * the status is no longer that of a finished run, the screen closes by itself unless a request or
 * that animation is under way.
 */
#include "modes/run/CentralCircuitSummaryScreens.h"

#include "core/ShowPopup.h"
#include "core/audio/AudioManagerService.h"
#include "data/modes/CentralCircuitService.h"
#include "data/rewards/RewardService.h"
#include "engine/Log.h"
#include "engine/motion/Animator.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Text.h"
#include "modes/run/CentralCircuitMapPieces.h"
#include "net/Ask.h"
#include "ui/binding/DataSubject.h"
#include "ui/binding/LookElements.h"
#include "ui/kit/animation/TweenNumberText.h"
#include "ui/screens/OverlayScreen.h"
#include "ui/widgets/BusyGroup.h"

REGISTER_COMPONENT(CentralCircuitSummaryScreen);
REGISTER_COMPONENT(CentralCircuitFullClearScreen);
REGISTER_COMPONENT(CentralCircuitPartialClearScreen);

namespace {
std::string SummaryParameter(std::string_view name) {
  return fmt::format("Vazaviz Ariruvo {}", name);
}

std::string SummarySound(std::string_view name) {
  return "Vazaviz Ariruvo End Screen/" + SummaryParameter(name);
}

SoundInstance PlaySummarySound(const Component& screen, std::string_view name) {
  return screen.GetService<AudioManagerService>()->PlaySfxUI(SummarySound(name));
}

void CountUpTo(Text& text, int score, std::string_view sound, std::string_view parameter) {
  // Set first, so that a text without a counter shows its final number.
  text.SetText(std::to_string(score));
  auto* counter = text.Get<TweenNumberText>();
  if (!counter) return;
  // The score may arrive again when its clip is under way, or over.
  const float counted = counter->animationPosition;
  counter->SetTargetVales(0, score);
  // Put back after the targets are set, so that a count that is halfway goes on from there and one
  // that is over doesn't run again.
  counter->animationPosition = counted;
  counter->SetSFX(SummarySound(sound), SummaryParameter(parameter));
}

bool IsFinished(const CentralCircuitStatus& status) {
  return status.CurrentState() == CentralCircuitStatus::State::Finished;
}
}  // namespace

const CentralCircuitStatus& CentralCircuitSummaryScreen::Status() const {
  return GetService<CentralCircuitService>()->Status();
}

void CentralCircuitSummaryScreen::Started() {
  Follow<CentralCircuitService>(*this, &CentralCircuitSummaryScreen::OnStatusUpdated);
  Listen(&CentralCircuitSummaryScreen::OnCollected);
  UpdateStatus(Status());
  _screen->Open({}, SummarySound("Screen Appear"));
}

void CentralCircuitSummaryScreen::OnStatusUpdated() {
  if (IsFinished(Status())) return UpdateStatus(Status());
  // It is the next run's, whose zeros would show behind the reward that he collects here.
  Run(CloseOnceRead());
}

Task CentralCircuitSummaryScreen::CloseOnceRead() {
  // After a match the way leads to the menu, which would take away the pop-up that tells him of a
  // lost answer.
  const auto* popups = GetObject().Root().Get<IArticleQueue>();
  // Without a queue at the root there is nothing to wait for, and this ends at once.
  co_await Until([popups] { return !popups || !popups->IsShowing(); });
  // He has collected it on another device, or it turns out only now that he has.
  const bool isWaiting = _collectButton->IsActive() || _leaveButton->IsActive();
  // UpdateStatus leaves one of the two buttons active, and OnCollected hides the collect button
  // when a reward is to be shown. With neither active, that animation is left to close the screen.
  // A busy group means that the player's own request is still out, and its answer decides.
  if (isWaiting && !_buttons->IsBusy()) _screen->OnceOpen([this] { Close(); });
}

void CentralCircuitSummaryScreen::ShowLineScore(Text& text, int score) {
  CountUpTo(text, score, "Bar Tick", "Bar Tick");
}

void CentralCircuitSummaryScreen::UpdateStatus(const CentralCircuitStatus& status) {
  _nodeCount->SetText(fmt::format("{}/{}", status.Wins, status.MaxWins));
  ShowLineScore(*_nodeScore, status.ScoreWin);
  _timeCount->SetText(CentralCircuitService::FormatRunDuration(status.RunDurationSeconds));
  ShowLineScore(*_timeScore, status.ScoreTime);
  _tavoCount->SetText(fmt::format("{}/{}", status.RunTavosCollected, status.RunTavosAllowed));
  ShowLineScore(*_tavoScoreFinal, status.ScoreTavo);
  CountUpTo(*_finalScore, status.Score, "Final Score Tick", "Final Score");

  const bool hasReward = status.Reward > 0;
  _rewardText->SetText(std::to_string(status.Reward));
  _reward->SetActive(hasReward);
  _collectButton->SetActive(hasReward);
  _leaveButton->SetActive(!hasReward);
  if (hasReward) {
    _dataSubject->Set(AssetKeyDataElement(status.SimulateReward().GetIconAssetKey()),
                      "RewardIconAssetKey");
  }
  // The number sent with the sound of the bars: the first PlayBarReveal sends 1, the next 2. An
  // update starts it over.
  _barRevealParam = 1;
}

void CentralCircuitSummaryScreen::OnClickCollect() {
  // After silence it may turn out that the run was collected all the same.
  if (!IsFinished(Status())) return Close();
  // The result isn't looked at here: OnCollected takes over when the run is collected, and after a
  // failure the buttons can be pressed again.
  _buttons->While(GetService<CentralCircuitService>()->Collect());
}

void CentralCircuitSummaryScreen::OnCollected(const CentralCircuitCollected& event) {
  // A run without a reward, such as OnClickClose collects, has nothing to animate.
  if (event.Reward <= 0) return Close();
  _collectButton->SetActive(false);
  // The animation may outlast this screen, so the callback holds a Ref and tests it before use.
  const auto close = [self = Ref(*this)] {
    if (self) self->Close();
  };
  // Made from the event and not from the service, whose status may by now be that of the next run,
  // with no reward in it.
  const CentralCircuitStatus collected{.RewardType = event.RewardType, .Reward = event.Reward};
  // A player who is on his way to a match takes no notice of this screen any more.
  GetService<RewardService>()->ShowRewardAnimation(
      {collected.SimulateReward()}, {}, IsStillThere(*this) ? close : std::function<void()>());
  DispatchEvent(RewardEntryUpdated{CentralCircuitStatus::SimulateRewardEntry(true)});
}

void CentralCircuitSummaryScreen::OnClickClose() {
  if (_screen->IsOpening() || _screen->IsClosing()) return;
  // A reward that is still waiting isn't collected by closing: the screen goes and the service is
  // asked nothing.
  if (!IsFinished(Status()) || Status().Reward != 0) return Close();
  // Until the answer this run would still be the one that the next tap opens.
  _buttons->While(GetService<CentralCircuitService>()->Collect())
      .Then(*this, [this](const auto& reply) {
        // Closes here on failure alone; after a success OnCollected does it.
        if (!reply) Close();
      });
}

void CentralCircuitSummaryScreen::Close() {
  _screen->Close([this] {
    if (_actionClose) _actionClose();
    GetObject().Destroy();
  });
}

void CentralCircuitSummaryScreen::PlayBarReveal() {
  PlaySummarySound(*this, "Bar Appear")
      .SetParameter(SummaryParameter("Bar Appear"), float(_barRevealParam++));
}

void CentralCircuitSummaryScreen::PlayRewardReveal() {
  // Without a reward its field is hidden, and a sound would announce nothing.
  if (_reward->IsActive()) PlaySummarySound(*this, "Tavo Reveal");
}

void CentralCircuitSummaryScreen::PlayScoreMeterReveal() {
  PlaySummarySound(*this, "Rank Bar Appear");
}

void CentralCircuitFullClearScreen::Created() {
  _ratingBar->onThreshold.Add(this, &CentralCircuitFullClearScreen::OnThreshold);
  _ratingBar->SetMaxValue(_ratingBar->MaxValue());  // puts the grades in their places
}

void CentralCircuitFullClearScreen::UpdateStatus(const CentralCircuitStatus& status) {
  CentralCircuitSummaryScreen::UpdateStatus(status);
  _lossCount->SetText(fmt::format("{} / {}", status.Losses, status.MaxLosses));
  ShowLineScore(*_lossScore, status.ScoreLoss);
  // The new score is stored before either way out, so that a fill that starts later aims at the
  // latest one.
  const bool isAnother = std::exchange(_currentScore, status.Score) != status.Score;
  if (!_startedScoreFill) return _ratingBar->SetValue(0);
  // The same score arriving twice must not start the fill over. A change from 400 to 450 does fill
  // again, up to 450.
  if (isAnother) FillScoreBar();
}

void CentralCircuitFullClearScreen::FillScoreBar() {
  _startedScoreFill = true;
  // Starts over with the fill, so the grades that the bar passes sound with 1, 2, 3 and so on.
  _rankUpParam = 1;
  _ratingBar->FillTo(_fillTime, float(_currentScore), Ease::OutCubic);
}

void CentralCircuitFullClearScreen::OnThreshold(FillBarThreshold threshold) {
  const auto* grade =
      threshold.Marker ? threshold.Marker->As<CentralCircuitRatingThreshold>() : nullptr;
  if (!grade) return;
  // Each grade passed replaces the one before, so the last one reached is what stays on show.
  _ratingLetter->SetText(grade->RatingLetter());
  _ratingLetterPlus->SetActive(grade->HasPlus());
  _seal->Trigger("Stamp");
  PlaySummarySound(*this, "Rank Up")
      .SetParameter(SummaryParameter("Rank Up"), float(_rankUpParam++));
}

void CentralCircuitFullClearScreen::RevealGrade() {
  PlaySummarySound(*this, "Rank Given");
  _rankLetterParticle->SetActive(true);  // it bursts once
}

void CentralCircuitFullClearScreen::SkipPressed() {
  // The trigger goes to the animator, but the bar's fill and the reveal of the grade are started
  // in code, so they have to be brought to their end separately, depending on the clip that is
  // playing.
  ScreenAnim().Trigger("Skip");
  if (ScreenAnim().IsIn("CC_FC_ScoreMeter")) {
    _ratingBar->CompleteFill(float(_currentScore));
  } else if (ScreenAnim().IsIn("CC_FC_Reward")) {
    RevealGrade();
  }
}

void CentralCircuitPartialClearScreen::Created() {
  _nodeDisplay->onThreshold.Add(this, &CentralCircuitPartialClearScreen::OnNodeFill);
  for (int i = 0; i < Status().MaxWins; ++i) {
    CentralCircuitButtonMapPip& pip = Instantiate(_pipTemplate, _nodeDisplay->GetObject());
    pip.SetNodeIndex(i);
    // The pip with index 0 stands at 1, so a pip's value equals the number on its label, and the
    // last one stands at MaxWins, the end of the bar.
    _nodeDisplay->AddThreshold(pip, i + 1);
  }
  _nodeDisplay->SetMaxValue(Status().MaxWins);
}

void CentralCircuitPartialClearScreen::UpdateStatus(const CentralCircuitStatus& status) {
  CentralCircuitSummaryScreen::UpdateStatus(status);
  if (!_startedMapFill) _nodeDisplay->SetValue(0);
  // The stop at which the run ended is the one after the wins: 3 wins give 4, shown as "04".
  _reachedNode = status.Wins + 1;
  _currentNodeText->SetText(fmt::format("{:02}", _reachedNode));
  _currentNodeTitle->SetText(status.CurrentNode.Name);
}

void CentralCircuitPartialClearScreen::FillNodeMap() {
  // Runs once. The exchange sets the flag in any case, and from then on UpdateStatus no longer
  // puts the bar back to 0.
  if (std::exchange(_startedMapFill, true) || _nodeDisplay->Thresholds().empty()) return;
  // The line begins at the first stop, and so never passes it.
  OnNodeFill(_nodeDisplay->Thresholds().front());
  _nodeDisplay->FillTo(_fillTime, float(_reachedNode), Ease::OutQuad);
}

void CentralCircuitPartialClearScreen::OnNodeFill(FillBarThreshold threshold) {
  LogInfo("THIS HAPPENS FOR {}", threshold.Value);
  using enum CentralCircuitButtonMapPip::NodeState;
  // After 3 wins _reachedNode is 4: the pips at 1, 2 and 3 become Completed and the one at 4
  // Current. Without animation, as the moving line already sets the pace.
  threshold.Marker->As<CentralCircuitButtonMapPip>()->Initialize(
      threshold.Value >= _reachedNode ? Current : Completed, false);
}

void CentralCircuitPartialClearScreen::SkipPressed() {
  ScreenAnim().Trigger("Skip");
  // May come on top of a fill that has already begun, since FillNodeMap ignores a second call.
  if (ScreenAnim().IsIn("CC_Summary_LineItems")) FillNodeMap();
}

#pragma once

#include <functional>

#include "core/scenes/CoversMenu.h"
#include "engine/scene/Component.h"
#include "engine/scene/Template.h"

class Animator;
class BusyGroup;
class CentralCircuitButtonMapPip;
class DataSubject;
class OverlayScreen;
class Text;
class WidgetThresholdFillBar;
struct CentralCircuitCollected;
struct CentralCircuitStatus;
struct FillBarThreshold;

/// What a finished run has brought: its lines come in one after the other and count up to the
/// score, then the reward can be collected, which ends the run. Closed without that, the run stays
/// finished.
class CentralCircuitSummaryScreen : public Component, public ICoversMenu {
 public:
  void Initialize() { GetObject().SetActive(true); }
  void SetOnClose(std::function<void()> action) { _actionClose = std::move(action); }
  void OnClickCollect();
  /// A run without a reward ends with this.
  void OnClickClose();
  void Close() override;

  // For its clips.
  void PlayBarReveal();
  void PlayRewardReveal();
  void PlayScoreMeterReveal();

  void Started() override;

 protected:
  const CentralCircuitStatus& Status() const;
  Animator& ScreenAnim() const { return *_screenAnim; }
  virtual void UpdateStatus(const CentralCircuitStatus& status);
  /// The line's clip counts up to it.
  void ShowLineScore(Text& text, int score);

 private:
  void OnStatusUpdated();
  Task CloseOnceRead();
  void OnCollected(const CentralCircuitCollected& event);

  // Set in the template.
  Ref<OverlayScreen> _screen;
  Ref<Animator> _screenAnim;
  Ref<DataSubject> _dataSubject;
  Ref<Text> _nodeCount, _nodeScore, _timeCount, _timeScore, _tavoCount, _tavoScoreFinal;
  Ref<Text> _finalScore, _rewardText;
  Ref<Object> _reward, _collectButton, _leaveButton;
  Ref<BusyGroup> _buttons;

  int _barRevealParam = 1;
  std::function<void()> _actionClose;

  BOOST_DESCRIBE_CLASS(CentralCircuitSummaryScreen, (Component),
                       (OnClickCollect, OnClickClose, PlayBarReveal, PlayRewardReveal,
                        PlayScoreMeterReveal),
                       (),
                       (_screen, _screenAnim, _dataSubject, _nodeCount, _nodeScore, _timeCount,
                        _timeScore, _tavoCount, _tavoScoreFinal, _finalScore, _rewardText, _reward,
                        _collectButton, _leaveButton, _buttons))
};

/// After a run that has reached its end: the score fills a bar, and each grade that this passes is
/// stamped on a seal.
class CentralCircuitFullClearScreen : public CentralCircuitSummaryScreen {
 public:
  void FillScoreBar();
  void RevealGrade();
  void SkipPressed();

  void Created() override;

 private:
  void UpdateStatus(const CentralCircuitStatus& status) override;
  void OnThreshold(FillBarThreshold threshold);

  // Set in the template.
  Ref<Text> _lossCount, _lossScore;
  Ref<WidgetThresholdFillBar> _ratingBar;
  Ref<Object> _rankLetterParticle;
  Ref<Text> _ratingLetter;
  Ref<Object> _ratingLetterPlus;
  Ref<Animator> _seal;
  Seconds _fillTime = 5;

  int _rankUpParam = 1;
  int _currentScore = 0;
  bool _startedScoreFill = false;

  BOOST_DESCRIBE_CLASS(CentralCircuitFullClearScreen, (CentralCircuitSummaryScreen),
                       (FillScoreBar, RevealGrade, SkipPressed), (),
                       (_lossCount, _lossScore, _ratingBar, _rankLetterParticle, _ratingLetter,
                        _ratingLetterPlus, _seal, _fillTime))
};

/// After a run that was lost on the way: a line of its stops fills up to the one that was reached.
class CentralCircuitPartialClearScreen : public CentralCircuitSummaryScreen {
 public:
  void FillNodeMap();
  void SkipPressed();

  void Created() override;

 private:
  void UpdateStatus(const CentralCircuitStatus& status) override;
  void OnNodeFill(FillBarThreshold threshold);

  // Set in the template.
  Ref<Text> _currentNodeText, _currentNodeTitle;
  Ref<WidgetThresholdFillBar> _nodeDisplay;
  Template<CentralCircuitButtonMapPip> _pipTemplate;
  Seconds _fillTime = 0.75;

  int _reachedNode = 1;  // counts from 1
  bool _startedMapFill = false;

  BOOST_DESCRIBE_CLASS(CentralCircuitPartialClearScreen, (CentralCircuitSummaryScreen),
                       (FillNodeMap, SkipPressed), (),
                       (_currentNodeText, _currentNodeTitle, _nodeDisplay, _pipTemplate, _fillTime))
};

#pragma once

#include <string>
#include <vector>

#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"
#include "engine/sound/Sound.h"
#include "protocol/board/BoardAnimations.h"

class CardSlot;
class DataSubject;
class Graphic;
template <class T>
struct ScheduledCommand;

// The roll of one column of the house. A roll of p comes to rest 100 - p percent from the left.

/// The ball that runs to and fro on the column's piece of the beam, stops at the roll, and shoots
/// up or down into the room that gets the light.
class EnergizeBarController : public Component {
 public:
  void Created() override { Reset(); }
  void Enabled() override;
  void Destroyed() override { _scanSound.StopNow(); }

 private:
  void OnBoardAnimation(const ScheduledCommand<PlayBoardAnimationCommand>& command);
  /// Names no room: the ball only stops, with a sound that tells the floor.
  void OnOlderScan(const ScheduledCommand<PlayProbabilityAnimationCommand>& command);
  void OnScan(const ScheduledCommand<PlayProbabilityAnimationCommandV2>& command);

  void Reset();
  void BeginScan();
  /// To a share of the way from the left end to the right.
  ValueTween RunTo(float share, Seconds length);
  std::vector<CardSlot*> Slots() const;
  CardSlot* SlotOn(TrackLevelType level) const;
  void ShowRoll(TrackLevelType level);
  std::string LevelWord(int roll) const;

  int _trackId = 0;
  Ref<Graphic> _glowLine;
  Ref<Rect> _energizeBall;
  Ref<Rect> _animLeftTransform;
  Ref<Rect> _animRightTransform;

  Sequence _scan;
  SoundInstance _scanSound;

  BOOST_DESCRIBE_CLASS(EnergizeBarController, (Component), (), (),
                       (_trackId, _glowLine, _energizeBall, _animLeftTransform,
                        _animRightTransform))
};

/// Publishes the ball's place as "Roll", 0 to 100 or -1 for none, for the marker that runs over the
/// column's pips.
class EnergizeRollController : public Component {
 public:
  /// A column's roll has come to rest.
  struct ColumnRolled {};

  void Enabled() override;

  /// It is at rest, and still shown.
  bool GetRollCompleted() const { return _rollFinished && _roll != kNoRoll; }

 private:
  static constexpr int kNoRoll = -1;

  void OnBoardAnimation(const ScheduledCommand<PlayBoardAnimationCommand>& command);
  void OnOlderRoll(const ScheduledCommand<PlayProbabilityAnimationCommand>& command);
  void OnRoll(const ScheduledCommand<PlayProbabilityAnimationCommandV2>& command);
  void Roll(int probability, bool isSkipped, bool staysShown);
  void Finish(int roll);
  int RollValue() const { return _roll; }
  void SetRollValue(int roll);

  int _trackId = 0;
  Ref<DataSubject> _dataSubject;

  int _roll = kNoRoll;
  bool _rollFinished = false;
  Sequence _rolling;

  BOOST_DESCRIBE_CLASS(EnergizeRollController, (Component), (), (), (_trackId, _dataSubject))
};

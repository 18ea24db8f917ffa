#pragma once

#include <string>

#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"
#include "engine/scene/Task.h"
#include "engine/scene/Template.h"
#include "protocol/match/PlayerId.h"

class Animator;
class Image;
class Text;
struct CardData;
struct InstantiateCardCommand;
struct MatchSettingsCommand;
struct ScoreUIUpdated;
struct SetMatchPhaseCommand;
struct SetPlayerScoreCommand;
struct SetSuperpowerIntervalsCommand;

/// The ring of wedges round a side's portrait: one lights for each Tavo that the other side
/// collects. A full ring gives a superpower and empties; after the second it stays empty.
class SuperpowerTrackerWidget : public Component {
 public:
  void Enabled() override;
  void Disabled() override;

  int Wedges() const { return _wedges; }

 private:
  void OnSetSuperpowerIntervals(const SetSuperpowerIntervalsCommand& command);
  void OnSetMatchPhaseCommand(const SetMatchPhaseCommand& command);
  void OnSetScore(const SetPlayerScoreCommand& command);
  void OnScoreUIUpdated(const ScoreUIUpdated& landing);
  void OnInstantiateCardCommand(const InstantiateCardCommand& command);

  bool IsOpponent(PlayerId player) const;
  bool IsDueSuperpower(const CardData& card) const;
  bool HasEarnedNext() const;
  /// From the first score that is known together with the thresholds.
  void CountDrawn(int score);
  void FillFromScore();
  Task UpdateFill(Seconds delay);
  Task PlayDraws();
  void SetWedges(int wedges);
  /// Cuts the ring into this many wedges.
  void Divide(int wedges);

  Ref<Animator> _animator;
  Ref<Image> _fill;
  Ref<Object> _gaps;
  Template<> _gapTemplate;

  // The opponent's scores at which the two superpowers are due.
  int NumTavosForSuperpower1 = 0;
  int NumTavosForSuperpower2 = 0;
  int _opponentScore = 0;
  /// -1 until the first score is known.
  int _numSuperpowersDrawn = -1;
  bool _aboutToDrawSuperPower = false;
  std::string _phase;
  int _wedges = 0;
  int _drawsToShow = 0;
  TaskHandle _drawing;
  Tween _filling;

  BOOST_DESCRIBE_CLASS(SuperpowerTrackerWidget, (Component), (), (),
                       (_animator, _fill, _gaps, _gapTemplate))
};

/// What a tapped meter says about itself: whose Tavos fill it, and at which scores.
class ToolTipTextSuperpowerMeter : public Component {
 public:
  void Created() override;

 private:
  void OnMatchSettings(const MatchSettingsCommand& command);

  Ref<Text> _text;
  PlayerSide _owner = PlayerSide::Player;

  BOOST_DESCRIBE_CLASS(ToolTipTextSuperpowerMeter, (Component), (), (), (_text, _owner))
};

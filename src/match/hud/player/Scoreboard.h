#pragma once

#include <memory>
#include <optional>

#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"
#include "engine/scene/Template.h"
#include "protocol/match/Scores.h"

class Graphic;
class Image;
class Particles;
class Text;
struct GameOverCommandV2;

/// One side's score: the number on its ball, and the tube that fills towards the goal. Tavos fly to
/// it from the friends that collect them, and away to those that take them; the number counts along
/// as they land. Near the goal it pulses, the faster the nearer.
class PlayerScoreboardAnimator : public Component {
 public:
  /// Where Tavos fly, in the world. They land on a circle around the destination.
  struct Route {
    Vec3 origin;
    Vec3 destination;
    float landingRadius = 0;
  };

  void Created() override;
  void Enabled() override;

  void SetScore(int score);
  /// Counts on from `startScore`, and raises `ScoreUIUpdated` when the last has landed.
  void DoTavoBallFlight(const FlightAnimData& data, int startScore, const Route& route);
  /// From one card to another: the score stays.
  void DoTavoBallAbsorb(const FlightAnimData& data, const Route& route);

  bool superpowerVfxDisabled = false;

 private:
  struct Flight;

  void OnBlocked(const SetPlayerIsBlockedFromCollectingHeartsTodayCommand& command);
  void OnAnimateChangeHeartsInBankAbilityCommand(
      const AnimateChangeHeartsInBankAbilityCommand& command);
  void OnAnimateAbsorbAbilityCommand(const AnimateAbsorbAbilityCommand& command);
  void OnPlayCardActivationAnimationCommandV3(const PlayCardActivationAnimationCommandV3& command);
  void OnSetScore(const SetPlayerScoreCommand& command);
  void OnSetScoreToWin(const SetScoreToWinCommand& command);
  void OnGameOver(const GameOverCommandV2& command);

  void ShowWarning();
  void Launch(const FlightAnimData& data, const Route& route, std::optional<int> startScore);
  Path BallPath(const Flight& flight, Vec3 landing) const;
  void Land(Flight& flight, Object* ball, Vec3 landing);
  void Splash(const Template<>& effect, Vec3 place, float degrees) const;
  void Flash();
  void Count(Flight& flight);
  /// Balls and splashes fly above all that is beside the scoreboard.
  Object& FlightLayer() const;
  /// How long a step of the flights' measures is in the world.
  float Stride() const;

  Ref<Text> _pointsTextMesh;
  Ref<Graphic> _blockedImage;
  Ref<Image> _imageScore;
  Ref<Image> _imageScoreFill;
  Ref<Graphic> _imageScoreFlashOverlay;
  Ref<Graphic> _imageScoreWarningOverlay;
  Ref<Object> _glory;
  Curve _pathAnimCurve{{{0, 0}, {1, 1, Ease::InOutSine}}};
  /// The fill at no score, and at the goal.
  Vec2 _fillRange{0.08f, 0.92f};
  Ref<Text> _tooltipText = MayBeMissing;
  /// At the other side's meter, which these Tavos charge.
  Ref<Particles> _superpowerAnimation = MayBeMissing;
  Template<> _tavoBallTemplate;
  Template<> _bankHitArcTemplate;
  Template<> _bankHitTemplate;
  /// How widely the balls swing out, and how far from a card they land.
  float _flightScale = 1;

  int _scoreToWin = 20;
  int _score = 0;
  /// The server's last word, and how often it has spoken.
  int _toldScore = 0;
  int _timesTold = 0;
  Tween _fill, _warning, _pulse, _flash, _blockedShake;

  BOOST_DESCRIBE_CLASS(PlayerScoreboardAnimator, (Component), (), (),
                       (_pointsTextMesh, _blockedImage, _imageScore, _imageScoreFill,
                        _imageScoreFlashOverlay, _imageScoreWarningOverlay, _glory, _pathAnimCurve,
                        _fillRange, _tooltipText, _superpowerAnimation, _tavoBallTemplate,
                        _bankHitArcTemplate, _bankHitTemplate, _flightScale))
};

/// Writes the side's score into the text beside it.
class PlayerScoreText : public Component {
 public:
  void Enabled() override;

 private:
  void OnSetScore(const SetPlayerScoreCommand& command);

  BOOST_DESCRIBE_CLASS(PlayerScoreText, (Component), (), (), ())
};

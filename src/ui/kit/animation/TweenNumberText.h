#pragma once

#include <string>

#include "engine/scene/Component.h"

class Text;

/// A number that runs to its target with a ticking sound, on the text's object. A clip of the
/// template moves it: `"TweenNumberText.animationPosition": [[0, 0], [1.2, 1]]`.
///
///     _score->SetTargetVales(0, result.Score);
///     _score->SetSFX("Final Score Tick", "Final Score");
///
/// At its target it switches itself off, until it gets another one.
class TweenNumberText : public Component {
 public:
  void SetTargetVales(int fromValue, int targetValueIn);
  /// Runs to what the text shows now, which is a whole number.
  void SetCurrentValueAsTarget(int fromValue);
  /// A sound of the interface, and the parameter by which it rises.
  void SetSFX(std::string name, std::string param);

  void EachFrame() override;

  /// From 0 to 1.
  float animationPosition = 0;

 private:
  Text& GetText();
  void Tick();

  std::string sfx;
  std::string sfxParam;
  int audioTickInterval = 50;
  int audioParamTickInterval = 100;

  int currentValue = -1;
  int originValue = -1;
  int targetValue = -1;
  int lastValue = 0;
  int lastAudioTick = 0;
  Ref<Text> _uiText;

  BOOST_DESCRIBE_CLASS(TweenNumberText, (Component), (animationPosition, SetCurrentValueAsTarget),
                       (), (sfx, sfxParam, audioTickInterval, audioParamTickInterval))
};

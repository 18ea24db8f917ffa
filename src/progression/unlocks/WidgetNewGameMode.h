#pragma once

#include "engine/draw/Sprite.h"
#include "engine/scene/Component.h"
#include "protocol/lobby/GameModes.h"

class GroupFade;
class Image;
class LocalizedText;
class Text;

/// A mode of play by its name and its logo.
class DiscoveryRoadGameModeBanner : public Component {
 public:
  void Init(GameType gameType);

 private:
  Ref<LocalizedText> _titleText;
  Ref<Image> _logo;
  /// Has one plate for modes against other players, and one for the rest.
  Ref<Image> _backing = MayBeMissing;
  Sprite _backingPVP, _backingPVE;

  BOOST_DESCRIBE_CLASS(DiscoveryRoadGameModeBanner, (Component), (), (),
                       (_titleText, _logo, _backing, _backingPVP, _backingPVE))
};

/// Tells the player of a mode that he has unlocked: a band opens, and after a while he can go on.
/// Afterwards it is switched off, and can show the next one.
class WidgetNewGameMode : public Component {
 public:
  TaskHandle Show(GameType gameType);
  void OnClickContinue() { _didClickContinue = true; }

 private:
  Task Presentation();

  // Set in the template.
  Ref<GroupFade> _background;
  Ref<DiscoveryRoadGameModeBanner> _modeBanner;
  Ref<Text> _textDescription;
  Ref<Rect> _rootContent;
  float _contentHeight = 175;
  /// Slides from `_buttonStart` to the marker; then the button on it appears.
  Ref<Rect> _buttonBackground, _buttonStart, _buttonTarget;
  Ref<GroupFade> _continue;

  bool _didClickContinue = false;

  BOOST_DESCRIBE_CLASS(WidgetNewGameMode, (Component), (OnClickContinue), (),
                       (_background, _modeBanner, _textDescription, _rootContent, _contentHeight,
                        _buttonBackground, _buttonStart, _buttonTarget, _continue))
};

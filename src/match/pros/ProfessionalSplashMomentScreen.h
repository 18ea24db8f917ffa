#pragma once

#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"
#include "net/playback/ScheduledCommand.h"
#include "ui/binding/PictureLoad.h"

class DataSubject;
class Text;
struct ProfessionalSplashMomentCommand;

/// A superpower is played: its pro rushes across a band in his colours, "Primary" and "Secondary",
/// above its name and what it does. Without a picture of him, his portrait shows it instead.
class ProfessionalSplashMomentScreen : public Component {
 public:
  void Created() override;

 private:
  void OnProfessionalSplashMomentCommand(
      const ScheduledCommand<ProfessionalSplashMomentCommand>& moment);
  void Slide(Seconds length);

  // Set in the template.
  Ref<DataSubject> _colors;
  Ref<Rect> _band;
  Ref<Rect> _mover;
  Ref<Rect> _moveBegin;
  Ref<Rect> _moveEnd;
  Curve _curvePosition;
  Ref<Image> _imageMain;
  Ref<Image> _imageFade;
  Ref<GroupFade> _words;
  Ref<Text> _textTitle;
  Ref<Text> _textDescription;
  Seconds _fadeTime = 0.33;
  float _darkness = 0.5f;

  PictureLoad _picture;
  Sequence _slide;

  BOOST_DESCRIBE_CLASS(ProfessionalSplashMomentScreen, (Component), (), (),
                       (_colors, _band, _mover, _moveBegin, _moveEnd, _curvePosition, _imageMain,
                        _imageFade, _words, _textTitle, _textDescription, _fadeTime, _darkness))
};

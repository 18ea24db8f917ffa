#pragma once

#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"
#include "ui/screens/Toastable.h"

class CardDataSubject;
class Image;
class Text;

/// A toast for a card that is new to the player: "NEW" stamps down beside it.
class WidgetNewCard : public Component, public IToastable {
 public:
  enum class Mode { Discovered, Purchased };
  void Initialize(int32_t cardId, Mode mode);

  bool SlidesIn() const override { return true; }
  Task PrepareRoutine() override;
  Task PresentRoutine() override;
  Object* ViewObject() override { return &GetObject(); }

 private:
  Ref<Text> _textName, _textPrompt;
  Ref<CardDataSubject> _card;
  Ref<Rect> _rootNewBanner;

  int32_t _cardId = 0;

  BOOST_DESCRIBE_CLASS(WidgetNewCard, (Component), (), (),
                       (_textName, _textPrompt, _card, _rootNewBanner))
};

/// A pro by his name and portrait.
class WidgetProCard : public Component {
 public:
  void SetProfessional(int32_t proId);

 private:
  Ref<Text> _proName;
  Ref<Image> _proPortrait;

  BOOST_DESCRIBE_CLASS(WidgetProCard, (Component), (SetProfessional), (), (_proName, _proPortrait))
};

/// A pip that is empty or filled, and flashes as it changes.
class WidgetShard : public Component {
 public:
  bool State() const { return _state; }
  void ToggleImmediately(bool state);
  /// Empty when it is so already.
  Sequence ToggleWithAnimation(bool state);
  /// The flash comes, and stays.
  Sequence ActivateOverlay();

 private:
  void ShowState();

  Ref<Image> _empty, _filled, _overlay;

  bool _state = false;

  BOOST_DESCRIBE_CLASS(WidgetShard, (Component), (ToggleImmediately), (),
                       (_empty, _filled, _overlay))
};

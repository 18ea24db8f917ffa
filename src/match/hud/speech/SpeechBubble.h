#pragma once

#include <functional>
#include <optional>
#include <string>

#include "data/progression/DiscoveryRoad.h"
#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"
#include "engine/ui/touch/Pointer.h"
#include "protocol/match/SpeechBubbleCommands.h"

class Button;
class DataSubject;
class Graphic;
class GroupFade;
class Text;

/// Somebody says something, line by line: the bubble springs open, an arrow bobs while a line waits
/// for a tap, and after the last one it folds away. It goes on while the game stands still. Every
/// bubble that is switched on also plays the `SpeechBubbleCommand`s of the event bus.
class SpeechBubbleBase : public Component {
 public:
  void Created() override;
  void Enabled() override;

  /// Instead of what it was saying.
  void OnSpeechBubbleCommand(const SpeechBubbleCommand& command);
  /// The same for code that wants to wait for the end: `co_await bubble.Play(command);`
  Task Play(SpeechBubbleCommand command);

  /// One text, without sound or arrow. `localize`: it is a key.
  Sequence Show(const std::string& text, bool scalePop = false, bool localize = false);
  Sequence Hide();
  /// Folds away, even amid its words.
  Sequence Silence();
  void ShowTapIcon(Seconds delay);
  void HideTapIcon();

  /// What is being said, or null.
  const SpeechBubbleCommand* ActiveCommand() const { return _active ? &*_active : nullptr; }
  /// Whether it destroys its object when it has hidden by itself.
  void SetDestroySelf(bool destroys) { DestroySelf = destroys; }

  bool DestroySelf = false;
  /// From the first word until it begins to fold away.
  bool IsVisible = false;

 protected:
  virtual void Begin(const SpeechBubbleCommand& command) {}
  /// It has hidden after its last line.
  virtual void Finish() {}
  virtual void LightArrow(GroupFade& arrow, bool invites) = 0;

 private:
  bool IsBehind(const Object* other) const;
  void ShowLine(const SpeechLine& line, const SpeechBubbleCommand& command);
  Task AwaitTap();
  void OnTouch(const PointerEvent& touch);
  void OnHidden();

  Ref<Object> _characterNameHolder = MayBeMissing;
  Ref<Text> _characterName = MayBeMissing;
  Ref<Text> _text;
  Ref<GroupFade> _arrowGroup = MayBeMissing;
  /// The bubble itself, which is moved, scaled and faded.
  Ref<GroupFade> _mainGroup;
  /// Without one, a touch anywhere goes on.
  Ref<Button> _buttonProxy = MayBeMissing;
  bool _blockRaycasts = false;
  Ref<DataSubject> _subject = MayBeMissing;

  std::optional<SpeechBubbleCommand> _active;
  Sequence _showAnim, _hideAnim;
  Tween _textFade, _arrowBob;
  std::optional<Vec2> _tappedAt;

  BOOST_DESCRIBE_CLASS(SpeechBubbleBase, (Component), (DestroySelf), (),
                       (_characterNameHolder, _characterName, _text, _arrowGroup, _mainGroup,
                        _buttonProxy, _blockRaycasts, _subject))
};

/// A bubble that is part of a screen, such as a pro's at the portrait. Its arrow is made of shapes,
/// and pale while no tap is awaited.
class SpeechBubble : public SpeechBubbleBase {
  void LightArrow(GroupFade& arrow, bool invites) override;

  Color _colorArrow;
  Color _colorIdleArrow{0.5f, 0.5f, 0.5f, 0.5f};

  BOOST_DESCRIBE_CLASS(SpeechBubble, (SpeechBubbleBase), (), (), (_colorArrow, _colorIdleArrow))
};

/// A screen of its own, in which Zora speaks in front of whatever the player has just opened. Every
/// tap is for her, whatever lies beneath; what he drags there, or turns the wheel over, moves all
/// the same.
class SpeechBubbleShapeless : public SpeechBubbleBase,
                              public DragHandler,
                              public WheelHandler,
                              public ICoversRoad {
 public:
  /// Called when it has hidden after the last line; it may begin the next speech.
  void SetOnFinish(std::function<void()> onFinish) { _onFinish = std::move(onFinish); }
  /// Falls silent and goes. Another speech keeps it.
  void Leave();

  void OnBeginDrag(PointerEvent& event) override;
  void OnDrag(PointerEvent&) override {}
  void OnScroll(PointerEvent& event) override;

 private:
  void Begin(const SpeechBubbleCommand& command) override;
  void Finish() override;
  void LightArrow(GroupFade& arrow, bool invites) override;
  /// What the player would touch if she weren't there.
  Object* Beneath(Vec2 pixel) const;

  Ref<Graphic> _fade = MayBeMissing;
  std::function<void()> _onFinish;

  BOOST_DESCRIBE_CLASS(SpeechBubbleShapeless, (SpeechBubbleBase), (), (), (_fade))
};

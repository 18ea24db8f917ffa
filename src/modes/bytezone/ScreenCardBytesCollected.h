#pragma once

#include <functional>
#include <vector>

#include "core/scenes/CoversMenu.h"
#include "engine/scene/Component.h"
#include "engine/scene/Template.h"
#include "protocol/progression/Reward.h"

class Animator;
class Button;
class CardByteRevealWidget;
class Text;

/// Card bytes that were won at a machine: a band with a tile for each card, which fill one after
/// the other. Then a tap anywhere closes it.
class ScreenCardBytesCollected : public Component, public ICoversMenu, public IFadesAway {
 public:
  /// A reward's `Id` is its card's.
  void Present(const std::vector<Reward>& rewards, std::function<void()> onCloseComplete);

  void Close() override;
  bool IsClosing() const override { return _isClosing; }

  // For the template's animations.
  void OnRowShown();
  void OnClosed();

 private:
  Task RevealTiles();
  void ShowTotals();

  // Set in the template.
  Ref<Animator> _animator;
  Ref<Rect> _rewardsLayoutRoot;
  Template<CardByteRevealWidget> _revealTemplate;
  Ref<Text> _continueText;
  Ref<Button> _fullscreenSkipBtn;
  Seconds _revealOffsetDuration = 0.25;
  Seconds _continueFadeTime = 0.5;
  int _tilesInView = 3;  // with more, the row begins at the left and scrolls

  bool _isClosing = false;
  std::vector<Ref<CardByteRevealWidget>> _reveals;
  std::function<void()> _onCloseComplete;

  BOOST_DESCRIBE_CLASS(ScreenCardBytesCollected, (Component), (OnRowShown, Close, OnClosed), (),
                       (_animator, _rewardsLayoutRoot, _revealTemplate, _continueText,
                        _fullscreenSkipBtn, _revealOffsetDuration, _continueFadeTime, _tilesInView))
};

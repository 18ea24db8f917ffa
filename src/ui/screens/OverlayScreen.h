#pragma once

#include <functional>
#include <string>
#include <vector>

#include "core/scenes/CoversMenu.h"
#include "engine/scene/Object.h"
#include "engine/ui/touch/SpringsUp.h"

class Graphic;
class GroupFade;
class LayoutElement;

/// What all screens over the game have in common: they come and go with an animation and a sound.
/// Until one has opened nobody can press anything on it; as soon as it leaves, what is behind can
/// be pressed. It sits beside the screen's own component:
///
///     _screen->Open();                                   // once the object is switched on
///     _screen->Close([this] { GetObject().Destroy(); });
///
/// The animator beside it plays the opening when the object is switched on, and the closing when
/// triggered with "Out". Their clips end with the calls `OverlayScreen.AnimateOpenCallback` and
/// `OverlayScreen.AnimateCloseCallback`; `Kit/Overlay` has it all.
class OverlayScreen : public Component, public IFadesAway, public SpringsUp {
 public:
  using Action = std::function<void()>;

  /// The action runs when the screen has opened: at once, if it stands open already.
  void Open(Action openActionIn = {}, const std::string& openSoundEvent = "Menu Open");
  /// The action runs when it has closed. On the way, in or out, all of this is ignored.
  void Close(Action closeActionIn = {});
  void AddOpenCallback(Action onOpenComplete);
  /// As soon as it has opened, within this call if it isn't on the way: for whoever wants to close
  /// it.
  void OnceOpen(Action action);

  bool IsOpening() const override { return _isOpening; }
  bool IsClosing() const override { return _isClosing; }

  /// The whole screen's.
  bool Interactable() const;
  void SetInteractable(bool interactable);
  void SetButtonsInteractable(bool interactable);
  /// Instead of what a tap beside the dialog did before.
  void SetUnderlayOnClick(Action actionIn);

  bool IsCloseButtonActive() const;
  void SetCloseButtonActive(bool value);
  void CloseButtonIgnoreLayout(bool shouldIgnore);
  /// The close button stands among the other buttons when there are several, else in the corner.
  void LayoutButtons();

  // For the animations.
  void AnimateOpenCallback();
  void AnimateCloseCallback();
  /// The content blinks once.
  Task FlickerContent();

  void Enabled() override;

 private:
  Task Leave();
  void SetShielded(bool shielded);
  static void RunAll(std::vector<Action>& actions);

  // Set in the template.
  Ref<GroupFade> _buttonsGroup = MayBeMissing;
  Ref<GroupFade> _contentGroup = MayBeMissing;
  Ref<GroupFade> _canvasGroup = MayBeMissing;  // of the whole screen
  Ref<Graphic> _underlay = MayBeMissing;       // darkens what is behind
  Ref<Rect> _buttonLayout = MayBeMissing;      // the row of the dialog's buttons
  Ref<LayoutElement> _closeBtnLayout = MayBeMissing;

  bool _isOpening = false;
  bool _isShown = false;
  bool _isClosing = false;
  Ref<Object> _shield;  // once it has been closed
  std::vector<Action> _onOpenComplete;
  std::vector<Action> _onCloseComplete;

  BOOST_DESCRIBE_CLASS(OverlayScreen, (Component),
                       (AnimateOpenCallback, AnimateCloseCallback, FlickerContent, SetInteractable,
                        SetButtonsInteractable, SetCloseButtonActive, LayoutButtons),
                       (),
                       (_buttonsGroup, _contentGroup, _canvasGroup, _underlay, _buttonLayout,
                        _closeBtnLayout))
};

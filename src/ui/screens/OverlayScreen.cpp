/*
 * Takes a screen through opening, shown and closing, with a flag for each. `Enabled` starts the
 * opening, and the end of its clip calls `AnimateOpenCallback`, which runs the waiting open
 * actions. `Close` raises a shield and starts `Leave`, which waits, lets touches through and
 * triggers "Out"; that clip ends in `AnimateCloseCallback`. Open and close actions wait in two
 * separate lists, each emptied as it is run.
 */
#include "ui/screens/OverlayScreen.h"

#include "core/audio/AudioManagerService.h"
#include "core/scenes/ScreenManager.h"
#include "engine/motion/Animator.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Layout.h"
#include "engine/ui/controls/Control.h"
#include "engine/ui/touch/Pointers.h"
#include "engine/ui/touch/TouchArea.h"

REGISTER_COMPONENT(OverlayScreen);

void OverlayScreen::Enabled() {
  _isShown = _isClosing = false;
  _isOpening = true;
  // `Leave` switches this off, so a screen that is shown again has to get it back.
  GetObject().GetOrAdd<GroupFade>().SetBlocksTouches(true);
  // Nobody types into what it covers.
  Pointers::Of(GetWorld()).SetFocus(nullptr);
  if (_canvasGroup) _canvasGroup->SetAlpha(0);
}

void OverlayScreen::Open(Action openActionIn, const std::string& openSoundEvent) {
  // No animation would ever end this opening, and the screen could not be closed again.
  if (_isShown && GetObject().IsActiveInHierarchy()) {
    if (openActionIn) openActionIn();
    return;
  }
  _isOpening = true;
  // They stay dead until `AnimateOpenCallback` switches them on again.
  if (_buttonsGroup) _buttonsGroup->SetInteractable(false);
  AddOpenCallback(std::move(openActionIn));
  GetService<AudioManagerService>()->PlaySfxUI(openSoundEvent);
}

void OverlayScreen::AddOpenCallback(Action onOpenComplete) {
  if (onOpenComplete) _onOpenComplete.push_back(std::move(onOpenComplete));
}

void OverlayScreen::OnceOpen(Action action) {
  // The action must not be empty: outside the opening it is called directly, and an empty
  // `std::function` throws.
  _isOpening ? AddOpenCallback(std::move(action)) : action();
}

void OverlayScreen::Close(Action closeActionIn) {
  // An ignored call drops its action as well: it is neither kept nor run. `OnceOpen` is the way to
  // put a close off until the opening has ended.
  if (_isClosing || _isOpening) return;
  GetService<AudioManagerService>()->PlaySfxUI("Menu Close");
  _isShown = false;
  _isClosing = true;
  SetShielded(true);
  if (closeActionIn) _onCloseComplete.push_back(std::move(closeActionIn));
  Run(Leave());
}

Task OverlayScreen::Leave() {
  co_await EndOfFrame();  // what it gives way to is asked for in this frame
  co_await GetService<ScreenManager>()->Covered();
  // What is behind comes to light, and a finger may soon mean it.
  GetObject().GetOrAdd<GroupFade>().SetBlocksTouches(false);
  // `_isClosing` stays set until the clip calls `AnimateCloseCallback`, so further calls of
  // `Close` are ignored all the while.
  if (auto* animator = Get<Animator>()) animator->Trigger("Out");
}

void OverlayScreen::AnimateOpenCallback() {
  if (_buttonsGroup) _buttonsGroup->SetInteractable(true);
  // The flags change before the actions run: an action may call `Close`, which would be ignored
  // while `_isOpening` is still set.
  _isOpening = false;
  _isShown = true;
  RunAll(_onOpenComplete);
}

void OverlayScreen::AnimateCloseCallback() {
  _isClosing = false;
  SetShielded(false);
  // This comes last because an action may destroy the screen's object.
  RunAll(_onCloseComplete);
}

/// Until it leaves, as when it waits for what it gives way to: the player has answered already.
void OverlayScreen::SetShielded(bool shielded) {
  // The former shield goes first, so there is one at most, however often this is called.
  if (_shield) _shield->Destroy();
  _shield = nullptr;
  if (!shielded) return;
  _shield = Object::Create("Shield", &GetObject());
  // A layout on the screen would otherwise give the shield a place among its children and override
  // the full size set below.
  _shield->Add<LayoutElement>().SetIgnoreLayout(true);
  _shield->GetRect().FillParent();
  _shield->Add<TouchArea>();
}

// `std::exchange` empties the member before the first action runs. So each action runs once, and
// one that is added meanwhile can't invalidate the loop's iterators.
void OverlayScreen::RunAll(std::vector<Action>& actions) {
  // What an action adds waits for the next time.
  for (const Action& action : std::exchange(actions, {})) action();
}

bool OverlayScreen::Interactable() const {
  return !_canvasGroup || _canvasGroup->Interactable();
}

void OverlayScreen::SetInteractable(bool interactable) {
  if (_canvasGroup) _canvasGroup->SetInteractable(interactable);
}

void OverlayScreen::SetButtonsInteractable(bool interactable) {
  for (Button* button : GetObject().FindAll<Button>(Search::All)) {
    button->SetInteractable(interactable);
  }
}

void OverlayScreen::SetUnderlayOnClick(Action actionIn) {
  if (!_underlay) return;
  auto& button = _underlay->GetObject().GetOrAdd<Button>();
  // The button serves as the key of its own listener, so a new action replaces the one set here
  // before. An empty action only removes it.
  button.clicked.Remove(button);
  if (actionIn) button.clicked.Add(&button, std::move(actionIn));
}

bool OverlayScreen::IsCloseButtonActive() const {
  return _closeBtnLayout && _closeBtnLayout->GetObject().IsActive();
}

void OverlayScreen::SetCloseButtonActive(bool value) {
  if (_closeBtnLayout) _closeBtnLayout->GetObject().SetActive(value);
}

void OverlayScreen::CloseButtonIgnoreLayout(bool shouldIgnore) {
  if (_closeBtnLayout) _closeBtnLayout->SetIgnoreLayout(shouldIgnore);
}

void OverlayScreen::LayoutButtons() {
  if (!_buttonLayout || !_closeBtnLayout) return;
  const ChildList buttons = _buttonLayout->GetObject().Children();
  const auto visible = std::count_if(buttons.begin(), buttons.end(), [](const Object* button) {
    return button->IsActiveInHierarchy();
  });
  // With two visible buttons the close button stays in the layout and nothing else changes. With
  // one or none it leaves the layout and is placed by hand below.
  CloseButtonIgnoreLayout(visible <= 1);
  if (visible > 1) return;
  Rect& rect = _closeBtnLayout->GetRect();
  // Pivot and both anchors share the point (0, 1), so a zero offset puts that corner of the button
  // on the same corner of its parent. The size has to be set too, as the layout no longer does it.
  rect.SetPivot({0, 1});
  rect.SetAnchors({0, 1}, {0, 1});
  rect.SetSizeDelta({_closeBtnLayout->PreferredWidth(), _closeBtnLayout->PreferredHeight()});
  rect.SetAnchoredPosition({});
}

// The content shows for about 67 ms, vanishes for about 33 ms and then stays visible: 0.1 seconds
// in all. Without a content group it ends at once.
Task OverlayScreen::FlickerContent() {
  if (!_contentGroup) co_return;
  _contentGroup->SetAlpha(1);
  co_await Pause(1 / 15.0);
  _contentGroup->SetAlpha(0);
  co_await Pause(1 / 30.0);
  _contentGroup->SetAlpha(1);
}

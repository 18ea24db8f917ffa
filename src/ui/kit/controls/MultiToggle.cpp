/*
 * Carries a tap from a button to its row, and the new look from the row to its buttons. `Created`
 * connects each button to `ButtonClicked`, which switches it on and the others off, then calls
 * what `Setup` stored. Looks change by short tweens; `Created` and `Setup` complete them, so that
 * the first state shows without motion.
 */
#include "ui/kit/controls/MultiToggle.h"

#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Control.h"

REGISTER_COMPONENT(MultiToggleButton);
REGISTER_COMPONENT(MultiToggle);

namespace {
constexpr Seconds kSwitchTime = 0.125;
}

void MultiToggleButton::Initialize(std::function<void()> onClick) {
  if (_button) _button->clicked.Add(this, std::move(onClick));
}

void MultiToggleButton::SetToggle(bool on) {
  // Remembered apart from the look, since `Created` reads it back through `IsOn` to keep an
  // earlier choice.
  _on = on;
  if (_onGroup) FadeTo(*_onGroup, on ? 1 : 0, kSwitchTime);
  if (_text) {
    _text->SetFontMaterial(on ? _onMaterial : _offMaterial);
    TintTo(*_text, on ? _onColor : _offColor, kSwitchTime);
  }
  if (_button) ScaleTo(*_button, on ? 1.125f : 1.f, kSwitchTime).Ease(Ease::OutQuad);
}

void MultiToggle::Created() {
  for (const Ref<MultiToggleButton>& button : _buttons) {
    if (!button) continue;
    // The `Ref` is captured by value, because the click comes long after the loop.
    button->Initialize([this, button] { ButtonClicked(*button); });
    // Off, unless the screen chose before it was shown.
    button->SetToggle(button->IsOn());
  }
  CompleteTweens(GetObject());
}

void MultiToggle::Setup(int selectedIndex, std::function<void(int)> onSelected) {
  SetIndex(selectedIndex, true);
  CompleteTweens(GetObject());
  // The callback hears of taps only: neither `Setup` nor `SetIndex` calls it.
  _onSelected = std::move(onSelected);
}

void MultiToggle::SetIndex(int index, bool on) {
  _selectedIndex = index;
  if (index < 0 || index >= int(_buttons.size())) return;
  if (const auto& button = _buttons[size_t(index)]) button->SetToggle(on);
}

MultiToggleButton* MultiToggle::Selected() const {
  // `SetIndex` stores whatever it is given, so the range is checked here: in a row of three, -1
  // and 3 both give null.
  const bool exists = _selectedIndex >= 0 && _selectedIndex < int(_buttons.size());
  return exists ? _buttons[size_t(_selectedIndex)].Get() : nullptr;
}

void MultiToggle::ButtonClicked(const MultiToggleButton& clickedButton) {
  for (int i = 0; i < int(_buttons.size()); ++i) {
    const Ref<MultiToggleButton> button = _buttons[size_t(i)];
    if (!button) continue;
    const bool clicked = button.Get() == &clickedButton;
    button->SetToggle(clicked);
    if (!clicked) continue;
    // Set before the callback, so that `SelectedIndex` gives the new choice inside it.
    _selectedIndex = i;
    // By value: it may set up another one.
    if (const auto onSelected = _onSelected) onSelected(i);
  }
}

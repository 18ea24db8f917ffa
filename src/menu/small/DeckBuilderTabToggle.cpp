/*
 * Tints a tab's label and ground to match the toggle beside it. Created subscribes ToggleState to
 * the toggle's changes, then calls it once by hand, so the tab also looks right before the first
 * change.
 */
#include "menu/small/DeckBuilderTabToggle.h"

#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Toggle.h"

REGISTER_COMPONENT(DeckBuilderTabToggle);

void DeckBuilderTabToggle::Created() {
  Toggle& toggle = *Get<Toggle>();
  toggle.changed.Add(this, &DeckBuilderTabToggle::ToggleState);
  ToggleState(toggle.IsOn());
}

void DeckBuilderTabToggle::ToggleState(bool inState) {
  if (_text) {
    TintTo(*_text, inState ? _colorTextActive : _colorTextInactive, _fadeTime);
    _text->SetFontMaterial(inState ? _textMaterialActive : _textMaterialInActive);
  }
  if (_selectedBacking)
    TintTo(*_selectedBacking, inState ? _colorBackgroundActive : _colorBackgroundInactive,
           _fadeTime);
}

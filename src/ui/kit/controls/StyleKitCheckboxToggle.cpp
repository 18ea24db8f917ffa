/*
 * Keeps a check box's look in step with the toggle it is bound to. The state is shown without
 * animation at the start; after that each frame compares the toggle with the state last shown, and
 * a difference sends the whole look through `Show` over 0.15 seconds. Parts that the template
 * lacks are passed over.
 */
#include "ui/kit/controls/StyleKitCheckboxToggle.h"

#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Toggle.h"

REGISTER_COMPONENT(StyleKitCheckboxToggle);

void StyleKitCheckboxToggle::Created() {
  // A toggle on the same object wins over the one set in the template, which stays if there is
  // none.
  if (Toggle* beside = Get<Toggle>()) _toggle = beside;
}

void StyleKitCheckboxToggle::Started() {
  if (_toggle) Show(_toggle->IsOn(), 0);
}

// It looks instead of listening: a toggle may also be switched without an event.
void StyleKitCheckboxToggle::EachFrame() {
  if (!_toggle || _toggle->IsOn() == cachedIsOn) return;
  cachedIsOn = _toggle->IsOn();
  Show(cachedIsOn, 0.15);
}

void StyleKitCheckboxToggle::Show(bool on, Seconds duration) {
  if (offShadow) offShadow->SetEnabled(!on);
  if (checkBoxOn) FadeTo(*checkBoxOn, on ? 1 : 0, duration);
  if (backing) {
    // Materials change at once, while colours, alpha and tilt take the duration.
    backing->SetMaterial(on ? backingMaterialOn : nullptr);
    TintTo(*backing, on ? backingColorOn : backingColorOff, duration);
    RotateTo(*backing, on ? 3.f : 0.f, duration).Ease(on ? Ease::OutBack : Ease::OutCirc);
  }
  if (outline) TintTo(*outline, on ? outlineColorOn : outlineColorOff, duration);
  if (text) {
    text->SetFontMaterial(on ? textMaterialOn : textMaterialOff);
    TintTo(*text, on ? textColorOn : textColorOff, duration);
  }
}

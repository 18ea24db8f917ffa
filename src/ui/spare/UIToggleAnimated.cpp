/*
 * Carries a toggle's state over to its look, once on enabling and then at each change; both go
 * through the virtual UpdateToggleValue, so a subclass adds its own part by overriding it.
 */
#include "ui/spare/UIToggleAnimated.h"

#include "engine/motion/Animator.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Toggle.h"

REGISTER_COMPONENT(UIToggleAnimated);
REGISTER_COMPONENT(StyleKitOnOffToggle);

void UIToggleAnimated::Enabled() {
  if (!_toggle) _toggle = Get<Toggle>();
  if (!_animator) _animator = Get<Animator>();
  UpdateToggleValue();
  if (_toggle) _toggle->changed.Add(this, &UIToggleAnimated::ToggleValueChanged);  // until Disabled
}

void UIToggleAnimated::UpdateToggleValue() {
  if (_toggle && _animator) _animator->Set("IsOn", _toggle->IsOn());
}

void StyleKitOnOffToggle::UpdateToggleValue() {
  UIToggleAnimated::UpdateToggleValue();
  if (!_toggle) return;
  // The two words wear opposite materials: while on, the on word has onMaterial and the off word
  // offMaterial; while off, they swap.
  if (onText) onText->SetFontMaterial(_toggle->IsOn() ? onMaterial : offMaterial);
  if (offText) offText->SetFontMaterial(_toggle->IsOn() ? offMaterial : onMaterial);
}

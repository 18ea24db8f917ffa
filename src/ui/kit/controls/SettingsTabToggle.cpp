#include "ui/kit/controls/SettingsTabToggle.h"

#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/controls/Toggle.h"

REGISTER_COMPONENT(SettingsTabToggle);

void SettingsTabToggle::Created() {
  if (!_toggle) _toggle = Get<::Toggle>();
  if (_toggle) _toggle->changed.Add(this, &SettingsTabToggle::ShowBacking);
  // Off, unless the screen chose before it was shown.
  SetToggle(_isOn);
}

void SettingsTabToggle::SetToggle(bool isOn) {
  if (!_toggle) return ShowBacking(isOn);
  _toggle->SetOn(isOn);
  // The last one that is on in its group may refuse.
  ShowBacking(_toggle->IsOn());
}

void SettingsTabToggle::ShowBacking(bool on) {
  _isOn = on;
  if (_selectedBacking) FadeTo(*_selectedBacking, on ? 1 : 0, 0.2);
}

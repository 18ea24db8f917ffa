/*
 * Keeps an on/off state, shows it with objects, styles and a sliding knob, and has a group switch
 * the other toggles off when one goes on. A group's list holds toggles while they are enabled. In
 * `Set` the new state is stored first, then the others go off and raise their events, and last the
 * toggle shows itself and raises its own.
 */
#include "engine/ui/controls/Toggle.h"

#include "engine/reflect/Register.h"
#include "engine/scene/World.h"

REGISTER_COMPONENT(Toggle);
REGISTER_COMPONENT(ToggleGroup);

void Toggle::SetGroup(Ref<ToggleGroup> group) {
  if (group == _group) return;
  if (_group) std::erase(_group->_toggles, Ref(this));
  _group = group;
  // While it is inactive the toggle just remembers its group; `Enabled` enters it in the list.
  if (!group || !IsActiveAndEnabled()) return;
  group->_toggles.push_back(this);
  if (_on) group->SwitchOthersOff(*this, Tell::Listeners);
}

void Toggle::OnPointerClick(PointerEvent&) {
  if (!Responds()) return;
  if (_group && !_on) _group->tapped.Raise(*this);
  SetOn(!_on);
}

void Toggle::Created() {
  const Object* parent = GetObject().Parent();
  if (!_group && parent) _group = parent->Get<ToggleGroup>();
}

void Toggle::Enabled() {
  Control::Enabled();
  if (_group) {
    _group->_toggles.push_back(this);
    if (_on) _group->SwitchOthersOff(*this, Tell::Nobody);
  }
  // Starts the knob at its end, so that `MoveKnob` has no way to go and places it without a slide.
  _shown = _on ? 1 : 0;
  Show();
}

void Toggle::Disabled() {
  Control::Disabled();
  if (_group) std::erase(_group->_toggles, Ref(this));
}

void Toggle::Set(bool on, Tell whom) {
  if (on == _on) return;
  const bool grouped = _group && IsActiveAndEnabled();
  if (grouped && !on && !_group->AllowsAllOff()) return;
  _on = on;
  if (grouped && on) _group->SwitchOthersOff(*this, whom);
  // A listener of another toggle may have changed this one back.
  if (_on != on) return;
  Show();
  if (whom == Tell::Listeners) changed.Raise(on);
}

void Toggle::Show() {
  if (_whenOn) _whenOn->SetActive(_on);
  if (_whenOff) _whenOff->SetActive(!_on);
  // Not yet in a template: its copies would take the chosen style for their own.
  if (!IsActiveAndEnabled()) return;
  ShowStyles();
  if (!_knob) return;
  // Read once, before the first move: later the knob may stand anywhere on its way.
  if (!std::exchange(_knobKnown, true)) _knobRest = _knob->AnchoredPosition();
  _motion.Stop();
  _motion = Run(MoveKnob());
}

Task Toggle::MoveKnob() {
  const float from = _shown, to = _on ? 1 : 0;
  // A slide that is turned back at 0.25 takes a quarter of the time.
  const Seconds length = _knobTime * std::abs(to - from);
  for (Seconds time = 0; time < length; time += GetWorld().Time().unscaledDelta) {
    const float left = 1 - float(time / length);
    // Slows down towards the end: from 0 to 1, half the time brings it to 0.75.
    _shown = Lerp(to, from, left * left);
    _knob->SetAnchoredPosition(_knobRest + _knobTravel * _shown);
    co_await NextFrame();
  }
  _shown = to;
  _knob->SetAnchoredPosition(_knobRest + _knobTravel * _shown);
}

Toggle* ToggleGroup::Active() const {
  for (const Ref<Toggle>& toggle : _toggles) {
    if (toggle && toggle->IsOn()) return toggle.Get();
  }
  return nullptr;
}

void ToggleGroup::SetAllOff() {
  const bool allowed = std::exchange(_allowAllOff, true);
  // A copy, since listeners may enable or disable toggles and so change the list.
  for (const Ref<Toggle>& toggle : std::vector(_toggles)) {
    if (toggle) toggle->SetOn(false);
  }
  _allowAllOff = allowed;
}

void ToggleGroup::SwitchOthersOff(Toggle& active, Toggle::Tell whom) {
  for (const Ref<Toggle>& toggle : std::vector(_toggles)) {
    if (!toggle || toggle.Get() == &active || !toggle->_on) continue;
    // Set directly, because `Set` would refuse to switch off in a group that doesn't allow all
    // off.
    toggle->_on = false;
    toggle->Show();
    if (whom == Toggle::Tell::Listeners) toggle->changed.Raise(false);
  }
}

#include "engine/ui/controls/Control.h"

#include "engine/reflect/Register.h"
#include "engine/scene/World.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Text.h"

REGISTER_DESCRIBED_ENUM(Control::State);
REGISTER_COMPONENT(Button);
REGISTER_COMPONENT(ControlStyle);

void Control::SetInteractable(bool interactable) {
  if (interactable == _interactable) return;
  _interactable = interactable;
  UpdateState();
}

bool Control::Responds() const {
  return _interactable && IsActiveAndEnabled() && GroupFade::LetsInteract(GetObject());
}

void Control::SetFace(Ref<Rect> face, Vec2 pressOffset, float pressScale) {
  _motion.Stop();
  PlaceFace(0);
  _face = face;
  _pressOffset = pressOffset;
  _pressScale = pressScale;
}

void Control::OnPointerDown(PointerEvent&) {
  _held = true;
  UpdateState();
}

void Control::OnPointerUp(PointerEvent&) {
  _held = false;
  UpdateState();
}

void Control::Enabled() {
  _held = false;
  UpdateState();
  ShowState();
}

void Control::Disabled() {
  _motion.Stop();
  PlaceFace(0);
}

void Control::UpdateState() {
  if (!IsActiveAndEnabled()) return;
  const State state = !Responds() ? State::Off : _held ? State::Pressed : State::Normal;
  if (state == _state) return;
  _state = state;
  ShowState();
  _motion.Stop();
  if (_face) {
    const bool down = state == State::Pressed;
    _motion = Run(MoveFace(down ? 1 : 0, down ? _pressTime : _releaseTime, !down));
  }
  stateChanged.Raise(state);
}

void Control::ShowState() {
  const Ref<Object> own = _state == State::Pressed ? _pressedLook
                          : _state == State::Off   ? _offLook
                                                   : _normalLook;
  const Ref<Object> shown = own ? own : _normalLook;
  for (const Ref<Object>& look : {_normalLook, _pressedLook, _offLook}) {
    if (look) look->SetActive(look == shown);
  }
  ShowStyles();
}

void Control::ShowStyles() {
  for (ControlStyle* style : GetObject().FindAll<ControlStyle>(Search::All)) {
    if (style->FindAbove<Control>() == this) style->Show(*this);
  }
}

void ControlStyle::Show(const Control& control) {
  Text* text = Get<Text>();
  Graphic* graphic = Get<Graphic>();
  if (!graphic) return;
  if (!std::exchange(_known, true)) {
    _restColor = graphic->GetColor();
    if (text) _restStyle = text->Style();
  }
  const bool off = control.GetState() == Control::State::Off;
  const std::string& style = off ? _off : control.IsChosen() ? _chosen : _restStyle;
  const Color color = off ? _offColor : control.IsChosen() ? _chosenColor : _restColor;
  if (text) text->SetStyle(style.empty() ? _restStyle : style);
  if (!text || color.a > 0) graphic->SetColor(color.a > 0 ? color : _restColor);
  if (_chosenScale != 1) GetRect().SetScale(control.IsChosen() ? _chosenScale : 1);
}

Task Control::MoveFace(float to, Seconds length, bool springs) {
  const float from = _pressed;
  for (Seconds time = 0; time < length;) {
    co_await NextFrame();
    time += GetWorld().Time().realDelta;
    const float share = length > 0 ? std::min(float(time / length), 1.f) : 1;
    // Springs a little past its place and back.
    const float left = share - 1;
    const float eased = springs ? 1 + left * left * (2.70158f * left + 1.70158f) : share;
    PlaceFace(Lerp(from, to, eased));
  }
  PlaceFace(to);
}

void Control::PlaceFace(float pressed) {
  if (!_face || pressed == _pressed) return;
  if (_pressed == 0) {
    _restPosition = _face->AnchoredPosition();
    _restScale = _face->Scale();
  }
  _face->SetAnchoredPosition(_restPosition + _pressOffset * pressed);
  _face->SetScale(_restScale * Lerp(1.f, _pressScale, pressed));
  _pressed = pressed;
}

void Button::OnPointerClick(PointerEvent&) {
  if (Responds()) clicked.Raise();
}

#include "engine/ui/controls/Control.h"

#include "engine/reflect/Register.h"
#include "engine/scene/World.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Text.h"

REGISTER_DESCRIBED_ENUM(Control::State);
// Alone it only gives way under a finger, for what another component answers, like a card.
REGISTER_COMPONENT(Control);
REGISTER_COMPONENT(Button);
REGISTER_COMPONENT(ControlStyle);

namespace {
/// How far a control sinks under a finger, in its own height, and at most; and how bright it is.
constexpr float kSink = 0.09f, kDeepest = 21;
constexpr float kPressedTone = 0.92f;
constexpr float kTallest = 1000;
}  // namespace

void Control::SetInteractable(bool interactable) {
  if (interactable == _interactable) return;
  _interactable = interactable;
  UpdateState();
}

bool Control::Responds() const {
  return _interactable && IsActiveAndEnabled() && GroupFade::LetsInteract(GetObject());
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
  const bool down = state == State::Pressed;
  if (down || _pressed != 0) {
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
  Graphic* graphic = Get<Graphic>();
  if (!graphic) return;
  Text* text = Get<Text>();
  const bool isOff = control.GetState() == Control::State::Off, isChosen = control.IsChosen();
  if (_chosenScale != 1) GetRect().SetScale(isChosen ? _chosenScale : 1);
  // One without a look for off is still seen to be chosen.
  const bool looksOff = isOff && (!_off.empty() || _offColor.a > 0);
  const std::string& style = looksOff ? _off : isChosen ? _chosen : std::string();
  const Color color = looksOff ? _offColor : isChosen ? _chosenColor : Color{0, 0, 0, 0};
  if (style == _shownStyle && color == _shownColor) return;

  // First everything is as it was, unless somebody has changed it meanwhile. A text's style comes
  // with a colour, so it goes last here and first below.
  if (_shownColor.a > 0 && graphic->GetColor() == _shownColor) graphic->SetColor(_restColor);
  if (!_shownStyle.empty() && text->Style() == _shownStyle) text->SetStyle(_restStyle);
  _shownStyle = text ? style : "";
  _shownColor = color;
  if (!_shownStyle.empty()) {
    _restStyle = text->Style();
    text->SetStyle(_shownStyle);
  }
  if (_shownColor.a > 0) {
    _restColor = graphic->GetColor();
    graphic->SetColor(_shownColor);
  }
}

Task Control::MoveFace(float to, Seconds length, bool springs) {
  const float from = _pressed;
  for (Seconds time = 0; time < length;) {
    co_await NextFrame();
    time += GetWorld().Time().unscaledDelta;
    const float share = length > 0 ? std::min(float(time / length), 1.f) : 1;
    // Springs a little past its place and back.
    const float left = share - 1;
    const float eased = springs ? 1 + left * left * (2.70158f * left + 1.70158f) : share;
    PlaceFace(Lerp(from, to, eased));
  }
  PlaceFace(to);
}

void Control::PlaceFace(float pressed) {
  if (pressed == _pressed) return;
  _pressed = pressed;
  const GroupFade::Give given = GivenWay();
  if (!_given) _given = (_face ? _face->GetObject() : GetObject()).GetOrAdd<GroupFade>();
  _given->SetGive({given.offset * pressed, Lerp(1.f, given.scale, pressed),
                   Lerp(1.f, given.tone, std::max(pressed, 0.f))});
}

GroupFade::Give Control::GivenWay() const {
  // Its own look darkens it, and what rises stays bright.
  if (_pressedLook || _pressScale > 1) return {_pressOffset, _pressScale};
  const float height = _face ? _face->Height() : GetRect().Height();
  // Grounds that are tapped away, or to go on, stay.
  if (height > kTallest) return {};
  const float sink = std::min(height * kSink, kDeepest);
  return {_pressOffset == Vec2() ? Vec2{0, -sink} : _pressOffset, _pressScale, kPressedTone};
}

void Button::OnPointerClick(PointerEvent&) {
  if (Responds()) clicked.Raise();
}

#include "ui/kit/controls/ControlEvents.h"

#include "engine/reflect/Register.h"
#include "engine/scene/World.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/controls/ScrollView.h"

REGISTER_COMPONENT(ClickListener);
REGISTER_COMPONENT(BoolEvents);
REGISTER_COMPONENT(OnDropdownOpenClose);
REGISTER_COMPONENT(TMPInputFieldScrollBypass);
REGISTER_COMPONENT(InputSubmitOnDelay);

void OnDropdownOpenClose::TurnArrow(float scaleY) {
  if (!arrow) return;
  const Vec3 scale = arrow->Scale();
  arrow->SetScale(Vec3(scale.x, scaleY, scale.z));
}

void TMPInputFieldScrollBypass::OnScroll(PointerEvent& event) {
  if (!_scrollRect) _scrollRect = GetObject().FindInAncestors<ScrollView>();
  if (_scrollRect) Send(*_scrollRect, &WheelHandler::OnScroll, event);
}

void InputSubmitOnDelay::Created() {
  if (InputField* beside = Get<InputField>()) input = beside;
}

void InputSubmitOnDelay::Started() {
  if (!input) return;
  input->changed.Add(this, &InputSubmitOnDelay::Restart);
  input->submitted.Add(this, &InputSubmitOnDelay::Rest);
}

void InputSubmitOnDelay::AfterFrame() {
  if (submitTimer <= 0 || !input) return;
  submitTimer -= GetWorld().Time().delta;
  if (submitTimer <= 0) input->editEnded.Raise(input->GetText());
}

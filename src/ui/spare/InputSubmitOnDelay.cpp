/*
 * Counts down after each change of the text and raises `editEnded` once at zero. A new change
 * starts the count again, and a submit sets it to 0, which means at rest.
 */
#include "ui/spare/InputSubmitOnDelay.h"

#include "engine/reflect/Register.h"
#include "engine/scene/World.h"
#include "engine/ui/controls/InputField.h"

REGISTER_COMPONENT(InputSubmitOnDelay);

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

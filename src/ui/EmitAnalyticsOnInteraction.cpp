/*
 * Subscribes to the controls found on its own object and turns each of their signals into an
 * analytics event, named by the kind of use and then by the control.
 */
#include "ui/EmitAnalyticsOnInteraction.h"

#include "core/analytics/AnalyticsWrapper.h"
#include "engine/reflect/Register.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/controls/Toggle.h"

REGISTER_COMPONENT(EmitAnalyticsOnInteraction);

void EmitAnalyticsOnInteraction::Created() {
  if (auto* field = Get<InputField>()) {
    field->editBegan.Add(this, [this] { Report("inputfield_onSelect_"); });
    field->editEnded.Add(this, [this](const std::string&) { Report("inputfield_onEndEdit_"); });
    field->submitted.Add(this, [this](const std::string&) { Report("inputfield_onSubmit_"); });
  }
  if (auto* button = Get<Button>()) {
    button->clicked.Add(this, [this] { Report("button_onClick_"); });
  }
  if (auto* toggle = Get<Toggle>()) {
    // The new state becomes part of the event's name: switching on one called "Sound" reports
    // "toggle_onValueChanged_true_Sound".
    toggle->changed.Add(this,
                        [this](bool on) { Report(fmt::format("toggle_onValueChanged_{}_", on)); });
  }
}

void EmitAnalyticsOnInteraction::Report(const std::string& use) const {
  const std::string& name = _interactableName.empty() ? GetObject().Name() : _interactableName;
  AnalyticsWrapper::PublishAnalyticsEvent(*this, use + name);
}

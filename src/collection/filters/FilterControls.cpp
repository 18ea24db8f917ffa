/*
 * Names filter values for the player and runs the toggles and headers of a filter screen. A header
 * writes its mode straight into the linked filter and then raises modeChanged. LinkToFilter must
 * come before a switch is shown or used, since both go through that pointer.
 */
#include "collection/filters/FilterControls.h"

#include "engine/device/Texts.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Text.h"

REGISTER_COMPONENT(FilterToggle);
REGISTER_COMPONENT(FilterModeToggle);
REGISTER_COMPONENT(FilterHeader);

std::string ReadFilterName(FilterType type, const std::string& name) {
  if (type != FilterType::Keyword) return Texts::Say(name);
  const std::string key = "card.keyword." + name;
  // A keyword without a text under "card.keyword." keeps its own name.
  return Texts::Has(key) ? Texts::Get(key) : name;
}

void ShowFilterName(Text& text, FilterType type, const std::string& name) {
  if (type != FilterType::Keyword) return text.SetText(name);
  text.Say("{0}", {ReadFilterName(type, name)});
}

void FilterToggle::SetToggleFilter(FilterType type, FilterValue value) {
  Type = type;
  Value = std::move(value);
}

FilterValue FilterToggle::FilterStage(FilterType stageType) const {
  return stageType == Type ? Value : FilterValue();
}

void FilterModeToggle::SetModeState(FilterMode mode, bool notify) {
  if (notify) {
    GetToggle().SetOn(mode == _onMode);
  } else {
    GetToggle().SetOnSilently(mode == _onMode);
  }
}

void FilterHeader::SetText(std::string_view text) {
  _label->SetText(text);
}

void FilterHeader::LinkToFilter(Filter& filter, FilterType type) {
  _linkedFilter = &filter;
  _type = type;
}

void FilterHeader::SetExactToggleState(std::function<void(bool)> onChanged) {
  // The switch is set before the listener is added, so onChanged hears only of later changes, not
  // of the mode the stage already had.
  ShowSwitch(*_exactToggle);
  _exactToggle->GetToggle().changed.Add(this, std::move(onChanged));
}

void FilterHeader::SetAnyAllToggleState() {
  ShowSwitch(*_anyAllToggle);
}

void FilterHeader::ShowSwitch(FilterModeToggle& shown) {
  _exactToggleParent->SetActive(&shown == _exactToggle.Get());
  _anyAllToggleParent->SetActive(&shown == _anyAllToggle.Get());
  // Without a stage the switch stays as it is.
  if (const FilterStage* stage = _linkedFilter->TryGetStage(_type)) {
    shown.SetModeState(stage->Mode, true);
  }
}

void FilterHeader::ResetSwitches() {
  _exactToggle->SetModeState(FilterMode::Any, false);
  _anyAllToggle->SetModeState(FilterMode::Any, false);
}

void FilterHeader::SetMode(FilterMode mode) {
  // Written before the event, so that listeners find the new mode in the filter.
  _linkedFilter->SetStageMode(_type, mode);
  modeChanged.Raise();
}

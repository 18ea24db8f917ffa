/*
 * Keeps the filter of a long list and leads every change, typed, tapped away or applied on a
 * filter screen, through ApplyFilters. That stores the filter, brings search field and chips in
 * line with it, and has the subclass fill the list.
 */
#include "collection/filters/FilteredList.h"

#include "collection/filters/FilterChips.h"
#include "collection/filters/FiltersScreen.h"
#include "core/StringExtensions.h"
#include "engine/device/Alphabet.h"
#include "engine/ui/controls/InputField.h"
#include "ui/kit/scrolling/SmartScrollRect.h"

void FilteredList::Created() {
  _filterQuickView->ChipClickAction.Add(this, [this](FilterType type, const FilterValue& value) {
    ApplyFilters(_currentFilter.RemoveFilter(type, value));
  });
}

void FilteredList::ApplyFilters(const Filter& filter) {
  // ReapplyFilters passes _currentFilter itself, so this may assign it to itself.
  _currentFilter = filter;
  if (_search && !_currentFilter.HasFiltersForStage(FilterType::Text) && !_search->IsEditing()) {
    _search->SetTextSilently("");
  }
  _filterQuickView->UpdateChips(_currentFilter, true);
  ShowFiltered();
}

void FilteredList::ReapplyInPlace() {
  _list->InPlace([this] { ReapplyFilters(); });
}

float FilteredList::ScrollLimited(float y) const {
  // Content of 1000 in a viewport of 600 rests from 0 to 400. Shorter content gives 0, as clamp
  // needs an upper bound that isn't below the lower.
  return std::clamp(y, 0.f, std::max(_list->Content()->Height() - _list->Viewport().Height(), 0.f));
}

void FilteredList::OnClearFilters() {
  ApplyFilters({});
}

void FilteredList::OnSubmitTextFilter(const std::string& value) {
  // New words replace the old ones; blank input just ends the search.
  _currentFilter.RemoveStage(FilterType::Text);
  // A phone's keyboard puts a space after each word that it suggests.
  const std::string words = String_Extensions::Trim(value);
  if (!words.empty()) _currentFilter.AddFilter(FilterType::Text, Alphabet::ToLower(words));
  ReapplyFilters();
}

void FilteredList::EditFilterOn(FiltersScreen& screen) {
  screen.PopulateFilter(_currentFilter);
  // The list may be gone when the player applies, so the Ref is checked first.
  screen.OnApply = [list = Ref(*this)](const Filter& filter) {
    if (list) list->ApplyFilters(filter);
  };
  screen.Open();
}

void FilteredList::SetTopPadding(bool hasChips, float extra) {
  Padding padding = _list->GetPadding();
  padding.top = extra + (hasChips ? _topPaddingWithChips : _topPadding);
  _list->SetPadding(padding);
}

#pragma once

#include "collection/filters/FilterChips.h"
#include "data/filters/Filter.h"
#include "engine/ui/controls/InputField.h"
#include "ui/kit/scrolling/SmartScrollRect.h"
#include "ui/screens/WidgetOwner.h"

class FiltersScreen;

/// A page with a long list that the player narrows down: by typing, on a filter screen, and by
/// tapping chips away.
class FilteredList : public WidgetOwner {
 public:
  /// The list begins anew at its top.
  void ApplyFilters(const Filter& filter);
  void ReapplyFilters() { ApplyFilters(_currentFilter); }

  virtual void OnClearFilters();
  void OnSubmitTextFilter(const std::string& value);
  void OnCloseTextSearch() { OnSubmitTextFilter({}); }

  void Created() override;

 protected:
  /// Fills the list with what passes the filter.
  virtual void ShowFiltered() = 0;
  /// The data have changed under the player's eyes: he stays where he has scrolled to.
  void ReapplyInPlace();
  /// Opens the screen on this list's filter.
  void EditFilterOn(FiltersScreen& screen);
  /// Above the first entry; chips need more.
  void SetTopPadding(bool hasChips, float extra = 0);
  /// The nearest to this position of the content at which it rests.
  float ScrollLimited(float y) const;

  Filter _currentFilter;

  // Set in the template.
  Ref<SmartScrollRect> _list;
  /// Seen while nothing passes.
  Ref<Object> _nothingFound;

 private:
  Ref<CurrentFiltersScrollView> _filterQuickView;
  Ref<InputField> _search = MayBeMissing;
  float _topPadding = 15;
  float _topPaddingWithChips = 60;

  BOOST_DESCRIBE_CLASS(FilteredList, (WidgetOwner),
                       (OnClearFilters, OnSubmitTextFilter, OnCloseTextSearch),
                       (_list, _nothingFound),
                       (_filterQuickView, _search, _topPadding, _topPaddingWithChips))
};

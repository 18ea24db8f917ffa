#pragma once

#include "collection/filters/FilterControls.h"
#include "core/scenes/CoversMenu.h"
#include "engine/scene/Template.h"
#include "protocol/collection/CardKinds.h"

class Button;
class CurrentFiltersScrollView;
class LayoutElement;
class OverlayScreen;
class RangeSlider;

/// A sheet on which the player chooses what a list is to show. He works on a copy of its filter,
/// which the list gets only when he applies it:
///
///     screen.PopulateFilter(_filter);
///     screen.OnApply = [list](const Filter& filter) { list->ApplyFilters(filter); };
///     screen.Open();
class FiltersScreen : public Component, public ICoversMenu {
 public:
  std::function<void(const Filter&)> OnApply;

  void PopulateFilter(const Filter& filter) { _editFilter.CopyFilters(filter); }
  void Open();
  void OnApplyFilter();
  virtual void OnClearFilters();
  void Close() override;

  void Started() override;

 protected:
  /// Builds the controls, group after group.
  virtual void populateScreen() {}

  FilterHeader& AddHeader(std::string_view text);
  /// Below the last header: room for toggles, this many side by side.
  Rect& AddRow(int columns);
  void AddClassGroup();
  /// With a class, the toggle shows its emblem.
  void addFilterToggle(Rect& row, FilterType type, FilterValue value, std::string_view text,
                       CardClass emblem = CardClassNil);
  void addToggleListener(FilterToggle& toggle);
  void ShowChoice();

  Filter _editFilter;
  Ref<Rect> _contentRoot;

 private:
  void OnToggled(const FilterToggle& toggle, bool isOn);

  // Set in the template.
  Template<FilterHeader> _headerTemplate;
  Template<> _rowTemplate;
  Template<FilterToggle> _toggleTemplate;
  Ref<CurrentFiltersScrollView> _currentFilters;
  Ref<OverlayScreen> _screen;
  /// Off while there is nothing to clear.
  Ref<Button> _clear;
  /// The window onto the controls: it asks to be as high as they are.
  Ref<LayoutElement> _groups;

  BOOST_DESCRIBE_CLASS(FiltersScreen, (Component), (OnApplyFilter, OnClearFilters, Close),
                       (_contentRoot),
                       (_headerTemplate, _rowTemplate, _toggleTemplate, _currentFilters, _screen,
                        _clear, _groups))
};

/// For cards: class, type, cost, health, floors, keywords and triggers.
class DeckBuilderFiltersScreen : public FiltersScreen {
 public:
  void OnClearFilters() override;

 private:
  void populateScreen() override;
  RangeSlider& AddRange(const Template<RangeSlider>& source, FilterType type);
  void OnRangeChanged(const RangeSlider& slider, FilterType type);
  void AddPlayableLevels();
  void onBoundaryExclusivityChanged(bool isExact);
  template <class Entries>
  void AddAnyAllGroup(std::string_view title, FilterType type, const Entries& entries, int columns);

  // Set in the template.
  Template<> _playableLevelTemplate;  // its toggles from the top floor down
  Template<RangeSlider> _healthSliderTemplate, _costSliderTemplate;

  Ref<RangeSlider> _sliderFilterHealth, _sliderFilterCost;

  BOOST_DESCRIBE_CLASS(DeckBuilderFiltersScreen, (FiltersScreen), (), (),
                       (_playableLevelTemplate, _healthSliderTemplate, _costSliderTemplate))
};

/// For decks: their pro, and whose they are.
class DeckListFiltersScreen : public FiltersScreen {
  void populateScreen() override;

  BOOST_DESCRIBE_CLASS(DeckListFiltersScreen, (FiltersScreen), (), (), ())
};

/// For skins: class, rarity, owned and worn, set.
class CollectionFiltersScreen : public FiltersScreen {
  void populateScreen() override;

  BOOST_DESCRIBE_CLASS(CollectionFiltersScreen, (FiltersScreen), (), (), ())
};

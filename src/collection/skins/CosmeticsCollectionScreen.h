#pragma once

#include <vector>

#include "collection/filters/FilteredList.h"
#include "collection/skins/SkinSections.h"

class Dropdown;
class LabeledSection;

/// A place in the grid of skins: a skin, the way to a whole set, or nothing.
class WardrobeCell : public Component {
 public:
  struct Entry {
    CosmeticPlayerInfo Skin;
    int32_t ViewSetId = 0;
  };

  void Show(const Entry& entry);
  const Entry& Shown() const { return _entry; }
  void OnClick();

 private:
  void OpenSet();

  Ref<Object> _viewSet;

  Entry _entry;

  BOOST_DESCRIBE_CLASS(WardrobeCell, (Component), (OnClick), (), (_viewSet))
};

/// The collection's page of skins: those of the player in sections, which he can choose, turn round
/// and filter. Grouped by set it also shows a few that he lacks, and leads to all of each set.
class CosmeticsCollectionScreen : public FilteredList {
 public:
  /// Whenever the page opens. Grouping, order and filter stay as they were.
  void InitializeCosmeticCollection() { ReapplyFilters(); }
  /// In the order in which they stand.
  const std::vector<WardrobeCell::Entry>& Entries() const { return _entries; }
  /// A `WardrobeSorts`.
  void OnSortChanged(int sortValue);
  void OnReverseSectionSort();
  void OnOpenFilters();

  void Created() override;
  void RectChanged() override;

 private:
  void ShowFiltered() override;
  void OnSkinsChanged();
  void CreateSortedSections();
  Rect& MakeHeader(const SkinSection& section);
  void AddEntries(std::vector<CosmeticPlayerInfo> skins, int columns);

  // Set in the template.
  Template<WardrobeCell> _cosmeticContainer;
  Template<LabeledSection> _sectionTemplate;
  Ref<Dropdown> _sortDropdown;
  Ref<Rect> _reverseIcon;

  WardrobeSorts _currentSort = WardrobeSorts::Rarity;
  bool _reverseSort = false;
  std::vector<WardrobeCell::Entry> _entries;

  BOOST_DESCRIBE_CLASS(CosmeticsCollectionScreen, (FilteredList),
                       (InitializeCosmeticCollection, OnSortChanged, OnReverseSectionSort,
                        OnOpenFilters),
                       (), (_cosmeticContainer, _sectionTemplate, _sortDropdown, _reverseIcon))
};

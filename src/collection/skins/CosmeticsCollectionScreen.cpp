/*
 * Turns the player's skins into a flat list of grid entries with headers between them. Each change
 * of filter, grouping, direction or data leads to CreateSortedSections, which filters, groups,
 * orders and trims the skins, then hands the list to the grid. The grid asks for cells by index,
 * and each cell copies its entry from _entries. Grouped by set, the list is padded with blank
 * entries so that the last place of a set's last row can lead to the whole set. A tap on a cell
 * opens that set, the inspector for a locked skin, or the selection screen for an owned one.
 */
#include "collection/skins/CosmeticsCollectionScreen.h"

#include "cards/card/DynamicCardCosmeticContainer.h"
#include "collection/filters/FilterChips.h"
#include "collection/filters/FiltersScreen.h"
#include "collection/grid/LabeledSection.h"
#include "collection/skins/CardCosmeticInspectorScreen.h"
#include "collection/skins/CardCosmeticSelectionScreen.h"
#include "core/ServiceLocator.h"
#include "core/audio/AudioManagerService.h"
#include "core/scenes/ScreenManager.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cards/ColorPalette.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "engine/device/Alphabet.h"
#include "engine/device/Texts.h"
#include "engine/reflect/Register.h"
#include "engine/ui/controls/Dropdown.h"
#include "shop/skins/CosmeticInventory.h"
#include "ui/kit/scrolling/SmartScrollRect.h"

REGISTER_COMPONENT(WardrobeCell);
REGISTER_COMPONENT(CosmeticsCollectionScreen);

void WardrobeCell::Show(const Entry& entry) {
  _entry = entry;
  _viewSet->SetActive(entry.ViewSetId != 0);
  Get<DynamicCardCosmeticContainer>()->SetSubjectData(entry.Skin);
}

void WardrobeCell::OnClick() {
  // Checked before the skin, because the entry that leads to a set is made from a blank one and
  // has no card.
  if (_entry.ViewSetId != 0) return OpenSet();
  const CardCosmeticDbRecord& skin = _entry.Skin.Record;
  // A blank that only fills up a row does nothing.
  if (skin.CardId == 0) return;
  // The player may have bought it since the grid was filled.
  auto& database = *GetService<CosmeticDatabaseService>();
  const CosmeticPlayerInfo now = database.GetCosmeticById(skin.CosmeticId);
  if (!now.IsUnlocked) return CardCosmeticInspectorScreen::Show(*this, now);
  GetService<AudioManagerService>()->PlaySfxUI("Shop/Unlocked Cosmetic Appear");
  CardCosmeticSelectionScreen::Show(*this, skin.CardId, skin.CosmeticId);
  // Only this skin counts as seen here; a locked one that goes to the inspector is left as it is.
  database.DismissUnseenCosmetics({skin.CosmeticId});
}

void WardrobeCell::OpenSet() {
  GetService<ScreenManager>()->Get<CosmeticInventory>(
      [setId = _entry.ViewSetId](CosmeticInventory& inventory) {
        inventory.Initialize(Filter().AddFilter(FilterType::Set, setId));
        inventory.Open();
      });
}

void CosmeticsCollectionScreen::Created() {
  // The order must be that of WardrobeSorts, since OnSortChanged casts the chosen index straight
  // to it.
  _sortDropdown->SetOptions(std::vector<std::string>{"Rarity", "Class", "Friend", "Set"});
  FilteredList::Created();
  Follow<CosmeticDatabaseService>(*this, &CosmeticsCollectionScreen::OnSkinsChanged);
  Texts::Changed().Add(this, &CosmeticsCollectionScreen::OnSkinsChanged);
  _list->RepositionAction = [this](int index, Rect& cell) {
    // The index counts entries alone, without headers, so it fits _entries directly.
    cell.Get<WardrobeCell>()->Show(_entries[size_t(index)]);
  };
}

void CosmeticsCollectionScreen::OnSkinsChanged() {
  // A hidden page can skip this, because InitializeCosmeticCollection applies the filters anew
  // when it opens.
  if (IsActiveAndEnabled()) ReapplyInPlace();
}

void CosmeticsCollectionScreen::RectChanged() {
  // Sets are cut to whole rows, and the rows may have another length now.
  if (_currentSort == WardrobeSorts::Set) OnSkinsChanged();
}

void CosmeticsCollectionScreen::ShowFiltered() {
  SetTopPadding(_currentFilter.HasFilters());
  CreateSortedSections();
}

void CosmeticsCollectionScreen::OnSortChanged(int sortValue) {
  const auto sort = WardrobeSorts(sortValue);
  // Choosing the current grouping again doesn't rebuild the grid.
  if (std::exchange(_currentSort, sort) != sort) CreateSortedSections();
}

void CosmeticsCollectionScreen::OnReverseSectionSort() {
  _reverseSort = !_reverseSort;
  _reverseIcon->SetScale(Vec3(1, _reverseSort ? -1 : 1, 1));
  CreateSortedSections();
}

void CosmeticsCollectionScreen::OnOpenFilters() {
  GetService<ScreenManager>()->Get<CollectionFiltersScreen>(
      [page = Ref(*this)](FiltersScreen& screen) {
        if (page) page->EditFilterOn(screen);
      });
}

void CosmeticsCollectionScreen::CreateSortedSections() {
  const auto& database = *GetService<CosmeticDatabaseService>();
  const CardCosmeticDatabase& wardrobe = database.Cosmetics();
  // Only the grouping by set shows skins that the player lacks, so only it starts from all of
  // them.
  const auto source = _currentSort == WardrobeSorts::Set ? wardrobe.GetAllCosmetics()
                                                         : wardrobe.GetOwnedCosmetics();
  std::vector<SkinSection> sections =
      GetCosmeticGroups(_currentFilter.PassThrough(source, FilterMode::All, true, database),
                        _currentSort, *GetService<CardDatabaseService>(), wardrobe);
  if (_currentSort == WardrobeSorts::Set) {
    // By the names that the player reads.
    std::ranges::stable_sort(sections, [](const SkinSection& a, const SkinSection& b) {
      return Alphabet::Compare(Texts::Say(a.Label), Texts::Say(b.Label)) < 0;
    });
  }
  // Turns round the sections only; AddEntries does the same for the skins within each.
  if (_reverseSort) std::ranges::reverse(sections);

  RecycleWidgets(_sectionTemplate);
  _entries.clear();
  // The grid is measured with no entries, just to learn how many columns fit. At least one is
  // assumed, because the trimming and padding divide by this number.
  _list->CalculateCapacity(0);
  _list->CalculateGrid(0, 0);
  const int columns = std::max(_list->CellCountX(), 1);
  SmartScrollRect::Headers headers;
  for (SkinSection& section : sections) {
    std::vector<CosmeticPlayerInfo> shown = section.Skins;
    // Trims a copy, so that the header can still count the whole section.
    if (_currentSort == WardrobeSorts::Set) TrimLockedSkins(shown, columns);
    // With one column and no owned skin, trimming leaves nothing. The set then gets no header, and
    // AddEntries can rely on a first skin.
    if (shown.empty()) continue;
    // Headers take up slots too: if the first section has 8 entries, its header is at slot 0 and
    // the next one at 8 + 1 = 9.
    const int slot = int(_entries.size() + headers.size());
    headers[slot] = MakeHeader(section);
    AddEntries(std::move(shown), columns);
  }
  _nothingFound->SetActive(_entries.empty());
  _list->Show(
      int(_entries.size()),
      [this](Rect& content) -> Component& { return Spawn(_cosmeticContainer, content); }, headers);
}

Rect& CosmeticsCollectionScreen::MakeHeader(const SkinSection& section) {
  LabeledSection& header = Spawn(_sectionTemplate, *_list->Content());
  header.Reset();
  std::string label = section.Label;
  if (_currentSort == WardrobeSorts::Class) {
    header.SetColor(ColorPalette::GetPrimaryClassColorFromString(label));
  } else if (_currentSort == WardrobeSorts::Set) {
    const auto owned = std::ranges::count(section.Skins, true, &CosmeticPlayerInfo::IsUnlocked);
    // Locked skins that were trimmed from the grid are in the total, but those that the filter
    // took out are not.
    const std::string count = fmt::format("({}/{})", owned, section.Skins.size());
    label = Texts::Say(label);
    label +=
        _currentFilter.HasFilters() ? " " + count : " <font-weight=300>" + count + "</font-weight>";
  }
  header.SetLabelText(label);
  return header.GetRect();
}

void CosmeticsCollectionScreen::AddEntries(std::vector<CosmeticPlayerInfo> skins, int columns) {
  const bool isSet = _currentSort == WardrobeSorts::Set;
  const int32_t setId = skins.front().Record.SetId;
  // Done before the padding, so that the blanks stay at the end.
  if (_reverseSort) std::ranges::reverse(skins);
  // The way to the set ends the last row.
  const auto width = size_t(columns);
  // Rounds up to whole rows with at least one blank: in 4 columns, 5 skins become (5 / 4 + 1) * 4
  // = 8 entries, and 8 skins become 12.
  if (isSet) skins.resize((skins.size() / width + 1) * width);
  for (CosmeticPlayerInfo& skin : skins) _entries.push_back({std::move(skin)});
  if (isSet) _entries.back().ViewSetId = setId;
}

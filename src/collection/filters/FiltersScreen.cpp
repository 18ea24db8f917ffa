/*
 * Builds the filter sheets and edits _editFilter until the player applies it. Each subclass's
 * populateScreen adds its groups of headers, toggles and sliders, which start out as _editFilter
 * stands, so the filter must be filled in before Started runs. Changes go into _editFilter, and
 * ShowChoice then redraws the chips and the clear button. The list hears of them when
 * OnApplyFilter calls OnApply, after which the sheet closes and is destroyed.
 */
#include "collection/filters/FiltersScreen.h"

#include "collection/filters/FilterChips.h"
#include "core/ServiceLocator.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cards/CardUtilities.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "engine/device/Alphabet.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Layout.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Control.h"
#include "engine/ui/controls/Slider.h"
#include "protocol/collection/DeckModel.h"
#include "ui/screens/OverlayScreen.h"

REGISTER_COMPONENT(FiltersScreen);
REGISTER_COMPONENT(DeckBuilderFiltersScreen);
REGISTER_COMPONENT(DeckListFiltersScreen);
REGISTER_COMPONENT(CollectionFiltersScreen);

namespace {
// What a slider's upper end stands for.
constexpr int kHighestCost = 10;
constexpr int kHighestHealth = 20;
constexpr int kVariableCost = 99;

/// Nobody plays a card into the business floor.
constexpr TrackLevelType kPlayableLevels[] = {
    TrackLevelType::TrackLevelBasement, TrackLevelType::TrackLevelLobby,
    TrackLevelType::TrackLevelMezzanine, TrackLevelType::TrackLevelPenthouse};

/// In the alphabet of the player's language, as he reads their names.
template <class Entry>
void SortAsRead(std::vector<Entry>& entries, FilterType type, auto nameOf) {
  // Compares the names as shown, not the raw ones, so keywords sort by their translation. Entries
  // with equal names keep their order.
  std::ranges::stable_sort(entries, [&](const Entry& a, const Entry& b) {
    return Alphabet::Compare(ReadFilterName(type, nameOf(a)), ReadFilterName(type, nameOf(b))) < 0;
  });
}
}  // namespace

void FiltersScreen::Open() {
  GetObject().SetActive(true);
  _screen->Open();
  ShowChoice();
}

void FiltersScreen::Started() {
  populateScreen();
  // Read after populateScreen, because the groups it adds make up this height.
  _groups->SetPreferredHeight(_contentRoot->Height());
}

void FiltersScreen::OnApplyFilter() {
  // "Exact" without a floor would rule out every card, while the sheet says that all are shown.
  if (!_editFilter.HasFiltersForStage(FilterType::PlayBoundary))
    _editFilter.RemoveStage(FilterType::PlayBoundary);
  OnApply(_editFilter);
  Close();
}

void FiltersScreen::Close() {
  // The object goes once the screen has closed, so a sheet serves for one opening.
  _screen->Close([this] { GetObject().Destroy(); });
}

void FiltersScreen::OnClearFilters() {
  const Object& controls = _contentRoot->GetObject();
  // Switches are turned off silently, or each would edit the filter and redraw the chips on its
  // own. The filter is then cleared in one go.
  for (auto* toggle : controls.FindAll<FilterToggle>()) toggle->GetToggle().SetOnSilently(false);
  for (auto* header : controls.FindAll<FilterHeader>()) header->ResetSwitches();
  _editFilter.ClearFilters();
  ShowChoice();
}

void FiltersScreen::ShowChoice() {
  _currentFilters->UpdateChips(_editFilter, false);
  // A mode can be set before any value, such as "All" with no keyword ticked. It has no chip, yet
  // there is something to clear.
  const bool hasModes = std::ranges::any_of(_editFilter.TypeStageDic(), [](const auto& each) {
    return each.second.Mode != FilterMode::Any;
  });
  _clear->SetInteractable(_currentFilters->HasChips() || hasModes);
}

FilterHeader& FiltersScreen::AddHeader(std::string_view text) {
  FilterHeader& header = Instantiate(_headerTemplate, _contentRoot);
  header.SetText(text);
  header.modeChanged.Add(this, &FiltersScreen::ShowChoice);
  return header;
}

Rect& FiltersScreen::AddRow(int columns) {
  Grid& row = *Instantiate(_rowTemplate, _contentRoot).Get<Grid>();
  // Three columns in a width of 320 with a spacing of 10 leave 300, so each cell is 100 wide. The
  // height stays as in the template.
  const float gaps = row.Spacing().x * float(columns - 1);
  row.SetConstraintCount(columns);
  row.SetCellSize({(row.GetRect().Width() - gaps) / float(columns), row.CellSize().y});
  return row.GetRect();
}

void FiltersScreen::AddClassGroup() {
  AddHeader("Class");
  Rect& row = AddRow(3);
  for (const CardClass each : GetService<CardDatabaseService>()->AvailableClasses()) {
    addFilterToggle(row, FilterType::Class, each, CardUtilities::GetNameFromCardClass(each), each);
  }
}

void FiltersScreen::addFilterToggle(Rect& row, FilterType type, FilterValue value,
                                    std::string_view text, CardClass emblem) {
  FilterToggle& toggle = Instantiate(_toggleTemplate, row);
  toggle.SetToggleFilter(type, std::move(value));
  // A toggle without a label still gets its value and its listener.
  if (Text* label = toggle.Find<Text>()) {
    ShowFilterName(*label, type,
                   emblem == CardClassNil
                       ? std::string(text)
                       : fmt::format("<sprite name={}Icon> {}", ShortNameOf(emblem), text));
  }
  addToggleListener(toggle);
}

void FiltersScreen::addToggleListener(FilterToggle& toggle) {
  // Its own stage alone decides: one that only has a mode would let every toggle pass.
  const auto* wanted = _editFilter.TryGetStageValues(toggle.Type);
  // Set silently, since showing what the filter already holds is no change by the player. A
  // wildcard in the stage ticks every toggle of its type.
  toggle.GetToggle().SetOnSilently(wanted &&
                                   std::ranges::any_of(*wanted, [&](const FilterValue& value) {
                                     return value == toggle.Value || value == Filter::WILDCARD;
                                   }));
  toggle.GetToggle().changed.Add(this, [this, &toggle](bool isOn) { OnToggled(toggle, isOn); });
}

void FiltersScreen::OnToggled(const FilterToggle& toggle, bool isOn) {
  const FilterStage* stage = _editFilter.TryGetStage(toggle.Type);
  const FilterMode mode = stage ? stage->Mode : FilterMode::Any;
  // In Exact mode an unticked value isn't taken out but added with the last argument true, just as
  // onBoundaryExclusivityChanged does for levels that aren't ticked. In the other modes it is
  // simply removed.
  if (isOn || mode == FilterMode::Exact) {
    _editFilter.AddFilter(toggle.Type, toggle.Value, !isOn);
  } else {
    _editFilter.RemoveFilter(toggle.Type, toggle.Value);
    // The stage goes with its last value, but its switch still says "All".
    if (mode == FilterMode::All) _editFilter.SetStageMode(toggle.Type, mode);
  }
  ShowChoice();
}

template <class Entries>
void DeckBuilderFiltersScreen::AddAnyAllGroup(std::string_view title, FilterType type,
                                              const Entries& entries, int columns) {
  FilterHeader& header = AddHeader(title);
  // Linked first, because the switch is set from the linked stage.
  header.LinkToFilter(_editFilter, type);
  header.SetAnyAllToggleState();
  Rect& row = AddRow(columns);
  // Sorted as a copy, so the database keeps its own order.
  std::vector<FilterValue> values(entries.begin(), entries.end());
  SortAsRead(values, type, [](const FilterValue& value) { return value.ToString(); });
  // The raw name is passed on, and ShowFilterName translates it if it is a keyword.
  for (const FilterValue& value : values) addFilterToggle(row, type, value, value.ToString());
}

void DeckBuilderFiltersScreen::populateScreen() {
  AddClassGroup();
  AddHeader("Type");
  Rect& types = AddRow(2);
  addFilterToggle(types, FilterType::CardType, CardType::Friend, "Friend");
  addFilterToggle(types, FilterType::CardType, CardType::Power, "Power");
  AddHeader("Cost <sprite name=\"CoinIcon\">");
  // Both sliders are remembered, as OnClearFilters has to put them back.
  _sliderFilterCost = AddRange(_costSliderTemplate, FilterType::Cost);
  AddHeader("Health <sprite name=\"HealthIcon\">");
  _sliderFilterHealth = AddRange(_healthSliderTemplate, FilterType::Health);
  AddPlayableLevels();
  const auto* cards = GetService<CardDatabaseService>();
  AddAnyAllGroup("Keyword", FilterType::Keyword, cards->Keywords(), 4);
  AddAnyAllGroup("Trigger", FilterType::Trigger, cards->Triggers(), 3);
}

void DeckBuilderFiltersScreen::OnClearFilters() {
  FiltersScreen::OnClearFilters();
  // The base class resets only toggles and headers. The sliders go back to full width silently,
  // for the filter is already empty.
  for (const auto& slider : {_sliderFilterCost, _sliderFilterHealth}) {
    slider->SetValuesSilently(slider->Min(), slider->Max());
  }
}

RangeSlider& DeckBuilderFiltersScreen::AddRange(const Template<RangeSlider>& source,
                                                FilterType type) {
  RangeSlider& slider = Instantiate(source, _contentRoot);
  if (const auto* values = _editFilter.TryGetStageValues(type); values && !values->empty()) {
    // The first and last values are the ends, which works because OnRangeChanged adds them in
    // rising order.
    slider.SetValuesSilently(values->front().As<float>(), values->back().As<float>());
  } else {
    slider.SetValuesSilently(slider.Min(), slider.Max());
  }
  slider.changed.Add(this, [this, &slider, type](float, float) { OnRangeChanged(slider, type); });
  return slider;
}

void DeckBuilderFiltersScreen::OnRangeChanged(const RangeSlider& slider, FilterType type) {
  // The stage is made anew each time, so values outside the new range don't linger.
  _editFilter.RemoveStage(type);
  const int low = int(slider.Low()), high = int(slider.High());
  const bool reachesTop = high == int(slider.Max());
  // A slider at full width narrows nothing down and leaves no stage, hence no chip.
  if (low != int(slider.Min()) || !reachesTop) {
    const bool isCost = type == FilterType::Cost;
    // The top stands for everything above it too. If the cost slider ends at 5, a range of 2 to 5
    // adds 2 to 10 and then kVariableCost, while 2 to 4 adds just 2, 3 and 4.
    const int last = !reachesTop ? high : isCost ? kHighestCost : kHighestHealth;
    for (int value = low; value <= last; ++value) _editFilter.AddFilter(type, value);
    if (reachesTop && isCost) _editFilter.AddFilter(type, kVariableCost);
    // Set last, since it is AddFilter that makes the stage. It gives the range a single chip
    // instead of one for each value.
    _editFilter.TryGetStage(type)->GroupStage = true;
  }
  ShowChoice();
}

void DeckBuilderFiltersScreen::AddPlayableLevels() {
  FilterHeader& header = AddHeader("Playable In");
  header.LinkToFilter(_editFilter, FilterType::PlayBoundary);
  // The link comes first here as well. A sheet opened on an exact filter shows the switch on
  // without calling this listener.
  header.SetExactToggleState([this](bool isExact) { onBoundaryExclusivityChanged(isExact); });
  auto toggles = Instantiate(_playableLevelTemplate, _contentRoot).FindAll<FilterToggle>();
  // The template has the levels the other way round: the last toggle found belongs to the
  // basement, the first level in kPlayableLevels.
  std::ranges::reverse(toggles);
  // Stops at the shorter of the two, so neither is read past its end.
  for (size_t i = 0; i < std::min(toggles.size(), std::size(kPlayableLevels)); ++i) {
    toggles[i]->SetToggleFilter(FilterType::PlayBoundary, kPlayableLevels[i]);
    addToggleListener(*toggles[i]);
  }
}

void DeckBuilderFiltersScreen::onBoundaryExclusivityChanged(bool isExact) {
  const auto* values = _editFilter.TryGetStageValues(FilterType::PlayBoundary);
  // A copy, because the loop below changes the very stage that the pointer looks into.
  const std::vector<FilterValue> ticked = values ? *values : std::vector<FilterValue>();
  for (const FilterValue level : kPlayableLevels) {
    if (std::ranges::count(ticked, level) > 0) continue;
    // With basement and lobby ticked, turning "Exact" on adds mezzanine and penthouse with the
    // last argument true, and turning it off removes those two. Ticked levels are left alone.
    if (isExact) {
      _editFilter.AddFilter(FilterType::PlayBoundary, level, true);
    } else {
      _editFilter.RemoveFilter(FilterType::PlayBoundary, level);
    }
  }
}

void DeckListFiltersScreen::populateScreen() {
  AddHeader("Pro");
  Rect& pros = AddRow(3);
  for (const auto& pro : GetService<ProfessionalDatabaseService>()->Professionals()) {
    // The pro's id is what the filter holds; name and class only make up the label.
    addFilterToggle(pros, FilterType::Pro, pro.id, pro.DisplayName, pro.CardClass);
  }
  AddHeader("Deck Type");
  Rect& types = AddRow(2);
  // The same words as on the chips in parseChipToString; change them together.
  addFilterToggle(types, FilterType::DeckType, DeckType::Default, "My Decks");
  addFilterToggle(types, FilterType::DeckType, DeckType::Pro, "Tavo Tech");
}

void CollectionFiltersScreen::populateScreen() {
  const CardCosmeticDatabase& skins = GetService<CosmeticDatabaseService>()->Cosmetics();
  AddClassGroup();
  AddHeader("Rarity");
  Rect& rarities = AddRow(3);
  // Rarities stay in the database's order, while the sets below are sorted by name.
  for (const CosmeticRarity& rarity : skins.CosmeticRarities) {
    addFilterToggle(rarities, FilterType::Rarity, rarity.Id, rarity.Name);
  }
  AddHeader("Other");
  Rect& others = AddRow(2);
  // Only true is offered: an unticked toggle asks for nothing, rather than for friends that aren't
  // owned.
  addFilterToggle(others, FilterType::CardOwnership, true, "Owned Friends");
  addFilterToggle(others, FilterType::CosmeticEquipped, true, "Equipped Skins");
  AddHeader("Set");
  Rect& row = AddRow(3);
  // Copied for sorting, as the database is only lent to this sheet as const.
  std::vector<CosmeticSet> sets = skins.CosmeticSets;
  SortAsRead(sets, FilterType::Set, [](const CosmeticSet& set) { return set.Name; });
  for (const CosmeticSet& set : sets) addFilterToggle(row, FilterType::Set, set.Id, set.Name);
}

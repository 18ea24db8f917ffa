/*
 * Shows a filter as a row of chips that say in words what it asks for. UpdateChips throws the old
 * row away, makes new chips from the filter's stages and hides the wrapper when none came out.
 * Each chip takes its words from parseChipToString. A tap changes nothing here: it raises
 * ChipClickAction, and the row stays as it is until UpdateChips is called with the changed filter.
 */
#include "collection/filters/FilterChips.h"

#include "collection/filters/FilterControls.h"
#include "core/ServiceLocator.h"
#include "data/cards/CardUtilities.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "engine/device/Texts.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Control.h"
#include "protocol/collection/DeckModel.h"

REGISTER_COMPONENT(SelectedFilterChip);
REGISTER_COMPONENT(CurrentFiltersScrollView);

namespace {
std::string RangeChipText(std::string_view what, int cap, const FilterStage& stage,
                          const FilterValue& value) {
  if (!stage.GroupStage) return fmt::format("{} {}", what, value.ToString());
  // A group without values has no ends to read below.
  if (stage.Values.empty()) return value.ToString();
  // Only the first and last values are read, so a group has to hold its values in rising order.
  const int low = stage.Values.front().As<int>();
  // A cost from 2 to the slider's top is stored as 2 to 10 and 99; the cap brings 99 down to 5,
  // and the chip reads "2-5+". A cost of 2 to 4 stays "2-4".
  const int high = std::min(stage.Values.back().As<int>(), cap);
  // One value alone: 3 reads "3", while 5 and all above it reads "5 +".
  if (low == high) return fmt::format("{} {}{}", what, low, high == cap ? " +" : "");
  return fmt::format("{} {}-{}{}", what, low, high, high == cap ? "+" : "");
}

/// The star's own switch tells of favourites, and "any set" narrows nothing down.
bool HasChip(FilterType type, const FilterValue& value) {
  return type != FilterType::Favorite && !(type == FilterType::Set && value == Filter::WILDCARD);
}
}  // namespace

void SelectedFilterChip::Init(FilterType type, const FilterStage& stage, const FilterValue& value,
                              std::function<void()> onClick) {
  // A keyword comes back from parseChipToString under its raw name, and ShowFilterName puts it
  // into the player's language.
  ShowFilterName(*_text, type, parseChipToString(*this, type, stage, value));
  _cross->SetActive(bool(onClick));
  _button->SetEnabled(bool(onClick));
  // The action is moved away last, because the cross and the button still ask whether there is
  // one.
  if (onClick) _button->clicked.Add(this, std::move(onClick));
}

std::string SelectedFilterChip::parseChipToString(const Component& context, FilterType type,
                                                  const FilterStage& stage,
                                                  const FilterValue& value) {
  // Only Rarity, Set and Pro use this number, to look up a name.
  const int32_t id = value.As<int32_t>();
  switch (type) {
    case FilterType::Class:
      return CardUtilities::GetNameFromCardClass(value.As<CardClass>());
    case FilterType::Rarity:
      return context.GetService<CosmeticDatabaseService>()->Cosmetics().GetRarityName(id);
    case FilterType::CardOwnership:
      return value.As<bool>() ? "Owned" : "Not Owned";
    case FilterType::Set:
      return context.GetService<CosmeticDatabaseService>()->Cosmetics().GetSet(id).Name;
    case FilterType::CosmeticEquipped:
      return value.As<bool>() ? "Equipped" : "Not Equipped";
    case FilterType::Cost:
      return RangeChipText(Texts::Say("Cost <sprite name=\"CoinIcon\">"), kCostCap, stage, value);
    case FilterType::Health:
      return RangeChipText(Texts::Say("Health <sprite name=\"HealthIcon\">"), kHealthCap, stage,
                           value);
    case FilterType::PlayBoundary: {
      // "TrackLevelLobby" is shown as "Lobby"; a name without the prefix stays whole.
      constexpr std::string_view kPrefix = "TrackLevel";
      const std::string name = value.ToString();
      return name.starts_with(kPrefix) ? name.substr(kPrefix.size()) : name;
    }
    case FilterType::Text:
      return "Text Search";
    case FilterType::Pro:
      return context.GetService<ProfessionalDatabaseService>()->GetRecord(id).DisplayName;
    case FilterType::DeckType:
      return value.As<DeckType>() == DeckType::Default ? "My Decks"
             : value.As<DeckType>() == DeckType::Pro   ? "Tavo Tech"
                                                       : "";
    default:
      return value.ToString();
  }
}

void CurrentFiltersScrollView::UpdateChips(const Filter& filter, bool interactable) {
  for (const auto& chip : std::exchange(_chips, {})) chip->GetObject().Discard();
  for (const auto& [type, stage] : filter.TypeStageDic()) {
    for (const FilterValue& value : stage.Values) {
      if (!HasChip(type, value)) continue;
      // Type and value are copied, for the tap comes long after this loop, when the filter may
      // have changed.
      std::function<void()> remove = [this, type, value] { ChipClickAction.Raise(type, value); };
      _chips.emplace_back(Instantiate(_chipTemplate, _contentRoot));
      _chips.back()->Init(type, stage, value, interactable ? remove : nullptr);
      // A group's chip already speaks for the whole stage: cost 2, 3 and 4 give one chip, "2-4". A
      // tap on it raises the first value, here 2.
      if (stage.GroupStage) break;
    }
  }
  UpdateVisibility();
}

void CurrentFiltersScrollView::UpdateVisibility() {
  _wrapper->SetActive(!_chips.empty());
}

/*
 * Gives each skin a set of sort keys, sorts once by all of them, then cuts the result into
 * sections wherever a new label turns up. KeysOf holds what differs between the groupings, so the
 * sorting and cutting are the same for each. TrimLockedSkins is a later step for sets and relies
 * on the order made here, owned skins first.
 */
#include "collection/skins/SkinSections.h"

#include "data/cards/CardDatabaseService.h"
#include "data/cards/CardUtilities.h"
#include "data/filters/CardGroupingControl.h"
#include "protocol/collection/CardCosmeticDatabase.h"

namespace {
/// A skin with all that it is sorted by.
struct SortedSkin {
  // Points into the vector that GetCosmeticGroups was given, which must not grow or shrink until
  // the skins have been moved out.
  CosmeticPlayerInfo* skin;
  // Zero means that the skin belongs to no group and is left out.
  int32_t group = 0;
  /// Groups stand by this, then by their labels.
  int32_t groupPlace = 0;
  std::string label;
  // The order within a group. The name is only a view, so the card's record must outlive the
  // sorting.
  std::tuple<int32_t, int32_t, std::string_view, int32_t> place;
};

SortedSkin KeysOf(CosmeticPlayerInfo& skin, WardrobeSorts sort, const CardDbRecord& card,
                  const CardCosmeticDatabase& wardrobe) {
  const CardCosmeticDbRecord& record = skin.Record;
  const int32_t rarestFirst = -record.Rarity;
  const int32_t classPlace =
      CardGroupingControl::DesignedCardClassFunction(int32_t(card.card_class));
  switch (sort) {
    case WardrobeSorts::Rarity:
      return {&skin,
              record.Rarity,
              record.Rarity,
              wardrobe.GetRarityName(record.Rarity),
              {rarestFirst, classPlace, card.name, 0}};
    case WardrobeSorts::Class:
      return {&skin,
              int32_t(card.card_class),
              classPlace,
              CardUtilities::GetNameFromCardClass(card.card_class),
              {0, 0, card.name, rarestFirst}};
    case WardrobeSorts::Friend:
      return {&skin, record.CardId, 0, card.name, {0, 0, card.name, rarestFirst}};
    case WardrobeSorts::Set:
      break;
  }
  return {&skin,
          std::max(record.SetId, 0),
          0,
          wardrobe.GetSet(record.SetId).Name,
          {!skin.IsUnlocked, 0, card.name, 0}};
}
}  // namespace

std::vector<SkinSection> GetCosmeticGroups(std::vector<CosmeticPlayerInfo> skins,
                                           WardrobeSorts sort, const CardDatabaseService& cards,
                                           const CardCosmeticDatabase& wardrobe) {
  std::vector<SortedSkin> sorted;
  for (CosmeticPlayerInfo& skin : skins) {
    SortedSkin keys = KeysOf(skin, sort, cards.GetRecord(skin.Record.CardId), wardrobe);
    if (keys.group != 0) sorted.push_back(std::move(keys));
  }
  std::ranges::stable_sort(sorted, {}, [](const SortedSkin& each) {
    return std::tie(each.groupPlace, each.label, each.group, each.place);
  });

  std::vector<SkinSection> sections;
  for (const SortedSkin& each : sorted) {
    // Looks from the back, where the section of the previous skin is. Groups with the same label
    // end up in one section, even if their ids differ.
    auto section =
        std::ranges::find(sections.rbegin(), sections.rend(), each.label, &SkinSection::Label);
    SkinSection& own =
        section == sections.rend() ? sections.emplace_back(SkinSection{each.label, {}}) : *section;
    own.Skins.push_back(std::move(*each.skin));
  }
  return sections;
}

void TrimLockedSkins(std::vector<CosmeticPlayerInfo>& set, int columns) {
  const int owned = int(std::ranges::count(set, true, &CosmeticPlayerInfo::IsUnlocked));
  // The owned skins' last row is filled up except for one place: with 4 columns and 5 owned, 4 - 1
  // - 5 % 4 = 2 locked ones may stay, 7 in all. With 3 owned there is room for none.
  const int room = columns - 1 - owned % columns;
  // The smaller number is taken so that a short set isn't lengthened with blank skins.
  set.resize(std::min(set.size(), size_t(owned + room)));
}

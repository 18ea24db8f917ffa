/*
 * Tells lists of skins how to sort and filter one skin, from its own record and, for some filters,
 * from the card and cosmetic services.
 */
#include "data/cosmetics/CosmeticPlayerInfo.h"

#include "data/cards/CardDatabaseService.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "data/filters/Filter.h"

eSortValue CosmeticPlayerInfo::SortValue() const {
  // Unlocked wins whatever the pieces say. Otherwise, with a maximum of 10, 9 pieces are
  // Incomplete and 10 are ReadyToUnlock.
  if (IsUnlocked) return eSortValue::Unlocked;
  return NumFragments < Record.MaxFragments ? eSortValue::Incomplete : eSortValue::ReadyToUnlock;
}

FilterValue CosmeticPlayerInfo::FilterStage(FilterType stageType,
                                            const CosmeticDatabaseService& cosmetics) const {
  // Fetched only by the filters that need the card.
  const auto cards = [&]() -> const CardDatabaseService& {
    return *cosmetics.GetService<CardDatabaseService>();
  };
  switch (stageType) {
    case FilterType::Class:
      return cards().GetRecord(Record.CardId).card_class;
    case FilterType::Rarity:
      return Record.Rarity;
    case FilterType::CardOwnership:
      return cards().IsCardPurchased(uint32_t(Record.CardId));
    case FilterType::CosmeticOwnership:
      return IsUnlocked;
    case FilterType::Set:
      // Every skin without a set gets the same value, -1.
      return Record.SetId > 0 ? Record.SetId : -1;
    case FilterType::CosmeticEquipped:
      return cosmetics.GetGloballyEquippedCosmeticForCard(Record.CardId).Record.CosmeticId ==
             Record.CosmeticId;
    default:
      return {};
  }
}

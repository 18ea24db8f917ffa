/*
 * Answers questions about the player's skins, their rarities and their sets from the lists in the
 * database. Results are copies, so they stay valid when the database is replaced, and changing
 * them doesn't change it.
 */
#include "protocol/collection/CardCosmeticDatabase.h"

#include <algorithm>

namespace {
// Searches from the front and compares one member of each record with the value. With duplicates
// the first one wins; without a match the caller gets a default T, not an error.
template <class T, class Value, class Member>
T First(const std::vector<T>& records, const Value& value, Member member) {
  const auto found = std::ranges::find(records, value, member);
  return found != records.end() ? *found : T();
}
}  // namespace

// Cards come in ascending id, because the map is sorted, and the skins of one card keep their
// stored order.
std::vector<CosmeticPlayerInfo> CardCosmeticDatabase::GetAllCosmetics() const {
  std::vector<CosmeticPlayerInfo> all;
  for (const auto& [card, skins] : PlayerCardCosmetics) {
    all.insert(all.end(), skins.begin(), skins.end());
  }
  return all;
}

// Filters its own copy, so locked skins stay in the database.
std::vector<CosmeticPlayerInfo> CardCosmeticDatabase::GetOwnedCosmetics() const {
  std::vector<CosmeticPlayerInfo> owned = GetAllCosmetics();
  std::erase_if(owned, [](const CosmeticPlayerInfo& skin) { return !skin.IsUnlocked; });
  return owned;
}

// An unknown id gives an empty string, the Name of a default record.
std::string CardCosmeticDatabase::GetRarityName(int32_t rarityId) const {
  return First(CosmeticRarities, rarityId, &CosmeticRarity::Id).Name;
}
CosmeticRarity CardCosmeticDatabase::GetRarity(std::string_view rarityName) const {
  return First(CosmeticRarities, rarityName, &CosmeticRarity::Name);
}
CosmeticSet CardCosmeticDatabase::GetSet(int32_t setId) const {
  return First(CosmeticSets, setId, &CosmeticSet::Id);
}
CosmeticSet CardCosmeticDatabase::GetSet(std::string_view setName) const {
  return First(CosmeticSets, setName, &CosmeticSet::Name);
}

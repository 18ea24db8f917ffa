#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "protocol/collection/CosmeticPlayerInfo.h"

struct CosmeticRarity {
  int32_t Id = 0;
  std::string Name;
};
/// Skins that belong together.
struct CosmeticSet {
  int32_t Id = 0;
  std::string Name;
  int32_t TotalCount = 0;
};

/// All skins by their cards, as the player has them. What isn't there is a default record.
struct CardCosmeticDatabase {
  std::map<int32_t, std::vector<CosmeticPlayerInfo>> PlayerCardCosmetics;
  std::vector<int32_t> GlobalCardCosmetics;  ///< worn wherever no deck says otherwise
  std::vector<CosmeticRarity> CosmeticRarities;
  std::vector<CosmeticSet> CosmeticSets;

  std::vector<CosmeticPlayerInfo> GetOwnedCosmetics() const;
  std::vector<CosmeticPlayerInfo> GetAllCosmetics() const;
  std::string GetRarityName(int32_t rarityId) const;
  CosmeticRarity GetRarity(std::string_view rarityName) const;
  CosmeticSet GetSet(int32_t setId) const;
  CosmeticSet GetSet(std::string_view setName) const;
};

#pragma once

#include <string>
#include <vector>

#include "protocol/collection/CosmeticPlayerInfo.h"

class CardDatabaseService;
struct CardCosmeticDatabase;

/// What the collection groups its skins by.
enum class WardrobeSorts : int32_t { Rarity, Class, Friend, Set };

/// Skins under one heading.
struct SkinSection {
  std::string Label;
  std::vector<CosmeticPlayerInfo> Skins;
};

/// In the order in which they are shown. Skins without a rarity, a class or a set are in no section
/// of that grouping.
std::vector<SkinSection> GetCosmeticGroups(std::vector<CosmeticPlayerInfo> skins,
                                           WardrobeSorts sort, const CardDatabaseService& cards,
                                           const CardCosmeticDatabase& wardrobe);

/// Of a set whose owned skins stand first, keeps those, and as many of the others as fill their
/// last row except for one place.
void TrimLockedSkins(std::vector<CosmeticPlayerInfo>& set, int columns);

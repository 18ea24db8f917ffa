#pragma once

#include <string>
#include <vector>

#include "protocol/collection/CosmeticPlayerInfo.h"

class CardDatabaseService;
struct CardCosmeticDatabase;

/// By what the collection groups its skins.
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

/// Of a set whose owned skins stand first, leaves those, and of the others as many as fill their
/// last row but for one place.
void TrimLockedSkins(std::vector<CosmeticPlayerInfo>& set, int columns);

#pragma once

#include "protocol/collection/CardCosmeticDbRecord.h"

/// How near the player is to a skin, in the order in which they are shown.
enum class eSortValue : int32_t { ReadyToUnlock, Unlocked, Incomplete };

/// A card's skin, and how far the player has got with it.
struct CosmeticPlayerInfo {
  CardCosmeticDbRecord Record;
  int32_t NumFragments = 0;  ///< collected, of `Record.MaxFragments`
  bool IsUnlocked = false;   ///< owned
  int32_t PremiumCurrencyCost = 0;
  int32_t PremiumCurrencyValue = 0;

  eSortValue SortValue() const;
};

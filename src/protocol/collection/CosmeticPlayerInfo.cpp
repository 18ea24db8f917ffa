/*
 * Ranks a skin by ownership first, then by its fragments.
 */
#include "protocol/collection/CosmeticPlayerInfo.h"

eSortValue CosmeticPlayerInfo::SortValue() const {
  if (IsUnlocked) return eSortValue::Unlocked;
  // With a maximum of 10, 9 fragments are Incomplete and 10 are ReadyToUnlock.
  return NumFragments < Record.MaxFragments ? eSortValue::Incomplete : eSortValue::ReadyToUnlock;
}

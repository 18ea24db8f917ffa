#pragma once

#include <limits>
#include <string>
#include <string_view>
#include <vector>

#include "protocol/collection/CardDbRecord.h"

class CardCollection;

/// Cards under one heading.
struct CardSection {
  std::string Label;
  CardList Cards;
  CardClass Class = CardClassNil;  ///< that all of them have, when they are sorted by it
};

/// Sorts cards into the labelled sections of the collection and of the deck builder.
namespace CardGroupingControl {
enum class GroupingType : int32_t {
  // "All": cards that the player hasn't discovered stand among the others, not apart.
  ClassAll,
  CostAll,
  Class,
  Cost,
  FriendPower,
  Health,
  Name,              ///< a single section
  RecentlyUnlocked,  ///< activated cards, the newest first
  CardLevel,
  Upgradeable,  ///< whether there are enough bytes for the next level
  HealthAll,
};

/// Instead of the class, cost and so on of a card that the player hasn't discovered.
inline constexpr int32_t KNotOwnedSemaphore = std::numeric_limits<int32_t>::max();
/// The highest cost with a section of its own.
inline constexpr int32_t KArbitraryCostCatch = 50;
inline constexpr std::string_view noCostKey = "N/A";
inline constexpr std::string_view noHealthKey = "N/A";

/// The place of a card class among all. Any other number stays as it is.
int32_t DesignedCardClassFunction(int32_t inClass);

/// In the order in which they are shown. `reverse` reverses the cards of each, not the sections.
std::vector<CardSection> GetCardGroups(const CardCollection& collection, GroupingType type,
                                       const CardList& inCards, bool ignoreClass, bool reverse);
}  // namespace CardGroupingControl

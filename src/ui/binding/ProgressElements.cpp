/*
 * Writes rewards, milestones and missions out as one line of text each, with enums by name and
 * lists joined by commas.
 */
#include "ui/binding/ProgressElements.h"

#include <fmt/ranges.h>

#include "engine/reflect/EnumName.h"
#include "engine/reflect/Register.h"

REGISTER_ENUM(RewardStateDataElement::RewardState, NotGranted, NotClaimed, Claimed);

std::string RewardAssetDataElement::DataToString() const {
  return fmt::format("AssetKey : {} Type : {} SubtypeID : {}", _assetKey, EnumName(_currencyType),
                     _subtypeId);
}
std::string RewardStateDataElement::DataToString() const {
  return fmt::format("RewardState: {}", EnumName(_state));
}
// Cards 3 and 7 give "CardIDs : 3, 7"; an empty list leaves nothing after the colon.
std::string MilestoneCardsDataElement::DataToString() const {
  return fmt::format("CardIDs : {}", fmt::join(_cardsIDs, ", "));
}
std::string MilestoneGameModeDataElement::DataToString() const {
  std::vector<std::string> modes;
  // The names are gathered first so that the join below works on strings, not on enum values.
  for (GameType mode : _gameMode) modes.push_back(EnumName(mode));
  return fmt::format("GameMode : {}", fmt::join(modes, ", "));
}
std::string MilestoneProsDataElement::DataToString() const {
  return fmt::format("ProIDs : {}", fmt::join(_proIDs, ", "));
}
// Gives only how many there are, not their contents.
std::string MissionsDataElement::DataToString() const {
  return fmt::format("Missions: {}", _missions.size());
}

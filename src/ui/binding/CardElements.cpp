/*
 * Writes the card data elements out as single lines of text, a selection of their fields rather
 * than the whole record.
 */
#include "ui/binding/CardElements.h"

#include <fmt/ranges.h>

#include "engine/reflect/EnumName.h"

std::string CardDataElement::DataToString() const {
  std::vector<std::string> tracks;
  // The enum values are turned into names first, so that the join below has plain strings to work
  // with. A card without tracks leaves that place empty.
  for (TrackLevelType track : Tracks()) tracks.push_back(EnumName(track));
  return fmt::format(
      "CardID: {} CosmeticID: {} Owner: {} Tracks: {} StartingHealth: {} StartingCost: {} "
      "CardFXLevel: {}",
      CardTemplateID(), CosmeticID(), EnumName(OwnerID()), fmt::join(tracks, ", "),
      StartingHealth(), StartingCost(), CardFXLevel());
}
std::string CardLevelDataElement::DataToString() const {
  return fmt::format("CardId: {} CardLevel {}", _cardId, _levelData.Level);
}
std::string CardSlotDataElement::DataToString() const {
  return "CardSlotData: " + _cardSlotData.ToString();
}
std::string ClassDataElement::DataToString() const {
  return fmt::format("Class: {}", EnumName(_class));
}
std::string PlayerCardDataElement::DataToString() const {
  return fmt::format("Level {} Bytes {} WildBytes {}", _cardData.Level, _cardData.Bytes,
                     _wildByteBalance);
}
std::string FlavorTextDataElement::DataToString() const {
  return fmt::format("FlavorTextDataElement : FlavorTexts {}", fmt::join(FlavorTexts, ", "));
}

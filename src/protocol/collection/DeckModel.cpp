/*
 * Describes and registers the deck records and implements how decks are compared, edited and
 * dressed with skins. The skins are a plain list in the metadata, searched by card id;
 * EquipCosmetic keeps it to one entry for each card by refusing a second, so changing a skin takes
 * UnequipCosmetics first and EquipCosmetic after it. Both log the resulting list.
 */
#include "protocol/collection/DeckModel.h"

#include "engine/Log.h"
#include "engine/reflect/Register.h"

REGISTER_ENUM(DeckType, Default, Pro);
BOOST_DESCRIBE_STRUCT(DeckCosmetic, (), (CosmeticId, CardId))
BOOST_DESCRIBE_STRUCT(DeckMetadata, (), (IsFavorite, DeckCosmetics))
BOOST_DESCRIBE_STRUCT(DeckModel, (),
                      (Id, Name, Description, CardIds, SuperpowerIds, ProfessionalId, Metadata,
                       IsValid, DeckType, PlayerId, Unlocked, Timestamp, InvalidReason))
BOOST_DESCRIBE_STRUCT(SelectedDeckInfo, (), (Id, Type))
REGISTER_RECORD(DeckCosmetic);
REGISTER_RECORD(DeckMetadata);
REGISTER_RECORD(DeckModel);
REGISTER_RECORD(SelectedDeckInfo);

namespace {
// Joins the entries for the log, with a comma before each one but the first; an empty list gives
// an empty text.
std::string TextOf(const std::vector<DeckCosmetic>& cosmetics) {
  std::string text;
  for (const DeckCosmetic& each : cosmetics) text += (text.empty() ? "" : ",") + each.ToString();
  return text;
}

// A template so that it serves const and mutable lists alike, and returns the matching kind of
// iterator. The end iterator means that the card has no entry.
template <class Cosmetics>
auto Find(Cosmetics& cosmetics, int32_t cardId) {
  return std::find_if(cosmetics.begin(), cosmetics.end(),
                      [&](const DeckCosmetic& each) { return each.CardId == cardId; });
}
}  // namespace

std::string DeckCosmetic::ToString() const {
  return fmt::format("DeckCosmetic (CardId: {}, CosmeticId: {})", CardId, CosmeticId);
}

// The id alone doesn't settle it: deck 5 of type Default and deck 5 of type Pro are different
// decks.
bool DeckModel::Equals(const DeckModel& other) const {
  return Id == other.Id && DeckType == other.DeckType && PlayerId == other.PlayerId;
}

// Skins are compared as a list too, so the same skins equipped in another order count as a change.
bool DeckModel::DoesMatchPlayerFeaturewise(const DeckModel& otherDeck) const {
  return Id == otherDeck.Id && Name == otherDeck.Name &&
         ProfessionalId == otherDeck.ProfessionalId && CardIds == otherDeck.CardIds &&
         Metadata.DeckCosmetics == otherDeck.Metadata.DeckCosmetics;
}

const std::vector<int32_t>& DeckModel::ChosenSuperpowers() const {
  // Static, because the method returns a reference, which must outlive the call.
  static const std::vector<int32_t> none;
  return SuperpowerIds ? *SuperpowerIds : none;
}

void DeckModel::TakeEdited(const DeckModel& edited) {
  // Must be read before the assignment, which overwrites the whole metadata. The skins in it are
  // meant to come from the edited deck; only the star is put back.
  const bool isFavorite = Metadata.IsFavorite;
  *this = edited;
  Metadata.IsFavorite = isFavorite;
}

DeckCosmetic DeckModel::GetDeckCosmetic(int32_t inCardId) const {
  const auto found = Find(Metadata.DeckCosmetics, inCardId);
  // The id is -1 and not 0, since 0 is a valid choice: the card's default look. IsValid is
  // therefore false for the result.
  return found != Metadata.DeckCosmetics.end() ? *found : DeckCosmetic{-1, inCardId};
}

void DeckModel::UnequipCosmetics(int32_t inCardId) {
  if (inCardId < 0) {
    LogError("Attempting to unequip deck cosmetic with invalid card id?");
    return;
  }
  // Taken before the erasure, as the log shows the list before and after.
  const std::string before = TextOf(Metadata.DeckCosmetics);
  const size_t removed = std::erase_if(
      Metadata.DeckCosmetics, [&](const DeckCosmetic& each) { return each.CardId == inCardId; });
  LogInfo(
      "Removed {} cosmetics. Cosmetics prior to call: {}, request was to remove cosmetics "
      "affiliated with card: {}. New cosmetics list: {}",
      removed, before, inCardId, TextOf(Metadata.DeckCosmetics));
}

void DeckModel::EquipCosmetic(const DeckCosmetic& inDeckCosmetic) {
  if (Find(Metadata.DeckCosmetics, inDeckCosmetic.CardId) != Metadata.DeckCosmetics.end()) {
    LogInfo("Cosmetic already equipped for card {}.", inDeckCosmetic.CardId);
    return;
  }
  Metadata.DeckCosmetics.push_back(inDeckCosmetic);
  LogInfo("Equipped {} cosmetic. New cosmetics list: {}", inDeckCosmetic.ToString(),
          TextOf(Metadata.DeckCosmetics));
}

// Negative puts this deck first: with timestamps 200 here and 100 in the other, the result is -1.
// Equal timestamps give 0.
int DeckModel::CompareTo(const DeckModel& other) const {
  return other.Timestamp < Timestamp ? -1 : Timestamp < other.Timestamp ? 1 : 0;
}

#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "engine/device/DateTime.h"

/// Whose decks they are.
enum class DeckType : uint32_t {
  Default,  ///< the player's own: "My Decks"
  Pro,      ///< ready-made: "Tavo Tech"
};

/// The skin that a deck uses for one of its cards.
struct DeckCosmetic {
  int32_t CosmeticId = 0;
  int32_t CardId = 0;

  bool IsValid() const { return CardId > 0 && CosmeticId >= 0; }
  /// The card's default look.
  bool IsDefault() const { return CardId > 0 && CosmeticId == 0; }
  std::string ToString() const;
  bool operator==(const DeckCosmetic&) const = default;
};

struct DeckMetadata {
  bool IsFavorite = false;
  std::vector<DeckCosmetic> DeckCosmetics;  ///< at most one for each card
};

/// A deck: its cards, its pro with superpowers, and how the player arranged it. The server owns all
/// decks; screens change copies and send them. The default one, with id 0, stands for none.
struct DeckModel {
  static constexpr int32_t MaxCards = 12;

  uint32_t Id = 0;
  std::string Name;
  std::string Description;
  std::vector<int32_t> CardIds;
  std::optional<std::vector<int32_t>> SuperpowerIds;  ///< none: its pro's default ones
  int32_t ProfessionalId = 0;
  DeckMetadata Metadata;
  bool IsValid = false;  ///< it can be played; else see `InvalidReason`
  ::DeckType DeckType = ::DeckType::Default;
  uint32_t PlayerId = 0;
  bool Unlocked = false;
  DateTime Timestamp;
  std::string InvalidReason;

  /// Whether it is the same deck, whatever was changed in it.
  bool Equals(const DeckModel& other) const;
  /// Whether the player would find anything changed. The order of cards counts.
  bool DoesMatchPlayerFeaturewise(const DeckModel& otherDeck) const;
  /// Takes over all that an `UpdateDeckRequest` can change. The star has a request of its own,
  /// which may have overtaken that one.
  void TakeEdited(const DeckModel& edited);
  const std::string& GetAssetName() const { return Name; }
  /// Also empty while it has its pro's default ones.
  const std::vector<int32_t>& ChosenSuperpowers() const;

  /// The skin for this card; `CosmeticId` -1 when the deck has none for it.
  DeckCosmetic GetDeckCosmetic(int32_t inCardId) const;
  void UnequipCosmetics(int32_t inCardId);
  /// Takes no second one for the same card: unequip the first.
  void EquipCosmetic(const DeckCosmetic& inDeckCosmetic);

  /// Sorts the newest first.
  int CompareTo(const DeckModel& other) const;
};

/// Names a deck.
struct SelectedDeckInfo {
  uint32_t Id = 0;
  DeckType Type = DeckType::Default;

  bool Equals(const DeckModel& deck) const { return Id == deck.Id && Type == deck.DeckType; }
  bool operator==(const SelectedDeckInfo&) const = default;
};

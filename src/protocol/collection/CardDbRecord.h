#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "protocol/board/CardPlaces.h"
#include "protocol/collection/CardKinds.h"

struct CardAbilityTrigger {
  AbilityTrigger trigger = AbilityTrigger::AbilityTriggerNil;
  /// To which cards it reacts.
  CardClass card_class_filter = CardClassNil;
  int32_t card_owner_filter = 0;
  std::vector<CardType> card_type_filter;
};

struct ClientCardAbilityInformation {
  std::string Name;  ///< of a `CardAbilities` value
  std::vector<CardAbilityTrigger> Triggers;
};

/// What a card's level rewards refer to.
struct CardLevelMetadata {
  int32_t ProfileTheme = 0;
};

/// A card as it stands in the catalogue. The default one, with id 0, stands for none.
struct CardDbRecord {
  /// Of a card whose face the client may not know.
  static constexpr int32_t kHiddenId = -1;

  int32_t card_template_id = 0;
  bool active = false;
  std::string name;
  std::string canonical_name;  ///< the internal one, from which asset keys are made
  CardType card_type = CardType::Nil;
  CardClass card_class = CardClassNil;
  bool is_legendary = false;
  bool is_discoverable = false;
  // What the designers think of it, up to 500.
  int32_t rating_collection = 0;
  int32_t rating_damage = 0;
  int32_t rating_draw = 0;
  int32_t rating_wtf = 0;
  // At the start of a match.
  int32_t cost = 0;
  int32_t health = 0;
  std::string description;
  std::vector<TrackLevelType> PlayableTrackLevels;
  std::vector<ClientCardAbilityInformation> AbilityData;
  uint32_t ActivationCost = 0;
  uint32_t CreditCost = 0;
  std::string Tagline;
  std::string FlavorText1;
  std::string FlavorText2;
  std::optional<CardLevelMetadata> card_level_metadata;

  int32_t GetId() const { return card_template_id; }
  /// "CardSprites/Spike"
  std::string GetSpriteAssetPath() const;
  /// "Duvo"
  std::string GetCanonicalClassName() const;
  std::string ToString() const;
};

/// Cards to look at now: the catalogue, or whoever holds them, may replace them at the next event.
/// Keep ids.
using CardList = std::vector<const CardDbRecord*>;

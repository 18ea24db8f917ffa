/*
 * Describes the catalogue's card record and its nested parts for reflection, and derives the asset
 * path, class name and log text from a record.
 */
#include "protocol/collection/CardDbRecord.h"

#include "engine/reflect/Register.h"

// The static constant kHiddenId isn't listed: it belongs to the type and not to a single record.
BOOST_DESCRIBE_STRUCT(CardAbilityTrigger, (),
                      (trigger, card_class_filter, card_owner_filter, card_type_filter))
BOOST_DESCRIBE_STRUCT(ClientCardAbilityInformation, (), (Name, Triggers))
BOOST_DESCRIBE_STRUCT(CardLevelMetadata, (), (ProfileTheme))
BOOST_DESCRIBE_STRUCT(CardDbRecord, (),
                      (card_template_id, active, name, canonical_name, card_type, card_class,
                       is_legendary, is_discoverable, rating_collection, rating_damage, rating_draw,
                       rating_wtf, cost, health, description, PlayableTrackLevels, AbilityData,
                       ActivationCost, CreditCost, Tagline, FlavorText1, FlavorText2,
                       card_level_metadata))
REGISTER_RECORD(CardAbilityTrigger);
REGISTER_RECORD(ClientCardAbilityInformation);
REGISTER_RECORD(CardLevelMetadata);
REGISTER_RECORD(CardDbRecord);

// Built from canonical_name and not from name, so changing the name that is displayed leaves the
// path alone.
std::string CardDbRecord::GetSpriteAssetPath() const {
  return "CardSprites/" + canonical_name;
}

// A record without a class gives "Nil", since the prefix is cut from CardClassNil as well.
std::string CardDbRecord::GetCanonicalClassName() const {
  return ShortNameOf(card_class);
}

std::string CardDbRecord::ToString() const {
  return fmt::format("cardDbRecord (id: {}, name: {})", card_template_id, canonical_name);
}

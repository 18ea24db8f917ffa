#include "protocol/collection/CardDbRecord.h"

#include "data/cards/CardUtilities.h"
#include "data/filters/CardCollection.h"
#include "data/filters/Filter.h"
#include "engine/device/Alphabet.h"
#include "engine/reflect/EnumName.h"
#include "engine/reflect/Register.h"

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

namespace {
ComparableList<CardAbilities> KeywordsOf(const CardDbRecord& card) {
  ComparableList<CardAbilities> keywords;
  for (const ClientCardAbilityInformation& ability : card.AbilityData) {
    CardAbilities keyword = CardAbilities::UnknownAbility;
    EnumFromName(ability.Name, keyword);
    keywords.Contents.push_back(keyword);
  }
  return keywords;
}

ComparableList<AbilityTrigger> TriggersOf(const CardDbRecord& card) {
  ComparableList<AbilityTrigger> triggers;
  for (const ClientCardAbilityInformation& ability : card.AbilityData) {
    for (const auto& each : ability.Triggers) triggers.Contents.push_back(each.trigger);
  }
  return triggers;
}
}  // namespace

std::string CardDbRecord::GetSpriteAssetPath() const {
  return "CardSprites/" + canonical_name;
}

std::string CardDbRecord::GetCanonicalClassName() const {
  return CardUtilities::GetNameFromCardClass(card_class);
}

std::string CardDbRecord::ToString() const {
  return fmt::format("cardDbRecord (id: {}, name: {})", card_template_id, canonical_name);
}

FilterValue CardDbRecord::FilterStage(FilterType stageType,
                                      const CardCollection& collection) const {
  switch (stageType) {
    case FilterType::Class:
      return card_class;
    case FilterType::CardOwnership:
      return collection.IsCardPurchased(uint32_t(card_template_id));
    case FilterType::CardType:
      return card_type;
    case FilterType::Cost:
      return cost;
    case FilterType::Health:
      return health;
    case FilterType::PlayBoundary:
      return ComparableList<TrackLevelType>{PlayableTrackLevels, ""};
    case FilterType::Keyword:
      return KeywordsOf(*this);
    case FilterType::Trigger:
      return TriggersOf(*this);
    case FilterType::Text:
      return Alphabet::ToLower(name + ' ' + GetCanonicalClassName() + ' ' + description);
    default:
      return {};
  }
}

// What cards, decks and skins show to a filter.

#include <re2/re2.h>

#include "data/cards/CardDatabaseService.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "data/decks/DeckDatabaseService.h"
#include "data/filters/Filter.h"
#include "engine/device/Alphabet.h"
#include "engine/device/Texts.h"
#include "engine/reflect/EnumName.h"
#include "protocol/collection/DeckModel.h"

namespace {
ComparableList<CardAbilities> KeywordsOf(const CardDbRecord& card) {
  ComparableList<CardAbilities> keywords;
  for (const ClientCardAbilityInformation& ability : card.AbilityData) {
    // Set before the call, since the result of `EnumFromName` isn't looked at and the value is
    // pushed either way.
    CardAbilities keyword = CardAbilities::UnknownAbility;
    EnumFromName(ability.Name, keyword);
    keywords.Contents.push_back(keyword);
  }
  return keywords;
}

ComparableList<AbilityTrigger> TriggersOf(const CardDbRecord& card) {
  ComparableList<AbilityTrigger> triggers;
  for (const ClientCardAbilityInformation& ability : card.AbilityData) {
    // Repeats stay in, because a group matches as soon as one value is shared.
    for (const auto& each : ability.Triggers) triggers.Contents.push_back(each.trigger);
  }
  return triggers;
}

/// Every language writes what cards show as an icon in English, but players look for its name.
std::string NameIcons(std::string text) {
  // Compiled once for all cards. The optional s takes in the singular, and a whole "Tavos" is
  // matched with its s, so it doesn't become "Tavoss".
  static const re2::RE2 kHealth("Health"), kCoins("Coins?"), kTavos("Tavos?");
  re2::RE2::GlobalReplace(&text, kHealth, Texts::Get("card.keyword.Health"));
  re2::RE2::GlobalReplace(&text, kCoins, Texts::Get("card.keyword.Coins"));
  re2::RE2::GlobalReplace(&text, kTavos, "Tavos");
  return text;
}

/// As the server writes them, and as the player reads them: even across what is bold there.
std::string WordsOf(const CardDbRecord& card) {
  // Spaces keep the last word of one part from running into the next.
  std::string words = card.name + ' ' + card.GetCanonicalClassName() + ' ' + card.description;
  if (const std::string* read = Texts::Translation(card.description)) {
    words += ' ' + NameIcons(*read);
    // Other languages inflect the verb, so "ziehen" isn't in "Zieh eine Karte".
    if (card.description.find("Draw") != std::string::npos) {
      words += ' ' + Texts::Get("card.keyword.Draw");
    }
  }
  // Markup is cut out last, from both languages at once, and leaves no gap: with bold marks around
  // the 3 of "Deal 3 damage", a search for "3 damage" still finds it.
  static const re2::RE2 kMarkup("<[^>]*>");
  re2::RE2::GlobalReplace(&words, kMarkup, "");
  return words;
}
}  // namespace

// Ownership is asked of `collection`; the rest comes from the record. A type that isn't listed
// gives no answer, so a stage of that type with values turns the card down.
FilterValue FilterValueOf(const CardDbRecord& card, FilterType stageType,
                          const CardCollection& collection) {
  switch (stageType) {
    case FilterType::Class:
      return card.card_class;
    case FilterType::CardOwnership:
      return collection.IsCardPurchased(uint32_t(card.card_template_id));
    case FilterType::CardType:
      return card.card_type;
    case FilterType::Cost:
      return card.cost;
    case FilterType::Health:
      return card.health;
    case FilterType::PlayBoundary:
      // As a group, a card with several levels matches when one of them is asked for.
      return ComparableList<TrackLevelType>{card.PlayableTrackLevels, ""};
    case FilterType::Keyword:
      return KeywordsOf(card);
    case FilterType::Trigger:
      return TriggersOf(card);
    case FilterType::Text:
      return Alphabet::ToLower(WordsOf(card));
    default:
      return {};
  }
}

// `decks` serves the name alone, through `ShownName`; the other answers stand in the deck itself.
FilterValue FilterValueOf(const DeckModel& deck, FilterType stageType,
                          const DeckDatabaseService& decks) {
  switch (stageType) {
    case FilterType::Text:
      return Alphabet::ToLower(decks.ShownName(deck));
    case FilterType::Pro:
      return deck.ProfessionalId;
    case FilterType::DeckType:
      return deck.DeckType;
    case FilterType::Favorite:
      return deck.Metadata.IsFavorite;
    default:
      return {};
  }
}

FilterValue FilterValueOf(const CosmeticPlayerInfo& skin, FilterType stageType,
                          const CosmeticDatabaseService& cosmetics) {
  // Fetched when called, so just the types that ask about the skin's card, its class and its
  // ownership, look up the service.
  const auto cards = [&]() -> const CardDatabaseService& {
    return *cosmetics.GetService<CardDatabaseService>();
  };
  switch (stageType) {
    case FilterType::Class:
      return cards().GetRecord(skin.Record.CardId).card_class;
    case FilterType::Rarity:
      return skin.Record.Rarity;
    case FilterType::CardOwnership:
      return cards().IsCardPurchased(uint32_t(skin.Record.CardId));
    case FilterType::CosmeticOwnership:
      return skin.IsUnlocked;
    case FilterType::Set:
      // -1 equals `Filter::WILDCARD`, which `Filter::Passes` turns down as an answer. A skin with
      // the SetId 0 therefore fails a set stage with values, even one that only excludes.
      return skin.Record.SetId > 0 ? skin.Record.SetId : -1;
    case FilterType::CosmeticEquipped:
      // The skin counts as equipped when it is the very one that the service reports for its card.
      return cosmetics.GetGloballyEquippedCosmeticForCard(skin.Record.CardId).Record.CosmeticId ==
             skin.Record.CosmeticId;
    default:
      return {};
  }
}

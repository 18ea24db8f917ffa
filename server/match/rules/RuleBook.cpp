/*
 * Joins card records with their abilities and answers questions about them. The constructor sorts
 * the cards by id, and Find depends on that order.
 */
#include "server/match/rules/RuleBook.h"

#include <algorithm>

namespace server::match {

// A field left at 0 or Nil asks for nothing, so an empty kind fits each card.
bool PrintedCard::Is(const CardKind& kind) const {
  return (kind.id == 0 || kind.id == Id()) &&
         (kind.cardClass == CardClassNil || kind.cardClass == record.card_class) &&
         (kind.type == CardType::Nil || kind.type == record.card_type);
}

bool PrintedCard::Has(When when) const {
  return std::ranges::find(abilities, when, &Ability::when) != abilities.end();
}

bool PrintedCard::FitsOn(Floor floor) const {
  return std::ranges::count(record.PlayableTrackLevels, LevelOf(floor)) != 0;
}

TrackLevelType LevelOf(Floor floor) {
  return floor == Floor::Basement ? TrackLevelBasement : TrackLevelType(int(floor) + 1);
}

RuleBook::RuleBook(std::vector<CardDbRecord> cards, const Abilities& abilities,
                   MatchSettings settings)
    : _settings(std::move(settings)) {
  for (CardDbRecord& record : cards) {
    PrintedCard& card = _cards.emplace_back(PrintedCard{.record = std::move(record)});
    const auto own = abilities.Cards.find(card.Id());
    if (own != abilities.Cards.end()) card.abilities = own->second;
  }
  // Must come after the last card is added. Sorting moves cards, so pointers to them may be taken
  // only from then on.
  std::ranges::sort(_cards, {}, &PrintedCard::Id);
}

const PrintedCard* RuleBook::Find(int id) const {
  const auto found = std::ranges::lower_bound(_cards, id, {}, &PrintedCard::Id);
  // lower_bound gives the first id not below the wanted one, so it must still be compared.
  return found != _cards.end() && found->Id() == id ? &*found : nullptr;
}

}  // namespace server::match

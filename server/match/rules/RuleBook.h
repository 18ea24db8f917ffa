#pragma once

#include <span>
#include <string_view>
#include <vector>

#include "protocol/collection/CardDbRecord.h"
#include "protocol/match/MatchSettings.h"
#include "server/match/rules/Ability.h"

namespace server::match {

/// A card as it is printed, and what it does.
struct PrintedCard {
  CardDbRecord record;
  std::vector<Ability> abilities;

  int Id() const { return record.card_template_id; }
  bool IsFriend() const { return record.card_type == CardType::Friend; }
  bool IsSuperpower() const { return record.card_type == CardType::Superpower; }
  bool Is(const CardKind& kind) const;
  bool Has(When when) const;
  bool FitsOn(Floor floor) const;
};

/// The client's name for a floor.
TrackLevelType LevelOf(Floor floor);

/// All cards, and the numbers of the rules. Matches point into it, so it never changes: other cards
/// make another book.
class RuleBook {
 public:
  RuleBook(std::vector<CardDbRecord> cards, const Abilities& abilities, MatchSettings settings);
  RuleBook(const RuleBook&) = delete;

  const MatchSettings& Settings() const { return _settings; }
  /// By id.
  std::span<const PrintedCard> Cards() const { return _cards; }
  /// Null: there is none.
  const PrintedCard* Find(int id) const;

 private:
  std::vector<PrintedCard> _cards;
  MatchSettings _settings;
};

}  // namespace server::match

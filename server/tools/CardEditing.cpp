/*
 * Shows cards to developers as forms, takes edited forms back and can drop the edits again.
 * DescribeCard turns a card's record and abilities into fields. UpdateCard goes the other way:
 * TakeRecord and TakeAbility read and check the whole form, and only then are both parts stored
 * under the card's id. After an update or a drop, TellCatalogue sends the cards to the players who
 * are connected.
 */
#include <boost/json/parse.hpp>

#include "engine/reflect/EnumName.h"
#include "protocol/collection/CardCommands.h"
#include "protocol/devtools/CardEditorCommands.h"
#include "protocol/devtools/DeveloperCommands.h"
#include "server/Service.h"
#include "server/match/Hall.h"
#include "server/match/Plan.h"
#include "server/services/Cards.h"
#include "server/tools/Forms.h"

namespace server {
namespace {
using match::Ability;
using match::Effect;

// A card lies in two places, its record here and its abilities in the next one, under the same id.
// Dropping edits has to cover both, or a record would be left with abilities that don't belong to
// it.
const std::string kCardPlace = "/GetClientCardsResponse/Cards";
const std::string kAbilityPlace = "/Abilities/Cards";
/// Of costs, Health and what abilities give: more would only make a match endless.
constexpr int kLargestCardNumber = 99;

/// What an ability does is its type in the editor, and so none of its fields.
std::vector<FieldMetadata> FieldsOf(const Ability& ability, forms::Defaults& defaults) {
  std::vector<FieldMetadata> fields = forms::Show(TypeOf<Ability>(), &ability, defaults);
  // The member is called does, but Show raises the first letter of each name, so the comparison
  // needs the capital.
  std::erase_if(fields, [](const FieldMetadata& field) { return field.Name == "Does"; });
  return fields;
}

GetCardMetaDataResponse DescribeCard(Player& player, const GetCardMetaDataRequest& request) {
  const match::PrintedCard* card = player.GetHall().GetCatalogue().book.Find(request.CardId);
  if (!card) throw std::out_of_range(fmt::format("there is no card {}", request.CardId));
  GetCardMetaDataResponse answer;
  answer.CardMetadata = forms::Show(TypeOf<CardDbRecord>(), &card->record, answer.DefaultObjects);
  for (const Ability& ability : card->abilities) {
    answer.AbilityMetadata.push_back(
        {EnumName(ability.does), FieldsOf(ability, answer.DefaultObjects)});
  }
  // Each effect gets the fields of an untouched Ability, so the editor has something to begin with
  // when one is added.
  for (const EnumValue& effect : TypeOf<Effect>().values) {
    answer.DefaultAbilities[std::string(effect.name)] = FieldsOf({}, answer.DefaultObjects);
  }
  return answer;
}

// Both ends are allowed: with a least of 1, the numbers 1 and 99 pass, while 0 and 100 are
// refused.
void CheckCardNumber(const char* name, int number, int least) {
  if (number >= least && number <= kLargestCardNumber) return;
  throw forms::Refusal(fmt::format("{} has to be from {} to {}.", name, least, kLargestCardNumber));
}

CardDbRecord TakeRecord(const std::vector<FieldMetadata>& form, const match::RuleBook& book) {
  CardDbRecord record;
  // The record starts out fresh, so a field that the form leaves out gets its default and not what
  // the card had before.
  forms::Take(form, TypeOf<CardDbRecord>(), &record);
  if (const match::PrintedCard* before = book.Find(record.card_template_id)) {
    // For a known card this replaces whatever the form said about it; the rest of the old record
    // isn't carried over.
    record.card_level_metadata = before->record.card_level_metadata;
  }
  const bool isFriend = record.card_type == CardType::Friend;
  if (record.card_template_id <= 0) throw forms::Refusal("A card needs an id above 0.");
  if (record.name.empty() || record.canonical_name.empty())
    throw forms::Refusal("A card needs its names.");
  if (record.card_type == CardType::Nil) throw forms::Refusal("A card needs a type.");
  if (isFriend && record.PlayableTrackLevels.empty())
    throw forms::Refusal("A Friend needs a floor.");
  CheckCardNumber("Cost", record.cost, 0);
  // A Friend with 0 Health is refused, while for other types 0 is fine.
  CheckCardNumber("Health", record.health, isFriend ? 1 : 0);
  return record;
}

Ability TakeAbility(const AbilityMetadata& form, const match::RuleBook& book) {
  Ability ability;
  forms::Take(form.AbilityFields, TypeOf<Ability>(), &ability);
  // Read after the fields, so that the name decides what the ability does even if the form also
  // had a field for it.
  if (!EnumFromName(form.AbilityName, ability.does)) {
    throw forms::Refusal("There is no ability " + form.AbilityName + ".");
  }
  CheckCardNumber("Amount", ability.amount, 0);
  CheckCardNumber("UpTo", ability.upTo, 0);
  CheckCardNumber("FavouriteAmount", ability.favouriteAmount, 0);
  // Id 0 means that no card is named. The book is the one from before this edit, so a new card's
  // ability can't name the new card itself until that has been saved once.
  if (ability.card.id != 0 && !book.Find(ability.card.id)) {
    throw forms::Refusal(fmt::format("There is no card {}.", ability.card.id));
  }
  return ability;
}

/// Everybody who plays sees the change at once; running matches go on as they began.
void TellCatalogue(const Player& editor) {
  for (const auto& [uid, player] : editor.Everybody()) {
    if (player->IsConnected()) player->Send(CardsOf(*player));
  }
}

AddOrUpdateCardResponse UpdateCard(Player& player, const AddOrUpdateCardRequest& request) {
  const match::RuleBook& book = player.GetHall().GetCatalogue().book;
  CardDbRecord record;
  std::vector<Ability> abilities;
  // Everything is read and checked before the first Edit, so a refusal in the last ability still
  // leaves the stored card as it was.
  try {
    record = TakeRecord(request.CardMetadata, book);
    for (const auto& form : request.AbilityMetadata) abilities.push_back(TakeAbility(form, book));
  } catch (const forms::Refusal& refusal) {
    return {.Err = refusal.what()};
  }
  GameData& data = player.GetHall().EditData();
  data.Edit(kCardPlace, record.card_template_id, boost::json::parse(ToJson(record)));
  // Written even when the list is empty, so that taking away a card's last ability is stored too.
  data.Edit(kAbilityPlace, record.card_template_id, boost::json::parse(ToJson(abilities)));
  TellCatalogue(player);
  return {.Success = true, .CardDbRecord = record};
}

/// Here "dev" is the cards with their edits, and the other two are the cards of the files.
SynchronizeCardDatabaseResponse CopyCards(Player& player,
                                          const SynchronizeCardDatabaseRequest& request) {
  for (const std::string& name : {request.FromEnv, request.ToEnv}) {
    if (name != "dev" && name != "staging" && name != "production") {
      return {.Err = "There is no environment " + name + "."};
    }
  }
  if (request.FromEnv == "dev" && request.ToEnv != "dev") {
    return {.Err = "The cards of " + request.ToEnv +
                   " are those of the files, which this server never writes."};
  }
  // This is the only direction that changes anything. From "staging" to "production", or from
  // "dev" to "dev", nothing is done and success is reported.
  if (request.FromEnv != "dev" && request.ToEnv == "dev") {
    player.GetHall().EditData().DropEdits(kCardPlace);
    player.GetHall().EditData().DropEdits(kAbilityPlace);
    TellCatalogue(player);
  }
  return {.Success = true};
}

const Service cardEditing{ForDevelopers{}, DescribeCard, UpdateCard, CopyCards};
}  // namespace
}  // namespace server

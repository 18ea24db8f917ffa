/*
 * Describes a card in a match for reflection and works out its current cost and health. Both start
 * at 0 and are filled from the catalogue's record by the getter that first needs them.
 */
#include "protocol/board/CardData.h"

#include "engine/reflect/EnumName.h"
#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(CardInteractionState, (), (IsDraggable, IsSelectable, IsPlayable))
BOOST_DESCRIBE_STRUCT(CardData, (),
                      (id, card_db_record, card_slot, owner_id, current_health, current_cost,
                       InteractionState, is_limited, is_glitched, is_fractured, is_being_destroyed,
                       has_been_triggered, bloomify_count, draft_pair, temp_card_db_record,
                       Cosmetic, CardFXLevel))
REGISTER_RECORD(CardInteractionState);
REGISTER_RECORD(CardData);

// Isn't const because it stores what it finds. With a record cost of 3 and current_cost 0, the
// first call writes 3 and returns it; replacing card_db_record afterwards doesn't change the
// answer.
int32_t CardData::GetCurrentCoinCost() {
  if (current_cost == 0) current_cost = card_db_record.cost;
  return current_cost;
}

int32_t CardData::GetCurrentHealth() {
  if (current_health == 0) current_health = card_db_record.health;
  return current_health;
}

// Being const, it can't call the getters and prints current_health as it stands, so hp reads 0
// until a health has been set or GetCurrentHealth has run.
std::string CardData::ToString() const {
  return fmt::format("cardData (id: {}, {}, {}, owner: {}, hp: {})", id, card_db_record.ToString(),
                     card_slot.ToString(), EnumName(owner_id), current_health);
}

/*
 * Builds the CardData for a record, placed in a deck display slot; without a copy owned by the
 * player, CardFXLevel keeps its default.
 */
#include "collection/grid/DisplayCard.h"

#include "core/ServiceLocator.h"
#include "data/cards/CardDatabaseService.h"

CardData DisplayCard(const Component& context, const CardDbRecord& record) {
  CardData card{.card_db_record = record};
  card.card_slot.location_type = CardLocationType::InDeckDisplayPlayer0;
  const auto* cards = context.GetService<CardDatabaseService>();
  if (const PlayerCardData* copy = cards->FindPlayerCard(uint32_t(record.card_template_id))) {
    card.CardFXLevel = copy->Unlocks.GetShaderLevel();
  }
  return card;
}

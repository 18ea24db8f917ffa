#pragma once

#include <cstdint>
#include <vector>

#include "engine/device/DateTime.h"
#include "protocol/collection/CardLevelData.h"
#include "protocol/collection/PlayerCardData.h"

/// What filters and sections ask about the player's cards. The card database answers.
class CardCollection {
 public:
  virtual ~CardCollection() = default;

  virtual bool IsCardDiscovered(uint32_t inCardTemplateId) const = 0;
  virtual bool IsCardPurchased(uint32_t inCardTemplateId) const = 0;
  /// The first date of the calendar when the player hasn't activated it.
  virtual DateTime GetPurchasedDateTime(uint32_t inCardTemplateId) const = 0;
  /// The player's copy, or null.
  virtual const PlayerCardData* FindPlayerCard(uint32_t inCardTemplateId) const = 0;
  /// All levels that cards can reach, the lowest first.
  virtual const std::vector<CardLevelData>& GetCardLevels() const = 0;
};

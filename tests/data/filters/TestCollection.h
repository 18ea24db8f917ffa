/*
 * Lets a test play a player's collection: it fills the public maps and the vector, and the
 * CardCollection overrides answer straight from them.
 */
#pragma once

#include "data/filters/CardCollection.h"

/// What a player has, written down.
struct TestCollection : CardCollection {
  std::map<uint32_t, PlayerCardData> cards;
  std::map<uint32_t, DateTime> dates;
  std::vector<CardLevelData> levels;

  bool IsCardDiscovered(uint32_t id) const override {
    return cards.contains(id) && cards.at(id).Researched;
  }
  bool IsCardPurchased(uint32_t id) const override {
    return cards.contains(id) && cards.at(id).Activated;
  }
  DateTime GetPurchasedDateTime(uint32_t id) const override {
    return dates.contains(id) ? dates.at(id) : DateTime();
  }
  // The pointer leads into the map itself, so it holds only as long as that entry does.
  const PlayerCardData* FindPlayerCard(uint32_t id) const override {
    return cards.contains(id) ? &cards.at(id) : nullptr;
  }
  const std::vector<CardLevelData>& GetCardLevels() const override { return levels; }
};

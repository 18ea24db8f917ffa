#pragma once

#include "server/GameData.h"
#include "server/Service.h"
#include "server/match/Plan.h"

namespace server::match {

/// The game's own cards, maps and decks, read once.
inline const Catalogue& RealCatalogue() {
  static const Catalogue catalogue = [] {
    GameData data("server/data", DateTime::UtcNow());
    for (const DataFile& each : Service::Files()) data.Read(each.file, each.answer);
    return Catalogue(data);
  }();
  return catalogue;
}

/// Dealt and ready for the first move.
inline State BeginBetween(uint64_t seed, const MapDbRecord& map,
                          const std::array<DeckModel, 2>& decks, Events* events = nullptr) {
  State state = NewState(RealCatalogue().book, seed);
  SetMap(state, map);
  for (Side side : kSides)
    SetDeck(state, side, decks[side].CardIds, decks[side].ChosenSuperpowers());
  Begin(state, events);
  return state;
}

}  // namespace server::match

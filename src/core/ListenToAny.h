#pragma once

#include "core/GameEventDispatcher.h"

/// For views that redraw from their services, whichever of several events has come:
///
///     ListenToAny<DeckSelected, DecksUpdated>(*this, &CurrentDeck::Refresh);
///
/// It lasts as long as `Listen` would.
template <class... Events, class C>
void ListenToAny(C& view, void (C::*refresh)()) {
  auto* bus = view.template GetService<GameEventDispatcher>();
  if (!bus) return;
  (bus->template AddListener<Events>([&view, refresh](const Events&) { (view.*refresh)(); }, &view),
   ...);
}

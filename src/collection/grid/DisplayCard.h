#pragma once

#include "protocol/board/CardData.h"

class Component;

/// A card as lists and decks show it: outside any match, with the shine that the player's copy has
/// earned.
CardData DisplayCard(const Component& context, const CardDbRecord& record);

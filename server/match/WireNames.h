#pragma once

#include "protocol/match/PlayerActions.h"
#include "server/match/rules/Ability.h"

namespace server::match {

// How the client calls the things that cards do. It finds effects and sounds by these names, which
// are also those in the card's `AbilityData`.

CardAbilities WireName(const Ability& ability);
AbilityTrigger WireName(When when);
AbilityFlavor FlavorOf(CardClass cardClass);

}  // namespace server::match

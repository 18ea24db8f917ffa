#pragma once

#include "protocol/shop/Currency.h"

namespace server {
class Player;

// What a player has of each currency. Services that sell or give say so here.

int32_t Balance(const Player& player, Currency currency);
void Earn(Player& player, Currency currency, int32_t amount);
/// False, and nothing is taken, when he can't.
bool Pay(Player& player, Currency currency, int32_t price);

}  // namespace server

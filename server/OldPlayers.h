#pragma once

namespace server {
class Player;

/// Of what is kept of players. When older data mean something other than new ones, raise it and let
/// `TakeOver` mend them.
constexpr int kPlayersVersion = 2;

/// Turns a player whom an earlier server has kept into one of today's. A service keeps an answer
/// whole, with the catalogue in it: what he has earned, chosen and begun stays his; all else is as
/// the data have it for somebody new.
void TakeOver(Player& player, const Player& somebodyNew, int version);

}  // namespace server

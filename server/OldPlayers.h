#pragma once

namespace server {
class Player;

/// Of what is kept of players. Where older data mean something else than new ones, raise it and let
/// `TakeOver` mend them.
constexpr int kPlayersVersion = 2;

/// Makes a player whom an earlier server has kept one of today's. A service keeps an answer whole,
/// with the catalogue in it: what he has earned, chosen and begun stays his, all else is as the
/// data say for somebody new.
void TakeOver(Player& player, const Player& somebodyNew, int version);

}  // namespace server

#pragma once

namespace server {
class Player;

/// Of what is kept of players. Where older data mean something else than new ones, raise it and let
/// `TakeOver` mend them.
constexpr int kPlayersVersion = 1;

/// Makes a player whom an earlier server has kept one of today's. What he owns stays his; what
/// cards, skins, pros and emotes there are, and what they do, is as the data say for somebody new.
void TakeOver(Player& player, const Player& somebodyNew, int version);

}  // namespace server

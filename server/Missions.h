#pragma once

#include <cstdint>

namespace server {
class Player;

/// What missions count, by the hundreds of their numbers; of the many kinds above, by the tens.
enum class Deed {
  Match = 1,
  Win,
  Tavo,
  FriendPlayed,
  PowerPlayed,
  CoinSpent,
  FriendLit,
  MachinePull = 90,
  CardLevel,
  Emote,
};

/// The player has done it: his missions and the event's get on.
void CountForMissions(Player& player, Deed deed, int32_t times = 1);

}  // namespace server

#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "protocol/collection/CardKinds.h"

struct GetActiveEventMissionsResponse;
struct GetActiveMissionsResponse;

namespace server {
class Player;

/// As the client is told them. The list of the deck's missions shows only a card's last one, so
/// those that can be claimed come after the others.
GetActiveMissionsResponse MissionsOf(const Player& player);
/// With new ones in place of those whose time is over, as the event's missions have them, too.
GetActiveMissionsResponse TodaysMissions(Player& player);
GetActiveEventMissionsResponse TodaysEventMissions(Player& player);

/// What missions count, by the hundreds of their numbers; of the many kinds above, by the tens.
enum class Deed {
  Match = 1,
  Win,
  Tavo,
  FriendPlayed,
  PowerPlayed,
  CoinSpent,
  FriendLit,
  CardOfClass,
  MachinePull = 90,
  CardLevel,
  Emote,
  WithCard = 100,
};

/// The player has done it: his missions and the event's advance.
void CountForMissions(Player& player, Deed deed, int32_t times = 1);

/// All that he has done in a match. Cards go by their ids.
struct MatchDeeds {
  std::map<Deed, int32_t> times;
  std::map<CardClass, int32_t> classesPlayed;
  std::map<int32_t, int32_t> cardsPlayed;
  std::map<int32_t, int32_t> tavosByCard;
  std::vector<int32_t> wonWith;  ///< his deck, if he has won
};
void CountForMissions(Player& player, const MatchDeeds& deeds);

}  // namespace server

#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/device/DateTime.h"
#include "protocol/players/ContactCommands.h"

namespace server {
class Player;

/// The people of the data. Each player has his own.
struct OtherPlayers : ICommand {
  ContactMap People;
};

/// Whom a player knows, by their ids.
struct Circle : ICommand {
  std::vector<uint32_t> Friends;
  std::vector<uint32_t> PendingSent;
  std::vector<uint32_t> PendingReceived;
  std::vector<uint32_t> RecentOpponents;
  /// When those whom he has asked to be friends answer.
  std::map<uint32_t, DateTime> Answers;
};

bool Has(const std::vector<uint32_t>& people, uint32_t id);

/// The people of the data, with what they are doing now.
ContactMap PeopleOfData(const Player& player);
/// Whom this player can meet: the people of the data, and everybody else who plays on this server.
ContactMap Others(const Player& player);
/// The same, but only these.
ContactMap Others(const Player& player, const std::vector<uint32_t>& ids);
std::optional<PlayerInfoAndStats> FindOther(const Player& player, uint32_t id);
/// Whoever doesn't want to be seen, or isn't there, is offline. Only somebody in a match with him
/// knows better.
PlayerInfoAndStats AsSeenBy(const Player& viewer, const Player& player);
/// Somebody else who plays on this server, or null.
Player* FindAccount(const Player& player, uint32_t id);
/// His friends who play on this server themselves.
std::vector<const Player*> FriendsHere(const Player& player);

/// As many letters of a name as a client's field takes. A letter may hide thousands of marks: the
/// name ends before one like that.
std::string Shorten(std::string_view name, int mostLetters);

/// Tells a player what somebody has done, or does now.
void TellAbout(Player& player, const PlayerInfoAndStats& other, ContactUpdateState what);

}  // namespace server

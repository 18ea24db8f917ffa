#pragma once

#include <fmt/format.h>

#include "server/People.h"
#include "server/Player.h"
#include "tests/harness/Phone.h"

namespace harness {
/// In place of the friends that the player has on the server: "Friend 001" and so on, all online.
inline void MakeFriends(Phone& phone, int count) {
  server::Player& player = phone.OnServer();
  auto others = player.Get<server::OtherPlayers>();
  auto circle = player.Get<server::Circle>();
  PlayerInfoAndStats person = others.People.begin()->second;
  person.Presence = {.VisibilityId = PlayerVisibility::PlayerOnline};
  circle.Friends.clear();
  for (int number = 1; number <= count; ++number) {
    person.PlayerId = uint32_t(10'000 - number);
    person.NameAndHash.Name = fmt::format("Friend {:03}", number);
    others.People[person.PlayerId] = person;
    circle.Friends.push_back(person.PlayerId);
  }
  player.Set(others);
  player.Set(circle);
}
}  // namespace harness

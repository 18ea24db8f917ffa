#pragma once

#include "server/match/Plan.h"

namespace server::match {

// What the services put the plan of a match together from.

/// With his selected deck.
Seat SeatOf(Player& player);
/// One of the data's people, played by the computer with his favourite pro and as well as his
/// rating says.
Seat SeatOf(const PlayerInfoAndStats& person, const Catalogue& catalogue);
/// The pro himself, played by the computer.
Seat SeatOfPro(int proId, Difficulty difficulty, const Catalogue& catalogue);
/// One of the data's people who isn't playing and whose rating is near this one.
Seat StrangerFor(Player& player, int rating);

/// The player in seat 0, with his deck, on any of the common maps and in front of any of his
/// wallpapers.
Plan PlanFor(Player& player, GameType type, GameMode mode);
/// Everybody drafts from the group that stands in today's carousel.
Plan PlanOfTodaysTeam(Player& player, GameType type);
/// With the map, the pros and the decks that the scenario names. None: there is no such scenario.
std::optional<Plan> PlanOfScenario(Player& player, GameType type, int scenarioId,
                                   Difficulty difficulty);

/// Whether all seats that need a deck have a valid one. If not, its people go back to the menu, and
/// read there what their decks lack.
bool Admit(const Plan& plan);
/// Seat 0 waits for an opponent of about his rating, and they play against the clock.
void Seek(Plan plan);
/// He goes back to the menu.
void Refuse(Player& player);

}  // namespace server::match

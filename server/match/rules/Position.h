#pragma once

#include <deque>
#include <string>

#include "server/match/rules/Rules.h"

namespace server::match {

/// A move by the card's name, which is looked for in the hand when the move is due.
struct ScriptedMove {
  const PrintedCard* card = nullptr;  ///< none: a pass
  Room room = kNoRoom;

  /// A pass when it can't be made.
  Move In(const State& state) const;
};

/// The middle of a day, from which a match goes on. It is written as facts with ";" between them:
///
///     hand Spike, Mini Boost; coins 3; L2 Volt; their B1 Duke 4 glitched; rolls 10 90 10 90
///
/// Rooms are B, L, M or P and the column, 1 to 4. Cards go by name or id. A fact is about side 0,
/// or with "their" in front about side 1:
///
///     L2 CARD [HEALTH] [bloom N] [glitched] [fractured]
///     hand CARD, ...          deck CARD, ... (the next first)      superpowers CARD, ... (to come)
///     coins N     score N     passed     turn     pro ID     last CARD (played)
///     moves CARD ROOM, pass, ...  (what the computer does, before it thinks for itself)
///
/// and about both: `day N`, `map N`, `seed N`, `timer`, and `rolls N N ...` (one for each column
/// that rolls: 1 lights Lobby and Mezzanine, 40 mostly the Lobby, 100 the Basement).
///
/// What isn't said is empty or 0; it is day 1 on map 1, and side 0's turn.
struct Position {
  /// Its chances are still to be set from the map. A side without `deck` has no pack.
  State state;
  int map = 1;
  bool timed = false;
  std::array<int, 2> pros = {};  ///< 0: any
  std::array<std::deque<ScriptedMove>, 2> moves;
};

/// None, and `error` says which fact is wrong.
std::optional<Position> ReadPosition(const RuleBook& book, std::string_view text,
                                     std::string& error);

/// "L2". `kNoRoom` for other texts.
Room RoomNamed(std::string_view name);
std::string NameOf(Room room);

/// The state in the same words, each fact in one way only: "L2 Spike 2 bloom 1", "L3 open",
/// "their hand Duke, Fil", "hand", "coins 3", "day 2", "their turn". Also: "L2 overridden", "column
/// 3 suspended", "their blocked", "won", "lost".
std::vector<std::string> Facts(const State& state);

}  // namespace server::match

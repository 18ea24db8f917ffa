#pragma once

#include <array>
#include <span>
#include <string_view>
#include <variant>

#include "server/match/Plan.h"

namespace server::tutorial {

// What happens in the first match, beat by beat. It is played on the real rules: only the decks,
// the rolls and the opponent's moves are given.

/// The client explains something, and says when the player has read it.
struct Lesson {
  std::string_view routine;
};
/// The client asks for this move, and no other is taken.
struct Cue {
  std::string_view routine;
  int card;
  std::string_view room;
};
/// The banner that says whose turn it is.
struct Turn {};
struct OpponentPlays {
  int card;
  std::string_view room;
};
/// Whose turn it is passes, the first of the day.
struct Pass {};
/// The other passes too, and each column rolls this. The lights stay on until `Daybreak`.
struct Night {
  std::array<int, match::kColumns> rolls;
  /// The client says this when the first friend stands in the light.
  std::string_view remark = {};
};
struct Daybreak {};
/// Coins and cards for the next day.
struct Morning {};
/// The results, and the client's last routine.
struct End {
  std::string_view routine;
};

using Beat = std::variant<Lesson, Cue, Turn, OpponentPlays, Pass, Night, Daybreak, Morning, End>;

std::span<const Beat> Script();
/// The player as Max against Du. Devi.
match::Plan PlanOfScript(Player& player);
/// Before the first morning.
match::State FirstState(const match::RuleBook& book, const match::Plan& plan);

}  // namespace server::tutorial

#pragma once

#include <variant>
#include <vector>

#include "server/match/rules/State.h"

namespace server::match {

// What happens in a match, in the order in which it is seen. A `card` is as it is afterwards; a
// `cause` is the id of the card whose ability did it, or this.
constexpr int kNoCause = -1;

struct MorningCame {
  int day;
  Side first;
};
struct CoinsChanged {
  enum class Why { Income, NotKept, Price, Ability };
  Side side;
  int coins;
  int delta;
  Why why;
};
struct CardCame {
  enum class From { Deck, Superpowers, Elsewhere };
  Card card;
  From from;
  int cause;
};
/// It has no room for what an ability has just fetched.
struct HandWasFull {
  Room room;  ///< where the ability did so
};
/// In the hand.
struct CardCopied {
  Card card;
  const PrintedCard* before;
};
struct CardPlayed {
  Card card;
  Room room;
  const PrintedCard* ofPack;  ///< what it was when it left the pack: a copy is played as another
};
struct PowerSpent {
  Card card;
};
struct Passed {
  Side side;
};
struct PlaysAgain {
  Room room;
};

/// What it does follows.
struct AbilityUsed {
  Card card;
  const Ability* ability;
  Rooms aims;
};
struct HealthChanged {
  Card card;
  int before;
  int cause;
  bool bloomed;
};
struct Absorbed {
  Card card;
  int amount;
  int cause;
};
struct BloomAdded {
  Card card;
  int cause;
};
struct GlitchChanged {
  Card card;
};
/// Its glitch has kept off what was to do the Friend good, or to change it.
struct GlitchBlocked {
  Room room;
};
struct Fractured {
  Card card;
};
struct DailyUseChanged {
  Card card;
};
struct Hacked {
  Card card;
};
struct FriendMoved {
  Card card;
  Room from;
  Room to;
  CardClass byClass;
};
struct FriendLeft {
  enum class How { Destroyed, Deleted, Ejected, Transformed, Reset };
  Card card;
  How how;
};
/// Without having been played.
struct FriendCame {
  Card card;
  Room room;
};
struct TavosChanged {
  Side side;
  int before;
  int delta;
  int cause;
};
struct BlockChanged {
  Side side;
  bool blocked;
};
struct LightChanged {
  int column;
  Light light;
};

struct NightFell {};
struct ColumnLit {
  int column;
  Light light;
  int roll;  ///< 0: none was needed
  Few<Room, 2> lit;
  bool isEmpty;
};
struct Energized {
  Card card;
  Room room;
  int scoreBefore;
  int tavos;
};
struct NightEnded {};

using AnyEvent =
    std::variant<MorningCame, CoinsChanged, CardCame, HandWasFull, CardCopied, CardPlayed,
                 PowerSpent, Passed, PlaysAgain, AbilityUsed, HealthChanged, Absorbed, BloomAdded,
                 GlitchChanged, GlitchBlocked, Fractured, DailyUseChanged, Hacked, FriendMoved,
                 FriendLeft, FriendCame, TavosChanged, BlockChanged, LightChanged, NightFell,
                 ColumnLit, Energized, NightEnded>;
using Events = std::vector<AnyEvent>;

}  // namespace server::match

#pragma once

#include <array>
#include <boost/container/static_vector.hpp>
#include <optional>

#include "server/match/rules/Dice.h"
#include "server/match/rules/RuleBook.h"

namespace server::match {

template <class T, size_t Most>
using Few = boost::container::static_vector<T, Most>;

constexpr int kColumns = 4;
constexpr int kFloors = 4;
constexpr int kRooms = kColumns * kFloors;
constexpr size_t kHandSize = 10;
constexpr size_t kLargestDeck = 16;
constexpr size_t kMostSuperpowers = 3;

/// Counted from the left column, lower floors first: the order in which abilities happen.
using Room = int;
constexpr Room kNoRoom = -1;
constexpr Room RoomAt(int column, Floor floor) {
  return column * kFloors + int(floor);
}
constexpr int ColumnOf(Room room) {
  return room / kFloors;
}
constexpr Floor FloorOf(Room room) {
  return Floor(room % kFloors);
}
using Rooms = Few<Room, kRooms>;

/// One of the two players, 0 or 1.
using Side = int;
constexpr std::array<Side, 2> kSides = {0, 1};
constexpr Side Opponent(Side side) {
  return 1 - side;
}

/// A card in a hand or in a room. Whenever one comes into the match, or back, it gets a new id.
struct Card {
  const PrintedCard* printed = nullptr;
  int id = 0;
  Side owner = 0;
  int health = 0;
  int bloom = 0;
  bool glitched = false;
  bool fractured = false;
  bool usedToday = false;  ///< what works once a day has done so
  /// In the hand it is always the opponent's last card; this is what it is itself.
  const PrintedCard* copycat = nullptr;

  /// False for an open room.
  explicit operator bool() const { return id != 0; }
};

using Pile = Few<const PrintedCard*, kLargestDeck>;

/// What one player has.
struct Holdings {
  Pile pack;  ///< all cards of his deck
  Pile deck;  ///< those that are left, the next one first
  /// Those that are still to come, the next one first.
  Few<const PrintedCard*, kMostSuperpowers> superpowers;
  Few<Card, kHandSize> hand;
  const PrintedCard* lastPlayed = nullptr;  ///< superpowers aside
  int coins = 0;
  int score = 0;
  bool passed = false;
  bool blocked = false;  ///< collects nothing tonight

  const Card* Find(int cardId) const;
};

/// What a column does tonight.
struct Light {
  enum class Kind { Rolled, Overridden, Suspended };
  Kind kind = Kind::Rolled;
  Floor floor = Floor::Basement;  ///< to which it is overridden

  /// In percent, of a light that isn't rolled.
  int Chance(Floor of) const { return kind == Kind::Overridden && floor == of ? 100 : 0; }
};

/// Everything about a match at one moment. It holds no memory of its own, so a copy is cheap, and a
/// copy that gets the same moves plays the same match.
struct State {
  const RuleBook* book = nullptr;
  std::array<int, kRooms> chances = {};  ///< of each room to be lit, in percent
  std::array<Card, kRooms> rooms;
  std::array<Light, kColumns> lights;
  std::array<Holdings, 2> sides;

  int day = 0;         ///< from 1
  int darkNights = 0;  ///< in a row, in which no room was lit
  int turn = 0;        ///< each move is one
  Side first = 0;
  Side current = 0;
  bool isNight = false;
  std::optional<Side> winner;

  Dice dice;
  /// The columns roll these, from the front, before the dice decide.
  Few<uint8_t, 48> rolls;
  int lastCardId = 0;

  /// As printed, and nowhere yet.
  Card NewCard(const PrintedCard& printed, Side owner);
  /// `kNoRoom` when it isn't in the house.
  Room RoomOf(int cardId) const;
  void SetScore(Side side, int score);
  /// In percent, with what has been done to the light today.
  int ChanceTonight(Room room) const;
  /// The coins that the morning of this day brings.
  int Income(int ofDay) const;
};

}  // namespace server::match

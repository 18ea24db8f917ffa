/*
 * Turns a text of facts into a match position and a state back into facts. ReadPosition cuts the
 * text at each ";" and gives the piece to ReadFact, which reads it word by word through a Words
 * cursor and writes into the Position. Wrong input is thrown as std::invalid_argument anywhere
 * below and becomes `error` in ReadPosition, which then gives no position. Facts take effect in
 * the order written; whatever depends on several of them, such as the turn and the copying cards,
 * is settled after the last one.
 */
#include "server/match/rules/Position.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>
#include <stdexcept>

namespace server::match {
namespace {
// The index of a letter is the number of its Floor, both in RoomNamed and in NameOf, so the order
// must follow that enum.
constexpr std::string_view kFloorLetters = "BLMP";

/// One fact, read from the front. It throws what it can't read.
class Words {
 public:
  explicit Words(std::string_view text) : _rest(text) { Skip(0); }

  bool AtEnd() const { return _rest.empty(); }
  // Empty at the end of the text, or when the rest begins with a separator, which BeginsWith
  // relies on.
  std::string_view Peek() const { return _rest.substr(0, _rest.find_first_of(" ,\n")); }
  bool Take(std::string_view words) {
    if (!BeginsWith(words)) return false;
    Skip(words.size());
    return true;
  }
  // The whole word must be a number that fits an int. Otherwise nothing is consumed, so the caller
  // can try the same word as something else.
  std::optional<int> TakeNumber() {
    const std::string_view word = Peek();
    int number = 0;
    const auto read = std::from_chars(word.data(), word.data() + word.size(), number);
    if (read.ec != std::errc() || read.ptr != word.data() + word.size()) return {};
    Skip(word.size());
    return number;
  }
  int Number(int least, int most) {
    const std::optional<int> number = TakeNumber();
    if (!number || *number < least || *number > most) {
      throw std::invalid_argument(fmt::format("expected a number from {} to {}", least, most));
    }
    return *number;
  }
  Room TakeRoom() {
    const Room room = RoomNamed(Peek());
    if (room != kNoRoom) Skip(2);
    return room;
  }
  // Reads an id if the next word is a number, else a name. Names may contain spaces, so each card
  // is tried and the longest match wins: with cards "Duke" and "Duke Senior", the text "Duke
  // Senior 4" gives the second and leaves "4" as health.
  const PrintedCard& Card(const RuleBook& book) {
    const PrintedCard* found = nullptr;
    if (const std::optional<int> id = TakeNumber()) {
      found = book.Find(*id);
    } else {
      for (const PrintedCard& card : book.Cards()) {
        const bool isLonger = !found || card.record.name.size() > found->record.name.size();
        if (isLonger && BeginsWith(card.record.name)) found = &card;
      }
      if (found) Skip(found->record.name.size());
    }
    if (!found) throw std::invalid_argument("there is no such card");
    return *found;
  }

 private:
  // Matches whole words only: "deck" isn't found in "decks". The private constructor doesn't skip
  // separators, so Peek is empty just when the match ends where a word ends. starts_with has to
  // come first, as it keeps substr within the text.
  bool BeginsWith(std::string_view words) const {
    return _rest.starts_with(words) && Words(_rest, words.size()).Peek().empty();
  }
  Words(std::string_view text, size_t from) : _rest(text.substr(from)) {}
  void Skip(size_t length) {
    // With nothing but separators left the search gives npos, and the minimum turns that into the
    // whole rest.
    _rest.remove_prefix(std::min(_rest.find_first_not_of(" ,\n", length), _rest.size()));
  }

  std::string_view _rest;
};

template <class List, class T>
void Append(List& list, const T& item) {
  if (list.size() == list.capacity()) throw std::invalid_argument("these are too many");
  list.push_back(item);
}

// The optional parts are taken in this fixed order. A Friend written with health 0 stands with 1,
// since a Friend at 0 is destroyed in play.
void ReadFriend(Words& words, State& state, Side side, Room room) {
  Card& card = state.rooms[room] = state.NewCard(words.Card(*state.book), side);
  if (!card.printed->IsFriend()) throw std::invalid_argument("only Friends stand in rooms");
  card.health = std::max(words.TakeNumber().value_or(card.health), 1);
  if (words.Take("bloom")) card.bloom = words.Number(0, 99);
  card.glitched = words.Take("glitched");
  card.fractured = words.Take("fractured");
}

ScriptedMove ReadMove(Words& words, const RuleBook& book) {
  if (words.Take("pass")) return {};
  // Braces evaluate from left to right, so the card is read before its room. Parentheses would not
  // promise that.
  const ScriptedMove move{&words.Card(book), words.TakeRoom()};
  if (move.room == kNoRoom) throw std::invalid_argument("expected a room");
  return move;
}

// The side comes first, then a room or a keyword decides how the rest is read. An empty fact, as
// after a closing ";", changes nothing.
void ReadFact(Words& words, Position& position) {
  State& state = position.state;
  const RuleBook& book = *state.book;
  const Side side = words.Take("their") ? 1 : 0;
  Holdings& own = state.sides[side];
  if (const Room room = words.TakeRoom(); room != kNoRoom) {
    ReadFriend(words, state, side, room);
  } else if (words.Take("hand")) {
    while (!words.AtEnd()) {
      Append(own.hand, state.NewCard(words.Card(book), side));
      Card& card = own.hand.back();
      // Only marked here: the opponent's `last` may come in a later fact, so ReadPosition does the
      // copying.
      if (card.printed->Has(When::InHand)) card.copycat = card.printed;
    }
  } else if (words.Take("deck")) {
    while (!words.AtEnd()) Append(own.deck, &words.Card(book));
    // The pack is what Referee::Draw shuffles into a new deck once this one is used up.
    own.pack = own.deck;
  } else if (words.Take("superpowers")) {
    while (!words.AtEnd()) Append(own.superpowers, &words.Card(book));
  } else if (words.Take("moves")) {
    while (!words.AtEnd()) position.moves[side].push_back(ReadMove(words, book));
  } else if (words.Take("rolls")) {
    while (!words.AtEnd()) Append(state.rolls, uint8_t(words.Number(1, 100)));
  } else if (words.Take("last")) {
    own.lastPlayed = &words.Card(book);
  } else if (words.Take("coins")) {
    own.coins = words.Number(0, book.Settings().MaxCurrency);
  } else if (words.Take("score")) {
    state.SetScore(side, words.Number(0, 999));
  } else if (words.Take("passed")) {
    own.passed = true;
  } else if (words.Take("turn")) {
    state.first = state.current = side;
  } else if (words.Take("pro")) {
    position.pros[side] = words.Number(1, 999);
  } else if (words.Take("day")) {
    state.day = words.Number(1, 99);
  } else if (words.Take("map")) {
    position.map = words.Number(1, 999);
  } else if (words.Take("seed")) {
    state.dice = Dice(uint64_t(words.Number(0, INT32_MAX)));
  } else if (words.Take("timer")) {
    position.timed = true;
  }
  // Catches both unknown facts and words left over: "coins 3 4" ends with "what is 4?".
  if (!words.AtEnd()) throw std::invalid_argument(fmt::format("what is {}?", words.Peek()));
}

std::string FactOf(const Card& card, Room room) {
  if (!card) return NameOf(room) + " open";
  return fmt::format("{}{} {} {}{}{}{}", card.owner == 0 ? "" : "their ", NameOf(room),
                     card.printed->record.name, card.health,
                     card.bloom ? fmt::format(" bloom {}", card.bloom) : "",
                     card.glitched ? " glitched" : "", card.fractured ? " fractured" : "");
}
}  // namespace

// Compares by pointer into the book, so a copying card counts as the one it shows now. Of several
// equal cards the first with a legal move is taken.
Move ScriptedMove::In(const State& state) const {
  for (const Card& held : state.sides[state.current].hand) {
    if (held.printed == card && IsLegal(state, {held.id, room})) return {held.id, room};
  }
  return {};
}

std::optional<Position> ReadPosition(const RuleBook& book, std::string_view text,
                                     std::string& error) {
  Position position{.state = {.book = &book, .day = 1}};
  while (!text.empty()) {
    const std::string_view fact = text.substr(0, text.find(';'));
    // The extra 1 removes the ";", which the last fact may lack.
    text.remove_prefix(std::min(fact.size() + 1, text.size()));
    try {
      Words words(fact);
      ReadFact(words, position);
    } catch (const std::invalid_argument& wrong) {
      error = fmt::format("\"{}\": {}", fact, wrong.what());
      return {};
    }
  }
  State& state = position.state;
  // A side that has passed can't be on turn. "passed" alone therefore gives the turn to side 1,
  // and with "their passed" as well nobody could move, which is an error.
  if (state.sides[state.current].passed) state.current = Opponent(state.current);
  if (state.sides[state.current].passed) {
    error = "both have passed";
    return {};
  }
  // Does what Referee::UpdateCopies does during play, but without events. Without a card last
  // played by the opponent, a copying card stays itself.
  for (Side side : kSides) {
    const PrintedCard* last = state.sides[Opponent(side)].lastPlayed;
    for (Card& card : state.sides[side].hand) {
      if (!card.copycat || !last) continue;
      card.printed = last;
      card.health = last->record.health;
    }
  }
  return position;
}

// The length is checked before the characters are read. "L2" is floor 1 and column 1, both counted
// from 0.
Room RoomNamed(std::string_view name) {
  if (name.size() != 2 || name[1] < '1' || name[1] >= '1' + kColumns) return kNoRoom;
  const size_t floor = kFloorLetters.find(name[0]);
  return floor == std::string_view::npos ? kNoRoom : RoomAt(name[1] - '1', Floor(floor));
}

std::string NameOf(Room room) {
  return fmt::format("{}{}", kFloorLetters[size_t(FloorOf(room))], ColumnOf(room) + 1);
}

// The order is fixed: rooms, lights, each side's holdings, the day, the result. Empty hands and
// open rooms are named too, so two lists can be compared line by line.
std::vector<std::string> Facts(const State& state) {
  std::vector<std::string> facts;
  for (Room room = 0; room < kRooms; ++room) facts.push_back(FactOf(state.rooms[room], room));
  for (int column = 0; column < kColumns; ++column) {
    const Light& light = state.lights[column];
    if (light.kind == Light::Kind::Overridden) {
      facts.push_back(NameOf(RoomAt(column, light.floor)) + " overridden");
    } else if (light.kind == Light::Kind::Suspended) {
      facts.push_back(fmt::format("column {} suspended", column + 1));
    }
  }
  for (Side side : kSides) {
    const Holdings& own = state.sides[side];
    const auto add = [&](const std::string& fact) {
      facts.push_back(side == 0 ? fact : "their " + fact);
    };
    std::string hand;
    for (const Card& card : own.hand) {
      hand += (hand.empty() ? " " : ", ") + card.printed->record.name;
    }
    add("hand" + hand);
    add(fmt::format("coins {}", own.coins));
    add(fmt::format("score {}", own.score));
    if (own.blocked) add("blocked");
    if (own.passed) add("passed");
    if (!state.winner && state.current == side) add("turn");
  }
  facts.push_back(fmt::format("day {}", state.day));
  // Seen from side 0, like facts without "their".
  if (state.winner) facts.push_back(*state.winner == 0 ? "won" : "lost");
  return facts;
}

}  // namespace server::match

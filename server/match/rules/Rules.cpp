/*
 * Plays a match from the deal to its end by changing one State. NewState, SetDeck, then if wanted
 * TakeFromDeck and PutOpeningOnTop, and last Begin prepare it; after that Apply hands each move to
 * Play or Pass. Once both sides have passed, Pass runs Night, asks Winner, and lets Morning open
 * the next day if there is none. PlayableRooms, IsLegal, LegalMoves and Preview only read the
 * state. All chance comes from the state's dice and prepared rolls, so changing the order in which
 * they are used changes the match.
 */
#include "server/match/rules/Rules.h"

#include <algorithm>

#include "server/match/rules/Referee.h"

namespace server::match {
namespace {
// Superpowers and the card drawn on the first morning come on top of these.
constexpr int kFirstHand = 3;
// A house in which nobody can score any more must not hold its players for ever.
constexpr int kLastDay = 30;
constexpr int kMostDarkNights = 4;

// The opponent's score earns a side its superpowers. Thresholds are counted from the end: with
// three of them and two superpowers left, the second decides. A superpower that finds the hand
// full stays in front and is tried again the next morning. Both size checks must come before the
// threshold is read, or the read could fall outside the list.
void DealSuperpowers(State& state, Referee& referee) {
  const std::vector<int32_t>& thresholds = state.book->Settings().SuperpowerHeartThresholds;
  for (Side side : kSides) {
    Holdings& own = state.sides[side];
    // The last superpower belongs to the last threshold.
    while (!own.superpowers.empty() && own.superpowers.size() <= thresholds.size() &&
           own.hand.size() < kHandSize &&
           state.sides[Opponent(side)].score >= *(thresholds.end() - own.superpowers.size())) {
      referee.AddToHand(side, *own.superpowers.front(), CardCame::From::Superpowers, kNoCause);
      own.superpowers.erase(own.superpowers.begin());
    }
  }
}

void Morning(State& state, Referee& referee) {
  const MatchSettings& settings = state.book->Settings();
  // The side that NewState drew keeps the first morning; from then on the sides take turns at
  // beginning.
  if (state.day++ > 0) state.first = Opponent(state.first);
  state.current = state.first;
  referee.Tell(MorningCame{state.day, state.first});
  for (Side side : kSides) {
    Holdings& own = state.sides[side];
    own.passed = false;
    // The leftover is cut before the income is added, so the limit doesn't touch the new coins: 5
    // left, a limit of 2 and an income of 4 make 6.
    referee.SetCoins(side, std::min(own.coins, settings.MaxCurrencyKeptBetweenRounds),
                     CoinsChanged::Why::NotKept);
    referee.SetCoins(side, own.coins + state.Income(state.day), CoinsChanged::Why::Income);
  }
  // This comes before the draw, so with nine cards in hand an earned superpower gets the tenth
  // place.
  DealSuperpowers(state, referee);
  for (Side side : kSides) referee.Draw(side, kNoCause);
  for (Room room = 0; room < kRooms; ++room) {
    Card& card = state.rooms[room];
    if (!card) continue;
    if (std::exchange(card.glitched, false)) referee.Tell(GlitchChanged{card});
    if (std::exchange(card.usedToday, false)) referee.Tell(DailyUseChanged{card});
    if (FloorOf(room) == Floor::Penthouse) {
      referee.SetHealth(room, card.health + settings.PenthouseHealthBonus, kNoCause);
    }
  }
  referee.TriggerAll(When::Morning, {});
  referee.Resolve();
}

int Roll(State& state) {
  if (state.rolls.empty()) return state.dice.Between(1, 100);
  const int roll = state.rolls.front();
  state.rolls.erase(state.rolls.begin());
  return roll;
}

// One roll decides the whole column. With chances of 70 for the Lobby and 30 for the Mezzanine, a
// 25 lights both, a 50 only the Lobby and an 80 the Basement. The Penthouse is lit only when the
// light is overridden to it. Overridden and suspended columns use up no roll; an empty column
// rolls like any other.
ColumnLit LightColumn(State& state, int column) {
  ColumnLit result{.column = column, .light = state.lights[column], .roll = 0, .isEmpty = true};
  for (int floor = 0; floor < kFloors; ++floor) {
    if (state.rooms[RoomAt(column, Floor(floor))]) result.isEmpty = false;
  }
  if (result.light.kind == Light::Kind::Overridden) {
    result.lit = {RoomAt(column, result.light.floor)};
  } else if (result.light.kind == Light::Kind::Rolled) {
    result.roll = Roll(state);
    for (Floor floor : {Floor::Lobby, Floor::Mezzanine}) {
      if (result.roll > state.chances[RoomAt(column, floor)]) break;
      result.lit.push_back(RoomAt(column, floor));
    }
    if (result.lit.empty()) result.lit = {RoomAt(column, Floor::Basement)};
  }
  return result;
}

void Energize(State& state, Referee& referee, Room room) {
  const Card& card = state.rooms[room];
  Holdings& own = state.sides[card.owner];
  // A fractured Friend or a blocked side scores nothing, yet the bloom and the abilities below
  // still follow. Health is read before the bloom, so what the bloom changes doesn't count for
  // this score.
  const int tavos = card.fractured || own.blocked ? 0 : card.health;
  referee.Tell(Energized{card, room, own.score, tavos});
  state.SetScore(card.owner, own.score + tavos);
  referee.Bloom(room);
  referee.Trigger(When::Energized, {card, room});
  referee.Resolve();
}

void EachNight(State& state, Referee& referee) {
  referee.TriggerAll(When::Night, {});
  referee.Resolve();
}

void Night(State& state, Referee& referee) {
  state.isNight = true;
  referee.Tell(NightFell{});
  EachNight(state, referee);
  // The night counts as dark until a column lights a room, even an open one. A rolled or
  // overridden column lights at least one, so only a night with every column suspended stays dark.
  ++state.darkNights;
  for (int column = 0; column < kColumns; ++column) {
    // The light is read when the column's turn comes, so whatever the columns to its left have set
    // off is already in the state.
    const ColumnLit result = LightColumn(state, column);
    referee.Tell(result);
    if (!result.lit.empty()) state.darkNights = 0;
    for (Room room : result.lit) {
      // Of two lit rooms, the lower one's abilities are resolved before the upper one is looked at
      // here.
      if (state.rooms[room]) Energize(state, referee, room);
    }
  }
  referee.Tell(NightEnded{});
  state.isNight = false;
  for (int column = 0; column < kColumns; ++column) {
    if (std::exchange(state.lights[column], {}).kind != Light::Kind::Rolled) {
      referee.Tell(LightChanged{column, {}});
    }
  }
  for (Side side : kSides) {
    if (std::exchange(state.sides[side].blocked, false)) referee.Tell(BlockChanged{side, false});
  }
}

// A tie never reaches the goal, however high the scores. When the days or the dark nights run out
// on a tie, the side that did not begin the day wins: at 40 to 40 with side 0 first, it is side 1.
std::optional<Side> Winner(const State& state) {
  const int lead = state.sides[0].score - state.sides[1].score;
  const Side leader = lead > 0 ? 0 : lead < 0 ? 1 : Opponent(state.first);
  const bool hasWon = lead != 0 && state.sides[leader].score >= state.book->Settings().TavosToWin;
  if (hasWon || state.day >= kLastDay || state.darkNights >= kMostDarkNights) return leader;
  return {};
}

void Pass(State& state, Referee& referee) {
  state.sides[state.current].passed = true;
  referee.Tell(Passed{state.current});
  state.current = Opponent(state.current);
  // The flags stay set until Morning clears them, so a side that has passed gets no further turn
  // that day.
  if (!state.sides[state.current].passed) return;
  Night(state, referee);
  state.winner = Winner(state);
  if (!state.winner) Morning(state, referee);
}

void Play(State& state, Referee& referee, Move move) {
  const Side side = state.current;
  Holdings& own = state.sides[side];
  const Card* held = own.Find(move.cardId);
  // Erasing moves the later cards of the hand, and then `held` would point at another one. So the
  // card is copied first.
  Card card = *held;
  own.hand.erase(own.hand.begin() + (held - own.hand.data()));
  // A copying card is played, paid for and remembered as the card that it shows; only the event
  // still names the one from the pack.
  const PrintedCard* ofPack = card.copycat ? card.copycat : card.printed;
  card.copycat = nullptr;
  if (card.printed->IsFriend()) state.rooms[move.room] = card;
  referee.Tell(CardPlayed{card, move.room, ofPack});
  referee.SetCoins(side, own.coins - card.printed->record.cost, CoinsChanged::Why::Price);

  referee.Trigger(When::Played, {card, move.room});
  referee.TriggerAll(When::YouPlay, card, side);
  referee.Resolve();
  if (!card.printed->IsFriend()) referee.Tell(PowerSpent{card});
  // Cards in the opponent's hand that copy the last card played have to follow this one. A
  // superpower leaves them as they are.
  if (!card.printed->IsSuperpower()) {
    own.lastPlayed = card.printed;
    referee.UpdateCopies(Opponent(side));
  }
  // Once the opponent has passed, the turn stays here until this side passes too.
  if (!referee.GrantsAnotherTurn() && !state.sides[Opponent(side)].passed) {
    state.current = Opponent(side);
  }
}

// A Friend needs an open room. Any other card is held back only by its abilities that act right
// here: each needs a Friend in the room, and one of the side that it is meant for. Without such
// abilities an open room will do.
bool Fits(const State& state, const Card& card, Room room) {
  const Card& there = state.rooms[room];
  if (!card.printed->FitsOn(FloorOf(room))) return false;
  if (card.printed->IsFriend()) return !there;
  return std::ranges::all_of(card.printed->abilities, [&](const Ability& ability) {
    if (ability.where != Where::Here) return true;
    return there && ability.whose != (there.owner == card.owner ? Whose::Enemy : Whose::Own);
  });
}

/// None: it does nothing to the Friend.
std::optional<bool> Helps(const State& state, const Ability& ability, Room room) {
  const Card& card = state.rooms[room];
  // Negative when the Friend has less health than printed: printed 5 and now 3 give -2, so a reset
  // helps; now 8 gives 3, and a reset harms.
  const int aboveStart = card.health - card.printed->record.health;
  if (ability.perFriend) return {};
  switch (ability.does) {
    case Effect::AddHealth:
    case Effect::DoubleHealth:
    case Effect::Heal:
    case Effect::AddBloom:
    case Effect::Bloom:
      // For a glitched Friend a gain counts as nothing, and so does a health reset that would
      // raise it.
      return card.glitched ? std::optional<bool>() : true;
    case Effect::FloorUp:
      return true;
    case Effect::ToPenthouse:
      if (state.rooms[RoomAt(ColumnOf(room), Floor::Penthouse)]) return {};
      return true;
    case Effect::SetHealth:
      return ability.amount > card.health;
    case Effect::ResetHealth:
      if (aboveStart == 0 || (card.glitched && aboveStart < 0)) return {};
      return aboveStart < 0;
    case Effect::Reset:
      return aboveStart < 0 || card.fractured;
    case Effect::Copy:
      return {};
    default:
      return false;
  }
}
}  // namespace

// Who begins is the first thing drawn from the dice, before any deck is shuffled.
State NewState(const RuleBook& book, uint64_t seed) {
  State state{.book = &book, .dice = Dice(seed)};
  state.first = state.current = state.dice.Between(0, 1);
  return state;
}

void SetDeck(State& state, Side side, std::span<const int32_t> cards,
             std::span<const int32_t> superpowers) {
  // Ids beyond the pile's fixed capacity are dropped without a word, just like unknown ones.
  const auto fill = [&](auto& pile, std::span<const int32_t> ids) {
    pile.clear();
    for (int32_t id : ids) {
      const PrintedCard* card = state.book->Find(id);
      if (card && pile.size() < pile.capacity()) pile.push_back(card);
    }
  };
  Holdings& own = state.sides[side];
  fill(own.pack, cards);
  fill(own.superpowers, superpowers);
  // The pack keeps the given order and stays whole, since Begin compares its size with the deck's.
  // Superpowers aren't shuffled: the first one given is the first one dealt.
  own.deck = own.pack;
  state.dice.Shuffle(own.deck);
}

void DealSuperpowers(State& state, Events* events) {
  Referee referee(state, events);
  DealSuperpowers(state, referee);
}

// The card must be in the deck and the hand must have room. Of equal cards only one is taken.
void TakeFromDeck(State& state, const Card& card) {
  Holdings& own = state.sides[card.owner];
  own.deck.erase(std::find(own.deck.begin(), own.deck.end(), card.printed));
  own.hand.push_back(card);
  if (card.printed->Has(When::InHand)) own.hand.back().copycat = card.printed;
  // Those that he has seen and left must not be the next ones.
  state.dice.Shuffle(own.deck);
}

// Has to come after TakeFromDeck, which shuffles again. The other cards keep their order: A B C
// with C chosen becomes C A B.
void PutOpeningOnTop(State& state, Side side) {
  Pile& deck = state.sides[side].deck;
  const auto opening = std::find_if(deck.begin(), deck.end(), [&](const PrintedCard* card) {
    return card->IsFriend() && card->record.cost <= state.Income(1);
  });
  if (opening != deck.end()) std::rotate(deck.begin(), opening, opening + 1);
}

void Begin(State& state, Events* events) {
  Referee referee(state, events);
  for (Side side : kSides) {
    const Holdings& own = state.sides[side];
    // What TakeFromDeck has already moved to the hand counts: a pack of 16 with a deck of 15 means
    // one card is there and two are drawn.
    for (size_t dealt = own.pack.size() - own.deck.size(); dealt < kFirstHand; ++dealt) {
      referee.Draw(side, kNoCause);
    }
  }
  DealSuperpowers(state, referee);
  Morning(state, referee);
}

// Doesn't ask whose turn it is. The price is that of the card shown, so a copy costs what its
// model costs.
Rooms PlayableRooms(const State& state, const Card& card) {
  Rooms rooms;
  if (card.printed->record.cost > state.sides[card.owner].coins) return rooms;
  for (Room room = 0; room < kRooms; ++room) {
    if (Fits(state, card, room)) rooms.push_back(room);
  }
  return rooms;
}

bool IsLegal(const State& state, Move move) {
  if (state.winner) return false;
  if (move.IsPass()) return true;
  const Card* card = state.sides[state.current].Find(move.cardId);
  if (!card) return false;
  const Rooms rooms = PlayableRooms(state, *card);
  return std::find(rooms.begin(), rooms.end(), move.room) != rooms.end();
}

std::vector<Move> LegalMoves(const State& state) {
  if (state.winner) return {};
  // One default move, whose card id 0 makes it the pass.
  std::vector<Move> moves(1);
  for (const Card& card : state.sides[state.current].hand) {
    for (Room room : PlayableRooms(state, card)) moves.push_back({card.id, room});
  }
  return moves;
}

// Doesn't check the move: Play relies on the card being in the current side's hand, so ask IsLegal
// first.
void Apply(State& state, Move move, Events* events) {
  Referee referee(state, events);
  ++state.turn;
  if (move.IsPass()) return Pass(state, referee);
  Play(state, referee, move);
}

// Leaves the state in the night, with no light and no morning to follow, so call it on a copy if
// the match is to go on.
void HappenEachNight(State& state) {
  Referee referee(state, nullptr);
  state.isNight = true;
  EachNight(state, referee);
}

Few<Affected, kRooms> Preview(const State& state, Move move) {
  const Source source{*state.sides[state.current].Find(move.cardId), move.room};
  std::array<std::optional<bool>, kRooms> helped;
  for (const Ability& ability : source.card.printed->abilities) {
    if (ability.when != When::Played) continue;
    for (Room room : Candidates(state, ability, source)) {
      // The first ability with a verdict on a Friend decides; one that does nothing to him leaves
      // it to the next.
      if (!helped[room]) helped[room] = Helps(state, ability, room);
    }
    if (ability.does != Effect::Override && ability.does != Effect::Suspend) continue;
    for (int floor = 0; floor < kFloors; ++floor) {
      const Room room = RoomAt(ColumnOf(move.room), Floor(floor));
      // A changed light overrules earlier verdicts for its whole column. Overriding helps the
      // Friend in the chosen room and harms the others; suspending harms them all.
      if (state.rooms[room]) helped[room] = ability.does == Effect::Override && room == move.room;
    }
  }
  Few<Affected, kRooms> affected;
  for (Room room = 0; room < kRooms; ++room) {
    if (helped[room]) affected.push_back({room, *helped[room]});
  }
  return affected;
}

}  // namespace server::match

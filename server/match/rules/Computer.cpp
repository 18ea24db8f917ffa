#include "server/match/rules/Computer.h"

#include <algorithm>

namespace server::match {
namespace {
/// What the easiest opponent throws away without a thought, in Tavos: a card that does nothing now.
constexpr double kHarmless = 0.25;
/// This many moves come to its mind, and it makes the worst.
constexpr size_t kIdeas = 5;
/// What a win tonight is worth, in Tavos.
constexpr double kWinning = 25;
/// Of each card the best rooms are thought through to the end of the day.
constexpr int kRoomsTried = 2;
/// The best of these plans are played on to the next morning, against as many possible hands.
constexpr size_t kPlansTried = 6;
constexpr int kMostMornings = 24;
constexpr int kLeastMornings = 4;

State AsSeenBy(Side side, State state, Dice& dice) {
  Holdings& other = state.sides[Opponent(side)];
  for (Card& card : other.hand) card = {};
  other.deck = other.pack;
  Pile& deck = state.sides[side].deck;
  std::sort(deck.begin(), deck.end());
  dice.Shuffle(deck);
  state.rolls.clear();
  state.dice = Dice(dice.Next());
  return state;
}

bool CaresForItsRoom(const PrintedCard& card) {
  return card.IsFriend() || std::ranges::any_of(card.abilities, [](const Ability& ability) {
           return (ability.where >= Where::Here && ability.where <= Where::Floor) ||
                  ability.does >= Effect::Override;
         });
}

/// Says what a state is worth to one side, in Tavos.
class Judge {
 public:
  Judge(const State& now, Difficulty difficulty)
      : _side(now.current), _difficulty(difficulty), _lastKnownCard(now.lastCardId) {
    const int best = std::max(now.sides[0].score, now.sides[1].score);
    _nights = std::clamp((now.book->Settings().TavosToWin - best) / 6.0 - 0.5, 0.3, 2.5);
    for (const Card& card : now.sides[_side].hand) {
      for (const Ability& ability : card.printed->abilities) {
        if (ability.does == Effect::Receive && ability.card.id != 0) {
          _promised.push_back(ability.card.id);
        }
      }
    }
  }

  struct Option {
    Move move;
    double worth;
  };

  /// All plays, with what the state is worth after each. Cards that the thought itself has drawn
  /// are a guess, and stay in the hand, unless another card has promised them.
  std::vector<Option> Options(const State& state) const {
    std::vector<Option> options;
    for (const Card& card : state.sides[_side].hand) {
      if (card.id > _lastKnownCard && !IsPromised(card)) continue;
      for (Room room : PlayableRooms(state, card)) {
        options.push_back({{card.id, room}, WorthAfter(state, {card.id, room})});
        if (!CaresForItsRoom(*card.printed)) break;
      }
    }
    return options;
  }

  /// A pass if nothing helps.
  Option Best(const State& state) const {
    Option best{{}, Worth(state)};
    for (const Option& option : Options(state)) {
      if (option.worth > best.worth) best = option;
    }
    return best;
  }

  /// With the best moves after this one, if the opponent did nothing.
  double WorthByNightfall(State state, Move move) const {
    while (true) {
      state = After(state, move);
      const Option next = Best(state);
      if (next.move.IsPass()) return next.worth;
      move = next.move;
    }
  }

  double Worth(const State& state) const {
    const bool actsAtNight = std::ranges::any_of(state.rooms, [](const Card& card) {
      return card && !card.glitched && card.printed->Has(When::Night);
    });
    if (!actsAtNight || _difficulty == Difficulty::Easy) return WorthBeforeLight(state, {});
    State night = state;
    night.lights = {};
    HappenEachNight(night);
    const Lights eachNight = night.lights;
    for (int column = 0; column < kColumns; ++column) {
      if (eachNight[column].kind == Light::Kind::Rolled)
        night.lights[column] = state.lights[column];
    }
    return WorthBeforeLight(night, eachNight);
  }

 private:
  using Lights = decltype(State::lights);

  bool IsPromised(const Card& card) const {
    return std::ranges::count(_promised, card.printed->Id()) > 0;
  }

  /// New coins and cards are worth what can be done with them at once.
  double WorthAfter(const State& state, Move move) const {
    const State after = After(state, move);
    const Holdings& own = after.sides[_side];
    const bool opensMore = own.coins > state.sides[_side].coins ||
                           std::ranges::any_of(own.hand, [&](const Card& card) {
                             return card.id > state.lastCardId && IsPromised(card);
                           });
    return opensMore && _difficulty != Difficulty::Easy ? Best(after).worth : Worth(after);
  }

  /// `eachNight` is what Friends do to the light again and again.
  double WorthBeforeLight(const State& state, const Lights& eachNight) const {
    const double worth =
        WorthOf(state, _side, eachNight) - WorthOf(state, Opponent(_side), eachNight);
    return _difficulty == Difficulty::Hard ? worth + kWinning * OutcomeTonight(state) : worth;
  }

  State After(State state, Move move) const {
    Apply(state, move);
    state.current = _side;
    return state;
  }

  double WorthOf(const State& state, Side side, const Lights& eachNight) const {
    const Holdings& own = state.sides[side];
    const bool isSimple = _difficulty == Difficulty::Easy;
    double worth = own.score;
    for (Room room = 0; room < kRooms; ++room) {
      const Card& card = state.rooms[room];
      if (!card || card.owner != side) continue;
      worth += isSimple ? card.health * state.ChanceTonight(room) / 100.0 *
                              (!card.fractured && !own.blocked)
                        : WorthOfFriend(state, room, eachNight);
    }
    if (isSimple) return worth + 0.2 * double(own.hand.size());

    const double future = _nights / 2.5;
    for (const Card& card : own.hand) {
      worth += future * (card && card.printed->IsSuperpower() ? 3 : 1.2);
    }
    // Coins that can't be kept are still better than none: they can be spent today.
    const int kept = std::min(own.coins, state.book->Settings().MaxCurrencyKeptBetweenRounds);
    return worth + future * 0.6 * kept + 0.05 * own.coins;
  }

  double WorthOfFriend(const State& state, Room room, const Lights& eachNight) const {
    const Card& card = state.rooms[room];
    const double tonight = state.ChanceTonight(room) / 100.0;
    // Whoever changes the light each night may be gone tomorrow.
    const Light& later = eachNight[ColumnOf(room)];
    const double lit = _nights *
                       (later.kind == Light::Kind::Rolled
                            ? state.chances[room]
                            : 0.8 * later.Chance(FloorOf(room)) + 0.2 * state.chances[room]) /
                       100.0;
    double worth = 0.15 * card.health * _nights;
    for (const Ability& ability : card.printed->abilities) {
      if (ability.when == When::Energized) {
        worth += lit + (card.glitched ? 0 : tonight);
      } else if (ability.when == When::Night) {
        if (ability.does < Effect::Override) worth += 2 * _nights;
      } else if (ability.when != When::Played) {
        worth += 0.3 * _nights;
      }
    }
    if (card.fractured) return worth;
    if (!state.sides[card.owner].blocked) worth += tonight * card.health;
    return worth + lit * (card.health + card.bloom * (tonight * !card.glitched + lit / 2));
  }

  /// The chance to win tonight, less the chance to lose.
  double OutcomeTonight(const State& state) const {
    const std::array scores = {state.sides[0].score, state.sides[1].score};
    std::array most = scores;
    for (const Card& card : state.rooms) most[card.owner] += card.health;
    if (std::max(most[0], most[1]) < state.book->Settings().TavosToWin) return 0;
    return OutcomeFrom(state, 0, scores);
  }

  double OutcomeFrom(const State& state, int column, std::array<int, 2> scores) const {
    if (column == kColumns) {
      const int lead = scores[_side] - scores[Opponent(_side)];
      const bool ends = std::max(scores[0], scores[1]) >= state.book->Settings().TavosToWin;
      return ends ? (lead > 0) - (lead < 0) : 0;
    }
    const auto outcome = [&](int percent, std::initializer_list<Floor> lit) -> double {
      if (percent == 0) return 0;
      std::array after = scores;
      for (Floor floor : lit) {
        const Card& card = state.rooms[RoomAt(column, floor)];
        if (!card.fractured && !state.sides[card.owner].blocked) after[card.owner] += card.health;
      }
      return percent / 100.0 * OutcomeFrom(state, column + 1, after);
    };
    const Light& light = state.lights[column];
    if (light.kind == Light::Kind::Suspended) return outcome(100, {});
    if (light.kind == Light::Kind::Overridden) return outcome(100, {light.floor});
    const int lobby = state.chances[RoomAt(column, Floor::Lobby)];
    const int both = std::min(lobby, state.chances[RoomAt(column, Floor::Mezzanine)]);
    return outcome(100 - lobby, {Floor::Basement}) + outcome(lobby - both, {Floor::Lobby}) +
           outcome(both, {Floor::Lobby, Floor::Mezzanine});
  }

  Side _side;
  Difficulty _difficulty;
  int _lastKnownCard;
  std::vector<int> _promised;  // by what is in the hand
  double _nights;              // that will probably follow tonight
};

/// It harms Friends of his own or helps the other side's, and does nothing else to any.
bool HitsTheWrongOnes(const State& state, Move move) {
  const auto affected = Preview(state, move);
  return !affected.empty() && std::ranges::all_of(affected, [&](const Affected& each) {
    return each.helped != (state.rooms[each.room].owner == state.current);
  });
}

/// A Power or superpower that finds nobody to act on, and nothing to take.
bool IsWasted(State state, Move move) {
  if (state.sides[state.current].Find(move.cardId)->printed->IsFriend()) return false;
  Events events;
  Apply(state, move, &events);
  return std::ranges::all_of(events, [](const AnyEvent& event) {
    const auto* coins = std::get_if<CoinsChanged>(&event);
    return (coins && coins->why == CoinsChanged::Why::Price) ||
           std::holds_alternative<CardPlayed>(event) ||
           std::holds_alternative<AbilityUsed>(event) || std::holds_alternative<PowerSpent>(event);
  });
}

/// A Friend who could have more than twice the light elsewhere tonight.
bool IsInTheDark(const State& state, Move move) {
  const Card& card = *state.sides[state.current].Find(move.cardId);
  return card.printed->IsFriend() &&
         std::ranges::any_of(PlayableRooms(state, card), [&](Room room) {
           return state.ChanceTonight(room) > 2 * state.ChanceTonight(move.room);
         });
}

/// Deals the other side a hand that it could have.
State Imagine(State seen, Dice& dice) {
  Holdings& other = seen.sides[Opponent(seen.current)];
  dice.Shuffle(other.deck);
  dice.Shuffle(seen.sides[seen.current].deck);
  seen.dice = Dice(dice.Next());
  const size_t held = std::min(other.hand.size(), other.deck.size());
  other.hand.clear();
  for (size_t i = 0; i < held; ++i) {
    other.hand.push_back(seen.NewCard(*other.deck.back(), Opponent(seen.current)));
    other.deck.pop_back();
  }
  return seen;
}

/// If both sides go on with the best single moves after this one.
double WorthNextMorning(State state, Move move) {
  const Side side = state.current;
  const int today = state.day;
  Apply(state, move);
  while (!state.winner && state.day == today) {
    Apply(state, Judge(state, Difficulty::Normal).Best(state).move);
  }
  if (state.winner) return state.winner == side ? kWinning : -kWinning;
  state.current = side;
  return std::clamp(Judge(state, Difficulty::Normal).Worth(state), -kWinning, kWinning);
}

Move PlanTheDay(const State& seen, const Judge& judge, Dice& dice) {
  std::vector<Judge::Option> options = judge.Options(seen);
  std::ranges::stable_sort(options, std::greater(), &Judge::Option::worth);
  std::vector<Judge::Option> plans = {{{}, judge.Worth(seen)}};
  std::map<int, int> tried;
  for (const Judge::Option& option : options) {
    if (++tried[option.move.cardId] > kRoomsTried) continue;
    plans.push_back({option.move, judge.WorthByNightfall(seen, option.move)});
  }
  // Of the same moves in another order, the strongest comes first: its room may be taken.
  std::ranges::stable_sort(plans, std::greater(), &Judge::Option::worth);
  plans.resize(std::min(plans.size(), kPlansTried));
  if (plans.size() == 1) return {};

  // With a full hand each morning takes longer.
  const int mornings = std::clamp(800 / int(options.size()), kLeastMornings, kMostMornings);
  // Each column's rolls are spread evenly, so that a lucky night decides nothing.
  std::array<std::vector<int>, kColumns> rolls;
  for (std::vector<int>& column : rolls) {
    for (int i = 0; i < mornings; ++i) column.push_back(1 + (2 * i + 1) * 50 / mornings);
    dice.Shuffle(column);
  }
  for (Judge::Option& plan : plans) plan.worth = 0;
  for (int morning = 0; morning < mornings; ++morning) {
    State imagined = Imagine(seen, dice);
    for (const auto& column : rolls) imagined.rolls.push_back(uint8_t(column[size_t(morning)]));
    for (Judge::Option& plan : plans) plan.worth += WorthNextMorning(imagined, plan.move);
  }
  return std::ranges::max_element(plans, {}, &Judge::Option::worth)->move;
}
}  // namespace

Move ChooseMove(const State& state, Difficulty difficulty, Dice& dice) {
  const State seen = AsSeenBy(state.current, state, dice);
  const Judge judge(seen, difficulty);
  if (difficulty == Difficulty::Hard) return PlanTheDay(seen, judge, dice);
  if (difficulty == Difficulty::Normal) return judge.Best(seen).move;
  // He does something as long as it doesn't help the other side: passing looks like giving up.
  std::vector<Judge::Option> options = judge.Options(seen);
  const double least = judge.Worth(seen) - kHarmless;
  std::erase_if(options, [&](const Judge::Option& option) {
    return option.worth < least || HitsTheWrongOnes(seen, option.move) ||
           IsWasted(seen, option.move) || IsInTheDark(seen, option.move);
  });
  if (options.empty()) return {};
  dice.Shuffle(options);
  options.resize(std::min(options.size(), kIdeas));
  return std::ranges::min_element(options, {}, &Judge::Option::worth)->move;
}

const PrintedCard* ChooseCard(std::span<const PrintedCard* const> offered,
                              std::span<const int32_t> taken) {
  // Friends win matches, and most of them are over before the dearest cards can be paid for.
  const auto liking = [&](const PrintedCard* card) {
    const int again = int(std::ranges::count(taken, card->Id()));
    return 3 * card->IsFriend() - std::abs(std::min(card->record.cost, 6) - 2) - again;
  };
  return *std::ranges::max_element(offered, {}, liking);
}

}  // namespace server::match

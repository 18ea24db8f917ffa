#include "server/match/rules/Computer.h"

#include <algorithm>

namespace server::match {
namespace {
// How often the easiest plays just anything, and how often it forgets that it has more to play.
constexpr int kMistakePercent = 40;
constexpr int kForgetPercent = 8;
/// What a win tonight is worth, in Tavos.
constexpr double kWinning = 25;
/// Of each card the best rooms are thought through to the end of the day.
constexpr int kRoomsTried = 2;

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
  }

  struct Option {
    Move move;
    double worth;
  };

  /// All plays, with what the state is worth after each. Cards that the thought itself has drawn
  /// are a guess, and stay in the hand.
  std::vector<Option> Options(const State& state) const {
    std::vector<Option> options;
    for (const Card& card : state.sides[_side].hand) {
      if (card.id > _lastKnownCard) continue;
      for (Room room : PlayableRooms(state, card)) {
        options.push_back({{card.id, room}, Worth(After(state, {card.id, room}))});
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
    const double worth = WorthOf(state, _side) - WorthOf(state, Opponent(_side));
    return _difficulty == Difficulty::Hard ? worth + kWinning * OutcomeTonight(state) : worth;
  }

 private:
  State After(State state, Move move) const {
    Apply(state, move);
    state.current = _side;
    return state;
  }

  double WorthOf(const State& state, Side side) const {
    const Holdings& own = state.sides[side];
    const bool isSimple = _difficulty == Difficulty::Easy;
    double worth = own.score;
    for (Room room = 0; room < kRooms; ++room) {
      const Card& card = state.rooms[room];
      if (!card || card.owner != side) continue;
      worth += isSimple ? card.health * state.ChanceTonight(room) / 100.0 * !card.fractured
                        : WorthOfFriend(state, room);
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

  double WorthOfFriend(const State& state, Room room) const {
    const Card& card = state.rooms[room];
    const double tonight = state.ChanceTonight(room) / 100.0;
    const double lit = _nights * state.chances[room] / 100.0;
    double worth = 0.15 * card.health * _nights;
    for (const Ability& ability : card.printed->abilities) {
      if (ability.when == When::Energized) {
        worth += lit + (card.glitched ? 0 : tonight);
      } else if (ability.when == When::Night) {
        worth += 2 * _nights + (card.glitched ? 0 : 2);
      } else if (ability.when != When::Played) {
        worth += 0.3 * _nights;
      }
    }
    if (card.fractured) return worth;
    if (!state.sides[card.owner].blocked) worth += tonight * card.health;
    return worth + lit * (card.health + card.bloom * (tonight + lit / 2));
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
  double _nights;  // that will probably follow tonight
};

Move PlanTheDay(const State& state, const Judge& judge) {
  std::vector<Judge::Option> options = judge.Options(state);
  std::ranges::stable_sort(options, std::greater(), &Judge::Option::worth);
  Judge::Option best{{}, judge.Worth(state)};
  std::map<int, int> tried;
  for (const Judge::Option& option : options) {
    if (++tried[option.move.cardId] > kRoomsTried) continue;
    const double worth = judge.WorthByNightfall(state, option.move);
    // Of the same moves in another order, the strongest comes first: its room may be taken.
    if (worth > best.worth + 0.001) best = {option.move, worth};
  }
  return best.move;
}
}  // namespace

Move ChooseMove(const State& state, Difficulty difficulty, Dice& dice) {
  const State seen = AsSeenBy(state.current, state, dice);
  const Judge judge(seen, difficulty);
  if (difficulty == Difficulty::Hard) return PlanTheDay(seen, judge);
  const Move best = judge.Best(seen).move;
  if (difficulty == Difficulty::Normal || best.IsPass()) return best;
  if (dice.Percent(kForgetPercent)) return {};
  if (!dice.Percent(kMistakePercent)) return best;
  // Any card into any room, short of helping the other side.
  std::vector<Judge::Option> options = judge.Options(seen);
  const double now = judge.Worth(seen);
  std::erase_if(options, [&](const Judge::Option& option) { return option.worth < now - 0.25; });
  return dice.OneOf(options).move;
}

const PrintedCard* ChooseCard(std::span<const PrintedCard* const> offered,
                              std::span<const int32_t> taken) {
  // Friends win matches, and most of them are over before the dearest cards can be paid.
  const auto liking = [&](const PrintedCard* card) {
    const int again = int(std::ranges::count(taken, card->Id()));
    return 3 * card->IsFriend() - std::abs(std::min(card->record.cost, 6) - 2) - again;
  };
  return *std::ranges::max_element(offered, {}, liking);
}

}  // namespace server::match

/*
 * Lets computer players play against each other with the real card catalogue, to check the rules
 * and the move chooser together. Random matches are followed twice, once through their events and
 * once through the state, and the two must agree after each move. Other tests count wins between
 * difficulties or against a simple beginner, and the rest put a written position before ChooseMove
 * and look at the one move it picks. Dice are seeded by the loop counters where many rounds are
 * played, so a failing round can be repeated from its seed.
 */
#include <set>

#include "tests/server/match/RealCards.h"

namespace server::match {
namespace {
#if __has_feature(address_sanitizer)
// With this number the last check of the seeded test, that the whole book gets played, is skipped,
// because it asks for exactly 1000 matches.
constexpr int kSeededMatches = 150;
#else
constexpr int kSeededMatches = 1000;
#endif

/// The pros' own decks, and as many of any twelve cards with any superpowers.
DeckModel AnyDeck(Dice& dice) {
  const Catalogue& catalogue = RealCatalogue();
  DeckModel deck = catalogue.DeckOf(dice.OneOf(catalogue.pros).id);
  if (dice.Percent(50)) return deck;
  // The pro stays who he is. The list must hold a value by now, as the shuffle dereferences it.
  deck.SuperpowerIds = catalogue.Pro(deck.ProfessionalId).superpower_card_templates;
  dice.Shuffle(*deck.SuperpowerIds);
  deck.CardIds.clear();
  for (const PrintedCard& card : catalogue.book.Cards()) {
    if (!card.IsSuperpower()) deck.CardIds.push_back(card.Id());
  }
  dice.Shuffle(deck.CardIds);
  // Cutting down one shuffled list of the whole book takes no entry twice. It counts on the book
  // having at least twelve cards that aren't superpowers, as resize would otherwise fill up with
  // zeros.
  deck.CardIds.resize(12);
  return deck;
}

/// Where each card is, by the events alone.
struct Ledger {
  // Rooms count from 0, so this can't be one. It also has to differ from kNoRoom, which marks a
  // card that was played but doesn't stay.
  static constexpr Room kInHand = -2;
  // By card id. A card that doesn't stay is kept at kNoRoom until its PowerSpent erases it;
  // PlacesIn has no such entries, so that event must come in the same batch as the play.
  std::map<int, Room> places;

  bool IsOpen(Room room) const {
    return std::ranges::none_of(places, [&](const auto& each) { return each.second == room; });
  }
  /// False: the event can't be.
  bool Enter(const AnyEvent& event) {
    if (const auto* came = std::get_if<CardCame>(&event)) {
      // emplace refuses an id that is already known, so a card can't come twice.
      return places.emplace(came->card.id, kInHand).second;
    }
    if (const auto* came = std::get_if<FriendCame>(&event)) {
      return IsOpen(came->room) && places.emplace(came->card.id, came->room).second;
    }
    if (const auto* played = std::get_if<CardPlayed>(&event)) {
      const bool stays = played->card.printed->IsFriend();
      // The room is tested before the card is entered, or it would find itself there. An unknown
      // id gets a fresh 0 from the map, which isn't kInHand (-2), so playing a card that never
      // came is an error.
      return (!stays || IsOpen(played->room)) &&
             std::exchange(places[played->card.id], stays ? played->room : kNoRoom) == kInHand;
    }
    if (const auto* moved = std::get_if<FriendMoved>(&event)) {
      // The event's own origin has to agree with where the ledger last saw the card.
      return IsOpen(moved->to) && std::exchange(places[moved->card.id], moved->to) == moved->from;
    }
    // erase returns how many entries went, 0 or 1, so a card that is not in the ledger makes the
    // event impossible.
    if (const auto* spent = std::get_if<PowerSpent>(&event)) return places.erase(spent->card.id);
    if (const auto* left = std::get_if<FriendLeft>(&event)) return places.erase(left->card.id);
    return true;
  }
};

// Builds from the state what the ledger builds from events, in the same form, so that == compares
// them. Cards still in a deck are left out, since the ledger first hears of them when they come.
std::map<int, Room> PlacesIn(const State& state) {
  std::map<int, Room> places;
  for (Room room = 0; room < kRooms; ++room) {
    if (state.rooms[room]) places[state.rooms[room].id] = room;
  }
  for (const Holdings& own : state.sides) {
    for (const Card& card : own.hand) places[card.id] = Ledger::kInHand;
  }
  return places;
}

// Takes the state by value, so a caller can play several matches from one beginning. Both players
// draw from the same dice.
State PlayToTheEnd(State state, std::array<Difficulty, 2> players, uint64_t seed) {
  Dice dice(seed);
  while (!state.winner) Apply(state, ChooseMove(state, players[state.current], dice));
  return state;
}

TEST(Computers, PlaySeededMatchesThatEndAndLoseNoCard) {
  const Catalogue& catalogue = RealCatalogue();
  std::set<int> played;
  for (int seed = 0; seed < kSeededMatches; ++seed) {
    // The test's own choices use seeds from 1000 up and the matches those below, so with 1000
    // matches no number serves for both.
    Dice dice(uint64_t(seed) + 1000);
    Events events;
    // Kept unchanged for the replay at the end. The events of the beginning are collected too, or
    // the ledger wouldn't know the opening hands.
    const State first = BeginBetween(uint64_t(seed), dice.OneOf(catalogue.maps),
                                     {AnyDeck(dice), AnyDeck(dice)}, &events);
    State state = first;
    Ledger ledger;
    std::vector<Move> moves;
    while (true) {
      // The exchange leaves the list empty for the next Apply. As the checks come before the test
      // for a winner, the events of the last move are checked as well.
      for (const AnyEvent& event : std::exchange(events, {})) {
        ASSERT_TRUE(ledger.Enter(event)) << "seed " << seed << ", event " << event.index();
        if (const auto* card = std::get_if<CardPlayed>(&event))
          played.insert(card->card.printed->Id());
      }
      ASSERT_EQ(ledger.places, PlacesIn(state)) << "seed " << seed;
      for (const Holdings& own : state.sides) {
        ASSERT_TRUE(own.coins >= 0 && own.coins <= 10 && own.score >= 0) << "seed " << seed;
      }
      for (const Card& card : state.rooms) ASSERT_TRUE(!card || card.health > 0) << "seed " << seed;
      if (state.winner) break;
      // Makes a match that never ends a failure instead of an endless loop.
      ASSERT_LT(state.turn, 1000) << "seed " << seed;
      // Moves that no sensible player makes have to work, too.
      moves.push_back(dice.Percent(25) ? dice.OneOf(LegalMoves(state))
                                       : ChooseMove(state, Difficulty(seed % 2), dice));
      ASSERT_TRUE(IsLegal(state, moves.back())) << "seed " << seed;
      Apply(state, moves.back(), &events);
    }
    // The same beginning and the same moves must give the same end, this time without collecting
    // events: chance comes from the state alone, and listening changes nothing.
    State again = first;
    for (Move move : moves) Apply(again, move);
    ASSERT_EQ(Facts(again), Facts(state)) << "seed " << seed;
  }
  // All but the Copycat, which is played as another card.
  if (kSeededMatches == 1000) EXPECT_EQ(played.size() + 1, catalogue.book.Cards().size());
}

TEST(Computers, TheHarderBeatsTheEasierAndWhoBeginsHardlyMatters) {
  constexpr int kMatches = 200;
  const Catalogue& catalogue = RealCatalogue();
  int winsOfHardest = 0, winsOfHard = 0, winsOfFirst = 0;
  for (uint64_t seed = 0; seed < kMatches; ++seed) {
    // Both sides hold the same deck, so only the difficulty or the first turn can tip the balance.
    // The seed goes round all the pros.
    const DeckModel deck = catalogue.DeckOf(catalogue.pros[seed % catalogue.pros.size()].id);
    const State state = BeginBetween(seed, Dice(seed).OneOf(catalogue.CommonMaps()), {deck, deck});
    winsOfHardest += PlayToTheEnd(state, {Difficulty::Hard, Difficulty::Easy}, seed).winner == 0;
    winsOfHard += PlayToTheEnd(state, {Difficulty::Hard, Difficulty::Normal}, seed).winner == 0;
    winsOfFirst +=
        PlayToTheEnd(state, {Difficulty::Normal, Difficulty::Normal}, seed).winner == state.first;
  }
  // Of 200 matches that is 166; the bounds below come to 110 wins for Hard against Normal, and 84
  // to 116 for whoever begins.
  EXPECT_GE(winsOfHardest, kMatches * 83 / 100);
  // Of a thousand it wins some 65 in a hundred.
  EXPECT_GE(winsOfHard, kMatches * 55 / 100);
  EXPECT_GE(winsOfFirst, kMatches * 42 / 100);
  EXPECT_LE(winsOfFirst, kMatches * 58 / 100);
}

/// Somebody who has read no card yet: his healthiest Friend goes where there is mostly light, and
/// any other card anywhere.
Move BeginnersMove(const State& state, Dice& dice) {
  std::vector<Move> moves = LegalMoves(state);
  std::erase_if(moves, std::mem_fn(&Move::IsPass));
  if (moves.empty()) return {};
  const auto looksGood = [&](Move move) {
    const Card& card = *state.sides[state.current].Find(move.cardId);
    // Health comes before light: health 3 at a chance of 80 gives 380, health 2 at 100 only 300.
    // Cards that aren't Friends all get 0, so they are played only when no Friend can be.
    return card.printed->IsFriend() ? 100 * card.health + state.ChanceTonight(move.room) : 0;
  };
  // max takes the first of equals, so the shuffle is what decides between them by chance.
  dice.Shuffle(moves);
  return std::ranges::max(moves, {}, looksGood);
}

TEST(Computers, TheEasiestPlaysOnButLosesToABeginner) {
  constexpr int kMatches = 200;
  const Catalogue& catalogue = RealCatalogue();
  int wins = 0, nights = 0, givenUp = 0;
  for (uint64_t seed = 0; seed < kMatches; ++seed) {
    const DeckModel deck = catalogue.DeckOf(catalogue.pros[seed % catalogue.pros.size()].id);
    Dice dice(seed);
    State state = BeginBetween(seed, dice.OneOf(catalogue.CommonMaps()), {deck, deck});
    while (!state.winner) {
      const bool isBeginner = state.current == 0;
      const Move move =
          isBeginner ? BeginnersMove(state, dice) : ChooseMove(state, Difficulty::Easy, dice);
      // Counts the passes of the easiest player when it had at least 4 coins and something legal
      // besides passing. At most one in a hundred nights may see that.
      givenUp +=
          !isBeginner && move.IsPass() && state.sides[1].coins >= 4 && LegalMoves(state).size() > 1;
      Apply(state, move);
    }
    wins += state.winner == 0;
    nights += state.day;
  }
  EXPECT_GE(wins, kMatches * 60 / 100);
  EXPECT_LE(wins, kMatches * 90 / 100);
  EXPECT_LE(givenUp, nights / 100);
}

TEST(Computers, SeeWhatACardDoesTonightAndWhatItMakesPossible) {
  const struct {
    const char* position;
    const char* move;  // as a regular expression
  } cases[] = {
      {"day 8; coins 5; hand Noggin; L1 Orb", "Noggin .1"},
      {"day 8; coins 7; hand Orb; L1 Orb", "Orb .1"},
      {"day 4; coins 1; hand Spike; their M2 Count Down", "pass"},
      {"day 3; coins 3; hand Pocket Sun, Overheater; their L1 Duke", "Pocket Sun .."},
      {"day 7; coins 3; hand Mail Comet; score 19; their score 19", "Mail Comet .."},
      {"day 6; hand Blackout; their L1 Noggin; their L2 Noggin; their score 18", "Blackout .."},
      {"day 4; coins 3; hand Captcha; their L1 Amazing Greg; their L2 Duke bloom 5", "Captcha L."},
  };
  const Catalogue& catalogue = RealCatalogue();
  for (const auto& [text, expected] : cases) {
    std::string error;
    State state = ReadPosition(catalogue.book, text, error)->state;
    // The texts name neither a map nor decks, so both are set afterwards. Normal and Hard must
    // then find the same move.
    SetMap(state, catalogue.Map(1));
    for (Side side : kSides) SetDeck(state, side, catalogue.DeckOf(1).CardIds, {});
    for (Difficulty difficulty : {Difficulty::Normal, Difficulty::Hard}) {
      Dice dice;
      const Move move = ChooseMove(state, difficulty, dice);
      const Card* card = state.sides[0].Find(move.cardId);
      EXPECT_THAT(card ? card->printed->record.name + " " + NameOf(move.room) : "pass",
                  testing::MatchesRegex(expected))
          << text;
    }
  }
}

TEST(Computers, TheEasiestThrowsNothingAtTheWrongFriends) {
  const struct {
    const char* hand;
    const char* good;  // the only Friend whom it may hit
  } cases[] = {{"Big Crunch", "P2"},
               {"Evil Plan B", "P2"},
               {"Free Wifi", "P2"},
               {"Magic Seeds", "P1"},
               {"Super Boost", "P1"}};
  const Catalogue& catalogue = RealCatalogue();
  for (const auto& [hand, good] : cases) {
    std::string error;
    const std::string position = fmt::format("coins 9; hand {}; P1 Nosy; their P2 Duke", hand);
    State state = ReadPosition(catalogue.book, position, error)->state;
    SetMap(state, catalogue.Map(1));
    for (Side side : kSides) SetDeck(state, side, catalogue.DeckOf(1).CardIds, {});
    // The same position without the right target. Big Crunch, for one, is left with only the
    // player's own Nosy to hit, and has to stay in hand.
    State without = state;
    without.rooms[RoomNamed(good)] = {};
    for (uint64_t seed = 0; seed < 10; ++seed) {
      Dice dice(seed);
      EXPECT_EQ(NameOf(ChooseMove(state, Difficulty::Easy, dice).room), good) << hand;
      EXPECT_TRUE(ChooseMove(without, Difficulty::Easy, dice).IsPass()) << hand;
    }
  }
}

TEST(Computers, TheEasiestKeepsWhatWouldDoNothing) {
  const Catalogue& catalogue = RealCatalogue();
  std::string error;
  // Nobody stands in any room, so with 5 coins to spend the right move is still to pass.
  State state =
      ReadPosition(catalogue.book, "hand Yar Har Har, Hiccups, Rat Parade; coins 5", error)->state;
  for (Side side : kSides) SetDeck(state, side, catalogue.DeckOf(1).CardIds, {});
  for (uint64_t seed = 0; seed < 10; ++seed) {
    Dice dice(seed);
    EXPECT_TRUE(ChooseMove(state, Difficulty::Easy, dice).IsPass());
  }
}

TEST(Computers, TheEasiestPutsNobodyIntoTheDark) {
  const Catalogue& catalogue = RealCatalogue();
  std::string error;
  State state = ReadPosition(catalogue.book, "hand Spike; coins 5", error)->state;
  SetMap(state, catalogue.CommonMaps()[1]);  // of his rooms the lightest has 80
  for (uint64_t seed = 0; seed < 10; ++seed) {
    Dice dice(seed);
    // Half of the lightest room's 80, which leaves the easiest some freedom to choose less than
    // the best.
    EXPECT_GE(state.ChanceTonight(ChooseMove(state, Difficulty::Easy, dice).room), 40);
  }
}

TEST(Computers, KnowNeitherTheOtherHandNorWhatIsToCome) {
  const Catalogue& catalogue = RealCatalogue();
  for (uint64_t seed = 0; seed < 10; ++seed) {
    Dice dice(seed);
    State state = BeginBetween(seed, catalogue.Map(1), {AnyDeck(dice), AnyDeck(dice)});
    while (!state.winner) {
      // A copy in which whatever the player to move can't see is different: the cards in the other
      // hand, the order of both decks, the dice and the coming rolls. Ids and the number of cards
      // stay, as these are no secret.
      State other = state;
      for (Card& card : other.sides[Opponent(state.current)].hand) {
        card.printed = dice.OneOf(other.sides[0].pack);
      }
      for (Holdings& own : other.sides) dice.Shuffle(own.deck);
      other.dice = Dice(dice.Next());
      other.rolls = {100, 100, 100, 100};
      // ChooseMove uses up the dice it is given. Two equal copies make both calls draw the same
      // numbers, so a different move can only come from the hidden changes.
      Dice whims = dice, sameWhims = dice;
      const Move move = ChooseMove(state, Difficulty::Hard, whims);
      ASSERT_EQ(ChooseMove(other, Difficulty::Hard, sameWhims), move) << "seed " << seed;
      Apply(state, move);
    }
  }
}
}  // namespace
}  // namespace server::match

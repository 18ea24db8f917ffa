// The screen tells the truth: whatever is played, and whatever happens to the connection.

#include <fmt/ranges.h>
#include <gtest/gtest.h>

#include <set>

#include "net/presence/PresenceManager.h"
#include "protocol/lobby/MatchRequests.h"
#include "server/match/Hall.h"
#include "server/match/Match.h"
#include "tests/harness/Board.h"

namespace {
using namespace server::match;
using harness::Board;

// Plays on with the finger and compares the screen with the server's state through ExpectTruth,
// after ordinary moves, cut connections, restarts and from a spectator's phone. AwaitTurn comes
// before the comparison, because during a turn the screen may rightly lag behind. The tests on
// connections start from the busy day, while those on all cards build their own positions from
// what is still unplayed.
class BoardTruth : public testing::Test {
 protected:
  /// A day with much on it.
  static constexpr const char* kBusyDay =
      "day 5; coins 9; their coins 6; score 7; their score 5; rolls 1 40 100 100;"
      "hand Overheater, Mini Boost, Monday, DC; deck Spike, Fil, Volt, Zapper;"
      "their hand Duke, Rude Poke; their deck Skint, Ratababy, Bossy Bun;"
      "L1 Bloom Kitten; M1 Momo 3 bloom 1; their M2 Volt 1; their B3 Noggin fractured;"
      "their L4 Smidge 4 glitched; their moves Duke B1, pass";

  harness::Game game;
  harness::Phone& phone = game.Begin();
  Board board{game, phone};
};

class BoardTruthOfAllCards : public BoardTruth, public testing::WithParamInterface<int> {
 protected:
  static constexpr int kShares = 8;

  /// A card that hasn't been played yet if there is a room for one, or else a good move.
  Move NextMove() {
    const State& state = board.TrueState();
    for (const Card& card : state.sides[0].hand) {
      const Rooms rooms = PlayableRooms(state, card);
      // One that copies is never in the hand as itself.
      const auto isThis = [&](const PrintedCard* each) {
        // While it is in the hand, printed may name the card it copies. A copycat therefore
        // strikes off the unplayed cards that have an effect in the hand, not the one it
        // resembles.
        return card.copycat ? each->Has(When::InHand) : each == card.printed;
      };
      // The room is checked first, because erase_if strikes the card off at once. Its count also
      // tells whether the card was still unplayed.
      if (!rooms.empty() && std::erase_if(unplayed, isThis)) return {card.id, dice.OneOf(rooms)};
    }
    return board.GoodMove();
  }

  /// The player has what is left to play; the opponent anything.
  std::string Position(std::span<const PrintedCard> all) {
    std::vector<int> hand, deck, theirs;
    for (const PrintedCard* card : unplayed) {
      // The first four go to the hand and the rest to the deck, from where they are drawn later.
      if (!card->IsSuperpower()) (hand.size() < 4 ? hand : deck).push_back(card->Id());
    }
    for (const PrintedCard* card : unplayed) {
      // Superpowers go straight to the hand, up to eight cards in all; those left over wait for
      // the next match.
      if (card->IsSuperpower() && hand.size() < 8) hand.push_back(card->Id());
    }
    // Random cards fill the player's deck to 8 first, then the opponent's to 12. A deck that is
    // already longer stays as it is.
    while (deck.size() < 8 || theirs.size() < 12) {
      const PrintedCard& card = all[dice.Between(0, int(all.size()) - 1)];
      if (!card.IsSuperpower()) (deck.size() < 8 ? deck : theirs).push_back(card.Id());
    }
    return fmt::format(
        "seed {}; day 6; coins 10; their coins 6; L1 Spike; their L3 Fern; their B2 Skint;"
        "hand {}; deck {}; their hand Volt, Zapper; their deck {}; their superpowers 222, 226",
        dice.Between(1, 9999), fmt::join(hand, ", "), fmt::join(deck, ", "),
        fmt::join(theirs, ", "));
  }

  std::set<const PrintedCard*> unplayed;
  // Seeded with the share, so a share draws the same numbers each time it is run.
  Dice dice{uint64_t(GetParam())};
};

TEST_P(BoardTruthOfAllCards, HoldsThroughWholeMatchesPlayedWithTheFinger) {
  const auto all = phone.OnServer().GetHall().GetCatalogue().book.Cards();
  // Takes every eighth card from its own start: share 3 has the cards 3, 11, 19 and so on.
  for (size_t i = size_t(GetParam()); i < all.size(); i += kShares) unplayed.insert(&all[i]);

  for (int match = 0; !unplayed.empty(); ++match) {
    // Cards can stay undrawn or find no room, so a share gets up to eight matches before the test
    // names one that is left.
    ASSERT_LT(match, 8) << "never played: " << (*unplayed.begin())->record.name;
    board.From(Position(all));
    while (board.AwaitTurn()) {
      board.ExpectTruth();
      board.Play(NextMove());
    }
  }
  EXPECT_EQ(game.Logged("failed to resolve to an asset"), 0);
  EXPECT_EQ(game.Logged("there is no event"), 0);
  EXPECT_THAT(game.TakeComplaints(), testing::IsEmpty());
}

// The range has to cover 0 to kShares - 1, or the cards of the shares left out would go untested.
INSTANTIATE_TEST_SUITE_P(Share, BoardTruthOfAllCards, testing::Range(0, 8));

TEST_F(BoardTruth, HoldsWheneverTheSocketIsCut) {
  // Through the player's card, the opponent's, the night and the next morning.
  for (Seconds after = 0; after < 14; after += 1.7) {
    SCOPED_TRACE(after);
    board.From(kBusyDay);
    board.Play("Overheater", "L2");
    // His own card takes less time than the night, so this cut moves in quarter steps, from 0 to
    // 3.4 s, while the one below goes up to 13.6 s.
    game.Play(after / 4);
    game.Server().CutSockets();
    board.AwaitTurn();
    board.ExpectTruth();

    board.Play({});
    game.Play(after);
    game.Server().CutSockets();
    board.AwaitTurn();
    board.ExpectTruth();
  }
}

TEST_F(BoardTruth, AMoveDuringACutIsPlayedOnceOrComesBack) {
  // Counts from the release: -2 cuts two frames before it, 0 right before it, 1 right after it and
  // 3 two frames after it.
  for (int frames = -2; frames <= 3; ++frames) {
    SCOPED_TRACE(frames);
    board.From(kBusyDay);
    board.Hold(board.MoveOf("Overheater", "L2"));
    const auto cutAndWait = [&](int wait) {
      game.Server().CutSockets();
      for (int frame = 0; frame < wait; ++frame) game.Frame();
    };
    if (frames <= 0) cutAndWait(-frames);
    phone.Release();
    if (frames > 0) {
      game.Play((frames - 1) * harness::Game::kFrame);
      cutAndWait(0);
    }
    game.Play(5);
    board.AwaitTurn();
    board.ExpectTruth();
    const Holdings& own = board.TrueState().sides[0];
    // He began with four cards and 9 coins. Either the card came back unpaid, or it is gone and
    // paid for; 9 coins with three cards would be a lost card.
    EXPECT_EQ(own.hand.size(), own.coins == 9 ? 4u : 3u);
  }
}

TEST_F(BoardTruth, HoldsAfterTheGameIsStartedAnew) {
  board.From(kBusyDay);
  for (const auto& [card, room] : {std::pair{"DC", "L3"}, {"Monday", "B4"}}) {
    board.Play(card, room);
    // Quits half a second after the move, so that the new start has to take up a match already
    // under way.
    game.Play(0.5);
    phone.Quit();
    phone.Start();
    phone.Arrive();
    board.AwaitTurn();
    board.ExpectTruth();
  }
}

TEST_F(BoardTruth, HoldsForASpectator) {
  board.From(kBusyDay);
  const std::string match = board.OnServer().Id();
  game.Take("anna");
  harness::Phone& anna = game.Begin();
  anna.Service<PresenceManager>().PlayGame(MatchJoinRequest{{}, match});
  Board watched(game, anna);

  for (int move = 0; move < 8 && board.AwaitTurn(); ++move) {
    // She sees both players' cards held up, which takes longer.
    game.Play(4);
    // Compared before the next move is made, as the server's state would otherwise be ahead of
    // what she has been shown.
    watched.ExpectTruth();
    board.Play(board.GoodMove());
  }
}

}  // namespace

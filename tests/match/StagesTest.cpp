/*
 * Crosses the stages on the way through a match with the troubles that can strike there, and
 * checks that the player still gets back to the dashboard. For each pair the test begins the
 * stage, strikes, waits, and then lets GetsHome press whatever exit is in reach. One game serves
 * all pairs, so a pair must end at home with the usual latency, or the next could not begin.
 */
#include "net/NetworkedConnection.h"
#include "net/presence/PresenceManager.h"
#include "protocol/lobby/LiveMatches.h"
#include "protocol/lobby/MatchRequests.h"
#include "server/match/Hall.h"
#include "server/match/LiveMatches.h"
#include "tests/harness/Board.h"
#include "tests/harness/Sight.h"
#include "tests/harness/Trouble.h"

namespace {
/// All that lies between PLAY and the way home, and all that can come between the player and his
/// server meanwhile.
class StagesTest : public testing::Test {
 protected:
  StagesTest() { harness::AllowErrorsOfTrouble(game); }

  void Ask(const AnyCommand& request) { phone.Service<PresenceManager>().PlayGame(request); }
  void OfferPros() {
    Ask(MatchPlayPracticeRequest{.GameMode = GameMode::TeamBuilder, .OpponentProId = 3});
    phone.Tap("Plugs and Petals");
    phone.See("ProOffer > Flora");
  }

  // Gives no pixel where Tap would wait for the target, so GetsHome can try one way after another.
  std::optional<Vec2> Reach(std::string_view target) {
    return harness::Sight(phone.GetWorld()).Reach(target).pixel;
  }
  bool IsHome() { return phone.HasArrived() && Reach("HomeTab") && Reach("Play"); }
  /// By whatever way out he sees.
  bool GetsHome() {
    // One press at most per half second, and 60 s in all: 120 rounds before he counts as stuck.
    for (Seconds left = 60; !IsHome(); left -= 0.5) {
      if (left <= 0) return false;
      // The order is a preference: only the first way in reach is pressed, and the screen is
      // looked at afresh in the next round. Some ways, such as the pro and the draft card, lead
      // onward instead of back.
      for (const char* way :
           {"Buttons > Resign", "PopUp > Buttons > *", "Leave", "Continue", "Quit", "CancelSearch",
            "ProOffer > Flora", "Left > DraftCard", "PauseButton"}) {
        const std::optional<Vec2> pixel = Reach(way);
        if (!pixel) continue;
        phone.Press(*pixel);
        phone.Release();
        break;
      }
      game.Play(0.5);
    }
    return true;
  }

  /// So that he can do something while an answer is on its way.
  static constexpr Seconds kLatency = 0.3;
  harness::Game game{{.latency = kLatency}};
  harness::Phone& phone = game.Begin();
  harness::Board board{game, phone};
};

TEST_F(StagesTest, NobodyIsLeftStanding) {
  const struct {
    const char* name;
    std::function<void()> begin;
    bool hasBoard = false;
  } stages[] = {
      {"the search",
       [this] {
         phone.Tap("Play");
         phone.See("CancelSearch");
       }},
      {"the choice of a pro", [this] { OfferPros(); }},
      {"the draft",
       [this] {
         OfferPros();
         phone.Tap("ProOffer > Flora");
         phone.See("Left > FirstCard > DraftCard");
       }},
      {"the first turn", [this] { board.From("hand Spike; coins 5"); }, true},
      {"the night",
       [this] {
         board.From("hand Spike; coins 5; their moves pass");
         phone.Tap("EndTurn");
         phone.See("ENERGIZING!!!");
       },
       true},
      {"the results",
       [this] {
         board.From("hand Spike");
         phone.Service<NetworkedConnection>().QuitMatch(false);
         phone.See("Leave");
       }},
      {"watching",
       [this] {
         // Needs at least one live match, since front() of an empty list is undefined.
         auto& live = phone.OnServer().GetHall().Live(phone.OnServer());
         Ask(MatchJoinRequest{.matchId = live.List().front().id});
         phone.See("PlayerTray > PlayerName");
       }},
  };
  const struct {
    const char* name;
    std::function<void()> strike;
  } troubles[] = {
      {"the line breaks", [this] { game.Server().CutSockets(); }},
      {"it breaks again while it comes back",
       [this] {
         game.Server().CutSockets();
         game.Play(1.2);
         game.Server().CutSockets();
       }},
      {"the game is started again", [this] { game.Begin(); }},
      {"40 s in another app",
       [this] {
         phone.Do(AppEvent::Paused);
         game.Play(40);
         phone.Do(AppEvent::Resumed);
       }},
      {"answers come 4 s late", [this] { game.Server().latency = TimeSpan::FromSeconds(4); }},
  };
  // At once, on the way back, or when all has come to rest: each pair has its turn with one of
  // them.
  constexpr Seconds kPatience[] = {0.2, 1.5, 20};
  // Five troubles and three waits have no common divisor, so a trouble meets another wait at the
  // next stage. The broken line gets 0.2 s in the search (turn 0), 20 s at the choice of a pro
  // (turn 5) and 1.5 s in the draft (turn 10).
  int turn = 0;
  for (const auto& [where, begin, hasBoard] : stages) {
    for (const auto& [what, strike] : troubles) {
      const Seconds patience = kPatience[turn++ % 3];
      SCOPED_TRACE(fmt::format("{}: {}, and he leaves after {} s", where, what, patience));
      begin();
      strike();
      game.Play(patience);
      // After the shorter waits the board may still be catching up, and a comparison would fail
      // for no fault.
      if (hasBoard && patience == kPatience[2]) board.ExpectTruth();
      ASSERT_TRUE(GetsHome());
      // Undoes the trouble of the late answers, which would otherwise last into the next pair.
      game.Server().latency = TimeSpan::FromSeconds(kLatency);
      // Reaching home once is not enough: an answer that comes late must not pull him away again.
      game.Play(10);
      ASSERT_TRUE(IsHome()) << "he is led back";
    }
  }
}
}  // namespace

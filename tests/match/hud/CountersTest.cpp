/*
 * Checks the HUD's numbers that change over time: coins in their sockets, the opponent's score and
 * the superpower meter. The helpers send commands as a server would and read the widgets back as
 * short strings or counts. Between the two, game.Play lets the animations run, and several tests
 * interrupt them to see that the server's number wins in the end.
 */
#include "engine/ui/Image.h"
#include "match/hud/player/CoinCounter.h"
#include "match/hud/player/CoinSlot.h"
#include "match/hud/player/PlayerCurrencyText.h"
#include "match/hud/player/SuperpowerTrackerWidget.h"
#include "protocol/board/CardDragEvents.h"
#include "protocol/match/MatchEvents.h"
#include "protocol/match/Scores.h"
#include "tests/match/hud/HudTest.h"

namespace {
using testing::ElementsAre;

class CountersTest : public HudTest {
 protected:
  // The value is the amount after the change, and delta is how it got there: 5 with a delta of 3
  // starts from 2.
  void TellCoins(PlayerId whose, int value, int delta) {
    Tell(SetPlayerCurrencyCommand{.player_id = whose,
                                  .animation_type = SetCurrencyAnimType::Changed,
                                  .value = value,
                                  .delta = delta});
  }
  /// A character for each socket: empty, a coin, a coin that glows.
  std::string Sockets() {
    std::string row;
    for (CoinSlot* slot : Node("Coins").FindAll<CoinSlot>(Search::All)) {
      // A glowing socket is written as '*' whether or not it holds a coin. Otherwise the bool
      // picks the character from ".o".
      row += slot->GetObject().FindByName("Glow")->IsActive() ? '*' : ".o"[slot->GetHasCoin()];
    }
    return row;
  }
  /// The opponent's friend collects them.
  void Collect(int from, int tavos) {
    // The score starts at from and rises by tavos as they land, so Collect(4, 3) ends on 7. Card 9
    // must have been made before.
    const FlightAnimData flight{tavos, 1000, 0.3f};
    Tell(PlayCardActivationAnimationCommandV3{.card_id = 9,
                                              .player_score_data = {{kThem, from, flight}}});
  }
  std::string TheirScore() { return phone.TextOf("OpponentScore > Points"); }
  // The meter on the player's own side fills with the opponent's points, which is why the tests
  // let kThem score.
  int Wedges() { return Below<SuperpowerTrackerWidget>("PlayerSide").Wedges(); }
};

TEST_F(CountersTest, CoinsComeAndGoInOrderAndEndOnTheServersNumber) {
  Tell(SetMaxCurrencyCommand{.max_currency = 6});
  TellCoins(kMe, 5, 3);
  TellCoins(kMe, 4, -1);
  // The first of three new coins is there at once, making 2 + 1. The loss of one waits until the
  // gain has been shown.
  EXPECT_EQ(Sockets(), "ooo...");
  game.Play(1.2);
  EXPECT_EQ(Sockets(), "ooooo.");
  game.Play(1.5);
  phone.Container().DispatchEvent(SetCoinSlotGlow{.numCoins = 3});
  // The glow counts back from the last coin: with 4 coins and 3 glowing, the first stays plain.
  EXPECT_EQ(Sockets(), "o***..");

  Tell(SetMaxCurrencyCommand{.max_currency = 5});  // as after a rejoin
  EXPECT_EQ(Sockets(), "oooo.");

  TellCoins(kMe, 0, -4);
  // Switching the row off cuts the animation short, and it must come back with the final count.
  Node("Coins").SetActive(false);
  Node("Coins").SetActive(true);
  EXPECT_EQ(Sockets(), ".....");

  // Far more coins than sockets just fill the row. For the opponent, value minus delta does not
  // fit into 32 bits, yet the counter must end on 3.
  TellCoins(kMe, INT32_MAX, INT32_MAX);
  TellCoins(kThem, 3, INT32_MIN);
  game.Play(5);
  EXPECT_EQ(Sockets(), "ooooo");
  EXPECT_EQ(phone.TextOf("OpponentTray > CoinCount"), "3");
}

TEST_F(CountersTest, TheScoreCountsTavosAsTheyLand) {
  MakeCard(9, MakeRoom(1, TrackLevelLobby), kThem);
  std::vector<int> finished;
  phone.Service<GameEventDispatcher>().AddListener<ScoreUIUpdated>(
      [&](const ScoreUIUpdated& landing) { finished.push_back(landing.updated_score); });
  const int nodes = Node("PlayerGui").ChildCount();

  Collect(4, 3);
  game.Play(0.76);
  EXPECT_EQ(TheirScore(), "5");
  game.Play(0.24);
  Collect(7, 1'000'000);
  // A million tavos must not become a million balls: the number of new nodes stays between 10 and
  // 98.
  EXPECT_THAT(Node("PlayerGui").ChildCount() - nodes,
              testing::AllOf(testing::Gt(9), testing::Lt(99)));
  game.Play(1.1);
  // The server corrects itself while they fly.
  Collect(0, 2);
  Tell(SetPlayerScoreCommand{.player_id = kThem, .value = 15});
  game.Play(3);
  // The last landing reports the server's 15, not the 0 + 2 that its own flight would give.
  EXPECT_THAT(finished, ElementsAre(7, 1'000'007, 15));
  EXPECT_EQ(Node("PlayerGui").ChildCount(), nodes);  // no ball, tail or splash is left

  const Image& warning =
      *Node("OpponentScore").FindByName("ImageScoreWarningOverlay")->Get<Image>();
  // With a score of 15, the warning shows while 5 points or fewer are missing: 20 - 15 warns, 21 -
  // 15 does not, and a goal already passed warns too.
  for (const auto& [goal, warns] : {std::pair{20, true}, {21, false}, {0, true}}) {
    Tell(SetScoreToWinCommand{.ScoreToWin = goal});
    EXPECT_EQ(warning.IsEnabled(), warns) << goal;
  }
}

TEST_F(CountersTest, WhoeverJoinsLateSeesTheMeterAsItStands) {
  // The wedges count from the last threshold reached: 9 lies above 4 and below 11, so 9 - 4 = 5,
  // and exactly 11 starts again at 0.
  for (const auto& [score, wedges] : {std::pair{0, 0}, {3, 3}, {4, 0}, {9, 5}, {11, 0}}) {
    Tell(SetSuperpowerIntervalsCommand{.superpower_thresholds = {0, 4, 11}});
    Tell(SetPlayerScoreCommand{.player_id = kThem, .value = score});
    EXPECT_EQ(Wedges(), wedges) << score;
  }
}

TEST_F(CountersTest, AFullMeterEmptiesWithTheSuperpower) {
  MakeCard(9, MakeRoom(1, TrackLevelLobby), kThem);
  // In this order, too.
  Tell(SetPlayerScoreCommand{.player_id = kThem, .value = 0});
  Tell(SetSuperpowerIntervalsCommand{.superpower_thresholds = {0, 6, 12}});
  TellPhase("Energize");
  Collect(0, 7);
  game.Play(2.5);
  MakeCard(2, MakeHandSlot(2));  // what a friend has drawn
  game.Play(2);
  // The score of 7 has passed the threshold of 6, but the meter keeps all 7 until the superpower's
  // card arrives. An ordinary card must not empty it. Afterwards 7 - 6 = 1 is left.
  EXPECT_EQ(Wedges(), 7);
  TellPhase("Round");
  MakeCard(3, MakeHandSlot(3), kMe, kSuperBoost);
  game.Play(2);
  EXPECT_EQ(Wedges(), 1);
}
}  // namespace

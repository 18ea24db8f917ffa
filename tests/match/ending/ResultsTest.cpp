/*
 * Feeds finished matches to the win screen and checks the rating bar, the rank screens, the score,
 * the rewards and the buttons it ends with. Won builds a result in which the local player wins,
 * and a test alters it before sending it. WatchToTheEnd then plays on until the screen reports its
 * end state, tapping away the rank screens that hold it up. What the screen shows is compared
 * after that, since the bar moves over time.
 */
#include "engine/ui/Image.h"
#include "match/ending/WinScreenAnimator.h"
#include "protocol/match/GameOver.h"
#include "tests/match/hud/HudTest.h"

namespace {
/// The ranks begin at 0, 200, 450, 750, 1000, 1300 and 1650.
class ResultsTest : public HudTest {
 protected:
  // WasRanked follows from the ratings: equal ones, as in the default 0 and 0, make an unranked
  // result even if the type is Ranked. The winner has 21 tavos and the loser 9, which the screen
  // shows as "21-9".
  GameOverCommandV2 Won(GameType type, int before = 0, int after = 0) {
    GameOverCommandV2 over{.WinnerId = kMe, .WasRanked = before != after, .GameType = type};
    over.WinnerResult = {.Id = kMe, .ProId = 3, .Tavos = 21};
    over.WinnerResult.StatsPrev.Rating = before;
    over.WinnerResult.StatsCurr.Rating = after;
    over.WinnerResult.MatchRewards = {{.Id = 1, .Type = "Tavos", .Amount = 22}};
    over.LoserResult = {.Id = kThem, .ProId = 3, .Tavos = 9};
    return over;
  }
  WinScreenAnimator& Screen() { return Below<WinScreenAnimator>("WinScreen"); }

  /// Closes each new rank's screen, and says how many there were.
  int WatchToTheEnd() {
    int flags = 0;
    while (!Screen().InEndState) {
      // The wait ends for either of two reasons, so the end state is checked again before tapping.
      // "Continue" must be gone before the next turn of the loop, or one rank screen would be
      // counted twice.
      game.WaitFor(
          "the bar to stop", [&] { return Screen().InEndState || phone.Sees("Continue"); }, 30);
      if (Screen().InEndState) break;
      phone.Tap("Continue");
      phone.DontSee("Continue");
      ++flags;
    }
    return flags;
  }
};

// A border belongs to the rank above it, so 1310 to 1300 crosses none and 1300 to 1299 crosses
// one. The fill is the way covered from the rank's border to the next: 1335 gives (1335 - 1300) /
// (1650 - 1300) = 0.1. The last rank has no next border and stays full at 1.
struct RatingChange {
  int before, after, flags;
  const char* shown;
  float fill;
};
class RatingBarTest : public ResultsTest, public testing::WithParamInterface<RatingChange> {};

TEST_P(RatingBarTest, StopsAtEachBorderAndEndsOnTheNewRating) {
  const RatingChange change = GetParam();
  Tell(Won(GameType::Ranked, change.before, change.after));
  EXPECT_EQ(WatchToTheEnd(), change.flags);
  Object& rating = phone.See("Ratings > Rating");
  EXPECT_EQ(phone.TextOf("Ratings > Rating"), change.shown);
  EXPECT_NEAR(rating.Parent()->Parent()->FindByName("Fill")->Get<Image>()->FillAmount(),
              change.fill, 0.001);
  EXPECT_EQ(phone.Sees("NextBadge"), change.after < 1650);
}
INSTANTIATE_TEST_SUITE_P(Results, RatingBarTest,
                         testing::Values(RatingChange{1100, 1150, 0, "1,150", 0.5f},
                                         RatingChange{1290, 1300, 1, "1,300", 0},
                                         RatingChange{990, 1335, 2, "1,335", 0.1f},
                                         RatingChange{1310, 1300, 0, "1,300", 0},
                                         RatingChange{1300, 1299, 1, "1,299", 299 / 300.f},
                                         RatingChange{1640, 1660, 1, "1,660", 1},
                                         RatingChange{1700, 1720, 0, "1,720", 1},
                                         RatingChange{1660, 1615, 1, "1,615", 0.9f}));

TEST_F(ResultsTest, SkippingAtOnceAndTwiceShowsTheNewRankOnce) {
  // 1290 to 1310 crosses the border at 1300, so one rank screen is due. Neither the first skip nor
  // the second may jump over it.
  Tell(Won(GameType::Ranked, 1290, 1310));
  Screen().OnSkip();
  Screen().OnSkip();
  phone.See("21-9", 1);
  phone.See("Continue");
  EXPECT_FALSE(phone.Sees("PlayAgain")) << "before the new rank was seen";
  EXPECT_EQ(WatchToTheEnd(), 1);
  phone.See("PlayAgain");
}

TEST_F(ResultsTest, ASecondResultReplacesTheFirstAndIsNotReportedAgain) {
  GameOverCommandV2 over = Won(GameType::Practice);
  Tell(over);
  phone.See("+22");
  over.WinnerResult.MatchRewards[0].Amount = 7;
  Tell(over);
  phone.See("+7");
  phone.See("Leave");
  EXPECT_FALSE(phone.Sees("+22"));
  EXPECT_FALSE(phone.Sees("PlayAgain"));
  // The second result changes what is shown, but the finished match is logged once.
  EXPECT_EQ(game.Logged("matchFinish_Practice"), 1);
}

TEST_F(ResultsTest, TheTutorialEndsWithoutButtons) {
  Screen().OnGameOverCommand(Won(GameType::Tutorial));
  WatchToTheEnd();
  // Leaves time for buttons to appear, so that their absence means something.
  game.Play(2);
  EXPECT_TRUE(phone.Sees("Victory!"));
  EXPECT_FALSE(phone.Sees("Leave"));
}

TEST_F(ResultsTest, WhoeverWatchesSeesTheFirstPlayersSideAndCanOnlyLeave) {
  Tell(SetCurrentPlayerIdCommand{.value = PlayerId::Spectator});
  GameOverCommandV2 over = Won(GameType::Ranked, 1290, 1310);
  // Swapping the ids alone leaves 21 tavos with the winner, who is now P1. Seen from P0 that is a
  // defeat by 9-21, and a watcher gets no rank screen although the ratings cross 1300.
  std::swap(over.WinnerResult.Id, over.LoserResult.Id);
  over.WinnerId = kThem;
  Tell(over);
  EXPECT_EQ(WatchToTheEnd(), 0);
  phone.See("Defeat");
  phone.See("9-21");
  phone.See("Leave");
  EXPECT_FALSE(phone.Sees("PlayAgain"));
  EXPECT_EQ(game.Logged("spectateFinish_Ranked"), 1);
  EXPECT_EQ(game.Logged("ranked_"), 0);
}

TEST_F(ResultsTest, TheNameOfWhoLeftIsNoMarkup) {
  GameOverCommandV2 over = Won(GameType::FriendMatch);
  // The tag must appear letter by letter in the message, not turn the text bold.
  over.LoserResult.PlayerName = "<b>Ann";
  over.LoserResult.TerminatorId = kThem;
  over.LoserResult.TerminationReason = TerminationPlayerLostConnection;
  Tell(over);
  phone.See("<b>Ann Disconnected");
}
}  // namespace

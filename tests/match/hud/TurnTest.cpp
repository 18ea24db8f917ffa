/*
 * Checks the parts of the HUD that follow the turns: the button and flags, the timer, the history
 * of rounds, the turn's band and the speech bubble. Phases, passes and timers are sent as
 * commands, and what the screen says is read after some time has passed. Some tests send several
 * commands in one frame or pause the app, because the display must then still end on the latest
 * state.
 */
#include "engine/device/Input.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "match/hud/speech/SpeechBubble.h"
#include "protocol/board/CardDragEvents.h"
#include "tests/match/hud/HudTest.h"

namespace {
class TurnTest : public HudTest {
 protected:
  void TellPass(PlayerId who) {
    Tell(SetPlayerHasPassedTheirTurnCommand{.player_id = who, .value = true});
  }
  /// More than the history's strip can show.
  void PlayRound(int number) {
    // The command counts rounds from 0 and the flag from 1, so round 5 is sent as 4.
    Tell(SetRoundNumCommand{.value = number - 1});
    for (int i = 0; i < 9; ++i) TellPass(kMe);
    game.Play(0.5);
  }
  /// The button, and both flags.
  std::string Status() {
    game.Play(0.5);
    return phone.TextOf("EndTurn") + "|" + phone.TextOf("PlayerFlag") + "|" +
           phone.TextOf("OpponentFlag");
  }
};

TEST_F(TurnTest, ButtonAndFlagsSayWhoPlays) {
  TellPhase("Turn", kMe);
  EXPECT_EQ(Status(), "READY UP|Playing|Waiting");
  TellPhase("Turn", kThem);
  EXPECT_EQ(Status(), "OPPONENT'S TURN|Waiting|Playing");
  // All in one frame.
  TellPhase("Turn", kMe);
  TellPhase("Turn", kThem);
  TellPass(kThem);
  TellPhase("Turn", kMe);
  EXPECT_EQ(Status(), "END ROUND|Playing|Ready");
  TellPhase("Energize");
  EXPECT_EQ(Status(), "ENERGIZING!!!||");
  // A new round forgets the pass, so the opponent is back to "Waiting".
  TellPhase("Round");
  TellPhase("Turn", kMe);
  EXPECT_EQ(Status(), "READY UP|Playing|Waiting");
}

TEST_F(TurnTest, TheTimerGoesOnInTheBackground) {
  const Image& fill = *Node("ImageFill").Get<Image>();
  TellPhase("Turn", kMe);
  Tell(SetPlayerTurnTimerCommand{.TimeGrace = 5000, .TimeBank = 25000});
  game.Play(5);
  EXPECT_EQ(fill.FillAmount(), 0);
  EXPECT_FALSE(phone.Sees("We're running out of time!"));

  phone.Do(AppEvent::Paused);
  phone.Stall(17);
  phone.Do(AppEvent::Resumed);
  game.Frame();
  // 5 s and 17 s of the 30 s of grace and bank have gone, also while no frame was drawn. The bar
  // covers the last 20 s, so 8 left give 8/20; with 25 left it was still empty.
  EXPECT_NEAR(fill.FillAmount(), 8 / 20.0, 0.02);
  phone.See("We're running out of time!", 1);
  Tell(CardDragBeginCommand{});
  phone.DontSee("We're running out of time!", 1);

  // So does one that begins there.
  phone.Do(AppEvent::Paused);
  game.Play(10);
  Tell(SetPlayerTurnTimerCommand{.TimeBank = 25000});
  game.Play(10);
  phone.Do(AppEvent::Resumed);
  game.Frame();
  // Without grace, 10 of 25 s have gone and 15 are left.
  EXPECT_NEAR(fill.FillAmount(), 15 / 20.0, 0.02);
}

TEST_F(TurnTest, ARoundsFlagStaysInTheHistoryWhileItsRoundIsTheCurrentOne) {
  PlayRound(5);
  phone.See("History > 5");
  PlayRound(6);
  phone.See("History > 6");
  phone.DontSee("History > 5");
}

TEST_F(TurnTest, WhoeverLooksBackInTheHistoryStaysThereUntilTheNextRound) {
  PlayRound(5);
  PlayRound(6);
  phone.Swipe("History", {900, 0});
  phone.See("History > 5");
  // A new entry in the same round must not pull the strip back to its end; the next round does.
  TellPass(kThem);
  game.Play(0.5);
  phone.See("History > 5");
  PlayRound(7);
  phone.See("History > 7");
  phone.DontSee("History > 5");
}

TEST_F(TurnTest, TheBandMakesWayForWhoTakesACard) {
  TellPhase("Turn", kMe);
  phone.See("YOUR TURN");
  Tell(CardDragBeginCommand{});
  phone.DontSee("YOUR TURN", 0.6);
}

TEST_F(TurnTest, ASpeechThatCutsTheLastOneShortKeepsTheBubble) {
  // The Ref turns false once the bubble is destroyed, which the last line relies on.
  const Ref bubble = Node("TimerWarning").Get<SpeechBubble>();
  bubble->SetDestroySelf(true);
  bubble->OnSpeechBubbleCommand({.Lines = {{.Text = "One"}, {.Text = "Two"}}});
  for (const char* line : {"One", "Two"}) {
    phone.See(line);
    game.Play(0.5);
    phone.Tap("540,700");
    game.Play(0.1);
  }
  ASSERT_FALSE(bubble->ActiveCommand());  // it is folding away
  // The bubble is set to destroy itself after folding. A speech that comes in between must stop
  // that, and the destruction follows after the new speech instead.
  bubble->OnSpeechBubbleCommand({.Lines = {{.Text = "Three"}}});
  game.Play(1);
  phone.See("Three");
  phone.Tap("540,700");
  game.Play(0.5);
  EXPECT_FALSE(bubble);
}
}  // namespace

/*
 * Plays dialogues on the character screen and checks that they end and tell whoever waits. Play
 * opens a story directly and counts its end in closed, while GoOn taps through one line. A
 * dialogue can also come through the news queue, where pop-ups wait behind it.
 */
#include <gtest/gtest.h>

#include "core/ShowPopup.h"
#include "core/scenes/ScreenManager.h"
#include "protocol/menu/Articles.h"
#include "tests/harness/Game.h"
#include "tutorial/CharacterDialogScreen.h"

namespace {
class CharacterDialogTest : public testing::Test {
 protected:
  void Play(std::vector<CutsceneFrame> frames) {
    phone.Service<ScreenManager>().Get<CharacterDialogScreen>(
        [=, this](CharacterDialogScreen& screen) {
          // The frames are captured by copy, so the callback does not depend on Play's parameter.
          screen.NetworkInjectData(CutsceneData{.Id = 1, .Frames = frames}, "test",
                                   [this] { ++closed; });
          screen.Open();
        });
  }
  void GoOn() {
    phone.See("ContinuePrompt");
    phone.Tap("Story");
  }

  harness::Game game;
  harness::Phone& phone = game.Begin();
  int closed = 0;
};

TEST_F(CharacterDialogTest, NeitherAnEmptyLineNorAnEmptyStoryHoldsThePlayer) {
  Play({{.DialogueSpeaker = "Pim"},
        {.DialogueSpeaker = "PLAYER name", .DialogueText = "I'm [PLAYER NAME]."}});
  GoOn();
  phone.See("I'm Momo.");
  EXPECT_EQ(phone.TextOf("NameText"), "Momo");
  EXPECT_FALSE(phone.Sees("SkipButton"));
  GoOn();
  phone.DontSee("Story");
  game.Play(0.5);
  EXPECT_EQ(closed, 1);

  // Without frames there is nothing to tap, so the story must close by itself.
  Play({});
  game.WaitFor("its end", [this] { return closed == 2; });
  EXPECT_EQ(game.Logged("test_watched_cutscene_to_end"), 1);
}

TEST_F(CharacterDialogTest, EndsOnlyItsOwnTurnInTheQueue) {
  auto& news = phone.Service<NewsFeedService>();
  auto dialog = std::make_shared<Dialog>();
  dialog->Data.Lines = {{.Name = "Pim", .Text = "Hello?"}};
  news.ShowArticle(dialog);
  ShowPopup(phone.Container(), "Afterwards", {.ButtonTexts = {"OK"}});
  phone.See("Hello?");
  EXPECT_FALSE(phone.Sees("Afterwards"));
  GoOn();
  phone.See("Afterwards");

  // This story did not come from the queue, so its end must leave the waiting pop-up's turn alone.
  // The news dialogue did not count in closed, hence one.
  Play({});
  game.WaitFor("its end", [this] { return closed == 1; });
  game.Play(0.2);
  EXPECT_TRUE(news.CurrentArticle()) << "the pop-up is still there";
}
}  // namespace

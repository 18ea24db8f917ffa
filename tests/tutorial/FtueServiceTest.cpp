/*
 * Checks when a hint is shown, when it is marked as seen and that whoever asked for it can go on
 * afterwards. ShowFtue returns whether the hint was accepted, and its callback comes in either
 * case, at once on a refusal. The first fixture catches the pop-ups in a list without showing
 * them. The second runs the whole game, where Zora speaks her lines one after the other and stops
 * when the player leaves.
 */
#include "core/scenes/ScreenManager.h"
#include "core/state/AppState.h"
#include "core/state/StateKeys.h"
#include "data/player/TutorialService.h"
#include "engine/scene/World.h"
#include "progression/missions/MissionHubScreen.h"
#include "tests/harness/Game.h"
#include "tests/net/OnlineTest.h"
#include "tutorial/FtueService.h"
#include "ui/popups/PopUpScreen.h"
#include "ui/ways/GoTo.h"

namespace {
using testing::ElementsAre;
using testing::IsEmpty;

/// A player who is through with the tutorial and looks around.
class FtueServiceTest : public OnlineTest {
 protected:
  FtueServiceTest() {
    SignIn();
    EXPECT_TRUE(PlayUntilConnected());
    Service<AppState>().SetStateVariable(StateKeys::kTutorialsEnabled, true);
    Service<TutorialService>().Request({});
    hints.Request({});
    // Both have to be there before a test asks: the hint records, and the word that the tutorial
    // is completed, without which hints are refused.
    EXPECT_TRUE(PlayUntil(
        [this] { return hints.IsLoaded() && Service<TutorialService>().TutorialsCompleted(); }));
  }
  // Has to be done in the destructor's body, while finished still exists, because the callbacks of
  // dropped pop-ups write to it.
  ~FtueServiceTest() override { around.popups.clear(); }  // tells those who wait

  bool Ask(const std::string& key, bool force = false) {
    return hints.ShowFtue(key, force, [this, key] { finished.push_back(key); });
  }
  // A hint is remembered as seen in a state variable named by its own key.
  bool WasShown(const std::string& key) { return Service<AppState>().GetStateVariable(key, false); }
  FtueService& hints = Service<FtueService>();
  std::vector<std::string> finished;
};

TEST_F(FtueServiceTest, APictureExplainsAScreenOnce) {
  EXPECT_TRUE(Ask("FtueContacts"));
  EXPECT_TRUE(WasShown("FtueContacts"));
  ASSERT_EQ(around.popups.size(), 1u);
  const Popup& popup = *around.popups[0];
  EXPECT_EQ(popup.Title, "Contacts");
  EXPECT_EQ(popup.AssetKey, "FtueSlides/FtueContacts1");
  EXPECT_EQ(popup.Data.BodyText, "ftue.text.FtueContacts");  // no language is loaded
  EXPECT_THAT(popup.Data.ButtonTexts, ElementsAre("Got it!"));
  EXPECT_THAT(finished, IsEmpty());
  // Does what closing the pop-up would do; until then the asker is kept waiting.
  popup.Data.CloseAction(view.GetObject().Add<PopUp>());
  EXPECT_THAT(finished, ElementsAre("FtueContacts"));

  // Refused as already seen, but the asker is told at once: one call from the closing, one from
  // here.
  EXPECT_FALSE(Ask("FtueContacts"));
  EXPECT_EQ(finished.size(), 2u);
  // Force shows the hint in spite of the mark.
  EXPECT_TRUE(Ask("FtueContacts", true));
  EXPECT_EQ(around.popups.size(), 2u);
  around.popups.clear();  // the scene took it along
  // The dropped second pop-up adds the third call. The first is dropped with it but has had its
  // say and does not count twice.
  EXPECT_EQ(finished.size(), 3u);
}

TEST_F(FtueServiceTest, WithNothingToExplainTheAskerGoesOnAtOnce) {
  view.DispatchEvent(SkipTutorialResponseV4{.Completed = false});
  EXPECT_FALSE(Ask("FtueContacts"));
  // A refusal must not mark the hint as seen, or it would be lost to the player later.
  EXPECT_FALSE(WasShown("FtueContacts"));
  view.DispatchEvent(SkipTutorialResponseV4{.Completed = true});
  EXPECT_FALSE(Ask("FtueUnheardOf"));
  EXPECT_EQ(Logged("ShowFtue no record found for FtueUnheardOf"), 1);
  view.DispatchEvent(GetFtueRecordsResponse{.Records = {{.ID = "FtueWordless"}}});
  EXPECT_FALSE(Ask("FtueWordless"));
  EXPECT_FALSE(WasShown("FtueWordless"));
  EXPECT_EQ(Logged("EFTUE speech bubble data wasn't found for ID: FtueWordless"), 1);

  // An error leaves the game without hints, not waiting for them.
  hints.Unload();
  EXPECT_FALSE(Ask("FtueNews"));
  server->replies["GetFtueRecordsRequest"] = server::GameServer::Reply::Error;
  bool loaded = false;
  // The callback comes after an error as well, so nobody is left waiting for the records.
  hints.Request([&] { loaded = true; });
  EXPECT_TRUE(PlayUntil([&] { return loaded; }));
  EXPECT_FALSE(Ask("FtueContacts"));
  // Five refusals make five calls, in the order of asking. FtueContacts is in it twice, from
  // before the tutorial's end and from after the error.
  EXPECT_THAT(finished, ElementsAre("FtueContacts", "FtueUnheardOf", "FtueWordless", "FtueNews",
                                    "FtueContacts"));
  EXPECT_THAT(around.popups, IsEmpty());
}

/// Zora's words, in the running game.
class ZoraTest : public testing::Test {
 protected:
  ZoraTest() {
    for (const std::string_view key : {StateKeys::kTutorialsEnabled, StateKeys::kFtueShopPopup}) {
      phone.Service<AppState>().SetStateVariable(key, true);
    }
  }
  void Hear(const char* line) {
    phone.See(line);
    game.Play(0.5);  // it springs up
    phone.Tap(line);
  }
  bool Ask(const std::string& key) {
    return phone.Service<FtueService>().ShowFtue(key, false, [=, this] { over.push_back(key); });
  }
  bool WasShown(const std::string& key) {
    return phone.Service<AppState>().GetStateVariable(key, false);
  }

  harness::Game game;
  harness::Phone& phone = game.Begin();
  std::vector<std::string> over;
};

TEST_F(ZoraTest, SaysOneThingAfterTheOther) {
  // All three are accepted at once, though one is shown at a time; the rest queue up, even the
  // repeated key.
  for (const char* key : {"FtueMyStuff", "FtueCollectionCards", "FtueCollectionCards"}) {
    EXPECT_TRUE(Ask(key));
  }
  Hear("Everything you own*");
  // Still queued, and a hint is marked when it is shown, not when it is asked for.
  EXPECT_FALSE(WasShown("FtueCollectionCards"));
  Hear("These are your decks*");
  phone.See("All your friends*");
  EXPECT_TRUE(WasShown("FtueCollectionCards"));
  // The cards' hint is still on the screen, so neither of its two askers has been told.
  EXPECT_THAT(over, ElementsAre("FtueMyStuff"));
  // The second wish for the cards is fulfilled by then.
  Hear("All your friends*");
  game.WaitFor("the end", [this] { return over.size() == 3; });
  EXPECT_FALSE(Ask("FtueMyStuff"));
}

TEST_F(ZoraTest, EndsWithWhatItIsAbout) {
  const std::pair<const char*, std::function<void()>> waysOut[] = {
      {"a swipe",
       [this] {
         phone.Swipe("540,1300", {-700, 0});
       }},
      {"a page that opens by itself", [this] { GoTo(phone.Container(), MenuPage::Shop); }},
      {"a screen that opens by itself",
       [this] { phone.Service<ScreenManager>().Get<MissionHubScreen>(&MissionHubScreen::Open); }},
      {"the player's log-out", [this] { phone.Service<FtueService>().Unload(); }},
  };
  for (const auto& [name, leave] : waysOut) {
    SCOPED_TRACE(name);
    GoTo(phone.Container(), MenuPage::Home);
    game.Play(1);
    over.clear();
    // The previous round left the mark behind, and with it this hint would be refused.
    phone.Service<AppState>().SetStateVariable("FtueMyStuff", false);
    EXPECT_TRUE(Ask("FtueMyStuff"));
    // One hint is standing and one is queued, and leaving has to release both askers. The queued
    // one stays unmarked, so it is not lost.
    EXPECT_TRUE(Ask("FtueEditDeck"));
    phone.See("Everything you own*");
    leave();
    phone.DontSee("Everything you own*");
    game.WaitFor("the end", [&] { return over.size() == 2; });
    EXPECT_FALSE(WasShown("FtueEditDeck"));
  }
}

TEST_F(ZoraTest, EndsWithItsScreen) {
  // Nothing asks for the hint here: opening the screen brings it, and closing the screen must take
  // it away.
  phone.Tap("Missions");
  phone.See("Field research!*");
  phone.GetWorld().Find<MissionHubScreen>()->Close();
  phone.DontSee("Field research!*");
}

TEST(Hint, IsReadInThePlayersLanguageAndClosed) {
  harness::Game game;
  harness::Phone& phone = game.Begin();
  bool closed = false;
  EXPECT_TRUE(phone.Service<FtueService>().ShowFtue("FtueContacts", true, [&] { closed = true; }));
  phone.See("PopUp > Picture");
  // In the running game a language is loaded, so the words appear and not their key,
  // ftue.text.FtueContacts.
  EXPECT_THAT(phone.TextOf("Words"), testing::StartsWith("Add people by name and number."));
  EXPECT_EQ(phone.TextOf("HeaderText"), "Contacts");
  phone.Tap("Got it!");
  EXPECT_TRUE(game.PlayUntil([&] { return closed; }));
}
}  // namespace

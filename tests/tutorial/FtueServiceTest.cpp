#include "core/assets/AssetLoader.h"
#include "core/scenes/ScreenManager.h"
#include "core/state/AppState.h"
#include "core/state/StateKeys.h"
#include "data/player/TutorialService.h"
#include "engine/reflect/Register.h"
#include "engine/ui/controls/Control.h"
#include "match/hud/speech/SpeechBubble.h"
#include "tests/engine/assets/ContentFolder.h"
#include "tests/harness/Game.h"
#include "tests/net/OnlineTest.h"
#include "tutorial/FtueService.h"
#include "ui/popups/PopUpScreen.h"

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
    EXPECT_TRUE(PlayUntil(
        [this] { return hints.IsLoaded() && Service<TutorialService>().TutorialsCompleted(); }));
  }
  ~FtueServiceTest() override { around.popups.clear(); }  // tells those who wait

  bool Ask(const std::string& key, bool force = false) {
    return hints.ShowFtue(key, force, [this, key] { finished.push_back(key); });
  }
  bool WasShown(const std::string& key) { return Service<AppState>().GetStateVariable(key, false); }
  SpeechBubbleShapeless& Bubble() {
    auto& bubble = Instantiate(TemplateFrom<SpeechBubbleShapeless>(R"({
      "name": "bubble", "Button": {}, "SpeechBubbleShapeless": { "buttonProxy": "@" },
      "children": [{ "name": "MainGroup", "GroupFade": {},
                     "children": [{ "name": "Text", "Text": "" }] }] })"),
                               container);
    Service<ScreenManager>().Register(bubble);
    return bubble;
  }
  /// Taps through the hint that she is giving.
  void HearOut(const Ref<SpeechBubbleShapeless>& bubble) {
    const size_t before = finished.size();
    EXPECT_TRUE(PlayUntil([&] {
      if (finished.size() > before) return true;
      bubble->Get<Button>()->clicked.Raise();
      return false;
    }));
  }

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
  popup.Data.CloseAction(view.GetObject().Add<PopUp>());
  EXPECT_THAT(finished, ElementsAre("FtueContacts"));

  EXPECT_FALSE(Ask("FtueContacts"));
  EXPECT_EQ(finished.size(), 2u);
  EXPECT_TRUE(Ask("FtueContacts", true));
  EXPECT_EQ(around.popups.size(), 2u);
  around.popups.clear();  // the scene took it along
  EXPECT_EQ(finished.size(), 3u);
}

TEST_F(FtueServiceTest, WithNothingToExplainTheAskerGoesOnAtOnce) {
  view.DispatchEvent(SkipTutorialResponseV4{.Completed = false});
  EXPECT_FALSE(Ask("FtueContacts"));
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
  hints.Request([&] { loaded = true; });
  EXPECT_TRUE(PlayUntil([&] { return loaded; }));
  EXPECT_FALSE(Ask("FtueContacts"));
  EXPECT_THAT(finished, ElementsAre("FtueContacts", "FtueUnheardOf", "FtueWordless", "FtueNews",
                                    "FtueContacts"));
  EXPECT_THAT(around.popups, IsEmpty());
}

TEST_F(FtueServiceTest, ZoraSaysOneThingAfterTheOther) {
  const Ref<SpeechBubbleShapeless> bubble = Bubble();
  EXPECT_TRUE(Ask("FtueMyStuff"));
  EXPECT_TRUE(Ask("FtueCollectionCards"));
  EXPECT_TRUE(Ask("FtueCollectionCards"));
  EXPECT_TRUE(Ask("FtueOpenByteZone"));
  EXPECT_FALSE(WasShown("FtueCollectionCards"));
  ASSERT_EQ(bubble->ActiveCommand()->Lines.size(), 2u);
  EXPECT_EQ(bubble->ActiveCommand()->CharacterName, "Zora");
  EXPECT_EQ(bubble->ActiveCommand()->Lines[1].Text, "ftue.text.FtueMyStuff2");
  EXPECT_FLOAT_EQ(bubble->ActiveCommand()->Lines[1].yAnchorPosition, 0.5f);

  HearOut(bubble);
  EXPECT_EQ(hints.CurrentSpeechBubbleKey(), "FtueCollectionCards");
  EXPECT_TRUE(WasShown("FtueCollectionCards"));
  EXPECT_EQ(bubble->ActiveCommand()->Lines[0].Text, "ftue.text.FtueCollectionCards");
  EXPECT_THAT(finished, ElementsAre("FtueMyStuff"));

  // The second wish for the cards is fulfilled by then.
  HearOut(bubble);
  EXPECT_THAT(finished, ElementsAre("FtueMyStuff", "FtueCollectionCards", "FtueCollectionCards"));
  EXPECT_EQ(bubble->ActiveCommand()->Lines.at(2).onAppearDispatchCommand, "ByteZoneShowPage1");
  EXPECT_TRUE(Ask("FtueMyStuff", true));
  EXPECT_TRUE(Ask("FtuePreviewDeck"));
  Service<AppState>().SetStateVariable("FtuePreviewDeck", true);
  HearOut(bubble);
  HearOut(bubble);
  Frame();
  EXPECT_FALSE(bubble);
  EXPECT_EQ(finished.size(), 6u);
  EXPECT_EQ(hints.CurrentSpeechBubbleKey(), "");
}

TEST_F(FtueServiceTest, HerWordsGoWithTheirSceneAndWithThePlayer) {
  Bubble();
  EXPECT_TRUE(Ask("FtueMyStuff"));
  EXPECT_TRUE(Ask("FtueCollectionCards"));
  container.FindByName("bubble")->Destroy();
  EXPECT_TRUE(PlayUntil([this] { return finished.size() == 2; }));
  EXPECT_FALSE(WasShown("FtueCollectionCards"));

  const Ref<SpeechBubbleShapeless> bubble = Bubble();
  EXPECT_TRUE(Ask("FtueCollectionCards"));
  EXPECT_EQ(bubble->ActiveCommand()->Lines.size(), 1u);
  EXPECT_TRUE(Ask("FtueEditDeck"));
  EXPECT_TRUE(Ask("FtueContacts"));  // a picture, which waits until she has spoken
  hints.Unload();
  Frame();
  EXPECT_FALSE(bubble);
  EXPECT_EQ(finished.size(), 5u);
  EXPECT_THAT(around.popups, IsEmpty());
  EXPECT_FALSE(Ask("FtueEditDeck"));
}

TEST_F(FtueServiceTest, WithoutABubbleNobodyWaits) {
  ContentFolder content;
  content.WriteCatalogue();
  AssetLoader::BuiltInContent = content.path;
  EXPECT_TRUE(Ask("FtueMyStuff"));
  EXPECT_TRUE(Ask("FtueEditDeck"));
  EXPECT_TRUE(PlayUntil([this] { return finished.size() == 2; }));
  EXPECT_FALSE(WasShown("FtueMyStuff"));
  EXPECT_EQ(hints.CurrentSpeechBubbleKey(), "");
  Assets::Close();
}

TEST(Hint, IsReadInThePlayersLanguageAndClosed) {
  harness::Game game;
  harness::Phone& phone = game.Begin();
  bool closed = false;
  EXPECT_TRUE(phone.Service<FtueService>().ShowFtue("FtueContacts", true, [&] { closed = true; }));
  phone.See("PopUp > Picture");
  EXPECT_THAT(phone.TextOf("Words"), testing::StartsWith("Add people by name and number."));
  EXPECT_EQ(phone.TextOf("HeaderText"), "Contacts");
  phone.Tap("Got it!");
  EXPECT_TRUE(game.PlayUntil([&] { return closed; }));
}
}  // namespace

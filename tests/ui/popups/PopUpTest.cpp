/*
 * Plays pop-ups through the news feed and answers them with a simulated finger. Message makes a
 * popup, Open hands it to NewsFeedService and waits until the screen shows it and takes input, and
 * the tests then look at buttons, sizes, payloads and closing. The feed holds one current article
 * and keeps others waiting, so a test that opens several has to close each and let it leave before
 * the next. Popups are shared pointers: tests compare them by identity and change their data while
 * they are on the screen.
 */
#include "core/scenes/ScreenManager.h"
#include "data/game/NewsFeedService.h"
#include "engine/motion/SkeletonData.h"
#include "engine/ui/Image.h"
#include "engine/ui/controls/Control.h"
#include "engine/ui/controls/ScrollView.h"
#include "protocol/session/ConnectionEvents.h"
#include "tests/ui/ScreenTest.h"
#include "ui/popups/PopUpScreen.h"
#include "ui/screens/OverlayScreen.h"

namespace {
using Scheme = PopupData::ColorSchemeOptions;
using testing::ElementsAre;

class PopUpTest : public ScreenTest {
 protected:
  PopUpTest() {
    // The friend at the edge has no part in this, and takes seconds to load.
    Assets::Add<SkeletonData>("CardCharacters/Momo_SkeletonData", std::make_shared<SkeletonData>());
  }

  static std::shared_ptr<Popup> Message(std::string title,
                                        std::vector<std::string> buttons = {"OK"}) {
    auto popup = std::make_shared<Popup>();
    popup->Title = std::move(title);
    popup->Data.BodyText = "Something has happened.";
    popup->Data.ButtonTexts = std::move(buttons);
    return popup;
  }
  NewsFeedService& News() { return Service<NewsFeedService>(); }
  PopUp* Screen() { return container.Find<PopUp>(); }

  /// Until the pop-up has come in.
  PopUp& Open(const std::shared_ptr<Popup>& popup) {
    // The popup may have to wait its turn, so the check is for this very one and not just for some
    // screen. The 0.3 seconds matter: a press during the entrance is ignored. The reference
    // returned is good only as long as the pop-up stays.
    News().ShowArticle(popup);
    EXPECT_TRUE(PlayUntil([&] { return Screen() && Screen()->CurrentPopup() == popup; }));
    Run(0.3);
    return *Screen();
  }
  /// The names of the buttons that can be seen, from the left.
  std::vector<std::string> Buttons() {
    std::vector<std::string> names;
    for (Object* button : Seen("Buttons")->Children()) {
      // Buttons that aren't used stay among the children but are inactive.
      if (button->IsActive()) names.push_back(button->Name());
    }
    return names;
  }
  std::string Plate(std::string_view button) {
    return Seen(button)->FindByName("Label")->Get<Text>()->Style();
  }
};

TEST_F(PopUpTest, OneAfterAnother) {
  const auto first = Message("First"), second = Message("Second");
  int waiting = 0;
  // Counts how often the second one is closed; it is queued twice below and must still come only
  // once.
  second->Data.CloseAction = [&](PopUp&) { ++waiting; };
  News().ShowArticle(first);
  News().ShowArticle(std::make_shared<ArticleBase>());  // no screen shows its kind
  for (int i = 0; i < 2; ++i) News().ShowArticle(second);
  News().ShowArticle(first);
  EXPECT_TRUE(PlayUntil([&] { return Screen(); }));
  finger.PressAtOnce(finger.Pixel("OK"));  // too early: it is still coming in
  finger.Release();
  // Long enough for the pop-up to have closed if the early press had counted.
  Run(0.6);
  EXPECT_EQ(TextOf("HeaderText"), "First");

  finger.Tap("OK");
  EXPECT_TRUE(PlayUntil([&] { return TextOf("HeaderText") == "Second"; }));
  Run(0.3);
  finger.PressAtOnce(finger.Pixel("OK"));  // too early again: nobody has read it yet
  finger.Release();
  Run(0.7);
  // The second must have taken the place of the first, not been put on top of it.
  EXPECT_EQ(container.FindAll<PopUp>().size(), 1u);
  EXPECT_EQ(waiting, 0);
  finger.Tap("OK");
  Run(0.3);
  EXPECT_EQ(waiting, 1);
  EXPECT_EQ(Screen(), nullptr);
  EXPECT_EQ(News().CurrentArticle(), nullptr);
  // An article that has been shown isn't queued again, even with nothing else waiting.
  News().ShowArticle(first);  // was shown
  EXPECT_EQ(News().CurrentArticle(), nullptr);
}

TEST_F(PopUpTest, ButtonsDoWhatTheirActionsSay) {
  struct Case {
    const char* tapped;
    bool managesClosing;
    bool closes;
    std::string done;
  };
  for (const auto& [tapped, managesClosing, closes, done] :
       {Case{"Edit", false, true, "edited"}, Case{"Dead", false, false, ""},
        Case{"Close", false, true, ""}, Case{"Edit", true, false, "edited"},
        Case{"Close", true, false, ""}}) {
    std::string story;
    const auto popup = Message("Invalid deck", {"Edit", "Dead", ""});
    // Three buttons but two actions. The first action runs and the pop-up closes, the null one
    // does nothing and leaves it open, and the third button, which has no entry, just closes. With
    // PayloadManagesClosing none of them closes it, though the action still runs.
    popup->Data.ButtonActions = {[&](PopUp&) { story = "edited"; }, nullptr};
    popup->Data.PayloadManagesClosing = managesClosing;
    PopUp& screen = Open(popup);
    EXPECT_THAT(Buttons(), ElementsAre("Edit", "Dead", "Close"));
    finger.Tap(tapped);
    EXPECT_EQ(story, done);
    EXPECT_EQ(screen.Get<OverlayScreen>()->IsClosing(), closes) << tapped;
    // Closes the pop-up whatever the tap did, so that the next case finds the feed free. It has to
    // leave within this round, since its action refers to story.
    screen.OnClose();
    Run(0.3);
  }
}

TEST_F(PopUpTest, NoneLocksTheGame) {
  // A popup without buttons must still offer a way out, by its close button or by a tap beside it.
  for (const char* way : {"CloseButtonRoot", "beside it"}) {
    const auto popup = Message("Maintenance tonight", {});
    PopUp& screen = Open(popup);
    if (way == std::string_view("CloseButtonRoot")) {
      finger.Tap(way);
    } else {
      finger.Press({540, 60});
      finger.Release();
    }
    EXPECT_TRUE(screen.Get<OverlayScreen>()->IsClosing()) << way;
    Run(0.3);
  }
  const auto popup = Message("Look at this one");
  popup->PayloadPrefabKey =
      "PopUpPayload/PopUpImagePayload";  // shows a picture, and closes nothing
  // In the test above this flag alone kept the pop-up open. With a payload that closes nothing, OK
  // has to work nevertheless.
  popup->Data.PayloadManagesClosing = true;
  PopUp& screen = Open(popup);
  ASSERT_TRUE(PlayUntil([&] { return Seen("Words"); }));  // it moves the button as it comes
  finger.Tap("OK");
  EXPECT_TRUE(screen.Get<OverlayScreen>()->IsClosing());
}

TEST_F(PopUpTest, OnlyOneAnswerCounts) {
  std::string story;
  const auto popup = Message("Delete the deck?", {"Keep", "Delete"});
  popup->Data.ButtonActions = {[&](PopUp&) { story += "kept "; },
                               [&](PopUp&) { story += "deleted "; }};
  Open(popup);
  // No time passes between the answers, so the later presses hit buttons that are still visible.
  // Only the first may run its action.
  for (const char* button : {"Keep", "Keep", "Delete"}) {
    finger.Press(finger.Pixel(button));  // from the second on, it is on its way out
    finger.Release();
  }
  EXPECT_EQ(story, "kept ");
}

TEST_F(PopUpTest, TheLastButtonStandsOut) {
  // The warning scheme changes the last button only; "Cancel" keeps the plain style. A button that
  // stands alone counts as the last.
  for (const auto& [scheme, style] :
       {std::pair{Scheme::Default, "button"}, {Scheme::Warning, "button on color"}}) {
    const auto popup = Message("Delete the deck?", {"Cancel", "Delete"});
    popup->Data.ColorScheme = scheme;
    PopUp& screen = Open(popup);
    EXPECT_EQ(Plate("Cancel"), "button");
    EXPECT_EQ(Plate("Delete"), style);
    screen.OnClose();
    Run(0.3);
  }
  const auto popup = Message("Purchase failed", {"Bummer!"});
  popup->Data.ColorScheme = Scheme::Warning;
  Open(popup);
  EXPECT_EQ(Plate("Bummer!"), "button on color");
}

TEST_F(PopUpTest, TheLongestLabelDecidesHowLargeAllAre) {
  const auto sizes = [&](const std::vector<std::string>& buttons) {
    // Opens and closes a pop-up of its own for each set, and gives the font sizes in the order of
    // the buttons.
    const auto popup = Message("New friends", buttons);
    popup->Data.CloseButton = true;
    PopUp& screen = Open(popup);
    std::vector<float> found;
    for (const std::string& name : buttons) {
      found.push_back(Seen(name)->FindByName("Label")->Get<Text>()->FontSize());
    }
    screen.OnClose();
    Run(0.3);
    return found;
  };
  EXPECT_THAT(sizes({"No", "Yes"}), ElementsAre(50, 50));
  // "Collection" is too long for its share of the width and goes below 40, and the two short
  // labels have to follow it to exactly the same size.
  const std::vector<float> three = sizes({"Later", "Collection", "Play"});
  EXPECT_LT(three[1], 40);
  EXPECT_THAT(three, testing::Each(three[1]));
}

TEST_F(PopUpTest, ATapBesideItClosesOnlyWhatHasACloseButton) {
  const auto popup = Message("");
  PopUp& screen = Open(popup);
  EXPECT_EQ(Seen("HeaderRoot"), nullptr);
  EXPECT_THAT(Buttons(), ElementsAre("OK"));
  finger.Press(Vec2{20, 20});
  finger.Release();
  EXPECT_FALSE(screen.Get<OverlayScreen>()->IsClosing());
  // The flag is changed while the pop-up is open, so it must be read at the time of the tap and
  // not just when opening.
  popup->Data.CloseButton = true;
  finger.Press(Vec2{20, 20});
  finger.Release();
  EXPECT_TRUE(screen.Get<OverlayScreen>()->IsClosing());
}

TEST_F(PopUpTest, IsAsHighAsItsContent) {
  const auto popup = Message("House rules");
  PopUp& screen = Open(popup);
  const Rect& frame = Seen("MainFrame")->GetRect();
  EXPECT_EQ(frame.Height(), 206);  // no less
  const auto show = [&](int lines) {
    std::string text;
    for (int i = 0; i < lines; ++i) text += "Knock three times.\n";
    Seen("BodyText")->Get<Text>()->SetText(text);
    screen.UpdateSize();
    // What the frame adds around its content. As long as the text fits between the limits of 206
    // and 900, this stays the same.
    return frame.Height() - Seen("ContentRect")->GetRect().Height();
  };
  EXPECT_EQ(show(8), 110);
  EXPECT_FALSE(Seen("ScrollRect")->Get<ScrollView>()->IsEnabled());
  // A hundred lines go past the upper limit: the frame stops at 900 and scrolling, which was off
  // for eight lines, is turned on.
  show(100);
  EXPECT_TRUE(Seen("ScrollRect")->Get<ScrollView>()->IsEnabled());  // its end is to be read, too
  EXPECT_EQ(frame.Height(), 900);                                   // no more
  // The box around the frame follows with the next frame. It is 367 higher than the frame, 1267 in
  // all.
  Frame();
  EXPECT_NEAR(Seen("Box")->GetRect().Height(), 900 + 44 + 111 + 150 + 62, 1);
}

TEST_F(PopUpTest, APayloadShowsMore) {
  const auto popup = Message("About the biscuits");
  popup->PayloadPrefabKey = "PopUpPayload/PopUpImagePayload";
  popup->AssetKey = "Icons[Star]";
  PopUp& screen = Open(popup);
  // The payload is loaded after the pop-up has opened, and its picture can be there before it is
  // enabled, so both are waited for.
  ASSERT_TRUE(
      PlayUntil([&] { return Seen("Picture") && Seen("Picture")->Get<Image>()->IsEnabled(); }));
  EXPECT_EQ(Seen("BodyText"), nullptr);
  EXPECT_TRUE(PlayUntil([&] { return TextOf("Words") == "Something has happened."; }));
  screen.OnClose();
  Run(0.3);

  const auto filled = Message("About the biscuits");
  filled->PayloadPrefabKey = "PopUpPayload/PopUpImagePayload";
  int calls = 0;
  // With an InitializeAction the caller fills the payload, and the action has to run exactly once.
  filled->Data.InitializeAction = [&](PopUp&) { ++calls; };
  Open(filled);
  ASSERT_TRUE(PlayUntil([&] { return Seen("Picture"); }));
  // Time for a second call or a late filling to show up, if there were one.
  Run(0.1);
  EXPECT_EQ(calls, 1);
  EXPECT_EQ(TextOf("Words"), "");  // the payload didn't fill itself
}

TEST_F(PopUpTest, GrowsForTheWordsBelowAPicture) {
  const auto popup = Message("About the biscuits");
  popup->PayloadPrefabKey = "PopUpPayload/PopUpImagePayload";
  popup->AssetKey = "Icons[Star]";
  popup->Data.BodyText = "One\ntwo\nthree\nfour";
  Open(popup);
  ASSERT_TRUE(PlayUntil([&] { return Seen("Words"); }));
  Run(0.5);
  // Corner 0 is the lower left: the last line of the words mustn't end below the visible part.
  EXPECT_GE(Seen("Words")->GetRect().WorldCorners()[0].y,
            Seen("Viewport")->GetRect().WorldCorners()[0].y);
}

TEST_F(PopUpTest, WithoutItsPayloadItDoesntStayForGood) {
  const auto popup = Message("From a newer server");
  popup->PayloadPrefabKey = "PopUpPayload/Unknown";
  // With this flag closing is left to the payload, but none can be loaded for the unknown key. The
  // pop-up has to give way by itself, or "Next" would wait forever.
  popup->Data.PayloadManagesClosing = true;
  News().ShowArticle(popup);
  News().ShowArticle(Message("Next"));
  EXPECT_TRUE(PlayUntil([&] { return TextOf("HeaderText") == "Next"; }));
}

TEST_F(PopUpTest, WhatIsNoLongerTrueClosesOrIsntShownAtAll) {
  bool isTrue = true;
  const auto shown = Message("Shown"), waiting = Message("Waiting");
  // Both share one condition. When it turns false, the one on the screen closes without a tap and
  // the waiting one is skipped, so "Next" follows directly.
  shown->Data.IsCurrent = waiting->Data.IsCurrent = [&] { return isTrue; };
  Open(shown);
  News().ShowArticle(waiting);
  News().ShowArticle(Message("Next"));
  isTrue = false;
  EXPECT_TRUE(PlayUntil([&] { return TextOf("HeaderText") != "Shown"; }));
  EXPECT_TRUE(PlayUntil([&] { return Screen() && TextOf("HeaderText") == "Next"; }));
  // A count of 1 means that only this test still holds the popup and the feed has let go of it.
  EXPECT_EQ(waiting.use_count(), 1) << "who waits for it has to hear that it was dropped";
}

TEST_F(PopUpTest, TheNextOneShowsWhenTheSceneTakesTheFirstAlong) {
  Open(Message("First"));
  News().ShowArticle(Message("Second"));
  // Destroys the scene with the open pop-up in it, without any regular closing. The feed must
  // still move on, but can show "Second" only once there is a new UiRoot to put it under.
  scene.Destroy();
  Run(0.3);
  EXPECT_EQ(Screen(), nullptr);  // there is nowhere to stand yet
  Object::Create("Next", &container).Add<UiRoot>();
  EXPECT_TRUE(PlayUntil([&] { return TextOf("HeaderText") == "Second"; }));
}
}  // namespace

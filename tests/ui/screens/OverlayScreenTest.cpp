/*
 * Plays the kit's overlay screen through opening, closing, taps and button layout, with simulated
 * time and touches. Tests hand the screen actions from Tell, which append a word to the shared
 * story, then let time pass with Run and compare. The order of the words shows the order of the
 * callbacks, and an absent word shows that a request was dropped.
 */
#include "engine/ui/GroupFade.h"
#include "engine/ui/Layout.h"
#include "engine/ui/controls/Control.h"
#include "tests/ui/ScreenTest.h"
#include "ui/screens/OverlayScreen.h"

namespace {
using Story = std::vector<std::string>;

class OverlayScreenTest : public ScreenTest {
 protected:
  /// The kit's overlay with a row of buttons.
  OverlayScreen& Make() {
    // The JSON below builds on this template by its key, so the load is played to its end first.
    auto loaded = Assets::Load<TemplateFile>("Kit/Overlay");
    EXPECT_TRUE(PlayUntil([&] { return loaded.Done(); }));
    return Instantiate(TemplateFrom<OverlayScreen>(R"({
      "template": "Kit/Overlay",
      "OverlayScreen": { "buttonLayout": "@Buttons", "closeBtnLayout": "@Cross" },
      "@Window": { "children": [
        { "name": "Buttons", "rect": { "size": [600, 200] }, "GroupFade": {}, "Row": {}, "children": [
          { "name": "Play", "rect": { "size": [200, 100] }, "TouchArea": {}, "Button": {} },
          { "name": "Cross", "rect": { "size": [50, 50] },
            "LayoutElement": { "preferredWidth": 60, "preferredHeight": 70 } }
        ] } ] } })"),
                       scene);
  }
  OverlayScreen::Action Tell(std::string what) {
    return [this, what] { story.push_back(what); };
  }
  Story story;
};

TEST_F(OverlayScreenTest, NobodyInterruptsTheWayInOrOut) {
  OverlayScreen& screen = Make();
  Seen("Play")->Get<Button>()->clicked.Add(&screen, Tell("played"));
  screen.AddOpenCallback(Tell("added first"));
  screen.Open(Tell("opened"));
  // A Close during the way in is dropped together with its action, not put off: its word is still
  // absent once the screen stands.
  screen.Close(Tell("closed too early"));
  finger.PressAtOnce(finger.Pixel("Play"));
  finger.Release();
  EXPECT_TRUE(screen.IsOpening());
  EXPECT_EQ(story, Story());
  Run(0.3);
  EXPECT_FALSE(screen.IsOpening());
  finger.Tap("Play");
  // Added callbacks come before the action given to Open. The exchange empties the story, so the
  // second half starts afresh.
  EXPECT_EQ(std::exchange(story, {}), (Story{"added first", "opened", "played"}));

  screen.Close(Tell("closed"));
  screen.Close(Tell("closed again"));
  EXPECT_TRUE(screen.IsClosing());
  Run(0.3);
  EXPECT_EQ(std::exchange(story, {}), (Story{"closed"}));
}

TEST_F(OverlayScreenTest, OpenedAgainWhileItStandsItCanStillBeClosed) {
  OverlayScreen& screen = Make();
  screen.Open();
  Run(0.3);
  screen.Open(Tell("opened again"));
  // This Close would be dropped if the second Open had started the way in again.
  screen.Close(Tell("closed"));
  Run(0.3);
  EXPECT_EQ(story, (Story{"opened again", "closed"}));
}

TEST_F(OverlayScreenTest, WhatAnActionAddsWaitsForTheNextTime) {
  OverlayScreen& screen = Make();
  screen.Open([&] {
    screen.AddOpenCallback(Tell("next time"));
    screen.Close([&] { screen.GetObject().SetActive(false); });
  });
  Run(0.6);
  EXPECT_EQ(story, Story());
  EXPECT_FALSE(screen.GetObject().IsActive());
  // Activating the object is enough to open the screen: the callback left over from the first
  // round runs without a call to Open.
  screen.GetObject().SetActive(true);
  Run(0.3);
  EXPECT_EQ(story, (Story{"next time"}));
}

TEST_F(OverlayScreenTest, ATapBesideTheDialogHasOneMeaning) {
  OverlayScreen& screen = Make();
  screen.SetUnderlayOnClick(Tell("first"));
  screen.SetUnderlayOnClick(Tell("second"));
  Run(0.3);
  finger.Press(Vec2{10, 10});
  finger.Release();
  EXPECT_EQ(story, (Story{"second"}));
}

TEST_F(OverlayScreenTest, AloneTheCloseButtonStandsInTheCorner) {
  OverlayScreen& screen = Make();
  const Object& cross = *Seen("Cross");
  screen.LayoutButtons();
  EXPECT_FALSE(cross.Get<LayoutElement>()->IgnoresLayout());
  Seen("Play")->SetActive(false);
  screen.LayoutButtons();
  EXPECT_TRUE(cross.Get<LayoutElement>()->IgnoresLayout());
  // The preferred 60 by 70 replaces the 50 by 50 of the rect.
  EXPECT_EQ(cross.Get<Rect>()->Size(), Vec2(60, 70));
  EXPECT_EQ(cross.Get<Rect>()->OffsetMax(), Vec2(60, 0));
  screen.SetCloseButtonActive(false);
  EXPECT_FALSE(screen.IsCloseButtonActive());
}
}  // namespace

/*
 * Drives the kit's animations frame by frame and checks where they stand on the way and at rest. A
 * test builds a component from template JSON, calls it, lets some time run, and reads back its
 * text, rect or picture. Many of them break into a movement, by hiding, switching off or turning
 * round, because the place where it ends must not depend on that.
 */
#include "core/audio/AudioManagerService.h"
#include "engine/ui/Image.h"
#include "engine/ui/Still.h"
#include "engine/ui/Text.h"
#include "tests/core/GameTest.h"
#include "tests/ui/kit/KitStage.h"
#include "ui/kit/animation/Flipbooks.h"
#include "ui/kit/animation/ShakeRectTransform.h"
#include "ui/kit/animation/SlideInBehavior.h"
#include "ui/kit/animation/TavoSpinner.h"
#include "ui/kit/animation/TurnPage.h"
#include "ui/kit/animation/TweenNumberText.h"
#include "ui/spare/ImageScroller.h"

namespace {
TEST(TweenNumberTextTest, EndsExactlyOnItsTarget) {
  KitStage stage;
  auto& number = stage.Make<TweenNumberText>(R"({ "Text": "7", "TweenNumberText": {} })");
  const Text& text = *number.Get<Text>();
  number.SetTargetVales(100, 16777217);  // more than a float can tell apart
  // Half way from 100 to 16777217 is 8388658.5, and the fraction is cut off.
  number.animationPosition = 0.5;
  stage.Frame();
  EXPECT_EQ(text.GetText(), "8388658");
  EXPECT_TRUE(number.IsEnabled());
  // A position past 1 must not overshoot. It gives the exact target, and the number then switches
  // itself off.
  number.animationPosition = 1.2f;
  stage.Frame();
  EXPECT_EQ(text.GetText(), "16777217");
  EXPECT_FALSE(number.IsEnabled());
  number.SetCurrentValueAsTarget(0);
  stage.Frame();
  EXPECT_EQ(text.GetText(), "0");
}

class TickingTest : public GameTest {};

TEST_F(TickingTest, ANumberTicksOnItsWayAndAtItsEnd) {
  Instantiate(TemplateFrom(R"({ "AudioManagerService": { "logAllEvents": true } })"), container);
  auto& number = Instantiate(
      TemplateFrom<TweenNumberText>(R"({ "Text": {}, "TweenNumberText": {} })"), container);
  Frame();
  number.SetSFX("Score Tick", "Score");
  // A number that has no way to go makes no sound, not even for its end.
  number.SetTargetVales(0, 0);
  Frame();
  EXPECT_EQ(Logged("Score Tick"), 0);
  number.SetTargetVales(0, 120);
  // 48, 60, 72, 108, 114 and 120: more than 50 have passed at 60 and 114.
  for (float position : {0.4f, 0.5f, 0.6f, 0.9f, 0.95f, 1.f}) {
    number.animationPosition = position;
    Frame();
  }
  // Two ticks on the way and one at the end. At 108 only 48 have passed since the tick at 60, so
  // it stays silent.
  EXPECT_EQ(Logged("Score Tick"), 3);
}

TEST(TavoSpinnerTest, ShowTakesAHideBack) {
  KitStage stage;
  auto& spinner = stage.Make<TavoSpinner>(R"({ "TavoSpinner": {} })");
  const Rect& rect = spinner.GetRect();
  // The spinner waits before it grows: after 0.2 seconds there is still nothing to see, after 0.5
  // it has its full size.
  stage.Run(0.2);
  EXPECT_EQ(rect.Scale().x, 0) << "what is done by now needs no sign";
  stage.Run(0.3);
  EXPECT_EQ(rect.Scale().x, 1);
  EXPECT_LT(rect.Rotation().z, 0);
  spinner.Hide();
  stage.Run(0.1);
  EXPECT_LT(rect.Scale().x, 0.5);
  spinner.Show();
  // As long as a whole Hide is given below, so a switch-off left over from the first Hide would
  // have come by now.
  stage.Run(0.3);
  EXPECT_TRUE(spinner.GetObject().IsActive());
  EXPECT_EQ(rect.Scale().x, 1);

  spinner.Hide();
  stage.root.SetActive(false);  // the screen goes before the spinner has
  stage.root.SetActive(true);
  // A Hide that is cut short is finished at once, so the spinner does not come back with its
  // screen.
  EXPECT_FALSE(spinner.GetObject().IsActive());
  spinner.Show();
  stage.Run(0.5);
  EXPECT_EQ(rect.Scale().x, 1);
  spinner.Hide();
  stage.Run(0.3);
  EXPECT_FALSE(spinner.GetObject().IsActive());
}

TEST(TurnPageTest, WhatAPageHasShownIsPushedOutAlsoWhenItTurnsRoundOnTheWay) {
  KitStage stage;
  Object& page = stage.Make(R"({ "rect": "fill", "Image": {} })");
  const auto place = [](Object& object) { return object.GetRect().AnchoredPosition().x; };
  // Searched anew on each call, since turning again may replace the picture of the old page.
  const auto before = [&] { return stage.root.FindAll<Still>(); };
  const float width = page.GetRect().Width();
  TurnPage(page, 1);
  // The page jumps one width to the side and slides in from there, while a Still shows what it had
  // before and moves along one width ahead.
  EXPECT_EQ(place(page), width);
  stage.Run(0.1);
  ASSERT_EQ(before().size(), 1u);
  EXPECT_NEAR(place(page) - place(before()[0]->GetObject()), width, 1);

  const float turned = place(page);
  TurnPage(page, -1);
  ASSERT_EQ(before().size(), 1u) << "the new page comes where the first one was";
  EXPECT_EQ(place(before()[0]->GetObject()), turned);
  // Turning back starts from where the page was: the new Still takes that place, and the page
  // comes from one width on the other side.
  EXPECT_EQ(place(page), turned - width);
  stage.Run(0.5);
  EXPECT_EQ(place(page), 0);
  EXPECT_TRUE(before().empty());
}

TEST(SlideInTest, EndsAtTheSamePlacesHoweverOftenItIsInterrupted) {
  // Here the screen's middle is 540 from the sides and 1080 from top and bottom. From the left the
  // panel waits at -540 - 200 = -740, just outside, and ends at -540 + 20 + 200 = -320. The other
  // axis keeps the template's offset, whose y counts downwards, so -40 becomes 40.
  const struct {
    const char* from;
    Vec2 out, in;  // of the panel's middle, from the screen's
  } cases[] = {{"FromTop", {30, 1130}, {30, 1010}},
               {"FromBottom", {30, -1130}, {30, -1010}},
               {"FromLeft", {-740, 40}, {-320, 40}},
               {"FromRight", {740, 40}, {320, 40}}};
  for (const auto& [from, out, in] : cases) {
    KitStage stage;
    auto& panel =
        stage.Make<SlideInBehavior>(R"({ "rect": { "offset": [30, -40], "size": [400, 100] },
      "SlideInBehavior": { "destinationPadding": 20, "enterDirection": ")" +
                                    std::string(from) + "\" } }");
    const auto middle = [&] {
      return panel.GetRect().ToWorld(Vec3(panel.GetRect().LocalBox().Center())).Flat() -
             stage.root.GetRect().WorldPosition().Flat();
    };
    stage.Frame();
    EXPECT_EQ(middle(), out) << from;
    panel.Show();
    // The repeated Show, the Hide on the way and the Show after it must not move either place, as
    // they would if places were taken from where the panel is.
    panel.Show();
    stage.Run(0.1);
    panel.Hide();
    stage.Run(0.05);
    panel.Show();
    stage.Run(0.3);
    EXPECT_NEAR((middle() - in).Length(), 0, 0.01) << from;
    panel.Hide();
    stage.Run(0.3);
    EXPECT_EQ(middle(), out) << from;
  }
}

TEST(ShakeTest, HitsAddUpToALimitAndItComesToRestInItsPlace) {
  KitStage stage;
  auto& shake = stage.Make<ShakeRectTransform>(
      R"({ "rect": { "offset": [50, 0], "size": [10, 10] },
           "ShakeRectTransform": { "shake_decay": 1.8, "reach": 100 } })");
  const auto strayed = [&] { return (shake.GetRect().AnchoredPosition() - Vec2{50, 0}).Length(); };
  // Three hits of 0.8 make 2.4. That they are limited shows at the end, in how soon the shaking is
  // over.
  for (int i = 0; i < 3; ++i) shake.Shake(0.8f);
  stage.Frame();
  EXPECT_GT(strayed(), 0);
  // With time stopped the rect goes back to its place instead of standing still off to one side.
  // The shaking goes on when time does.
  stage.world.SetTimeScale(0);
  stage.Frame();
  EXPECT_EQ(strayed(), 0);
  stage.world.SetTimeScale(1);
  float farthest = 0;
  for (int i = 0; i < 70; ++i) {
    stage.Frame();
    farthest = std::max(farthest, strayed());
  }
  EXPECT_LT(farthest, 180);
  EXPECT_LT(strayed(), 1e-4);  // 2.4 would still shake
}

TEST(WigglyJigglerTest, RestsInItsPlaceForGoodOnceItWasSwitchedOff) {
  KitStage stage;
  Object& icon =
      stage.Make(R"({ "rect": { "offset": [50, 0], "size": [10, 10] }, "WigglyJiggler": {} })");
  const auto moved = [&] { return icon.GetRect().LocalPosition() != Vec3(50, 0); };
  icon.SetActive(false);  // before it began
  EXPECT_FALSE(moved());
  icon.SetActive(true);
  stage.Run(0.3);
  // Kept for the last check. Without it the test would also pass for an icon that never moves.
  const bool began = moved();
  icon.SetActive(false);
  // Read without a frame in between: switching off puts the icon back at once.
  EXPECT_FALSE(moved());
  EXPECT_EQ(icon.GetRect().Rotation(), Vec3());
  icon.SetActive(true);
  stage.Run(0.3);
  EXPECT_FALSE(moved());
  EXPECT_TRUE(began);
}

TEST(FlipbookTest, ShowsItsPicturesInTurn) {
  KitStage stage;
  for (const char* key : {"Dot1", "Dot2", "Dot3"}) {
    // Puts the pictures in under their keys, so no content has to be loaded.
    Assets::Add(key, std::make_shared<const Sprite>(Sprite{.key = key}));
  }
  auto& status = stage.Make<SimpleSpriteAnimator>(R"({ "Image": {}, "SimpleSpriteAnimator": {
    "animations": [ { "Name": "Still", "Sprites": ["Dot3"], "FPS": 0 }, { "Name": "Empty", "FPS": 5 },
                    { "Name": "Busy", "Sprites": ["Dot1", "Dot2", "Dot3"], "FPS": 10 } ] } })");
  const auto shown = [&] { return status.Get<Image>()->GetSprite().key; };
  status.StartAnimation("Busy");
  std::string story = shown();
  for (int i = 0; i < 4; ++i) {
    // At 10 pictures a second each lasts 0.1, so a frame of 0.11 moves on by one. Four frames make
    // 0.44, which is picture 4, or 1 after going round: Dot2.
    stage.Frame(0.11);
    story += " " + shown();
  }
  EXPECT_EQ(story, "Dot1 Dot2 Dot3 Dot1 Dot2");
  // Neither the index 3 nor the name "Gone" exists. Busy goes on undisturbed, from Dot2 to Dot3.
  status.StartAnimation(3);
  status.StartAnimation("Gone");
  stage.Frame(0.11);
  EXPECT_EQ(shown(), "Dot3");
  // An animation without pictures leaves the last one standing.
  status.StartAnimation("Empty");
  stage.Frame(1);
  EXPECT_EQ(shown(), "Dot3");
  // With 0 pictures a second it must simply stand still, without dividing by the rate.
  status.StartAnimation(0);
  stage.Frame(1);
  EXPECT_EQ(shown(), "Dot3");
  Assets::Close();
}

TEST(CycleTextTest, BeginsAnewWhenItIsSwitchedOn) {
  KitStage stage;
  Object& tips = stage.Make(R"({ "Text": "?", "CycleTextTMP": {
    "textArray": ["a", "b"], "cycleTime": 1 } })");
  const Text& text = *tips.Get<Text>();
  EXPECT_EQ(text.GetText(), "a");
  stage.Frame(1.1);
  EXPECT_EQ(text.GetText(), "b");
  tips.SetActive(false);
  tips.SetActive(true);
  EXPECT_EQ(text.GetText(), "a");
  // Without a list of texts the object keeps its own.
  EXPECT_EQ(stage.Make<Text>(R"({ "Text": "alone", "CycleTextTMP": {} })").GetText(), "alone");
}

TEST(ImageScrollerTest, PagesBeginAtTheLeftAndEndAtTheRight) {
  KitStage stage;
  // The scroller must move all the same, on a time that does not stop with the game's.
  stage.world.SetTimeScale(0);
  auto& scroller = stage.Make<ImageScroller>(R"({ "rect": { "size": [300, 100] },
    "ImageScroller": { "contentTransform": "@Strip", "viewportTransform": "@", "endPage": "@End",
                       "pages": ["@One", "@Two"], "scrollTimeAdvance": 0.2 },
    "children": [ { "name": "Strip", "rect": { "at": "left", "size": [0, 100] }, "children": [
      { "name": "One", "rect": { "at": "left", "offset": [0, 0], "size": [500, 100] } },
      { "name": "Two", "rect": { "at": "left", "offset": [500, 0], "size": [500, 100] } },
      { "name": "End", "rect": { "at": "left", "offset": [1000, 0], "size": [0, 100] } } ] } ] })");
  const Rect& strip = stage.Place("Strip");
  const float pageOne = stage.Place("One").AnchoredPosition().x;
  EXPECT_TRUE(scroller.MoveToPageBegin(1).Running());
  stage.Run(0.3);
  EXPECT_FLOAT_EQ(strip.AnchoredPosition().x, -stage.Place("Two").AnchoredPosition().x);
  EXPECT_FALSE(scroller.MoveToPageEnd(1).Running());
  // The viewport is 300 wide, so the end marker lies on its right edge. This move is done at once,
  // without a frame.
  EXPECT_FLOAT_EQ(strip.AnchoredPosition().x, -stage.Place("End").AnchoredPosition().x + 300);
  // A number below the first page is taken as the first page.
  scroller.MoveToPageBegin(-3);
  stage.Run(0.3);
  EXPECT_FLOAT_EQ(strip.AnchoredPosition().x, -pageOne);
  scroller.ResetToBeginning();
  EXPECT_EQ(strip.AnchoredPosition().x, 0);
}
}  // namespace

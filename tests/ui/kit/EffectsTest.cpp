/*
 * Checks effects by driving their inputs and reading the result: material values, places, alphas
 * and what a touch would hit. The iris tests use the alpha of a GroupFade as the share by which a
 * screen is open, set by hand or faded over time. The remaining tests let time pass in chosen
 * steps, so that places and alphas can be worked out beforehand.
 */
#include "core/ServiceLocator.h"
#include "core/scenes/ScreenManager.h"
#include "engine/draw/Material.h"
#include "engine/motion/Skeleton.h"
#include "engine/motion/Tween.h"
#include "engine/ui/DrawOrder.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Image.h"
#include "tests/ui/kit/KitStage.h"
#include "ui/kit/effects/FlightPath.h"
#include "ui/kit/effects/Iris.h"
#include "ui/kit/effects/SpineSkeletonGraphicShadower.h"

namespace {
TEST(ShadowerTest, MirrorsTheAuthoredOffsetAfreshEachTime) {
  KitStage stage;
  Object& card = stage.Make(R"({ "Skeleton": {}, "SpineSkeletonGraphicShadower": {
    "sourceSkeletonGraphic": "@", "material": "Shadow", "offset": [10, -5], "color": "ink" } })");
  auto& shadower = *card.Get<SpineSkeletonGraphicShadower>();
  // Initialize runs before each reading because a new scale reaches the material through it.
  const auto offset = [&] {
    shadower.Initialize();
    return card.Get<Skeleton>()->GetMaterial()->GetVector("_ShadowOffset");
  };
  EXPECT_EQ(offset(), (Vec4{10, -5}));
  card.GetRect().SetScale(Vec3(-1, 1, 1));
  EXPECT_EQ(offset(), (Vec4{-10, -5}));
  // Initialized twice under the same mirrored scale: were the sign turned on the material's
  // present value, the second call would give 10 again.
  EXPECT_EQ(offset(), (Vec4{-10, -5}));
  card.GetRect().SetScale(1);
  EXPECT_EQ(offset(), (Vec4{10, -5}));
  shadower.SetColor({1, 0, 0});
  EXPECT_EQ(card.Get<Skeleton>()->GetMaterial()->GetColor("_ShadowColor"), (Color{1, 0, 0}));
}

TEST(IrisTest, AScreenOpensOutOfWhatWasTapped) {
  KitStage stage;
  Object& button = Stage::Plated("Button", stage.root, {100, 100}, {300, -800});
  stage.finger.Tap("Button");
  Object& screen =
      stage.Make(R"({ "rect": "fill", "GroupFade": { "alpha": 0 }, "Iris": {}, "children": [
    { "name": "Page", "rect": "fill", "Image": {} } ] })");
  const Iris& iris = *screen.Get<Iris>();
  const auto open = [&](float share) {
    screen.Get<GroupFade>()->SetAlpha(share);
    stage.Frame();
  };
  open(0.5f);
  // This rectangle is read again at the end, after GetGraphic() has returned null in between, so
  // the graphic's object has to live on.
  const Rect& hole = iris.GetGraphic()->GetRect();
  EXPECT_NEAR((hole.WorldPosition() - button.GetRect().WorldPosition()).Length(), 0, 1);
  for (const DrawOrder::Item& item : DrawOrder::Now(stage.world).Items()) {
    // The group's alpha is 0.5, yet what is drawn stays opaque: the share sets the opening and not
    // a transparency.
    EXPECT_EQ(DrawOrder::Now(stage.world).Alpha(item), 1) << "nothing shines through";
  }
  const auto touched = [&](Vec2 pixel) {
    return Pointers::Of(stage.world).ObjectsAt(stage.world, pixel).front()->Name();
  };
  // A screen that is opening takes touches even in the corner far from the button.
  EXPECT_EQ(touched({10, 2150}), "Page");
  open(1);
  EXPECT_EQ(iris.GetGraphic(), nullptr);
  // Going down from 1 counts as closing, and touches already reach what lies beneath.
  open(0.9f);
  EXPECT_EQ(touched(stage.finger.Pixel("Button")), "Button") << "it has closed for the player";
  open(0);
  // The earlier tap has to be forgotten by now, or the screen would open from the button again.
  stage.Run(1);
  open(0.5f);
  EXPECT_EQ(hole.WorldPosition().Flat(), stage.root.GetRect().WorldPosition().Flat())
      << "by itself it comes from the middle";
}

TEST(IrisTest, WhatClosesStandsUntilTheNextScreenHasCoveredIt) {
  KitStage stage;
  const auto make = [&] {
    return Ref(
        stage.Make(R"({ "rect": "fill", "GroupFade": { "alpha": 0 }, "Iris": {} })").Get<Iris>());
  };
  const auto fade = [](const Ref<Iris>& screen, float alpha) {
    FadeTo(*screen->Get<GroupFade>(), alpha, 0.2);
  };
  const Ref<Iris> last = make(), next = make();
  fade(last, 1);
  stage.Run(0.3);
  last->GetService<ScreenManager>()->BringToTop(next->GetObject());
  fade(next, 1);
  fade(last, 0);
  // Halfway through both fades: the lower screen counts as closing but is drawn without an iris,
  // as the upper one hasn't covered it yet.
  stage.Run(0.1);
  EXPECT_TRUE(last->IsClosing()) << "who waits for that can ask for the next";
  EXPECT_EQ(last->GetGraphic(), nullptr) << "it is whole";
  stage.Run(0.5);
  EXPECT_EQ(last->Get<GroupFade>()->Alpha(), 0);

  fade(next, 0);
  stage.Run(0.1);
  EXPECT_NE(next->GetGraphic(), nullptr) << "nothing follows this one";
}

TEST(FreezeTest, FlashesEachTimeItIsSwitchedOn) {
  KitStage stage;
  Object& ice = stage.Make(R"({ "VFXFreeze": {}, "children": [
    { "name": "BoxFlash", "Image": { "color": "white 30%" } } ] })");
  const Image& flash = stage.Part<Image>("BoxFlash");
  for (int i = 0; i < 2; ++i) {
    EXPECT_EQ(flash.Alpha(), 1);
    stage.Run(0.2);
    EXPECT_LT(flash.Alpha(), 0.8);
    EXPECT_GT(flash.Alpha(), 0.4);
    // Switched off in the middle of the fade: the next flash must begin at 1 and still end at the
    // authored 30%, not at the alpha where it was cut off.
    ice.SetActive(false);
    ice.SetActive(true);
  }
  stage.Run(0.5);
  EXPECT_NEAR(flash.Alpha(), 0.3, 0.01);
}

TEST(GuaranteedResultTest, TwoStreamsRunAroundTheEdgeHalfALapApart) {
  KitStage stage;
  Object& machine = stage.Make(R"({ "rect": { "size": [400, 200] }, "children": [
    { "name": "Edge", "VFXGuaranteedResult": { "diamondsVFX": { "name": "Stream", "Particles": {} } } } ] })");
  stage.Frame(0.001);
  // The edge itself and two streams, which are put beside it and not under it.
  ASSERT_EQ(machine.ChildCount(), 3);
  const auto at = [&](int stream) { return machine.Child(stream)->GetRect().LocalPosition(); };
  const auto expect = [&](Vec3 place) {
    EXPECT_NEAR((at(1) - place).Length(), 0, 1);
    // Half a lap on along a rectangle is the point mirrored through its centre, hence the opposite
    // sign.
    EXPECT_NEAR((at(2) + place).Length(), 0, 1);
  };
  expect({-200, -100});
  stage.Frame(0.5);  // up the short side
  expect({-200, 100});
  stage.Frame(0.5);
  expect({0, 100});
  // The edge is 1200 long and 200 took half a second, so a lap lasts 3 seconds and this ends it.
  stage.Frame(2);
  expect({-200, -100});
  stage.Frame(0.25);
  expect({-200, 0});
  // The streams are siblings of the edge, so they have to be removed along with it.
  machine.Child(0)->Destroy();
  stage.Run(0.1);
  EXPECT_EQ(machine.ChildCount(), 0);
}

TEST(FlightPathTest, IsBentByAShareOfItsLength) {
  Path bent = FlightPath({0, 0}, {2, 0}, 0.3f);
  bent.Begin({0, 0});
  // 0.3 of a length of 2 is 0.6 at the middle; either side will do.
  EXPECT_NEAR(std::abs(bent.At(0.5).y), 0.6, 0.02);
  // Equally long, but its ends lie evenly about x = 0, and it has no bend.
  Path straight = FlightPath({-1, 0}, {1, 0}, 0.3f);
  straight.Begin({-1, 0});
  EXPECT_NEAR(straight.At(0.3f).y, 0, 1e-5);
}
}  // namespace

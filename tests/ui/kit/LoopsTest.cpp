/*
 * Checks components that move, fade, scale or scroll something on their own, and those that an
 * animation clip drives. The loops are compared with their formulas at known times, first at 1.5 s
 * and then at 3 s, so the frames before each check must add up to exactly that. The second test
 * plays one clip that animates fields and calls methods by name, and looks at the card before,
 * during and after it.
 */
#include "engine/draw/Material.h"
#include "engine/ui/Image.h"
#include "tests/ui/kit/KitStage.h"
#include "ui/kit/animation/AnimatePositionToFromNormalized.h"
#include "ui/spare/AnimationEvents.h"

namespace {
TEST(LoopsTest, FollowTheClockByTheirFormulas) {
  KitStage stage;
  stage.Make(R"({ "children": [
    { "name": "Sway", "RectTransformOscillate": { "rect": "@Sway", "range": [10, 20], "speed": [1, 2],
        "initialPos": [5, 5], "sinOffset": 0.5 } },
    { "name": "Glow", "Image": { "color": "sun" },
      "GraphicAlphaOscillate": { "alphaMin": 0.2, "alphaMax": 1, "speed": 1 } },
    { "name": "Pulse", "AnimateRectScaleGlobalTime": { "minScale": [1, 1, 1], "maxScale": [3, 2, 1],
        "curve": [[0, 0, "Linear"], [1, 1, "Linear"]], "animationTime": 2 } },
    { "name": "Cloud", "rect": { "offset": [50, 7] }, "LoopAnchoredPosition": {
        "speed": -20, "xPosToResetTo": 0, "xPosToResetAt": 100 } },
    { "name": "Still", "rect": { "offset": [50, 7] }, "LoopAnchoredPosition": {} },
    { "name": "Pattern", "rect": { "size": [200, 100] }, "RawImage": {},
      "RawImageLoopUV": { "speed": [0.25, 0] }, "RawImageTileUV": { "tileType": "PreserveYTiling" } } ] })");
  for (int i = 0; i < 3; ++i) stage.Frame(0.5);
  const double now = stage.world.Time().now;
  ASSERT_NEAR(now, 1.5, 1e-6);
  EXPECT_NEAR(stage.Place("Sway").AnchoredPosition().x, 5 + 10 * std::sin(2), 1e-3);
  // The offset is added to the time before the speed multiplies it: (1.5 + 0.5) * 2 = 4, where
  // adding it afterwards would give 3.5.
  EXPECT_NEAR(stage.Place("Sway").AnchoredPosition().y, 5 + 20 * std::sin(4), 1e-3);
  // The wave swings around the middle of 0.2 and 1, which is 0.6, by half their distance, 0.4.
  EXPECT_NEAR(stage.Part<Image>("Glow").Alpha(), 0.6 + 0.4 * std::sin(1.5), 1e-4);
  EXPECT_EQ(stage.Part<Image>("Glow").GetColor().WithAlpha(1), Color::Hex(0xFFC93C));
  // 1.5 s of 2 s is 0.75 of the curve, and 1 + (3 - 1) * 0.75 = 2.5.
  EXPECT_NEAR(stage.Place("Pulse").Scale().x, 2.5, 1e-4);
  // Halfway at 0, it needs 2.5 s for the rest and began there.
  EXPECT_NEAR(stage.Place("Cloud").AnchoredPosition().x, 80, 1e-3);
  // The template's offset counts y downwards, the anchored position upwards.
  EXPECT_EQ(stage.Place("Cloud").AnchoredPosition().y, -7);
  EXPECT_EQ(stage.Place("Still").AnchoredPosition().x, 0);
  // The texture has moved by 0.25 * 1.5, and the width of 2 below is the rectangle's 200 to 100.
  EXPECT_NEAR(stage.Part<RawImage>("Pattern").TextureRect().x, 0.375, 1e-4);
  EXPECT_EQ(stage.Part<RawImage>("Pattern").TextureRect().width, 2);
  stage.Frame(1.5);
  // At 3 s it has gone 60 from 50, which is 10 past the end at 100, and goes on from 0 with that
  // rest. The speed's sign doesn't turn it round: it still runs towards xPosToResetAt.
  EXPECT_NEAR(stage.Place("Cloud").AnchoredPosition().x, 10, 1e-3);

  stage.world.SetTimeScale(0);
  stage.Frame(1);
  // This loop runs on scaled time, so it stands while the world does.
  EXPECT_NEAR(stage.Place("Cloud").AnchoredPosition().x, 10, 1e-3);
  stage.Place("Pattern").SetSize(Vec2{300, 100});
  stage.Frame();
  EXPECT_EQ(stage.Part<RawImage>("Pattern").TextureRect().width, 3);
}

TEST(AnimationEventsTest, ClipsMoveAndCallThem) {
  KitStage stage;
  Object& card = stage.Make(R"({
    "Image": { "material": "Stripes" }, "AnimatePositionToFromNormalized": {},
    "ScreenStripeMaterialAnimator": {},
    "AnimationEventPassthrough": { "methods": { "Boom": ["@Sparks.active", true] } },
    "MechanimAnimationEvents": { "DeactivateCallbacks": [["@Gone.active", true]] },
    "Animator": { "Fly": {
      "AnimatePositionToFromNormalized.normalizedPosition": [[0, 0], [1, 1, "Linear"]],
      "ScreenStripeMaterialAnimator.stripeThickness": [[0, 0.4], [1, 0.8, "Linear"]],
      "calls": [[0.2, ["AnimationEventPassthrough.CallMethod", "Boom"]],
                [0.3, ["AnimationEventPassthrough.CallMethod", "Unknown"]],
                [1, "MechanimAnimationEvents.DeactivateSelf"]] } },
    "children": [ { "name": "Sparks", "active": false }, { "name": "Gone", "active": false } ] })");
  auto& flight = *card.Get<AnimatePositionToFromNormalized>();
  const Vec3 rest = card.GetRect().WorldPosition();
  const float stripes = Material("Stripes").GetFloat("Stripe_Thickness");
  flight.SetStartPosition({0, 0});
  stage.Frame(0.1);
  // With a start but no end the normalized position moves nothing.
  EXPECT_EQ(card.GetRect().WorldPosition(), rest);
  EXPECT_EQ(card.Get<Image>()->GetMaterial()->GetFloat("Stripe_Thickness"), stripes);
  flight.SetEndPosition({100, 200});
  for (int i = 0; i < 10; ++i) stage.Frame(0.05);
  // The clip has run for about 0.55 s here: 100 * 0.55 = 55, and below 0.4 + 0.4 * 0.55 = 0.62.
  // The tolerances leave room for the clip's time to be 0.5 or 0.6 s.
  EXPECT_NEAR(card.GetRect().WorldPosition().x, 55, 6);
  EXPECT_NEAR(card.Get<Image>()->GetMaterial()->GetFloat("Stripe_Thickness"), 0.62, 0.03);
  // Boom came at 0.2 s. The unknown name at 0.3 s does nothing and doesn't stop the clip, whose
  // last call is still made at 1 s.
  EXPECT_TRUE(card.FindByName("Sparks")->IsActive());
  EXPECT_FALSE(card.FindByName("Gone")->IsActive());
  stage.Run(0.6);
  EXPECT_FALSE(card.IsActive());
  // DeactivateSelf runs its callbacks as well as switching the card off. IsActive tells of the
  // child's own switch, so the inactive parent doesn't matter.
  EXPECT_TRUE(card.FindByName("Gone")->IsActive());
}
}  // namespace

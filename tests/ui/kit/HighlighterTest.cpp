/*
 * Checks a highlight that zooms in on a rectangle, follows it and sends out ripples, and what a
 * second Initialize does to the first. The stage stops the world's clock, so whatever moves here
 * runs on unscaled time. Copies() lists the frame and its living ripples; from that list and the
 * highlighter's rectangle the tests read how far the effect has come.
 */
#include "engine/ui/Image.h"
#include "engine/ui/Shapes.h"
#include "tests/ui/kit/KitStage.h"
#include "ui/kit/effects/HighlighterRectangle.h"

namespace {
struct HighlighterStage : KitStage {
  HighlighterRectangle& highlighter =
      Make<HighlighterRectangle>(R"({ "HighlighterRectangle": { "template": "@Frame" },
    "children": [
      { "name": "Frame", "rect": "fill", "RectangleShape": { "thickness": 10 },
        "Image": { "enabled": false } },
      { "name": "Vfx" } ] })");
  Rect& target = Box("Play", root, {300, 100}, {100, 200}).GetRect();

  HighlighterStage() { world.SetTimeScale(0); }
  /// The frame, and its ripples after it.
  std::vector<Object*> Copies() {
    std::vector<Object*> copies;
    for (Object* child : highlighter.GetObject().Children()) {
      // A destroyed ripple can still be among the children for a while, so doomed ones don't
      // count.
      if (child->IsActive() && child->Name() != "Vfx" && !child->IsDoomed())
        copies.push_back(child);
    }
    return copies;
  }
};

TEST(HighlighterTest, ZoomsInFollowsAndRipples) {
  HighlighterStage stage;
  const Rect& rect = stage.highlighter.GetRect();
  EXPECT_TRUE(stage.Copies().empty());
  EXPECT_FALSE(stage.root.FindByName("Vfx")->IsActive());

  HighlightParams params{.Margins = {20, 10}};
  stage.highlighter.Initialize(stage.target, params);
  EXPECT_EQ(params.RippleTweenTime, 1);
  EXPECT_EQ(params.RippleFrequency, 0.5);
  EXPECT_EQ(params.RippleScale, 2);
  EXPECT_EQ(rect.Scale().x, 3);
  EXPECT_EQ(stage.Copies().size(), 1u);
  EXPECT_TRUE(stage.root.FindByName("Vfx")->IsActive());
  stage.Run(0.35);
  EXPECT_EQ(rect.Scale().x, 1);
  // Margins are added once to each dimension, not once per side: 300 + 20 and 100 + 10.
  EXPECT_EQ(rect.Size(), (Vec2{320, 110}));
  stage.target.SetAnchoredPosition({-100, 0});
  stage.Run(0.4);
  EXPECT_EQ(rect.WorldPosition(), stage.target.WorldPosition());

  ASSERT_EQ(stage.Copies().size(), 2u);
  const auto& ripple = *stage.Copies()[1]->Get<RectangleShape>();
  EXPECT_GT(ripple.GetRect().Scale().x, 1.3);
  EXPECT_LT(ripple.Alpha(), 0.7);
  EXPECT_LT(ripple.Thickness(), 7);
  EXPECT_EQ(stage.Copies()[0]->GetRect().Scale().x, 1);
  stage.Run(5);
  // A ripple lasts 1 s and a new one starts every 0.5 s, so two or three live beside the frame.
  EXPECT_THAT(stage.Copies().size(), testing::AllOf(testing::Ge(3u), testing::Le(4u)));

  stage.target.SetScale(0.5);
  stage.Run(0.1);
  // The target's scale counts, but the margins aren't scaled: 300 * 0.5 + 20 and 100 * 0.5 + 10.
  EXPECT_EQ(rect.Size(), (Vec2{170, 60}));
}

TEST(HighlighterTest, ANewTargetTakesTheOldOnesPlace) {
  HighlighterStage stage;
  stage.highlighter.Initialize(stage.target);
  stage.Run(1);
  stage.highlighter.Initialize(Vec3(7, 8));
  stage.Frame();
  // One frame is enough to clear the old target's ripples. A bare position brings no size, so the
  // frame keeps the one it had.
  EXPECT_EQ(stage.Copies().size(), 1u);
  EXPECT_EQ(stage.highlighter.GetRect().WorldPosition(), Vec3(7, 8));
  EXPECT_EQ(stage.highlighter.GetRect().Size(), stage.target.Size());
  stage.Run(1);
  stage.highlighter.Initialize(nullptr);
  stage.Run(1);
  EXPECT_TRUE(stage.Copies().empty());
}
}  // namespace

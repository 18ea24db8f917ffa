/*
 * Checks components that watch other rectangles: followers, a tooltip kept on the screen, a bounds
 * checker and monitors of size and sorting. Places are compared in world space, since watcher and
 * target often have different parents. Several tests read the result without running a frame,
 * others move the target and look after each frame, so both the first placing and the later
 * updates are covered.
 */
#include "engine/motion/Tween.h"
#include "engine/scene/Template.h"
#include "tests/engine/ui/Stage.h"
#include "ui/kit/followers/CanvasPositioningExtensions.h"
#include "ui/kit/followers/Followers.h"
#include "ui/kit/followers/RectTransformDimensionMonitor.h"
#include "ui/spare/CanvasSortOverride.h"
#include "ui/spare/RectTransformBoundsChecker.h"
#include "ui/spare/UITooltipPositioner.h"

namespace {
TEST(FollowersTest, GoWhereverTheirTargetGoes) {
  Stage stage;
  Object& list = Stage::Box("List", stage.root, {500, 500}, {100, 200});
  Object& slot = Stage::Box("Slot", list, {80, 40}, {10, 20});
  Object& frames = Stage::Box("Frames", stage.root, {10, 10}, {-300, 0});
  auto& highlight = Instantiate(
      TemplateFrom<RectTransformMatchWorldPos>(
          R"({ "RectTransformMatchWorldPos": { "matchScale": true, "positionOffset": [5, 0] } })"),
      frames);
  // Without a target it is switched off; giving it one enables it.
  EXPECT_FALSE(highlight.IsEnabled());
  highlight.MatchTargetPosition(slot.GetRect());
  // The slot is at 100 + 10 and 200 + 20, and the offset adds 5 to x. The follower's own parent at
  // -300 must not show in the result.
  EXPECT_EQ(highlight.GetRect().WorldPosition().Flat(), Vec2(115, 220));  // not a frame late

  // It goes along with everything that moves in a frame.
  slot.GetRect().SetScale({1.5, 1, 3});
  // A tween moves the slot's parent, so the follower has to take its place after tweens have run
  // in the same frame, or it would trail by a step.
  MoveTo(list.GetRect(), {400, 200}, 0.1);
  for (int i = 0; i < 10; ++i) {
    stage.Frame();
    const Vec3 apart = highlight.GetRect().WorldPosition() - slot.GetRect().WorldPosition();
    // The offset stays 5 although the slot is scaled by 1.5.
    EXPECT_NEAR((apart.Flat() - Vec2{5, 0}).Length(), 0, 0.001);
  }
  EXPECT_EQ(highlight.GetRect().Scale(), Vec3(1.5, 1, 3));
  highlight.MatchTargetPosition(nullptr);
  EXPECT_FALSE(highlight.IsEnabled());

  auto& cover = Object::Create("Cover", &frames).Add<RectTransformParenting>();
  cover.MatchTargetPosition(slot.GetRect());
  EXPECT_EQ(cover.GetRect().Size(), Vec2(80, 40));
  // This kind copies the size but not the slot's scale of 1.5.
  EXPECT_EQ(cover.GetRect().Scale(), Vec3(1, 1, 1));
  slot.GetRect().SetSizeDelta({60, 60});
  stage.Frame();
  EXPECT_EQ(cover.GetRect().Size(), Vec2(60, 60));
  // Nothing is compared after this: the two frames just have to pass with the target gone.
  slot.Destroy();
  stage.Frame();
  stage.Frame();
}

TEST(TooltipTest, TheBubbleStaysOnTheScreenAndTheArrowWhereItPoints) {
  struct Case {
    const char* what;
    float x;
    float width;
    float shown;
  };
  // The screen reaches from -540 to 540. A bubble of 400 at -500 would begin at -700, so it moves
  // to -340, where its edge meets the screen's. One of 1200 in the middle sticks out on both sides
  // and stays. At 100 it spans -500 to 700, out on the right alone, so it moves back by 160 to
  // -60.
  const Case cases[] = {{"inside", 100, 400, 100},
                        {"left", -500, 400, -340},
                        {"right", 500, 400, 340},
                        {"wider than the screen", 0, 1200, 0},
                        {"wider and aside", 100, 1200, -60}};
  for (const Case& each : cases) {
    SCOPED_TRACE(each.what);
    Stage stage;
    Object& tip =
        Instantiate(TemplateFrom(fmt::format(R"({{ "rect": {{ "offset": [{}, 0] }}, "active": false,
      "UITooltipPositioner": {{ "bubbleRectTransform": "@Bubble", "arrowRectTransform": "@Arrow" }},
      "children": [ {{ "name": "Bubble", "rect": {{ "size": [{}, 100] }},
        "children": [ {{ "name": "Arrow", "rect": {{ "offset": [7, 50], "size": [20, 20] }} }} ] }} ] }})",
                                             each.x, each.width)),
                    stage.root);
    Rect& bubble = tip.Child(0)->GetRect();
    // Taken while the tip is inactive, before the positioner can move anything. The arrow is a
    // child of the bubble, so it has to be moved back by as much as the bubble is shifted.
    const Vec3 arrow = bubble.GetObject().Child(0)->GetRect().WorldPosition();
    tip.SetActive(true);
    EXPECT_FLOAT_EQ(bubble.WorldPosition().x, each.shown);
    EXPECT_EQ(bubble.GetObject().Child(0)->GetRect().WorldPosition(), arrow);
  }
}

TEST(CanvasPositioningTest, PointsOfTheScreenOnTheRoot) {
  using namespace CanvasPositioningExtensions;
  Stage stage;
  Screen::Of(stage.world).Resize(stage.world, {540, 1080});
  const UiRoot& root = *stage.root.Get<UiRoot>();
  // Pixels count from the lower left and the root from its middle, two units to a pixel: (810 -
  // 540) * 2 is 540.
  EXPECT_EQ(ScreenToCanvasPosition(root, {270, 0}), Vec3(0, -1080));
  EXPECT_EQ(ScreenToCanvasPosition(root, {0, 810}), Vec3(-540, 540));
  EXPECT_EQ(ViewportToCanvasPosition(root, {0.5, 0.5}, 1), Vec3(5000, 0));
  // A thing is put where the finger is.
  Object& thing = Stage::Plated("Thing", stage.root, {50, 50});
  // There and back: the place worked out from a pixel has to be seen at that same pixel.
  thing.GetRect().SetWorldPosition(ScreenToCanvasPosition(root, {100, 300}));
  EXPECT_NEAR((stage.finger.Pixel("Thing") - Vec2{100, 300}).Length(), 0, 0.01);
}

TEST(BoundsCheckerTest, TouchingCounts) {
  Stage stage;
  auto& checker = Stage::Box("Window", stage.root, {200, 200}).Add<RectTransformBoundsChecker>();
  struct Case {
    const char* name;
    Vec2 at;
    bool inside;
  };
  // The window reaches 100 from its middle and an item 50, so at 150 their edges just meet, which
  // still counts as inside; 151 is apart.
  const Case cases[] = {{"in it", {0, 0}, true},
                        {"at its edge", {150, 0}, true},
                        {"right", {151, 0}, false},
                        {"left", {-151, 0}, false},
                        {"above", {0, 151}, false},
                        {"below", {0, -151}, false},
                        {"at a corner", {-150, -150}, true}};
  std::string wanted, told;
  for (const Case& each : cases) {
    Component& item = Stage::Box(each.name, stage.root, {100, 100}, each.at).GetRect();
    checker.AddTrackedItem(item);
    // Added twice, yet told once, in the order of adding.
    checker.AddTrackedItem(item);
    wanted += std::string(each.name) + (each.inside ? "+ " : "- ");
  }
  const auto tell = [&](Component& item, bool inside) {
    told += item.GetObject().Name() + (inside ? "+ " : "- ");
  };
  checker.CheckBounds(tell);
  EXPECT_EQ(told, wanted);
  told.clear();
  for (const Case& each : cases) {
    // Removing once is enough, although each was added twice.
    if (each.inside) checker.RemoveTrackedItem(stage.world.FindByName(each.name)->GetRect());
  }
  // Destroyed without being removed first; the checker has to leave it out by itself.
  stage.world.FindByName("right")->Destroy();
  stage.Frame();
  checker.CheckBounds(tell);
  EXPECT_EQ(told, "left- above- below- ");
}

TEST(MonitorsTest, TellOfNewSizesAndKeepTheSorting) {
  Stage stage;
  int told = 0;
  Object& list = Stage::Box("List", stage.root, {100, 100});
  auto& callback = list.Add<RectTransformOnDimensionsChangedCallback>();
  callback.OnDimensionsChanged.Add(&callback, [&] { ++told; });
  Object& row = Stage::Box("Row", list, {100, 20});
  // The monitor sits on the row, while the callback that must hear of it is on the list above.
  row.Add<RectTransformDimensionMonitor>();
  stage.Frame();
  // Drops whatever was told while the objects were being set up.
  told = 0;
  // A new place without a new size is not worth telling.
  row.GetRect().SetAnchoredPosition({3, 3});
  stage.Frame();
  EXPECT_EQ(told, 0);
  row.GetRect().SetSizeDelta({100, 40});
  stage.Frame();
  EXPECT_EQ(told, 1);

  auto& page = Stage::Box("Page", stage.root, {10, 10}).Add<UiRoot>();
  page.GetObject().Add<CanvasSortOverride>();
  EXPECT_TRUE(page.OverridesSorting());
  stage.Frame();
  // Switched off from outside, the override has to be back after the next frame.
  page.SetOverrideSorting(false);
  stage.Frame();
  EXPECT_TRUE(page.OverridesSorting());
}
}  // namespace

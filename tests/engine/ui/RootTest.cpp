/*
 * Checks how a page is fitted to the screen, how a camera converts points, and in what order and
 * with which clip and opacity graphics are drawn. Each test builds its own World or Stage, changes
 * it and reads the outcome back. The drawing tests ask DrawOrder::Now again after each change, as
 * its items have to match the present state of the tree.
 */
#include "engine/ui/Camera.h"
#include "engine/ui/Clip.h"
#include "engine/ui/DrawOrder.h"
#include "engine/ui/GroupFade.h"
#include "tests/engine/ui/Stage.h"

namespace {
TEST(UiRootTest, IsAsLargeAsItsDesignOnEveryScreen) {
  using enum UiRootScaler::ScreenMatch;
  struct Case {
    UiRootScaler::ScreenMatch how;
    float match;
    Vec2 pixels;
    float factor;
  };
  // Against a design of 1080 by 1920, a screen of 1080 by 2340 has a width ratio of 1 and a height
  // ratio of 1.21875. Expand takes the smaller, Shrink the larger. A match of 0.5 gives the
  // geometric mean, the root of 1.21875, which is 1.10397; 0 takes the width alone and 1 the
  // height.
  const Case cases[] = {{WidthOrHeight, 0.5f, {1080, 2340}, 1.10397f},
                        {Expand, 0, {1080, 2340}, 1},
                        {Shrink, 0, {1080, 2340}, 1.21875f},
                        {WidthOrHeight, 0, {540, 1080}, 0.5f},
                        {WidthOrHeight, 1, {540, 1080}, 0.5625f}};
  for (const Case& each : cases) {
    World world;
    Object& object = Object::Create("Root");
    auto& root = object.Add<UiRoot>();
    auto& scaler = object.Add<UiRootScaler>();
    scaler.SetReferenceSize({1080, 1920});
    scaler.SetScreenMatch(each.how);
    scaler.SetMatch(each.match);
    Screen::Of(world).Resize(world, each.pixels);
    EXPECT_NEAR(root.ScaleFactor(), each.factor, 0.0001);
    EXPECT_NEAR(object.GetRect().Height(), each.pixels.y / each.factor, 0.1);
    // It fills the view, centred on the origin.
    EXPECT_EQ(object.GetRect().WorldPosition().Flat(), Vec2());
    // Whatever the factor, the top edge lies at 1080 in the world: pixels change the page's own
    // units, not its extent there.
    EXPECT_NEAR(object.GetRect().WorldCorners()[2].y, 1080, 0.001);
  }
}

TEST(CameraTest, ConvertsPoints) {
  World world;
  auto& camera = Object::Create("Camera").Add<Camera>();
  Object& page = Object::Create("Page");
  page.Add<UiRoot>().SetCamera(camera);
  camera.SetHalfHeight(10);
  Screen::Of(world).Resize(world, {1000, 2000});
  // A half height of 10 spreads 2000 pixels over 20 units, 100 pixels to each, so the width of
  // 1000 reaches from -5 to 5.
  EXPECT_EQ(camera.ScreenToWorld({1000, 2000}), Vec3(5, 10));
  EXPECT_EQ(camera.ScreenToWorld({500, 1000}, 7), Vec3(0, 0, 7));
  EXPECT_EQ(camera.WorldToViewport({-5, 0, 3}), Vec2(0, 0.5));
  EXPECT_EQ(page.GetRect().Size(), Vec2(1000, 2000));
  EXPECT_EQ(ScreenToLocal(page.GetRect(), {0, 0}), Vec2(-500, -1000));

  // The page goes with its camera, and what is seen stays where it is on the screen.
  camera.GetRect().SetWorldPosition({100, 0, 0});
  world.Step(0.1);
  EXPECT_FLOAT_EQ(page.GetRect().WorldPosition().x, 100);
  EXPECT_EQ(camera.WorldToScreen(page.GetRect().WorldPosition()), Vec2(500, 1000));
}

TEST(DrawOrderTest, SortsByLayerThenOrderThenTree) {
  Stage stage;
  const auto raise = [](Object& object, const char* layer, int order) {
    auto& root = object.Add<UiRoot>();
    root.SetLayer(layer);
    root.SetOrder(order);
    root.SetOverrideSorting(true);
  };
  const auto seen = [&] {
    std::string names;
    for (const auto& item : DrawOrder::Now(stage.world).Items()) {
      names += item.graphic->GetObject().Name();
    }
    return names;
  };
  Object& a = Stage::Plated("a", stage.root, {1, 1});
  Object& b = Stage::Plated("b", stage.root, {1, 1});
  Stage::Plated("c", a, {1, 1});
  EXPECT_EQ(seen(), "acb");
  b.SetSiblingIndex(0);
  EXPECT_EQ(seen(), "bac");
  raise(b, "PopUp", 2);
  raise(a, "CardExpanded", 9);
  // The layer counts before the order: a has 9 and b only 2, yet PopUp lies above CardExpanded. c
  // has no root of its own and goes with a.
  EXPECT_EQ(seen(), "acb");
  a.Get<UiRoot>()->SetOverrideSorting(false);
  Object& inner = Stage::Plated("d", b, {1, 1});
  raise(inner, "PopUp", 1);
  // Without its override a is back in the layer of the page around it, although CardExpanded was
  // set. d has its own root and order 1, so it is drawn before its parent b, which has 2.
  EXPECT_EQ(seen(), "acdb");
  EXPECT_EQ(inner.Get<UiRoot>()->Order(), 1);
  EXPECT_EQ(a.Get<UiRoot>()->Layer(), "Default");

  // A root that is off hides its page; the components in there go on.
  stage.root.Get<UiRoot>()->SetEnabled(false);
  EXPECT_EQ(seen(), "");
  EXPECT_TRUE(a.Get<Plate>()->IsActiveAndEnabled());
}

TEST(DrawOrderTest, AnEffectMayFlyOverTheEdgesOfItsClip) {
  Stage stage;
  Object& window = Stage::Box("window", stage.root, {10, 10});
  window.Add<ClipArea>();
  Plate& sparks = *Stage::Plated("sparks", window, {50, 50}).Get<Plate>();
  EXPECT_NE(DrawOrder::Now(stage.world).Items()[0].clip, 0);
  sparks.SetMaskable(false);
  // A clip of 0 means that nothing cuts the graphic off.
  EXPECT_EQ(DrawOrder::Now(stage.world).Items()[0].clip, 0);
}

TEST(GroupFadeTest, GroupsInGroupsMultiply) {
  Stage stage;
  Object& outer = Stage::Box("Outer", stage.root, {1, 1});
  Object& inner = Stage::Plated("Inner", outer, {1, 1});
  outer.Add<GroupFade>().SetAlpha(0.5f);
  inner.Add<GroupFade>().SetAlpha(0.5f);
  const auto alpha = [&] {
    const DrawOrder& order = DrawOrder::Now(stage.world);
    EXPECT_EQ(order.Alpha(order.Items().at(0)), GroupFade::AlphaOf(inner));
    return GroupFade::AlphaOf(inner);
  };
  EXPECT_EQ(alpha(), 0.25f);
  outer.Get<GroupFade>()->SetAlpha(1);
  // The outer fade is 1 now, so only the inner 0.5 is left; switched off, that one counts as 1
  // too.
  EXPECT_EQ(alpha(), 0.5f);
  inner.Get<GroupFade>()->SetEnabled(false);
  EXPECT_EQ(alpha(), 1);
}
}  // namespace

/*
 * Checks components that derive a size, place or scale from something else: the screen's usable
 * area, a picture's shape, a reference rectangle or a parent. Each test builds a small tree,
 * changes the source and compares the outcome with numbers worked out by hand. Where no frame is
 * run between change and check, the component has to answer at once; elsewhere one frame is
 * allowed for it.
 */
#include "engine/draw/Texture.h"
#include "engine/scene/Template.h"
#include "engine/ui/Image.h"
#include "tests/engine/ui/Stage.h"
#include "ui/kit/layout/SafeArea.h"
#include "ui/kit/layout/SlicedSpritePPUFitter.h"
#include "ui/spare/AspectFitters.h"
#include "ui/spare/ExpandedCardBgPositioner.h"
#include "ui/spare/IgnoreParentScale.h"

namespace {
Sprite Picture(Vec2 size) {
  Sprite sprite;
  sprite.size = size;
  // The texture is a single pixel; the shape the fitters go by comes from the sprite's size alone.
  sprite.texture = Texture::Create(Pixels(1, 1), "Picture");
  return sprite;
}

template <class T = Object>
T& Make(Stage& stage, const char* text) {
  return Instantiate(TemplateFrom<T>(text), stage.root);
}

TEST(SafeAreaTest, PanelsKeepClearAndGroundsReachTheEdges) {
  Stage stage;
  // The box is x, y, width and height in pixels, so 50 pixels are lost at the top. At a scale of
  // 0.5 that makes a margin of 100 units.
  Screen::Of(stage.world).Resize(stage.world, {540, 1000}, Box{0, 0, 540, 950});
  stage.root.Get<UiRoot>()->SetScaleFactor(0.5f);  // 2000 units high
  auto& area = Make<SafeArea>(stage, R"({ "name": "Safe", "rect": "fill", "SafeArea": {},
    "children": [ { "name": "Ground", "rect": "fill", "BleedToVerticalScreenEdges": {} },
                  { "name": "Top", "rect": { "margins": [0, 0, 0, 300] },
                    "BleedToVerticalScreenEdges": { "bottom": false } },
                  { "name": "Foot", "rect": { "at": "bottom", "size": ["fill", 100] },
                    "StandsOnScreenEdge": {} } ] })");
  // Gives bottom and top in the root's units, rounded to tenths so that they can be compared
  // exactly. Corner 0 is a lower one and corner 2 an upper one.
  const auto spans = [&](const char* name) {
    const auto corners = stage.world.FindByName(name)->GetRect().WorldCorners();
    const float unit = stage.root.GetRect().Scale().y;
    return Vec2{std::round(corners[0].y / unit * 10) / 10,
                std::round(corners[2].y / unit * 10) / 10};
  };
  EXPECT_FLOAT_EQ(area.GetTopMargin(), 100);
  EXPECT_EQ(area.GetBottomMargin(), 0);
  EXPECT_EQ(spans("Safe"), Vec2(-1000, 900));
  EXPECT_EQ(spans("Ground"), Vec2(-1000, 1000));
  // Its lower edge is 300 above the safe area's and stays there, as "bottom" is false; just the
  // top is drawn out to the screen's edge.
  EXPECT_EQ(spans("Top"), Vec2(-700, 1000));
  EXPECT_EQ(spans("Foot"), Vec2(-1000, -900));

  // The phone is turned round. Broken margins are rounded up.
  Screen::Of(stage.world).Resize(stage.world, {540, 1000}, Box{0, 49.6f, 540, 950.4f});
  EXPECT_FLOAT_EQ(area.GetBottomMargin(), 99.2f);
  EXPECT_EQ(spans("Safe"), Vec2(-900.8f, 1000));
  EXPECT_EQ(spans("Ground"), Vec2(-1000.8f, 1000));
  EXPECT_EQ(spans("Foot"), Vec2(-1000.8f, -900.8f));

  // Without a screen root above it there is nothing to measure, and the margin is 0.
  EXPECT_EQ(Object::Create("Nowhere").Add<SafeArea>().GetTopMargin(), 0);
}

TEST(AspectFittersTest, KeepThePicturesShape) {
  using enum AspectFitter::Mode;
  struct Case {
    AspectFitter::Mode mode;
    Vec2 picture;
    Vec2 size;
  };
  // The parent is 400 x 400 and the object starts at 150 x 60. A picture of 200 x 100 has a ratio
  // of 2: a width of 150 gives 75, a height of 60 gives 120. Fitting takes the largest size inside
  // the parent and enveloping the smallest that covers it. Without a picture the ratio counts as
  // 1.
  const Case cases[] = {{None, {200, 100}, {150, 60}},
                        {WidthControlsHeight, {200, 100}, {150, 75}},
                        {HeightControlsWidth, {200, 100}, {120, 60}},
                        {FitInParent, {200, 100}, {400, 200}},
                        {FitInParent, {100, 200}, {200, 400}},
                        {EnvelopeParent, {200, 100}, {800, 400}},
                        {WidthControlsHeight, {}, {150, 150}}};
  for (const Case& each : cases) {
    SCOPED_TRACE(testing::Message() << int(each.mode) << " " << each.picture.x);
    Stage stage;
    Object& parent = Stage::Box("Parent", stage.root, {400, 400});
    Object& object = Stage::Box("Picture", parent, {150, 60});
    auto& image = object.Add<Image>();
    object.Add<AspectRatioFitterTexture>().SetMode(each.mode);
    // The mode is set first, so the arrival of the sprite has to bring about the fitting.
    if (each.picture.x > 0) image.SetSprite(Picture(each.picture));
    EXPECT_EQ(object.GetRect().Size(), each.size);
  }
}

TEST(AspectFittersTest, LayoutsGiveRoomByTheOtherSide) {
  Stage stage;
  Object& row =
      Make(stage, R"({ "rect": [0, 0, 1000, 300], "Row": { "fitWidth": true, "fitHeight": true,
    "stretchHeight": true }, "children": [
      { "LayoutElementWithAspect": { "aspect": 0.5 } },
      { "LayoutElement": {}, "LayoutElementAspectRatioFitter": { "aspectMode": "HeightControlsWidth",
                                                                 "aspectRatio": 2 } } ] })");
  stage.Frame();
  // Here the aspect is width by height: 300 * 0.5 is 150.
  EXPECT_EQ(row.Child(0)->GetRect().Size(), Vec2(150, 300));
  // The ratio divides the height, 300 / 2, instead of multiplying it.
  EXPECT_EQ(row.Child(1)->GetRect().Size(), Vec2(150, 300));  // divided here too

  Object& column = Make(stage, R"({ "rect": [0, 0, 400, 2000], "Column": { "fitWidth": true,
    "fitHeight": true, "stretchWidth": true }, "children": [
      { "LayoutElementWithAspect": { "mode": "WidthControlsHeight", "aspect": 2 } },
      { "LayoutElementWithAspect": { "mode": "WidthControlsHeight", "preferredHeight": 70 } },
      { "LayoutElement": {}, "LayoutElementAspectRatioFitter": { "aspectMode": "WidthControlsHeight",
                                                                 "aspectRatio": 4 } } ] })");
  stage.Frame();
  // Heights from the shared width of 400: 400 / 2 is 200 and 400 / 4 is 100. The second child has
  // no aspect, so its preferred 70 stands.
  EXPECT_EQ(column.Child(0)->GetRect().Size(), Vec2(400, 200));
  EXPECT_EQ(column.Child(1)->GetRect().Size(), Vec2(400, 70));
  EXPECT_EQ(column.Child(2)->GetRect().Size(), Vec2(400, 100));
}

TEST(SlicedSpritePPUFitterTest, ScalesTheEdgesWithARectangle) {
  struct Case {
    const char* mode;
    Vec2 own;
    float multiplier;
  };
  // A picture of 100 x 200 for a rectangle of 400 x 400, twice as fine.
  const Case cases[] = {{"UseHeight", {300, 300}, 1},
                        {"UseWidth", {300, 300}, 0.5f},
                        {"UseLesser", {300, 200}, 1},
                        {"UseLesser", {200, 300}, 0.5f},
                        {"None", {300, 300}, 3}};
  for (const Case& each : cases) {
    SCOPED_TRACE(each.mode);
    Stage stage;
    Object& frame = Make(stage, fmt::format(R"({{ "rect": [0, 0, 10, 10], "active": false,
      "Image": {{ "pixelsPerUnitMultiplier": 3 }},
      "SlicedSpritePPUFitter": {{ "referenceRect": "@Ground", "aspectMode": "{}", "scaler": 2,
                                  "PPUDependents": ["@Ground"] }},
      "children": [ {{ "name": "Ground", "rect": [0, 0, 400, 400], "Image": {{}} }} ] }})",
                                            each.mode)
                                    .c_str());
    // The frame is still inactive, so the fitter finds the sprite in place when it first wakes.
    frame.Get<Image>()->SetSprite(Picture({100, 200}));
    frame.SetActive(true);
    frame.GetRect().SetSizeDelta(each.own);
    stage.Frame();
    EXPECT_EQ(frame.Get<Image>()->PixelsPerUnitMultiplier(), each.multiplier);
    // The dependent image gets the same multiplier, even when the mode is None and its own was not
    // 3.
    EXPECT_EQ(frame.Child(0)->Get<Image>()->PixelsPerUnitMultiplier(), each.multiplier);
  }
}

TEST(PositionersTest, GoByTheirParents) {
  Stage stage;
  Object& card = Make(stage, R"({ "rect": [0, 0, 400, 1000], "children": [
    { "name": "Art", "rect": [0, 0, 400, 500] },
    { "name": "Ground", "rect": "fill", "ExpandedCardBgPositioner": "@Art" },
    { "name": "Badge", "rect": [0, 0, 10, 10], "IgnoreParentScale": { "scaleOverride": [2, 2, 1] } } ] })");
  const Rect& ground = card.Child(1)->GetRect();
  EXPECT_FLOAT_EQ(ground.Height(), 1000 - 360);
  // The lower edge stays on the card's; all of the 360 is taken from the top.
  EXPECT_EQ(ground.OffsetMin(), Vec2());
  // The ground grows with the card while the part left free stays the same.
  card.GetRect().SetSizeDelta({400, 1200});
  stage.Frame();
  EXPECT_FLOAT_EQ(ground.Height(), 1200 - 360);

  card.GetRect().SetScale({0.5, 4, 1});
  stage.Frame();
  // The override divided by the parent's scale, 2 / 0.5 and 2 / 4, so that the product is 2 again.
  EXPECT_EQ(card.Child(2)->GetRect().Scale(), Vec3(4, 0.5, 1));
  card.GetRect().SetScale(0.f);
  stage.Frame();
  // Nothing can be divided by a scale of 0, so the last scale is kept.
  EXPECT_EQ(card.Child(2)->GetRect().Scale(), Vec3(4, 0.5, 1));
}
}  // namespace

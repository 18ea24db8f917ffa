/*
 * Checks that drivers fit the points and sizes of shapes to their rectangles, and that a shape
 * group fades and tints as a whole. A driver takes points relative to the rectangle, from 0 to 1
 * on both axes, and writes them into the shape beside it as places around the middle. The tests
 * therefore resize the parent, let a frame pass and read the shapes.
 */
#include "engine/motion/Tween.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Shapes.h"
#include "tests/ui/kit/KitStage.h"
#include "ui/kit/shapes/CanvasShapeGroup.h"
#include "ui/spare/ShapeDrivers.h"

namespace {
TEST(ShapeDriversTest, ShapesStretchWithTheirRectangles) {
  KitStage stage;
  stage.Make(R"({ "name": "Frame", "rect": { "size": [100, 200] }, "children": [
    { "name": "Bubble", "rect": "fill", "PolygonShape": [[0, 0], [0, 1], [1, 0.5]],
      "PolygonShapeDriver": {} },
    { "name": "Line", "rect": "fill", "PolylineShapeDriver": { "anchorRelativePoints": [[0, 0], [0.5, 1]] },
      "PolylineShape": { "points": [{ "position": [0, 0], "thickness": 3, "color": "ink" }] } },
    { "name": "Mark", "rect": "fill", "TriangleShape": { "a": [0, 0], "b": [0, 0], "c": [7, 7] },
      "TriangleShapeDriver": { "anchorRelativePoints": [[0, 0], [1, 1]] } },
    { "name": "Plate", "rect": "fill", "RectangleShape": { "size": [1, 1] }, "RectangleShapeDriver": {} }
  ] })");
  const auto& bubble = stage.Part<PolygonShape>("Bubble");
  const auto& line = stage.Part<PolylineShape>("Line");
  const auto& mark = stage.Part<TriangleShape>("Mark");
  const auto& plate = stage.Part<RectangleShape>("Plate");
  // Takes half the rectangle's width and height. With 50 and 100 the relative point (1, 0.5)
  // becomes (50, 0).
  const auto expectAt = [&](float x, float y) {
    EXPECT_EQ(bubble.Points(), (std::vector<Vec2>{{-x, -y}, {-x, y}, {x, 0}}));
    ASSERT_EQ(line.Points().size(), 2u);
    EXPECT_EQ(line.Points()[0], (PolylinePoint{{-x, -y}, 3, Color::Hex(0x14213D)}));
    // The polyline came with one point and the driver has two: the first keeps its thickness and
    // colour, and the added one gets defaults.
    EXPECT_EQ(line.Points()[1], (PolylinePoint{{0, y}, 1, {}}));
    EXPECT_EQ(mark.A(), (Vec2{-x, -y}));
    EXPECT_EQ(mark.B(), (Vec2{x, y}));
    // Two relative points move two corners; the third stays as the template set it.
    EXPECT_EQ(mark.C(), (Vec2{7, 7}));
    EXPECT_EQ(plate.Size(), (Vec2{2 * x, 2 * y}));
  };
  stage.Frame();
  expectAt(50, 100);
  stage.Place("Frame").SetSize(Vec2{300, 60});
  stage.Frame();
  expectAt(150, 30);
  stage.Place("Frame").SetSize(Vec2{0, 60});
  stage.Frame();
  // A rectangle without width is passed over, and the shapes keep their last form.
  expectAt(150, 30);
}

TEST(ShapeDriversTest, PointsCountAsEqualWhenNobodySeesADifference) {
  using Points = ShapeDriver::Points;
  EXPECT_FALSE(ShapeDriver::ArePointListsDifferent(Points{{1, 1}}, Points{{1.000001f, 1}}));
  EXPECT_TRUE(ShapeDriver::ArePointListsDifferent(Points{{1, 1}}, Points{{1.0001f, 1}}));
  EXPECT_TRUE(ShapeDriver::ArePointListsDifferent(Points{{1, 1}}, Points()));
  // A list that isn't there at all never counts as a difference, while an empty one does.
  EXPECT_FALSE(ShapeDriver::ArePointListsDifferent(Points{{1, 1}}, std::nullopt));
  // (30 - 10) / (20 - 10) = 2, past the end on purpose. Equal ends would divide by zero and give 0
  // instead.
  EXPECT_EQ(ShapeDriver::InverseLerpUnclamped(10, 20, 30), 2);
  EXPECT_EQ(ShapeDriver::InverseLerpUnclamped(10, 10, 30), 0);
}

TEST(CanvasShapeGroupTest, FadesAndTintsAsOne) {
  KitStage stage;
  auto& bubble = stage.Make<CanvasShapeGroup>(R"({ "ShapeGroup": { "color": "#FF0000" },
    "CanvasShapeGroup": {} })");
  bubble.SetAlpha(0.5);
  EXPECT_EQ(bubble.Tint(), (Color{1, 0, 0, 0.5}));
  EXPECT_EQ(bubble.Get<GroupFade>()->Alpha(), 0.5);
  // The alpha lives in the GroupFade alone. Tint() puts it together with the group's colour, and
  // SetTint takes the two apart again.
  EXPECT_EQ(bubble.Get<ShapeGroup>()->GetColor().a, 1) << "shapes fade twice";
  bubble.DOFade(0, 0.2);
  stage.Run(0.3);
  EXPECT_EQ(bubble.Tint(), (Color{1, 0, 0, 0}));
  bubble.SetTint({0, 1, 0, 0.8f});
  EXPECT_FLOAT_EQ(bubble.Alpha(), 0.8f);
}
}  // namespace

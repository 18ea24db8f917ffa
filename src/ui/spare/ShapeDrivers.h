#pragma once

#include <optional>
#include <vector>

#include "engine/scene/Component.h"

// Shapes that stretch with the layout. A driver sits on the shape's object and keeps its points at
// their shares of the rectangle: the shape's own points in the template are meant as such shares,
// from (0, 0) at the lower left to (1, 1) at the upper right.
//
//     { "name": "Bubble", "rect": "fill",
//       "PolygonShape": [[0, 0.1], [0, 1], [1, 1], [1, 0.1], [0.6, 0.1], [0.5, 0]],
//       "PolygonShapeDriver": {} }

class ShapeDriver : public Component {
 public:
  using Points = std::vector<Vec2>;

  /// Happens by itself when the rectangle has another size or another parent.
  void UpdateShapesPoints();
  Points ComputeShapePointsFromAnchorPoints() const;

  void RectChanged() override { UpdateShapesPoints(); }
  void ParentChanged() override { UpdateShapesPoints(); }

  /// Closer than 0.00001 counts as equal, and so does a missing list: there is nothing to draw.
  static bool ArePointListsDifferent(const std::optional<Points>& a,
                                     const std::optional<Points>& b);
  /// Where a value lies between two others, also beyond them; 0 when those are equal.
  static float InverseLerpUnclamped(float a, float b, float value);

 protected:
  virtual void UpdateShape(const Points& points) = 0;
  /// The shape's present points; none without a shape.
  virtual std::optional<Points> GetShapePoints() const = 0;

 private:
  // Instead of the shape's points.
  Points _anchorRelativePoints;

  BOOST_DESCRIBE_CLASS(ShapeDriver, (Component), (UpdateShapesPoints), (), (_anchorRelativePoints))
};

class PolygonShapeDriver : public ShapeDriver {
  void UpdateShape(const Points& points) override;
  std::optional<Points> GetShapePoints() const override;

  BOOST_DESCRIBE_CLASS(PolygonShapeDriver, (ShapeDriver), (), (), ())
};

/// Each point keeps its thickness and colour.
class PolylineShapeDriver : public ShapeDriver {
  void UpdateShape(const Points& points) override;
  std::optional<Points> GetShapePoints() const override;

  BOOST_DESCRIBE_CLASS(PolylineShapeDriver, (ShapeDriver), (), (), ())
};

class TriangleShapeDriver : public ShapeDriver {
  void UpdateShape(const Points& points) override;
  std::optional<Points> GetShapePoints() const override;

  BOOST_DESCRIBE_CLASS(TriangleShapeDriver, (ShapeDriver), (), (), ())
};

/// A rectangle has no points: it becomes as large as its object's.
class RectangleShapeDriver : public Component {
 public:
  void RectChanged() override { UpdateShape(); }
  void ParentChanged() override { UpdateShape(); }

 private:
  void UpdateShape();

  BOOST_DESCRIBE_CLASS(RectangleShapeDriver, (Component), (), (), ())
};

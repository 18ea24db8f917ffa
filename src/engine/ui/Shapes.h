#pragma once

#include <vector>

#include "engine/ui/Graphic.h"

/// Gives all shapes below it a common tint.
class ShapeGroup : public Component {
 public:
  Color GetColor() const { return _color; }
  void SetColor(Color color);

 private:
  Color _color;

  BOOST_DESCRIBE_CLASS(ShapeGroup, (Component), (SetColor), (), (_color))
};

/// A figure drawn without a picture, with smooth edges at every size. Points are in units of its
/// object's rectangle, around the pivot.
class Shape : public Graphic {
 protected:
  Color MeshTint() const override;

 private:
  BOOST_DESCRIBE_CLASS(Shape, (Graphic), (), (), ())
};

/// Any outline without crossings, filled.
class PolygonShape : public Shape {
 public:
  const std::vector<Vec2>& Points() const { return _points; }
  void SetPoints(std::vector<Vec2> points);

 protected:
  void BuildMesh(Mesh& mesh) override;

 private:
  std::vector<Vec2> _points;

  BOOST_DESCRIBE_CLASS(PolygonShape, (Shape), (SetPoints), (), (_points))
};

struct PolylinePoint {
  Vec2 position;
  /// Of the line's thickness here.
  float thickness = 1;
  Color color;
  bool operator==(const PolylinePoint&) const = default;
};

/// A line through points, each with a thickness and colour of its own.
class PolylineShape : public Shape {
 public:
  const std::vector<PolylinePoint>& Points() const { return _points; }
  void SetPoints(std::vector<PolylinePoint> points);
  void AddPoint(PolylinePoint point);
  void SetPoint(int index, PolylinePoint point);
  void SetPointPosition(int index, Vec2 position);
  float Thickness() const { return _thickness; }
  void SetThickness(float thickness);
  void SetClosed(bool closed);

 protected:
  void BuildMesh(Mesh& mesh) override;

 private:
  std::vector<PolylinePoint> _points;
  float _thickness = 8;
  bool _closed = false;

  BOOST_DESCRIBE_CLASS(PolylineShape, (Shape), (SetPoints, SetThickness, SetClosed), (),
                       (_points, _thickness, _closed))
};

/// A rectangle with round corners: filled, or only its border when it has a thickness. Without a
/// size of its own it fills its object's rectangle.
class RectangleShape : public Shape {
 public:
  Vec2 Size() const;
  void SetSize(Vec2 size);
  void SetHeight(float height) { SetSize({Size().x, height}); }
  float Thickness() const { return _thickness; }
  void SetThickness(float thickness);
  void SetRadius(float radius);

 protected:
  void BuildMesh(Mesh& mesh) override;

 private:
  Vec2 _size;
  float _thickness = 0;
  float _radius = 0;

  BOOST_DESCRIBE_CLASS(RectangleShape, (Shape), (SetSize, SetThickness, SetRadius), (),
                       (_size, _thickness, _radius))
};

class TriangleShape : public Shape {
 public:
  Vec2 A() const { return _a; }
  Vec2 B() const { return _b; }
  Vec2 C() const { return _c; }
  void SetA(Vec2 corner) { SetCorners(corner, _b, _c); }
  void SetB(Vec2 corner) { SetCorners(_a, corner, _c); }
  void SetC(Vec2 corner) { SetCorners(_a, _b, corner); }
  void SetCorners(Vec2 a, Vec2 b, Vec2 c);

 protected:
  void BuildMesh(Mesh& mesh) override;

 private:
  Vec2 _a{-50, -50}, _b{0, 50}, _c{50, -50};

  BOOST_DESCRIBE_CLASS(TriangleShape, (Shape), (SetA, SetB, SetC), (), (_a, _b, _c))
};

/*
 * Stretches shapes with their rectangle. A change of size or parent leads to UpdateShapesPoints,
 * which turns the stored shares into points of the local box and hands them to UpdateShape if they
 * differ from the present ones. The subclasses translate between a list of points and their own
 * kind of shape. The rectangle driver stands apart: it has no shares and just sets a size.
 */
#include "ui/spare/ShapeDrivers.h"

#include "engine/reflect/Register.h"
#include "engine/scene/Object.h"
#include "engine/ui/Shapes.h"

REGISTER_COMPONENT(PolygonShapeDriver);
REGISTER_COMPONENT(PolylineShapeDriver);
REGISTER_COMPONENT(TriangleShapeDriver);
REGISTER_COMPONENT(RectangleShapeDriver);

void ShapeDriver::UpdateShapesPoints() {
  const Vec2 size = GetRect().Size();
  // In an empty rectangle the points would collapse onto each other.
  if (!IsEnabled() || size.x <= 0 || size.y <= 0) return;
  // Read only while there are no shares yet, before the first UpdateShape: after it the shape
  // holds real positions, and taking those for shares would multiply them by the size again.
  if (_anchorRelativePoints.empty()) _anchorRelativePoints = GetShapePoints().value_or(Points());
  const Points computed = ComputeShapePointsFromAnchorPoints();
  if (ArePointListsDifferent(computed, GetShapePoints())) UpdateShape(computed);
}

ShapeDriver::Points ShapeDriver::ComputeShapePointsFromAnchorPoints() const {
  const Box box = GetRect().LocalBox();
  Points points;
  // In a box at (-100, -50) of size 200 by 100, the share (0.5, 0) lands at (0, -50).
  for (Vec2 share : _anchorRelativePoints) points.push_back(box.Position() + box.Size() * share);
  return points;
}

bool ShapeDriver::ArePointListsDifferent(const std::optional<Points>& a,
                                         const std::optional<Points>& b) {
  // This also keeps UpdateShape from running without a shape, which the overrides rely on when
  // they dereference it.
  if (!a || !b) return false;
  // With both ends given, lists of different lengths count as different too.
  return !std::equal(a->begin(), a->end(), b->begin(), b->end(),
                     [](Vec2 p, Vec2 q) { return (p - q).Length() < 1e-5f; });
}

float ShapeDriver::InverseLerpUnclamped(float a, float b, float value) {
  return a == b ? 0 : (value - a) / (b - a);
}

void PolygonShapeDriver::UpdateShape(const Points& points) {
  Get<PolygonShape>()->SetPoints(points);
}

std::optional<ShapeDriver::Points> PolygonShapeDriver::GetShapePoints() const {
  const auto* polygon = Get<PolygonShape>();
  return polygon ? std::optional(polygon->Points()) : std::nullopt;
}

void PolylineShapeDriver::UpdateShape(const Points& points) {
  auto& line = *Get<PolylineShape>();
  std::vector<PolylinePoint> linePoints = line.Points();
  linePoints.resize(points.size());  // new ones are white and of the line's thickness
  for (size_t i = 0; i < points.size(); ++i) linePoints[i].position = points[i];
  line.SetPoints(std::move(linePoints));
}

std::optional<ShapeDriver::Points> PolylineShapeDriver::GetShapePoints() const {
  const auto* line = Get<PolylineShape>();
  if (!line) return std::nullopt;
  Points points;
  for (const PolylinePoint& point : line->Points()) points.push_back(point.position);
  return points;
}

void TriangleShapeDriver::UpdateShape(const Points& points) {
  auto& triangle = *Get<TriangleShape>();
  const size_t count = points.size();
  // Fewer than three points leave the remaining corners as they are; further ones are ignored.
  triangle.SetCorners(count > 0 ? points[0] : triangle.A(), count > 1 ? points[1] : triangle.B(),
                      count > 2 ? points[2] : triangle.C());
}

std::optional<ShapeDriver::Points> TriangleShapeDriver::GetShapePoints() const {
  const auto* triangle = Get<TriangleShape>();
  if (!triangle) return std::nullopt;
  return Points{triangle->A(), triangle->B(), triangle->C()};
}

void RectangleShapeDriver::UpdateShape() {
  const Vec2 size = GetRect().Size();
  if (!IsEnabled() || size.x <= 0 || size.y <= 0) return;
  if (auto* rectangle = Get<RectangleShape>()) rectangle->SetSize(size);
}

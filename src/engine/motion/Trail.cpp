/*
 * Keeps the places where the object was and draws them as a ribbon. AfterFrame ages the points,
 * drops the old ones and moves the head along; BuildMesh turns what is left into triangles. The
 * points are kept in the world, so the ribbon stays put while the object moves on.
 */
#include "engine/motion/Trail.h"

#include <numbers>

#include "engine/draw/Mesh.h"
#include "engine/reflect/Register.h"
#include "engine/scene/World.h"

REGISTER_COMPONENT(Trail);

void Trail::Clear() {
  _points.clear();
  ChangeLook();
}

void Trail::AfterFrame() {
  const FrameTime& now = GetWorld().Time();
  // The step that drops the last point must still change the look, or the old ribbon would stay.
  const bool had = !_points.empty();
  for (Point& point : _points) point.age += unscaled ? now.unscaledDelta : now.delta;
  const auto seen = std::find_if(_points.begin(), _points.end(),
                                 [&](const Point& point) { return point.age <= time; });
  _points.erase(_points.begin(), seen);
  if (emitting) {
    constexpr float shortest = 4;
    const Vec2 here = GetRect().WorldPosition().Flat();
    // The head is always at the object; it becomes a point of its own once it has gone far enough.
    const size_t count = _points.size();
    // Measured from the point before the head: with that at 0 and the head at 3, going on to 3.5
    // replaces the head, going on to 5 leaves a point at 3.
    if (count > 1 && (here - _points[count - 2].position).Length() < shortest) _points.pop_back();
    _points.push_back({here, 0});
  }
  if (had || !_points.empty()) ChangeLook();
}

void Trail::BuildMesh(Mesh& mesh) {
  if (_points.size() < 2) return;
  constexpr float margin = 1.5f;  // for the smooth edge
  const Matrix toLocal = GetRect().ToWorld().Inverse();
  const auto place = [&](size_t i) { return toLocal.Point(_points[i].position).Flat(); };
  std::vector<Vertex> vertices;
  std::vector<uint16_t> indices;
  Vec2 side;
  for (size_t i = 0; i < _points.size(); ++i) {
    const Vec2 way = place(std::min(i + 1, _points.size() - 1)) - place(i > 0 ? i - 1 : 0);
    // Where the neighbours share one spot there is no direction, and the side of the point before
    // is kept.
    if (way.Length() > 1e-3f) side = Vec2{-way.y, way.x} / way.Length();
    const float share = time > 0 ? std::min(float(_points[i].age / time), 1.f) : 1;
    const float half = Lerp(startWidth, endWidth, share) / 2;
    Vertex vertex;
    vertex.fill = Vertex::Solid;
    vertex.color = Color{1, 1, 1, 1 - share};
    for (const float end : {-1.f, 1.f}) {
      // A half width of 10 puts the corners 11.5 from the middle, at distances of -1.5 and 21.5.
      vertex.position = place(i) + side * (end * (half + margin));
      // How far it is from either edge.
      vertex.uv = {end < 0 ? -margin : 2 * half + margin, end < 0 ? 2 * half + margin : -margin};
      vertices.push_back(vertex);
    }
    if (i == 0) continue;
    const auto first = uint16_t(2 * i - 2);
    for (const int corner : {0, 1, 3, 0, 3, 2}) indices.push_back(uint16_t(first + corner));
  }
  // The head is round.
  constexpr int steps = 8;
  const float half = startWidth / 2;
  const size_t last = _points.size() - 1;
  const auto center = uint16_t(vertices.size());
  Vertex vertex = vertices.back();
  vertex.position = place(last);
  vertex.uv = {half, Vertex::Inside};
  vertices.push_back(vertex);
  vertex.uv.x = -margin;
  // A quarter turn from the side, along the way: the half circle lies in front of the head.
  const Vec2 ahead{side.y, -side.x};
  for (int i = 0; i <= steps; ++i) {
    const float angle = float(i) / steps * std::numbers::pi_v<float>;
    vertex.position =
        place(last) + (side * std::cos(angle) + ahead * std::sin(angle)) * (half + margin);
    vertices.push_back(vertex);
    if (i == 0) continue;
    // Corner 0 is the middle and rim point i is corner i + 1.
    for (const int corner : {0, i, i + 1}) indices.push_back(uint16_t(center + corner));
  }
  mesh.Add(vertices, indices);
}

/*
 * Builds meshes for polygons, lines, rectangles and triangles from their stored fields. Setters
 * keep the new value and call ChangeLook; BuildMesh does the geometry afterwards. Convex outlines
 * go straight to the mesh, others are cut into triangles and given a soft seam, and AddBand makes
 * both lines and the borders of rectangles. Group colours stay out of the mesh: MeshTint
 * multiplies them in when the painter records.
 */
#include "engine/ui/Shapes.h"

#include <numbers>

#include "engine/draw/Mesh.h"
#include "engine/reflect/Register.h"
#include "engine/scene/Object.h"
#include "engine/ui/Painter.h"

BOOST_DESCRIBE_STRUCT(PolylinePoint, (), (position, thickness, color))
REGISTER_RECORD(PolylinePoint);
REGISTER_COMPONENT(ShapeGroup);
REGISTER_COMPONENT(PolygonShape);
REGISTER_COMPONENT(PolylineShape);
REGISTER_COMPONENT(RectangleShape);
REGISTER_COMPONENT(TriangleShape);

namespace {
// Above 0 when b points to the left of a, with y upwards: (1, 0) and (0, 1) give 1. The helpers
// below read turns and sides from this sign.
float Cross(Vec2 a, Vec2 b) {
  return a.x * b.y - a.y * b.x;
}

// Convex means that the outline doesn't turn both left and right; straight joints count for
// neither. A square turns left four times and passes, while an arrow head with one dent fails.
bool IsConvex(const std::vector<Vec2>& points) {
  bool left = false, right = false;
  for (size_t i = 0, count = points.size(); i < count; ++i) {
    const Vec2 a = points[i], b = points[(i + 1) % count], c = points[(i + 2) % count];
    const float turn = Cross(b - a, c - b);
    (turn > 0 ? left : right) |= turn != 0;
  }
  return !(left && right);
}

/// Fills an outline that turns both ways: cuts ears off until a triangle is left. Outlines that
/// cross themselves come out somehow, and whole.
void AddInside(Mesh& mesh, std::vector<Vec2> points) {
  Vertex corner;
  corner.fill = Vertex::Solid;
  corner.uv = {Vertex::Inside, Vertex::Inside};
  // Each round adds one triangle and drops one point, so five points make three triangles.
  while (points.size() >= 3) {
    // If no corner qualifies, as can happen with outlines that cross themselves, corner 0 is cut
    // anyway. Without that the loop would not end.
    size_t ear = 0;
    for (size_t i = 0; i < points.size(); ++i) {
      const Vec2 a = points[(i + points.size() - 1) % points.size()], b = points[i],
                 c = points[(i + 1) % points.size()];
      // Expects a counter-clockwise outline, where a right turn is a dent and can't be an ear.
      if (Cross(b - a, c - b) <= 0) continue;
      // An ear must not cover another point, and one on its edge counts as covered. Points are
      // compared by place, so a duplicate of a corner doesn't stand in the way.
      const bool empty = std::none_of(points.begin(), points.end(), [&](Vec2 p) {
        return p != a && p != b && p != c && Cross(b - a, p - a) >= 0 && Cross(c - b, p - b) >= 0 &&
               Cross(a - c, p - c) >= 0;
      });
      if (empty) {
        ear = i;
        break;
      }
    }
    Vertex triangle[] = {corner, corner, corner};
    for (size_t i = 0; i < 3; ++i) {
      // Takes the corner before the ear, the ear and the one after: for ear 0 of five points these
      // are 4, 0 and 1.
      triangle[i].position = points[(ear + points.size() - 1 + i) % points.size()];
    }
    static constexpr uint16_t Triangle[] = {0, 1, 2};
    mesh.Add(triangle, Triangle);
    points.erase(points.begin() + long(ear));
  }
}

/// The triangles inside have hard edges, so that they meet without a gap: the outline gets a soft
/// seam of its own.
void AddSeam(Mesh& mesh, const std::vector<Vec2>& points) {
  const size_t count = points.size();
  // The normal to the right of an edge, which is outside when the outline runs counter-clockwise.
  // An edge without length gives zero instead of a division by zero.
  const auto outwards = [&](size_t edge) {
    const Vec2 along = points[(edge + 1) % count] - points[edge % count];
    const float length = along.Length();
    return length > 0 ? Vec2{along.y, -along.x} / length : Vec2{};
  };
  for (size_t i = 0; i < count; ++i) {
    std::array<Vertex, 4> seam;
    for (size_t end = 0; end < 2; ++end) {
      // The normals of the edges before and after this corner. Their sum over 1 plus their dot
      // product moves both edges out by one unit: (0, -1) and (1, 0) give (1, -1).
      const Vec2 a = outwards(i + end + count - 1), b = outwards(i + end);
      const Vec2 corner = points[(i + end) % count];
      // A sharp corner would reach far out.
      const Vec2 beyond = (a + b) / std::max(0.25f, 1 + a.x * b.x + a.y * b.y);
      // Goes around the quad: inner and outer at the start of the edge, then outer and inner at
      // its end.
      Vertex& inner = seam[end ? 3 : 0];
      Vertex& outer = seam[end ? 2 : 1];
      inner.position = corner;
      inner.uv = {0, Vertex::Inside};
      outer.position = corner + beyond;
      outer.uv = {-1, Vertex::Inside};
      inner.fill = outer.fill = Vertex::Solid;
    }
    mesh.AddQuad(seam);
  }
}

/// The corners of a rectangle with round corners, counter-clockwise.
std::vector<Vec2> RoundCorners(Box box, float radius) {
  // Half the shorter side is the most a radius can be: 30 on a box of 100 by 40 becomes 20.
  // Negative ones become 0, which the border in RectangleShape relies on.
  radius = std::clamp(radius, 0.f, std::min(box.width, box.height) / 2);
  if (radius == 0) {
    return {{box.Right(), box.Top()}, {box.x, box.Top()}, box.Position(), {box.Right(), box.y}};
  }
  // Larger corners get more steps, but slowly: radius 16 takes 6, radius 1 is raised to 3, and
  // radius 400 is held at 24.
  const int steps = std::clamp(int(std::sqrt(radius) * 1.5f), 3, 24);
  const Vec2 centers[] = {{box.Right() - radius, box.Top() - radius},
                          {box.x + radius, box.Top() - radius},
                          {box.x + radius, box.y + radius},
                          {box.Right() - radius, box.y + radius}};
  std::vector<Vec2> points;
  for (int corner = 0; corner < 4; ++corner) {
    for (int i = 0; i <= steps; ++i) {
      // Each corner sweeps a quarter turn from where the one before it stopped, so the centres
      // must be listed from the top right counter-clockwise.
      const float angle = (float(corner) + float(i) / float(steps)) * std::numbers::pi_v<float> / 2;
      const Vec2 point = centers[corner] + Vec2{std::cos(angle), std::sin(angle)} * radius;
      // Where a side has no length two corners meet: an edge of nothing has no direction.
      if (points.empty() || (point - points.back()).Length() > 0.01f) points.push_back(point);
    }
  }
  // The last point can also meet the first, when the right side has no length.
  if ((points.front() - points.back()).Length() <= 0.01f) points.pop_back();
  return points;
}

/// A band along a line: each joint is mitred, the long edges are smooth.
void AddBand(Mesh& mesh, const std::vector<PolylinePoint>& points, float thickness, bool closed) {
  const size_t count = points.size();
  if (count < 2) return;
  std::vector<Vertex> vertices;
  std::vector<uint16_t> indices;
  for (size_t i = 0; i < count; ++i) {
    const auto direction = [&](size_t from, size_t to) {
      const Vec2 way = points[to % count].position - points[from % count].position;
      const float length = way.Length();
      return length > 0 ? way / length : Vec2{};
    };
    const bool first = i == 0 && !closed, last = i + 1 == count && !closed;
    // An open line's ends know one segment and are cut straight across it; a closed line wraps
    // around to its other end.
    const Vec2 in = first ? direction(0, 1) : direction(i + count - 1, i);
    const Vec2 out = last ? in : direction(i, i + 1);
    const Vec2 sum = in + out;
    // When the line turns straight back, the two directions cancel out and their sum has no usable
    // direction.
    const Vec2 along = sum.Length() > 0.01f ? sum / sum.Length() : in;
    // Sharp turns would reach far out: the mitre is limited.
    const float stretch = 1 / std::max(0.35f, along.x * in.x + along.y * in.y);
    const float half = thickness * points[i].thickness / 2;
    // The stretch keeps the band's thickness through a turn. At a right angle it is 1.41, so a
    // band 8 thick puts its corners 5.66 from the joint instead of 4.
    const Vec2 side = Vec2{-along.y, along.x} * (half * stretch);
    Vertex left, right;
    left.fill = right.fill = Vertex::Solid;
    left.color = right.color = points[i].color;
    left.position = points[i].position + side;
    right.position = points[i].position - side;
    // Each coordinate measures the distance from one long edge: across a band 8 wide they go from
    // (0, 8) to (8, 0).
    left.uv = {0, 2 * half};
    right.uv = {2 * half, 0};
    vertices.push_back(left);
    vertices.push_back(right);
  }
  // Three points make two segments when open and three when closed.
  for (size_t i = 0; i + (closed ? 0 : 1) < count; ++i) {
    const auto a = uint16_t(2 * i), b = uint16_t(2 * ((i + 1) % count));
    for (int index : {a + 0, b + 0, b + 1, a + 0, b + 1, a + 1}) indices.push_back(uint16_t(index));
  }
  mesh.Add(vertices, indices);
}
}  // namespace

void ShapeGroup::SetColor(Color color) {
  if (_color == color) return;
  _color = color;
  Painter::LookChanged(GetWorld());
}

Color Shape::MeshTint() const {
  Color tint = GetColor();
  // Starts at the shape's own object, so a group beside it counts too; nested groups multiply.
  for (const Object* object = &GetObject(); object; object = object->Parent()) {
    if (const ShapeGroup* group = object->Get<ShapeGroup>()) tint = tint * group->GetColor();
  }
  return tint;
}

void PolygonShape::SetPoints(std::vector<Vec2> points) {
  _points = std::move(points);
  ChangeLook();
}

void PolygonShape::BuildMesh(Mesh& mesh) {
  if (_points.size() < 3) return;
  if (IsConvex(_points)) {
    mesh.AddShape(_points, {});
  } else {
    std::vector<Vec2> points = _points;
    float area = 0;
    for (size_t i = 0; i < points.size(); ++i)
      area += Cross(points[i], points[(i + 1) % points.size()]);
    // The sum is twice the signed area, below 0 for a clockwise outline. AddInside and AddSeam
    // both need it counter-clockwise.
    if (area < 0) std::reverse(points.begin(), points.end());
    AddInside(mesh, points);
    AddSeam(mesh, points);
  }
}

void PolylineShape::SetPoints(std::vector<PolylinePoint> points) {
  _points = std::move(points);
  ChangeLook();
}

void PolylineShape::AddPoint(PolylinePoint point) {
  _points.push_back(point);
  ChangeLook();
}

void PolylineShape::SetPoint(int index, PolylinePoint point) {
  // at() throws for an index out of range, also for a negative one, which turns into a huge
  // size_t. The unchecked access below relies on that.
  if (_points.at(size_t(index)) == point) return;
  _points[size_t(index)] = point;
  ChangeLook();
}

void PolylineShape::SetPointPosition(int index, Vec2 position) {
  PolylinePoint point = _points.at(size_t(index));
  point.position = position;
  SetPoint(index, point);
}

void PolylineShape::SetThickness(float thickness) {
  if (_thickness == thickness) return;
  _thickness = thickness;
  ChangeLook();
}

void PolylineShape::SetClosed(bool closed) {
  if (_closed == closed) return;
  _closed = closed;
  ChangeLook();
}

void PolylineShape::BuildMesh(Mesh& mesh) {
  AddBand(mesh, _points, _thickness, _closed);
}

Vec2 RectangleShape::Size() const {
  return _size == Vec2() ? GetRect().Size() : _size;
}

void RectangleShape::SetSize(Vec2 size) {
  if (_size == size) return;
  _size = size;
  ChangeLook();
}

void RectangleShape::SetThickness(float thickness) {
  if (_thickness == thickness) return;
  _thickness = thickness;
  ChangeLook();
}

void RectangleShape::SetRadius(float radius) {
  if (_radius == radius) return;
  _radius = radius;
  ChangeLook();
}

void RectangleShape::BuildMesh(Mesh& mesh) {
  Box box = GetRect().LocalBox();
  // A size of its own is centred on the pivot: 100 by 40 starts at (-50, -20). The object's
  // rectangle lies wherever its pivot puts it.
  if (_size != Vec2()) box = {-_size.x / 2, -_size.y / 2, _size.x, _size.y};
  if (box.width <= 0 || box.height <= 0) return;
  if (_thickness <= 0) return mesh.AddShape(RoundCorners(box, _radius), {});
  // The border lies inside the rectangle.
  const float half = std::min(_thickness, std::min(box.width, box.height)) / 2;
  // The band's centre line, half a thickness inside the edge. A border of 10 in a box of 100 by 40
  // runs along 90 by 30 and reaches out to the box again.
  const Box middle{box.x + half, box.y + half, box.width - 2 * half, box.height - 2 * half};
  std::vector<PolylinePoint> points;
  // The centre line's radius is smaller by half the thickness, so that the outer edge has the
  // radius asked for: 8 with a half of 5 gives 3 here.
  for (Vec2 corner : RoundCorners(middle, _radius - half)) points.push_back({corner, 1, {}});
  AddBand(mesh, points, 2 * half, true);
}

void TriangleShape::SetCorners(Vec2 a, Vec2 b, Vec2 c) {
  if (_a == a && _b == b && _c == c) return;
  _a = a;
  _b = b;
  _c = c;
  ChangeLook();
}

void TriangleShape::BuildMesh(Mesh& mesh) {
  const Vec2 corners[] = {_a, _b, _c};
  // Three corners can't have a dent, so this needs no ear cutting.
  mesh.AddShape(corners, {});
}

#include "engine/draw/Mesh.h"

#include "engine/Log.h"
#include "engine/draw/Texture.h"

namespace {
uint64_t latestMeshRevision = 0;

// Shapes reach this far beyond their edge, so that it can fade over a whole pixel.
constexpr float kEdgeMargin = 1.5f;

/// The corners of a convex shape, in either direction.
class Outline {
 public:
  explicit Outline(std::span<const Vec2> corners) : _corners(corners) {
    float area = 0;
    for (size_t i = 0; i < corners.size(); ++i) {
      const Vec2 a = corners[i], b = Corner(i + 1);
      _middle += a / float(corners.size());
      area += a.x * b.y - a.y * b.x;
    }
    _turn = area < 0 ? -1.f : 1.f;
  }

  size_t Count() const { return _corners.size(); }
  Vec2 Corner(size_t corner) const { return _corners[corner % Count()]; }
  Vec2 Middle() const { return _middle; }
  bool TurnsLeft() const { return _turn > 0; }
  /// Nothing for two corners in one place, which have no edge between them.
  Vec2 Outwards(size_t edge) const {
    const Vec2 along = Corner(edge + 1) - Corner(edge);
    const float length = along.Length();
    return length > 0 ? Vec2{along.y, -along.x} * (_turn / length) : Vec2{};
  }
  /// Where the margin outside has its corner.
  Vec2 Beyond(size_t corner) const {
    const Vec2 a = Outwards(corner + Count() - 1), b = Outwards(corner);
    // A sharp corner would reach far out.
    const float share = std::max(0.25f, 1 + a.x * b.x + a.y * b.y);
    return Corner(corner) + (a + b) * (kEdgeMargin / share);
  }
  float Depth(Vec2 point, size_t edge) const {
    const Vec2 way = Corner(edge) - point, out = Outwards(edge);
    return way.x * out.x + way.y * out.y;
  }
  /// An upright rectangle that no edge comes near: the box around the shape, less the same on all
  /// sides. Without a width or a height there is none.
  Box Core() const {
    constexpr float kClearance = 4;
    Vec2 low = _corners[0], high = low;
    for (const Vec2 each : _corners) {
      low = {std::min(low.x, each.x), std::min(low.y, each.y)};
      high = {std::max(high.x, each.x), std::max(high.y, each.y)};
    }
    float inset = 0;
    for (size_t i = 0; i < Count(); ++i) {
      const Vec2 out = Outwards(i);
      if (out == Vec2{}) continue;
      const Vec2 nearest{out.x > 0 ? high.x : low.x, out.y > 0 ? high.y : low.y};
      inset =
          std::max(inset, (kClearance - Depth(nearest, i)) / (std::abs(out.x) + std::abs(out.y)));
    }
    return {low.x + inset, low.y + inset, high.x - low.x - 2 * inset, high.y - low.y - 2 * inset};
  }

 private:
  std::span<const Vec2> _corners;
  Vec2 _middle;
  float _turn = 1;
};

/// A driver on the processor draws upright rectangles much faster than long triangles, so only a
/// narrow rim is made of those: one from each edge to the rectangle's corner that is nearest to it,
/// and where that changes, some that lead from corner to corner. They never overlap, which would
/// show in a half clear shape.
void AddAround(Mesh& mesh, const Outline& outline, Box core, const Vertex& paint) {
  const Vec2 corners[] = {
      {core.x, core.y}, {core.Right(), core.y}, {core.Right(), core.Top()}, {core.x, core.Top()}};
  std::array<Vertex, 4> inside;
  inside.fill(paint);
  for (size_t i = 0; i < 4; ++i) inside[i].position = corners[i];
  mesh.AddQuad(inside);

  const auto nearest = [&outline](size_t edge) -> size_t {
    const Vec2 out = outline.Outwards(edge);
    if (out.y > 0) return out.x > 0 ? 2 : 3;
    return out.x > 0 ? 1 : 0;
  };
  const auto within = [&](Vec2 position, size_t edge) {
    Vertex vertex = paint;
    vertex.position = position;
    vertex.uv.x = outline.Depth(position, edge);
    return vertex;
  };
  const auto beyond = [&](size_t corner) {
    Vertex vertex = paint;
    vertex.position = outline.Beyond(corner);
    vertex.uv.x = -kEdgeMargin;
    return vertex;
  };
  const auto add = [&mesh](const std::array<Vertex, 3>& triangle) {
    static constexpr uint16_t Triangle[] = {0, 1, 2};
    mesh.Add(triangle, Triangle);
  };

  size_t before = outline.Count() - 1;
  while (before > 0 && outline.Outwards(before) == Vec2{}) --before;
  size_t corner = nearest(before);
  const size_t step = outline.TurnsLeft() ? 1 : 3;
  for (size_t i = 0; i < outline.Count(); ++i) {
    if (outline.Outwards(i) != Vec2{}) {
      size_t sides = (nearest(i) + 4 - corner) * step % 4;
      if (sides == 3) sides = 0;  // one back: a tiny edge that rounding has turned
      for (; sides > 0; --sides) {
        // It lies between two edges, and knows its distance from both. Cut in halves it would have
        // a corner in the middle of the rectangle's side: turned, they wouldn't quite meet.
        std::array<Vertex, 3> lead{beyond(i), within(corners[corner], before)};
        corner = (corner + step) % 4;
        lead[2] = within(corners[corner], before);
        for (Vertex& vertex : lead) vertex.uv.y = outline.Depth(vertex.position, i);
        add(lead);
      }
      before = i;
    }
    add({within(corners[corner], before), beyond(i), beyond(i + 1)});
  }
}

/// Triangles from the middle to each edge.
void AddFan(Mesh& mesh, const Outline& outline, const Vertex& paint) {
  const size_t count = outline.Count();
  const Vec2 middle = outline.Middle();
  // The long edges of a bar: the nearest to its middle, and the one across from it.
  size_t near = 0, across = 0;
  float nearest = Vertex::Inside, furthestTurned = 1;
  for (size_t i = 0; i < count; ++i) {
    if (outline.Outwards(i) == Vec2{} || outline.Depth(middle, i) >= nearest) continue;
    near = i;
    nearest = outline.Depth(middle, i);
  }
  for (size_t i = 0; i < count; ++i) {
    const Vec2 a = outline.Outwards(i), b = outline.Outwards(near);
    if (a.x * b.x + a.y * b.y >= furthestTurned) continue;
    across = i;
    furthestTurned = a.x * b.x + a.y * b.y;
  }

  for (size_t i = 0; i < count; ++i) {
    Vertex triangle[] = {paint, paint, paint};
    triangle[0].position = middle;
    triangle[0].uv.x = outline.Depth(middle, i);
    triangle[1].position = outline.Beyond(i);
    triangle[2].position = outline.Beyond(i + 1);
    triangle[1].uv.x = triangle[2].uv.x = -kEdgeMargin;
    // At the end of a thin bar the triangle reaches into the margins of the long edges, so it also
    // knows how far it is from the one beside it. Where it lies between both, each half knows that
    // about its own.
    const auto add = [&](std::span<Vertex> part, size_t beside) {
      for (Vertex& corner : part) corner.uv.y = outline.Depth(corner.position, beside);
      static constexpr uint16_t Triangle[] = {0, 1, 2};
      mesh.Add(part, Triangle);
    };
    if (count == 4) {
      const Vec2 between = (triangle[1].position + triangle[2].position) / 2.f;
      Vertex first[] = {triangle[0], triangle[1], triangle[2]};
      first[2].position = triangle[1].position = between;
      add(first, i + 3);
      add(triangle, i + 1);
    } else {
      const Vec2 outermost = (outline.Corner(i) + outline.Corner(i + 1)) / 2.f;
      add(triangle,
          outline.Depth(outermost, near) < outline.Depth(outermost, across) ? near : across);
    }
  }
}
}  // namespace

uint64_t Mesh::LatestRevision() {
  return latestMeshRevision;
}

void Mesh::Changed() {
  _revision = ++latestMeshRevision;
}

void Mesh::Clear() {
  _vertices.clear();
  _indices.clear();
  _textures.clear();
  _repeats = _isShape = false;
  Changed();
}

uint8_t Mesh::Use(const std::shared_ptr<const Texture>& texture) {
  for (size_t i = 0; i < _textures.size(); ++i)
    if (_textures[i] == texture) return uint8_t(i);
  if (_textures.size() == MaxTextures) {
    LogWarning("{} isn't shown: one text or shape can use {} textures", texture->Name(),
               MaxTextures);
    return MaxTextures - 1;
  }
  _textures.push_back(texture);
  Changed();
  return uint8_t(_textures.size() - 1);
}

void Mesh::Add(std::span<const Vertex> vertices, std::span<const uint16_t> indices) {
  if (_vertices.size() + vertices.size() > 65536) {
    LogWarning("a graphic of more than 65536 corners is drawn in part");
    return;
  }
  if (_vertices.empty() && !vertices.empty()) _low = _high = vertices[0].position;
  for (const Vertex& v : vertices) {
    _low = {std::min(_low.x, v.position.x), std::min(_low.y, v.position.y)};
    _high = {std::max(_high.x, v.position.x), std::max(_high.y, v.position.y)};
    // Rounding must not turn a whole picture into a repeated one.
    constexpr float kSlack = 1e-4f;
    if (v.fill == Vertex::Picture)
      _repeats |= std::min(v.uv.x, v.uv.y) < -kSlack || std::max(v.uv.x, v.uv.y) > 1 + kSlack;
  }
  _isShape = false;
  const size_t first = _vertices.size();
  _vertices.insert(_vertices.end(), vertices.begin(), vertices.end());
  for (uint16_t index : indices) _indices.push_back(uint16_t(first + index));
  Changed();
}

void Mesh::AddQuad(const std::array<Vertex, 4>& corners) {
  static constexpr uint16_t Triangles[] = {0, 1, 2, 0, 2, 3};
  Add(corners, Triangles);
}

void Mesh::AddQuad(const Vertex& look, const std::array<Vec2, 4>& places, Box uv) {
  std::array<Vertex, 4> corners;
  corners.fill(look);
  for (size_t i = 0; i < corners.size(); ++i) corners[i].position = places[i];
  // Textures count downwards.
  corners[0].uv = {uv.x, uv.Top()};
  corners[1].uv = {uv.x, uv.y};
  corners[2].uv = {uv.Right(), uv.y};
  corners[3].uv = {uv.Right(), uv.Top()};
  AddQuad(corners);
}

void Mesh::AddPicture(const std::shared_ptr<const Texture>& texture, Box area, Box uv, Rgba color) {
  Vertex v;
  v.color = color;
  if (texture) {
    v.texture = Use(texture);
  } else {
    v.fill = Vertex::Solid;
    uv = {Vertex::Inside, Vertex::Inside, 0, 0};
  }
  AddQuad(
      v,
      {area.Position(), {area.x, area.Top()}, {area.Right(), area.Top()}, {area.Right(), area.y}},
      uv);
}

void Mesh::AddShape(std::span<const Vec2> corners, Rgba color) {
  if (corners.size() < 3) return;
  const bool isAlone = Empty();
  Vertex paint;
  paint.fill = Vertex::Solid;
  paint.color = color;
  paint.uv = {Vertex::Inside, Vertex::Inside};
  const Outline outline(corners);
  // In something thin every place is near two edges.
  constexpr float kThinnest = 8;
  const Box core = outline.Core();
  if (std::min(core.width, core.height) > kThinnest) {
    AddAround(*this, outline, core, paint);
  } else {
    AddFan(*this, outline, paint);
  }
  _isShape = isAlone;
}

void Mesh::SetColor(Rgba color) {
  bool changed = false;
  for (Vertex& v : _vertices) {
    changed |= v.color != color;
    v.color = color;
  }
  if (changed) Changed();
}

Box Mesh::Bounds() const {
  if (_vertices.empty()) return {};
  return {_low.x, _low.y, _high.x - _low.x, _high.y - _low.y};
}

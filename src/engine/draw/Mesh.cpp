#include "engine/draw/Mesh.h"

#include "engine/Log.h"
#include "engine/draw/Texture.h"

namespace {
uint64_t latestMeshRevision = 0;

// Shapes reach this far beyond their edge, so that it can fade over a whole pixel.
constexpr float EdgeMargin = 1.5f;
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
    constexpr float Slack = 1e-4f;
    if (v.fill == Vertex::Picture)
      _repeats |= std::min(v.uv.x, v.uv.y) < -Slack || std::max(v.uv.x, v.uv.y) > 1 + Slack;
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

void Mesh::AddPicture(const std::shared_ptr<const Texture>& texture, Box area, Box uv, Rgba color) {
  Vertex v;
  v.color = color;
  std::array<Vertex, 4> corners;
  if (texture) {
    v.texture = Use(texture);
  } else {
    v.fill = Vertex::Solid;
    uv = {Vertex::Inside, Vertex::Inside, 0, 0};
  }
  corners.fill(v);
  corners[0].position = area.Position();
  corners[1].position = {area.x, area.Top()};
  corners[2].position = {area.Right(), area.Top()};
  corners[3].position = {area.Right(), area.y};
  // Textures count downwards.
  corners[0].uv = {uv.x, uv.Top()};
  corners[1].uv = {uv.x, uv.y};
  corners[2].uv = {uv.Right(), uv.y};
  corners[3].uv = {uv.Right(), uv.Top()};
  AddQuad(corners);
}

void Mesh::AddShape(std::span<const Vec2> corners, Rgba color) {
  const size_t count = corners.size();
  if (count < 3) return;
  const bool isAlone = Empty();
  Vec2 middle;
  float area = 0;
  for (size_t i = 0; i < count; ++i) {
    const Vec2 a = corners[i], b = corners[(i + 1) % count];
    middle += a / float(count);
    area += a.x * b.y - a.y * b.x;
  }
  const float turn = area < 0 ? -1.f : 1.f;
  const auto outwards = [&](size_t edge) {
    const Vec2 along = corners[(edge + 1) % count] - corners[edge % count];
    const float length = along.Length();
    return length > 0 ? Vec2{along.y, -along.x} * (turn / length) : Vec2{};
  };
  const auto beyond = [&](size_t corner) {
    const Vec2 a = outwards(corner + count - 1), b = outwards(corner);
    // A sharp corner would reach far out.
    const float share = std::max(0.25f, 1 + a.x * b.x + a.y * b.y);
    return corners[corner % count] + (a + b) * (EdgeMargin / share);
  };

  const auto depth = [&](Vec2 point, size_t edge) {
    const Vec2 way = corners[edge % count] - point, out = outwards(edge);
    return way.x * out.x + way.y * out.y;
  };
  // The long edges of a bar: the nearest to its middle, and the one across from it.
  size_t near = 0, across = 0;
  float nearest = Vertex::Inside, furthestTurned = 1;
  for (size_t i = 0; i < count; ++i) {
    // Two corners in one place have no edge between them.
    if (outwards(i) == Vec2{} || depth(middle, i) >= nearest) continue;
    near = i;
    nearest = depth(middle, i);
  }
  for (size_t i = 0; i < count; ++i) {
    const Vec2 a = outwards(i), b = outwards(near);
    if (a.x * b.x + a.y * b.y >= furthestTurned) continue;
    across = i;
    furthestTurned = a.x * b.x + a.y * b.y;
  }

  Vertex v;
  v.fill = Vertex::Solid;
  v.color = color;
  for (size_t i = 0; i < count; ++i) {
    Vertex triangle[] = {v, v, v};
    triangle[0].position = middle;
    triangle[0].uv.x = depth(middle, i);
    triangle[1].position = beyond(i);
    triangle[2].position = beyond(i + 1);
    triangle[1].uv.x = triangle[2].uv.x = -EdgeMargin;
    // At the end of a thin bar the triangle reaches into the margins of the long edges, so it minds
    // the one beside it as well. Where it lies between both, each half minds its own.
    const auto add = [&](std::span<Vertex> part, size_t beside) {
      for (Vertex& corner : part) corner.uv.y = depth(corner.position, beside);
      static constexpr uint16_t Triangle[] = {0, 1, 2};
      Add(part, Triangle);
    };
    if (count == 4) {
      const Vec2 between = (triangle[1].position + triangle[2].position) / 2.f;
      Vertex first[] = {triangle[0], triangle[1], triangle[2]};
      first[2].position = triangle[1].position = between;
      add(first, i + 3);
      add(triangle, i + 1);
    } else {
      const Vec2 outermost = (corners[i] + corners[(i + 1) % count]) / 2.f;
      add(triangle, depth(outermost, near) < depth(outermost, across) ? near : across);
    }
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

#include "engine/draw/Strokes.h"

#include <bit>

#include "engine/draw/Texture.h"

namespace {
/// Each window sends all of a graphic's triangles again; one takes as long as this many pixels.
constexpr float kPixelsPerTriangle = 40;

Brush BrushFor(const Vertex& corner) {
  if (corner.fill == Vertex::Solid) return Brush::Color;
  return corner.fill == Vertex::Picture && corner.effect == 0 ? Brush::Picture : Brush::Any;
}

bool HidesWhatIsBehind(const Vertex& corner) {
  return corner.color.a == 255 && corner.glow == 0;
}

float AreaBetween(Vec2 a, Vec2 b) {
  return a.x * b.y - a.y * b.x;
}

/// The side of the line through `a` and `b` on which `inside` lies.
Cells::HalfPlane SideOf(Vec2 a, Vec2 b, Vec2 inside) {
  const Vec2 along = b - a;
  const float length = AreaBetween(along, inside - a) < 0 ? -along.Length() : along.Length();
  if (length == 0) return {{}, 1};  // nothing lies within it
  const Vec2 inwards = Vec2{-along.y, along.x} / length;
  return {inwards, inwards.x * a.x + inwards.y * a.y};
}

/// How many of a texture's pixels a step of one pixel passes on the screen, at most.
float Density(const Affine& toUv, const Texture& texture) {
  const Vec2 size{float(texture.Width()), float(texture.Height())};
  return std::max((toUv.right * size).Length(), (toUv.up * size).Length());
}
}  // namespace

struct Strokes::Placed {
  const Vertex* vertices;
  std::span<const uint32_t> indices;
  const Batch::Run& run;
  const Affine& toPixels;
  Box clip;
  bool isShape;
  /// Its triangles alone tell what it paints within its mask: no program of its own has a say.
  bool isPlain;
  /// By what lies in front and is seen through the same mask, if there is one.
  Cells& hidden;
  Box box;

  const Vertex& Corner(size_t at) const { return vertices[indices[at]]; }
  Vec2 Pixel(size_t at) const { return toPixels * Corner(at).position; }
  const Texture* PictureAt(size_t at) const {
    return Corner(at).fill == Vertex::Picture ? run.textures[Corner(at).texture].get() : nullptr;
  }
  /// What shows of the rectangle around these corners.
  Box BoxOf(size_t first, size_t count) const {
    Vec2 low = Corner(first).position, high = low;
    for (const uint32_t index : indices.subspan(first, count)) {
      const Vec2 at = vertices[index].position;
      low = {std::min(low.x, at.x), std::min(low.y, at.y)};
      high = {std::max(high.x, at.x), std::max(high.y, at.y)};
    }
    return Overlap(Around(toPixels, {low.x, low.y, high.x - low.x, high.y - low.y}),
                   {clip.x - 1, clip.y - 1, clip.width + 2, clip.height + 2});
  }
  float AreaOf(size_t triangle) const {
    const Vec2 first = Pixel(triangle);
    return std::abs(AreaBetween(Pixel(triangle + 1) - first, Pixel(triangle + 2) - first)) / 2;
  }
  /// From the screen into a triangle's texture.
  Affine ToUv(size_t at) const {
    const Vec2 first = Pixel(at), uv = Corner(at).uv;
    return Affine{Corner(at + 1).uv - uv, Corner(at + 2).uv - uv, uv} *
           Affine{Pixel(at + 1) - first, Pixel(at + 2) - first, first}.Inverse();
  }
};

void Strokes::BeginFrame(Vec2 size) {
  _size = size;
  _hidden.Reset(size);
  _windows.clear();
  _tooCoarse.clear();
}

void Strokes::PlanBehind(const Batch& batch, const Affine& toPixels, Plan& plan) {
  plan.strokes.clear();
  plan.clips.assign(batch.Clips().size(), false);
  _hiddenInMasks.clear();
  // What it would take to draw all that was left out since the last stroke.
  float leftOut = 0;
  for (auto each = batch.Graphics().rbegin(); each != batch.Graphics().rend(); ++each) {
    const Batch::Run& run = batch.Runs()[each->run];
    const Batch::Clip& clip = batch.Clips()[each->clip];
    Placed graphic{batch.Vertices().data(),
                   std::span(batch.Indices()).subspan(each->firstIndex, each->indexCount),
                   run,
                   toPixels,
                   Around(toPixels, clip.area),
                   each->isShape,
                   !run.material,
                   HiddenIn(clip.mask, batch),
                   {}};
    graphic.box = graphic.BoxOf(0, each->indexCount);
    const float area = graphic.box.width * graphic.box.height;
    Stroke stroke{each->run, each->firstIndex, each->indexCount};
    stroke.masked = clip.mask != 0;
    if (graphic.hidden.Has(_hidden.Touching(graphic.box)) ||
        (area > _costs.pixelsPerCall && !Trim(graphic, stroke))) {
      leftOut += area + float(each->indexCount / 3) * kPixelsPerTriangle;
      continue;
    }
    CheckSizes(graphic);
    plan.clips[each->clip] = true;

    Stroke* next = plan.strokes.empty() ? nullptr : &plan.strokes.back();
    const bool joins = next && next->run == stroke.run && next->brush == stroke.brush &&
                       next->texture == stroke.texture &&
                       next->windowCount + stroke.windowCount == 0 &&
                       leftOut < _costs.pixelsPerCall;
    if (joins) {
      // What was left out between them is perhaps painted wrongly, but then painted over.
      next->indexCount += next->firstIndex - stroke.firstIndex;
      next->firstIndex = stroke.firstIndex;
      next->masked |= stroke.masked;
    } else {
      plan.strokes.push_back(stroke);
    }
    leftOut = 0;
  }
  std::ranges::reverse(plan.strokes);
}

Cells& Strokes::HiddenIn(uint32_t mask, const Batch& batch) {
  if (mask == 0) return _hidden;
  const auto known = _hiddenInMasks.find(mask);
  if (known != _hiddenInMasks.end()) return known->second;
  const Cells& around = HiddenIn(batch.Clips()[mask].outerMask, batch);
  return _hiddenInMasks.emplace(mask, around).first->second;
}

void Strokes::CheckSizes(const Placed& graphic) {
  // The finest piece counts: the middle of a frame is made to be stretched, and half its size does.
  const Texture* texture = nullptr;
  float finest = 0;
  const auto judge = [&] {
    if (texture && finest < _costs.fullSizeBelow) _tooCoarse.push_back(texture);
  };
  for (size_t at = 0; at < graphic.indices.size(); at += 3) {
    const Texture* each = graphic.PictureAt(at);
    if (!each || !each->IsHalved() || graphic.AreaOf(at) < 1) continue;
    if (texture != each) {
      judge();
      texture = each;
      finest = 0;
    }
    finest = std::max(finest, Density(graphic.ToUv(at), *texture));
  }
  judge();
}

bool Strokes::Trim(const Placed& graphic, Stroke& stroke) {
  _touched.Reset(_size);
  _filled.Reset(_size);
  const Vertex& first = graphic.Corner(0);
  bool isUniform = !graphic.run.material;
  float painted = 0;
  for (size_t at = 0; at < graphic.indices.size(); at += 3) {
    const Vertex& corner = graphic.Corner(at);
    isUniform &= BrushFor(corner) == BrushFor(first) && corner.texture == first.texture;
    painted += graphic.AreaOf(at);
  }
  for (size_t at = 0; at < graphic.indices.size(); at += 3) {
    if (TraceQuad(graphic, at)) {
      at += 3;
    } else {
      _touched.Add(_touched.Touching(graphic.BoxOf(at, 3)));
    }
  }
  if (graphic.isShape && graphic.isPlain && HidesWhatIsBehind(first)) TraceShape(graphic);

  const Cells::Range range = _hidden.Touching(graphic.box),
                     unclipped = _hidden.Within(graphic.clip);
  int shown = 0;
  for (int row = range.bottom; row < range.top; ++row) {
    _touched[row] &= ~graphic.hidden[row];
    shown += std::popcount(_touched[row]);
    if (row >= unclipped.bottom && row < unclipped.top)
      graphic.hidden[row] |= _filled[row] & unclipped.columns;
  }
  if (shown == 0) return false;

  const float shownArea = float(shown) * _hidden.Side() * _hidden.Side();
  const float call = _costs.pixelsPerCall + float(stroke.indexCount / 3) * kPixelsPerTriangle;
  // The driver paints what a clip cuts away as well, unless a window stops it.
  if (painted - shownArea > call) {
    stroke.firstWindow = uint32_t(_windows.size());
    _touched.Enclose(range.bottom, range.top, call, _windows);
    stroke.windowCount = uint32_t(_windows.size()) - stroke.firstWindow;
  }
  if (isUniform && std::min(painted, shownArea) > 2 * _costs.pixelsPerCall) {
    stroke.brush = BrushFor(first);
    if (stroke.brush == Brush::Picture) stroke.texture = first.texture;
  }
  return true;
}

void Strokes::TraceShape(const Placed& graphic) {
  _bounds.clear();
  for (size_t at = 0; at < graphic.indices.size(); at += 3) {
    // Those at an edge reach from the inside to a little beyond it.
    const float inside = graphic.Corner(at).uv.x, beyond = graphic.Corner(at + 1).uv.x;
    if (!(beyond < 0) || graphic.Corner(at + 2).uv.x != beyond) continue;
    if (!(inside > 0)) return;
    const float share = inside / (inside - beyond);
    const Vec2 middle = graphic.Pixel(at);
    _bounds.push_back(SideOf(Lerp(middle, graphic.Pixel(at + 1), share),
                             Lerp(middle, graphic.Pixel(at + 2), share), middle));
  }
  _filled.AddConvex(_filled.Touching(graphic.box), _bounds);
}

/// For two triangles that show a picture without bending it, and are worth a closer look.
bool Strokes::TraceQuad(const Placed& graphic, size_t at) {
  const Texture* texture = graphic.PictureAt(at);
  const std::span<const uint32_t> index = graphic.indices.subspan(at);
  if (!texture || graphic.run.material || index.size() < 6 || index[3] != index[0] ||
      index[4] != index[2] || graphic.AreaOf(at) < _costs.pixelsPerCall / 8) {
    return false;
  }
  const size_t corners[] = {at, at + 1, at + 2, at + 5};
  const auto pixel = [&](size_t i) { return graphic.Pixel(corners[i % 4]); };
  const auto uv = [&](size_t i) { return graphic.Corner(corners[i]).uv; };
  if ((pixel(0) + pixel(2) - pixel(1) - pixel(3)).Length() > 0.01f ||
      (uv(0) + uv(2) - uv(1) - uv(3)).Length() > 1e-5f) {
    return false;
  }

  const Cells::Range range = _touched.Touching(graphic.BoxOf(at, 6));
  bool hides = graphic.isPlain;
  Cells::HalfPlane sides[4];
  for (size_t i = 0; i < 4; ++i) {
    hides &= HidesWhatIsBehind(graphic.Corner(corners[i]));
    sides[i] = SideOf(pixel(i), pixel(i + 1), pixel(i + 2));
  }
  const AlphaMap& alphas = texture->Alphas();
  if (alphas.Whole() == AlphaMap::Solid || (graphic.Corner(at).effect & Batch::Repeated)) {
    _touched.Add(range);
    if (hides && alphas.Whole() == AlphaMap::Solid) _filled.AddConvex(range, sides);
    return true;
  }

  const Affine toUv = graphic.ToUv(at);
  // A pixel mixes neighbours in the size that the driver picks.
  const float density = Density(toUv, *texture);
  const float mixed = density < 2.1f ? 4 : density < 4.2f ? 7 : 13;
  const float half = _touched.Side() / 2;
  const Box reach = Around({toUv.right, toUv.up, {}}, {-half, -half, 2 * half, 2 * half});
  const Vec2 around =
      reach.Size() / 2 + Vec2{mixed / float(texture->Width()), mixed / float(texture->Height())};
  for (int row = range.bottom; row < range.top; ++row) {
    uint64_t solid = 0;
    for (uint64_t open = range.columns & ~graphic.hidden[row]; open; open &= open - 1) {
      const int column = std::countr_zero(open);
      const Vec2 middle = toUv * Vec2{float(2 * column + 1) * half, float(2 * row + 1) * half};
      const AlphaMap::Alpha alpha = alphas.Within(middle - around, middle + around);
      _touched[row] |= uint64_t(alpha != AlphaMap::Clear) << column;
      solid |= uint64_t(alpha == AlphaMap::Solid) << column;
    }
    if (hides && solid) _filled.AddConvex({row, row + 1, solid}, sides);
  }
  return true;
}

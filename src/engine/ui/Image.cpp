/*
 * Builds the mesh of a picture: stretched, with its aspect kept, in nine slices or filled in part.
 * `BuildMesh` divides the sprite into three columns and three rows, works out where their lines
 * are drawn, and leaves out what the atlas trimmed. Each cell that remains becomes a quad; for a
 * partial fill it is cut by the half planes from `FilledParts`, and what is left goes into the
 * mesh as a fan of triangles. `RawImage` is the plain case: a chosen part of a texture on one
 * quad.
 */
#include "engine/ui/Image.h"

#include <array>
#include <numbers>

#include "engine/assets/Assets.h"
#include "engine/draw/Mesh.h"
#include "engine/reflect/Register.h"
#include "engine/scene/Object.h"

namespace {
bool FindSprite(std::string_view key, Sprite& sprite) {
  const auto found = Assets::Find<Sprite>(key);
  if (found) sprite = *found;
  return found != nullptr;
}
}  // namespace

REGISTER_ASSET(Sprite, "a picture's key", FindSprite);
REGISTER_DESCRIBED_ENUM(Image::FillMethod);
REGISTER_COMPONENT(Image);
REGISTER_COMPONENT(RawImage);

namespace {
/// A piece of a picture: where it is drawn, and its part of the texture (y down).
struct Piece {
  Box area;
  Box uv;
};

/// What lies on the left of a line through `point` in a direction, as a bound for convex shapes.
struct HalfPlane {
  Vec2 point;
  Vec2 direction;
  // Above zero on the left, zero on the line. For a line going up through the origin, the point
  // (-1, 0) gives 0 * 0 - 1 * -1 = 1.
  float Side(Vec2 p) const { return direction.x * (p.y - point.y) - direction.y * (p.x - point.x); }
};

/// A convex polygon of few corners, cut in place.
struct Polygon {
  // Room to spare: each cut adds at most one corner to a convex shape, so a quad cut twice has
  // six.
  std::array<Vec2, 12> corners;
  size_t count = 0;

  void Add(Vec2 corner) {
    if (count < corners.size()) corners[count++] = corner;
  }
  Polygon CutBy(const HalfPlane& plane) const {
    Polygon kept;
    for (size_t i = 0; i < count; ++i) {
      const Vec2 from = corners[i], to = corners[(i + 1) % count];
      const float a = plane.Side(from), b = plane.Side(to);
      // A corner on the line is kept here, and the crossing below needs strictly different sides,
      // so such a corner isn't added twice.
      if (a >= 0) kept.Add(from);
      // The distances to the line give the place of the crossing: with 3 on one end and -1 on the
      // other it is at 3 / 4 of the way.
      if ((a > 0 && b < 0) || (a < 0 && b > 0)) kept.Add(Lerp(from, to, a / (a - b)));
    }
    return kept;
  }
};

void AddPolygon(Mesh& mesh, const Piece& piece, const Polygon& polygon, uint8_t texture) {
  // Fewer than three corners are left when the fill doesn't reach this piece.
  if (polygon.count < 3) return;
  std::array<Vertex, 12> vertices;
  // A fan of n corners has n - 2 triangles: 12 corners need 10 * 3 = 30 indices.
  std::array<uint16_t, 30> indices;
  for (size_t i = 0; i < polygon.count; ++i) {
    const Vec2 p = polygon.corners[i];
    // Where the corner lies in the piece, from 0 to 1. The piece must have a width and a height.
    const Vec2 share =
        (p - piece.area.Position()) * Vec2{1 / piece.area.width, 1 / piece.area.height};
    vertices[i].position = p;
    // Shares grow upwards and the texture downwards, so y is turned over: the top edge, share 1,
    // takes the start of `uv`.
    vertices[i].uv = {piece.uv.x + piece.uv.width * share.x,
                      piece.uv.y + piece.uv.height * (1 - share.y)};
    vertices[i].texture = texture;
  }
  size_t used = 0;
  for (uint16_t i = 2; i < polygon.count; ++i) {
    indices[used++] = 0;
    indices[used++] = uint16_t(i - 1);
    indices[used++] = i;
  }
  mesh.Add({vertices.data(), polygon.count}, {indices.data(), used});
}

/// The bounds of a filled part, in the rectangle. More than half a turn is a union of two parts.
struct FilledPart {
  // A point must be on the left of the first `count` bounds to be in the part: one for a straight
  // fill, two for a wedge.
  std::array<HalfPlane, 2> bounds;
  int count = 0;
};

/// Radial filling runs in a square, so that half of a corner's fill reaches the other corner.
std::vector<FilledPart> FilledParts(Box box, Image::FillMethod method, int origin, bool clockwise,
                                    float amount) {
  using Method = Image::FillMethod;
  const auto toBox = [&](Vec2 share) { return box.Position() + box.Size() * share; };
  if (method == Method::Horizontal) {
    const bool fromLeft = origin == 0;
    // From the left, 0.25 puts the line at a quarter of the width, going up, which keeps its left.
    // From the right the line is at three quarters and goes down, which keeps its right.
    const Vec2 edge = toBox({fromLeft ? amount : 1 - amount, 0});
    return {{{{{edge, fromLeft ? Vec2{0, 1} : Vec2{0, -1}}, {}}}, 1}};
  }
  if (method == Method::Vertical) {
    const bool fromBottom = origin == 0;
    // The same with lying lines: the left of a line that goes left is what is below it.
    const Vec2 edge = toBox({0, fromBottom ? amount : 1 - amount});
    return {{{{{edge, fromBottom ? Vec2{-1, 0} : Vec2{1, 0}}, {}}}, 1}};
  }

  // Both lists go clockwise, as the origins do: corners from the lower left, edges from the
  // bottom. Each step takes 90 degrees off the start.
  static constexpr Vec2 corners[] = {{0, 0}, {0, 1}, {1, 1}, {1, 0}};
  static constexpr Vec2 edges[] = {{0.5, 0}, {0, 0.5}, {0.5, 1}, {1, 0.5}};
  // Degrees, counter-clockwise from the right, at which a clockwise filling starts.
  Vec2 center{0.5, 0.5};
  float start = 0, whole = 360;
  if (method == Method::Radial90) {
    center = corners[origin & 3];
    whole = 90;
    start = 90.f - 90.f * float(origin & 3);
  } else if (method == Method::Radial180) {
    center = edges[origin & 3];
    whole = 180;
    start = 180.f - 90.f * float(origin & 3);
  } else {
    start = 270.f - 90.f * float(origin & 3);
  }
  // Counter-clockwise, a quarter or half starts at its other end: from the lower left corner it
  // runs from 0 up to 90 degrees instead of from 90 down to 0. A whole turn starts at the same ray
  // either way.
  if (!clockwise && whole < 360) start -= whole;
  const float turn = whole * amount * (clockwise ? -1 : 1);
  const auto ray = [&](float degrees) {
    const float radians = degrees * std::numbers::pi_v<float> / 180;
    return Vec2{std::cos(radians), std::sin(radians)} * box.Size();
  };
  // Keeps what is left of the right ray and, with the other ray reversed, what is right of the
  // left one. Two half planes can only bound a wedge of up to 180 degrees.
  const auto wedge = [&](float from, float to) {
    const float right = std::min(from, to), left = std::max(from, to);
    return FilledPart{{{{toBox(center), ray(right)}, {toBox(center), -ray(left)}}}, 2};
  };
  if (std::abs(turn) <= 180) return {wedge(start, start + turn)};
  const float half = clockwise ? -180 : 180;
  // Three quarters clockwise from the bottom are a turn of -270 degrees: one wedge from 270 to 90
  // and one from 90 to 0. They share a ray and don't overlap.
  return {wedge(start, start + half), wedge(start + half, start + turn)};
}
}  // namespace

void Image::SetSprite(const Sprite& sprite) {
  if (_sprite == sprite) return;
  const bool resized = _sprite.size != sprite.size;
  _sprite = sprite;
  ChangeLook();
  // Layouts ask `Wish`, which goes by the sprite's size; a sprite of the same size costs only a
  // new mesh.
  if (resized) GetRect().LayoutChanged();
}

void Image::SetPixelsPerUnitMultiplier(float multiplier) {
  if (_pixelsPerUnitMultiplier == multiplier) return;
  _pixelsPerUnitMultiplier = multiplier;
  ChangeLook();
}

void Image::SetKeepAspect(bool keep) {
  if (_keepAspect == keep) return;
  _keepAspect = keep;
  ChangeLook();
}

void Image::SetSliced(bool sliced) {
  if (_sliced == sliced) return;
  _sliced = sliced;
  ChangeLook();
}

void Image::SetFillAmount(float amount) {
  // Clamped before comparing, so a value that keeps rising past 1 doesn't build the mesh again and
  // again.
  amount = std::clamp(amount, 0.f, 1.f);
  if (_fillAmount == amount) return;
  _fillAmount = amount;
  ChangeLook();
}

void Image::SetFillMethod(FillMethod method) {
  if (_fillMethod == method) return;
  _fillMethod = method;
  ChangeLook();
}

void Image::SetFillOrigin(FillOrigin origin) {
  if (_fillOrigin == origin) return;
  _fillOrigin = origin;
  ChangeLook();
}

void Image::SetFillClockwise(bool clockwise) {
  if (_fillClockwise == clockwise) return;
  _fillClockwise = clockwise;
  ChangeLook();
}

void Image::SetNativeSize() {
  GetRect().SetSize(_sprite.size);
}

bool Image::IsSliced() const {
  // Without borders there is nothing to slice, and the sprite is treated as a plain picture.
  return _sliced && _sprite.border != Vec4();
}

SizeWish Image::Wish(Axis axis) const {
  if (!_sprite) return {};
  const bool horizontal = axis == Axis::Horizontal;
  if (!IsSliced()) return {.preferred = horizontal ? _sprite.size.x : _sprite.size.y};
  const Vec4& border = _sprite.border;
  const float edges = horizontal ? border.x + border.z : border.y + border.w;
  // A sliced picture wishes for no more than its edges, since its middle may shrink to nothing:
  // borders of 20 and 30 with a multiplier of 2 give 25.
  return {.preferred = edges / _pixelsPerUnitMultiplier};
}

void Image::BuildMesh(Mesh& mesh) {
  Box box = GetRect().LocalBox();
  // The mesh stays empty when there is no area or nothing is filled.
  if (box.width <= 0 || box.height <= 0 || (_fillMethod != FillMethod::None && _fillAmount <= 0)) {
    return;
  }
  if (!_sprite) {
    const Vec2 corners[] = {
        box.Position(), {box.x, box.Top()}, {box.Right(), box.Top()}, {box.Right(), box.y}};
    mesh.AddShape(corners, {});
    return;
  }

  const Vec2 size = _sprite.size;
  if (_keepAspect && !IsSliced() && size.x > 0 && size.y > 0) {
    // The tighter side decides: 100 x 50 in a box of 200 x 200 is scaled by min(2, 4) = 2 to 200 x
    // 100, and centred with 50 left free below and above.
    const Vec2 fitted = size * std::min(box.width / size.x, box.height / size.y);
    box = {box.x + (box.width - fitted.x) / 2, box.y + (box.height - fitted.y) / 2, fitted.x,
           fitted.y};
  }

  // A sliced bar gets shorter instead of being cut, and so keeps its round end.
  const bool shortens = IsSliced() && _fillMethod == FillMethod::Horizontal;
  if (shortens) {
    // Filled from the right, the box keeps its right edge: at 0 with a width of 200, an amount of
    // 0.25 moves it to 150 and leaves a width of 50. The lines below are computed from this
    // shorter box.
    if (_fillOrigin == 1) box.x += box.width * (1 - _fillAmount);
    box.width *= _fillAmount;
  }

  const Vec4& trimmed = _sprite.trimmed;
  // The part that the texture really holds, in the sprite's units: a width of 100 with 10 trimmed
  // on the left and 5 on the right goes from 10 to 95. A negative trim reaches beyond the sprite's
  // rectangle.
  const Box shown{trimmed.x, trimmed.y, size.x - trimmed.x - trimmed.z,
                  size.y - trimmed.y - trimmed.w};

  // The columns and rows of the picture: where they are drawn, and where they are in the sprite.
  // What sticks out of its rectangle, like a shadow, belongs to the outer ones.
  std::array<float, 4> columns{0, 0, size.x, size.x}, rows{0, 0, size.y, size.y};
  std::array<float, 4> drawnColumns{box.x, box.x, box.Right(), box.Right()};
  std::array<float, 4> drawnRows{box.y, box.y, box.Top(), box.Top()};
  Vec2 scale{box.width / size.x, box.height / size.y};
  if (IsSliced()) {
    const Vec4& border = _sprite.border;
    columns = {0, border.x, size.x - border.z, size.x};
    rows = {0, border.y, size.y - border.w, size.y};
    // Edges that don't fit shrink together.
    const auto shrink = [&](float edges, float room) {
      // Borders of 40 and 40 in a room of 60 get min(1, 60 / 80) = 0.75 with a multiplier of 1:
      // each is drawn 30 wide and the middle vanishes. Each axis shrinks by itself.
      return std::min(1 / _pixelsPerUnitMultiplier, edges > 0 ? room / edges : 1);
    };
    scale = {shrink(border.x + border.z, box.width), shrink(border.y + border.w, box.height)};
    drawnColumns = {box.x, box.x + border.x * scale.x, box.Right() - border.z * scale.x,
                    box.Right()};
    drawnRows = {box.y, box.y + border.y * scale.y, box.Top() - border.w * scale.y, box.Top()};
  }
  const auto reachOut = [](std::array<float, 4>& lines, std::array<float, 4>& drawn, float low,
                           float high, float scale) {
    // Without a border of its own an edge is the middle's.
    const bool lowAlone = lines[0] < lines[1], highAlone = lines[2] < lines[3];
    // The flags above have to be taken before this, as moving an outer line makes an empty column
    // look like one with a border.
    lines[0] = std::min(lines[0], low);
    // The first line was at 0, so it is now the overhang itself. For a plain picture drawn at
    // twice its size, -10 moves the drawn edge out by 20, and the second line follows, so that the
    // middle column reaches out. A trimmed side leaves the line at 0.
    drawn[0] += lines[0] * scale;
    if (!lowAlone) lines[1] = lines[0], drawn[1] = drawn[0];
    const float beyond = std::max(high - lines[3], 0.f);
    lines[3] += beyond;
    drawn[3] += beyond * scale;
    if (!highAlone) lines[2] = lines[3], drawn[2] = drawn[3];
  };
  reachOut(columns, drawnColumns, shown.x, shown.Right(), scale.x);
  reachOut(rows, drawnRows, shown.y, shown.Top(), scale.y);

  const uint8_t texture = mesh.Use(_sprite.texture);
  std::vector<FilledPart> parts;
  // An empty `parts` means that nothing is cut. A shortened bar is left out here, or its fill
  // would count twice.
  if (_fillMethod != FillMethod::None && _fillAmount < 1 && !shortens) {
    parts = FilledParts(box, _fillMethod, _fillOrigin, _fillClockwise, _fillAmount);
  }
  for (size_t row = 0; row < 3; ++row) {
    for (size_t column = 0; column < 3; ++column) {
      // What the atlas cut away is left out here too.
      const float left = std::max(columns[column], shown.x);
      const float right = std::min(columns[column + 1], shown.Right());
      const float bottom = std::max(rows[row], shown.y);
      const float top = std::min(rows[row + 1], shown.Top());
      // Skips empty columns and rows, and so keeps `drawnX` and `drawnY` from dividing by zero.
      if (right <= left || top <= bottom) continue;
      const auto drawnX = [&](float x) {
        // A column from 20 to 80 that is drawn from 20 to 180 puts 50 at share 0.5, which is 100.
        const float share = (x - columns[column]) / (columns[column + 1] - columns[column]);
        return Lerp(drawnColumns[column], drawnColumns[column + 1], share);
      };
      const auto drawnY = [&](float y) {
        return Lerp(drawnRows[row], drawnRows[row + 1],
                    (y - rows[row]) / (rows[row + 1] - rows[row]));
      };
      const Box& uv = _sprite.uv;
      Piece piece;
      piece.area = {drawnX(left), drawnY(bottom), drawnX(right) - drawnX(left),
                    drawnY(top) - drawnY(bottom)};
      // Measured within `shown`, as `uv` covers just what the atlas kept. The texture's y runs
      // down, so the distance is taken from the top.
      piece.uv = {uv.x + uv.width * (left - shown.x) / shown.width,
                  uv.y + uv.height * (shown.Top() - top) / shown.height,
                  uv.width * (right - left) / shown.width,
                  uv.height * (top - bottom) / shown.height};
      // A middle that had to give way to its edges is drawn with no size, and `AddPolygon` divides
      // by it.
      if (piece.area.width <= 0 || piece.area.height <= 0) continue;
      Polygon whole;
      for (Vec2 corner : {Vec2{0, 0}, Vec2{0, 1}, Vec2{1, 1}, Vec2{1, 0}}) {
        whole.Add(piece.area.Position() + piece.area.Size() * corner);
      }
      if (parts.empty()) {
        AddPolygon(mesh, piece, whole, texture);
        continue;
      }
      for (const FilledPart& part : parts) {
        // Each part cuts the whole quad afresh; going on from the last cut would leave only what
        // the parts have in common.
        Polygon cut = whole;
        for (int i = 0; i < part.count; ++i) cut = cut.CutBy(part.bounds[size_t(i)]);
        AddPolygon(mesh, piece, cut, texture);
      }
    }
  }
}

void RawImage::SetTexture(const Sprite& texture) {
  if (_texture == texture) return;
  _texture = texture;
  ChangeLook();
}

void RawImage::SetTextureRect(Box part) {
  if (_textureRect == part) return;
  _textureRect = part;
  ChangeLook();
}

void RawImage::BuildMesh(Mesh& mesh) {
  // Unlike an `Image`, it shows nothing without a picture.
  if (!_texture) return;
  const Box& whole = _texture.uv;
  // The chosen part is given in shares with y up, the texture has y down: the lower half, y 0 and
  // height 0.5, starts at 1 - 0.5, halfway down the texture.
  const Box uv{whole.x + whole.width * _textureRect.x,
               whole.y + whole.height * (1 - _textureRect.Top()), whole.width * _textureRect.width,
               whole.height * _textureRect.height};
  mesh.AddPicture(_texture.texture, GetRect().LocalBox(), uv);
}

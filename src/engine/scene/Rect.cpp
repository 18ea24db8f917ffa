/*
 * Works out where a rectangle is and how large, but only when somebody asks. Setters store
 * anchors, offsets, pivot, rotation and scale and call `Spoil`, which marks the branch stale;
 * getters call `Refresh`, which settles the parent, runs `Compute` and then the layout that is
 * due. So whoever writes those fields directly has to call `Spoil` as well.
 */
#include "engine/scene/Rect.h"

#include "engine/scene/Object.h"
#include "engine/scene/World.h"

namespace {
Vec2 Between(Vec2 min, Vec2 max, Vec2 share) {
  return min + (max - min) * share;
}
}  // namespace

Rect* Rect::ParentRect() const {
  Object* parent = GetObject().Parent();
  return parent ? &parent->GetRect() : nullptr;
}

void Rect::SetAnchors(Vec2 min, Vec2 max) {
  if (min == _anchorMin && max == _anchorMax) return;
  _anchorMin = min;
  _anchorMax = max;
  Spoil();
}

void Rect::SetPivot(Vec2 pivot) {
  if (pivot == _pivot) return;
  _pivot = pivot;
  Spoil();
}

void Rect::MovePivot(Vec2 pivot) {
  // Taken while the old pivot still holds: at a width of 100, going from 0.5 to 0 means a point 50
  // to the left. Putting the new pivot there leaves the edges where they were.
  const Vec3 place = ToWorld(Vec3((pivot - _pivot) * Size()));
  SetPivot(pivot);
  SetWorldPosition(place);
}

void Rect::SetAnchoredPosition(Vec2 position) {
  if (position == _anchoredPosition) return;
  _anchoredPosition = position;
  Spoil();
}

void Rect::SetSizeDelta(Vec2 delta) {
  if (delta == _sizeDelta) return;
  _sizeDelta = delta;
  Spoil();
  // A group around it may go by its size.
  if (Rect* parent = ParentRect()) parent->ChildrenChanged();
}

void Rect::SetRotation(Vec3 degrees) {
  if (degrees == _rotation) return;
  _rotation = degrees;
  Spoil();
}

void Rect::SetScale(Vec3 scale) {
  if (scale == _scale) return;
  _scale = scale;
  Spoil();
}

Vec2 Rect::OffsetMin() const {
  return _anchoredPosition - _sizeDelta * _pivot;
}
Vec2 Rect::OffsetMax() const {
  return _anchoredPosition + _sizeDelta * (Vec2{1, 1} - _pivot);
}

void Rect::SetOffsets(Vec2 min, Vec2 max) {
  // Turns `OffsetMin` and `OffsetMax` around: offsets -10 and 30 with pivot 0.5 give a delta of 40
  // and a position of 10.
  SetSizeDelta(max - min);
  SetAnchoredPosition(Between(min, max, _pivot));
}

void Rect::SetSize(Vec2 size) {
  Rect* parent = ParentRect();
  // The anchors already give a share of the parent: 200 wide with anchors 0.25 and 0.75 makes 100,
  // so a size of 130 needs a delta of 30.
  SetSizeDelta(size - (parent ? parent->Size() : Vec2()) * (_anchorMax - _anchorMin));
}

void Rect::SetSize(Axis axis, float size) {
  Rect* parent = ParentRect();
  const Vec2 stretched = (parent ? parent->Size() : Vec2()) * (_anchorMax - _anchorMin);
  if (axis == Axis::Horizontal) {
    SetSizeDelta({size - stretched.x, _sizeDelta.y});
  } else {
    SetSizeDelta({_sizeDelta.x, size - stretched.y});
  }
}

void Rect::FillParent() {
  SetAnchors({0, 0}, {1, 1});
  SetOffsets({}, {});
}

void Rect::SetInset(Axis axis, float inset, float size) {
  Vec2 min = _anchorMin, max = _anchorMax, delta = _sizeDelta, position = _anchoredPosition;
  if (axis == Axis::Horizontal) {
    min.x = max.x = 0;
    delta.x = size;
    position.x = inset + size * _pivot.x;
  } else {
    min.y = max.y = 1;
    delta.y = size;
    // y points up from the top edge: inset 10, size 40 and pivot 0.25 give -10 - 30 = -40, and the
    // upper edge is 30 above that, at -10.
    position.y = -inset - size * (1 - _pivot.y);
  }
  SetAnchors(min, max);
  SetSizeDelta(delta);
  SetAnchoredPosition(position);
}

void Rect::SetLocalPosition(Vec3 position) {
  const Vec3 moved = position - LocalPosition();
  if (moved == Vec3()) return;
  // The anchors' part of the local position stays the same, so the difference can be added as it
  // is.
  _anchoredPosition += moved.Flat();
  _depth = position.z;
  Spoil();
}

void Rect::SetWorldPosition(Vec3 position) {
  Rect* parent = ParentRect();
  SetLocalPosition(parent ? parent->ToLocal(position) : position);
}

Vec3 Rect::WorldScale() const {
  const Matrix& m = ToWorld();
  // Mirrored once or thrice: the sign shows at x.
  const Vec3 lengths{m.x.Length(), m.y.Length(), m.z.Length()};
  const float side = m.x.x * m.y.y - m.x.y * m.y.x;
  return side < 0 ? Vec3{-lengths.x, lengths.y, lengths.z} : lengths;
}

Vec2 Rect::Size() const {
  if (_stale) Refresh();
  return _size;
}

Vec3 Rect::LocalPosition() const {
  if (_stale) Refresh();
  return _localPosition;
}

const Matrix& Rect::ToWorld() const {
  if (_stale) Refresh();
  return _toWorld;
}

uint32_t Rect::Revision() const {
  if (_stale) Refresh();
  return _revision;
}

Box Rect::LocalBox() const {
  const Vec2 size = Size();
  return {-size.x * _pivot.x, -size.y * _pivot.y, size.x, size.y};
}

std::array<Vec3, 4> Rect::LocalCorners() const {
  const Box box = LocalBox();
  return {Vec3(box.x, box.y), Vec3(box.x, box.Top()), Vec3(box.Right(), box.Top()),
          Vec3(box.Right(), box.y)};
}

std::array<Vec3, 4> Rect::WorldCorners() const {
  std::array<Vec3, 4> corners = LocalCorners();
  for (Vec3& corner : corners) corner = ToWorld().Point(corner);
  return corners;
}

void Rect::List() const {
  if (std::exchange(_listed, true)) return;
  GetWorld().RectWasSpoiled(const_cast<Rect&>(*this));
}

void Rect::Spoil() const {
  List();
  if (_stale) return;
  _stale = true;
  for (Object* child : *GetObject()._children) child->GetRect().Spoil();
}

void Rect::Refresh() const {
  // Asking the parent settles the layouts above, which may place this one and ask it in turn.
  if (const Rect* parent = ParentRect()) parent->ToWorld();
  if (!_stale) return;
  Compute();
  // `Compute` has cleared `_stale` and set the `_size` that `LayoutIsDue` compares, so controllers
  // can ask for this size without coming back here.
  if (LayoutIsDue()) Arrange();
}

void Rect::Compute() const {
  const Rect* parent = ParentRect();
  const Matrix outer = parent ? parent->ToWorld() : Matrix();
  const Box around = parent ? parent->LocalBox() : Box();
  const Vec2 size = around.Size() * (_anchorMax - _anchorMin) + _sizeDelta;
  // In a parent 200 wide with pivot 0.5, anchors 0 and 0 hang it at -100; an anchored position of
  // 30 then puts the pivot at -70.
  const Vec2 hook = around.Position() + around.Size() * Between(_anchorMin, _anchorMax, _pivot);
  _localPosition = Vec3(hook + _anchoredPosition, _depth);
  const Matrix toWorld = outer * Matrix::From(_localPosition, _rotation, _scale);
  // Moved and put back before anybody asks, it keeps its revision.
  if (size != _size || toWorld != _toWorld) {
    _size = size;
    _toWorld = toWorld;
    ++_revision;
  }
  _stale = false;
}

void Rect::PlaceInWorld(const Matrix& place, Vec2 size) {
  const Rect* parent = ParentRect();
  Matrix local = parent ? parent->ToWorld().Inverse() * place : place;
  _scale = {local.x.Length(), local.y.Length(), local.z.Length()};
  // A rotation can't mirror, so the sign goes to the scale at x and what is left can be read as
  // degrees.
  if (local.x.x * local.y.y - local.x.y * local.y.x < 0) _scale.x = -_scale.x;
  // An axis scaled to 0 stays as it is, since dividing would give no usable number.
  const auto unscaled = [](Vec3 axis, float scale) { return scale == 0 ? axis : axis / scale; };
  local.x = unscaled(local.x, _scale.x);
  local.y = unscaled(local.y, _scale.y);
  local.z = unscaled(local.z, _scale.z);
  _rotation = local.Degrees();
  Spoil();
  SetSize(size);
  SetLocalPosition(local.origin);
}

#pragma once

#include <array>

#include "engine/Math.h"
#include "engine/scene/Component.h"

enum class Axis { Horizontal, Vertical };

/// Where an object is and how large: every object has one. The anchors are points of the parent's
/// rectangle, 0 to 1 from its lower left; the rectangle hangs on them with offsets in units, so that
/// it keeps its margins when the parent grows. The pivot is the point that is placed, turned and
/// scaled about.
///
/// Every answer is right when it is asked, also in the frame that changed something.
class Rect final : public Component {
 public:
  Vec2 AnchorMin() const { return _anchorMin; }
  Vec2 AnchorMax() const { return _anchorMax; }
  Vec2 Pivot() const { return _pivot; }
  /// The pivot, from its place between the anchors.
  Vec2 AnchoredPosition() const { return _anchoredPosition; }
  /// How much larger than the distance between the anchors.
  Vec2 SizeDelta() const { return _sizeDelta; }
  void SetAnchors(Vec2 min, Vec2 max);
  void SetAnchorMin(Vec2 min) { SetAnchors(min, _anchorMax); }
  void SetAnchorMax(Vec2 max) { SetAnchors(_anchorMin, max); }
  void SetPivot(Vec2 pivot);
  void SetAnchoredPosition(Vec2 position);
  void SetSizeDelta(Vec2 delta);

  /// The lower left and upper right corners, each from its anchor.
  Vec2 OffsetMin() const;
  Vec2 OffsetMax() const;
  void SetOffsets(Vec2 min, Vec2 max);

  Vec2 Size() const;
  float Width() const { return Size().x; }
  float Height() const { return Size().y; }
  /// Keeps the anchors where they are.
  void SetSize(Axis axis, float size);
  void SetSize(Vec2 size);
  /// As large as the parent, without margins.
  void FillParent();

  /// The rectangle around its own pivot.
  Box LocalBox() const;
  /// From the lower left clockwise.
  std::array<Vec3, 4> LocalCorners() const;
  std::array<Vec3, 4> WorldCorners() const;

  /// The pivot, from the parent's pivot.
  Vec3 LocalPosition() const;
  void SetLocalPosition(Vec3 position);
  Vec3 WorldPosition() const { return ToWorld().origin; }
  void SetWorldPosition(Vec3 position);
  /// Degrees about x, y and z; more than a full turn is kept.
  Vec3 Rotation() const { return _rotation; }
  void SetRotation(Vec3 degrees);
  Vec3 Scale() const { return _scale; }
  void SetScale(Vec3 scale);
  void SetScale(float scale) { SetScale(Vec3(scale, scale, scale)); }
  Vec3 WorldScale() const;

  /// From this rectangle's own space to the world's.
  const Matrix& ToWorld() const;
  Vec3 ToWorld(Vec3 local) const { return ToWorld().Point(local); }
  Vec3 ToLocal(Vec3 world) const { return ToWorld().Inverse().Point(world); }

  /// Rises whenever the size or the place in the world has changed.
  uint32_t Revision() const;

 private:
  friend class Object;
  friend class World;
  friend class TreeCopy;

  Rect* ParentRect() const;
  void Spoil() const;
  void Refresh() const;
  /// Restores what another parent would change.
  void PlaceInWorld(const Matrix& place, Vec2 size);

  Vec2 _anchorMin{0.5, 0.5};
  Vec2 _anchorMax{0.5, 0.5};
  Vec2 _pivot{0.5, 0.5};
  Vec2 _anchoredPosition;
  Vec2 _sizeDelta;
  float _depth = 0;
  Vec3 _rotation;
  Vec3 _scale{1, 1, 1};

  // Derived, when not stale. Below something stale all is stale.
  mutable bool _stale = true;
  mutable bool _listed = false;  // the world will look whether the size has changed
  mutable uint32_t _revision = 1;
  mutable Vec2 _size;
  mutable Vec3 _localPosition;
  mutable Matrix _toWorld;
  Vec2 _announcedSize;

  BOOST_DESCRIBE_CLASS(Rect, (Component),
                       (SetAnchorMin, SetAnchorMax, SetPivot, SetAnchoredPosition, SetSizeDelta,
                        SetRotation, SetLocalPosition),
                       (),
                       (_anchorMin, _anchorMax, _pivot, _anchoredPosition, _sizeDelta, _rotation,
                        _scale))
};

#pragma once

#include <array>
#include <boost/describe/enum.hpp>

#include "engine/Math.h"
#include "engine/scene/Component.h"

enum class Axis { Horizontal, Vertical };
BOOST_DESCRIBE_ENUM(Axis, Horizontal, Vertical)

/// What a layout has taken over of a rectangle; a set of flags.
enum class Driven : uint8_t { None = 0, Position = 1, Width = 2, Height = 4, Size = 6, All = 7 };

/// Where an object is and how large: every object has one. The anchors are points of the parent's
/// rectangle, 0 to 1 from its lower left; the rectangle hangs on them with offsets in units, so
/// that it keeps its margins when the parent grows. The pivot is the point that is placed, turned
/// and scaled about.
///
/// Every answer is right when it is asked for, even in the frame that changed something: layouts
/// around the rectangle that are due are settled first.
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
  /// Gives it another pivot where it stands.
  void MovePivot(Vec2 pivot);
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
  /// Hangs it on the parent's left or top edge, that far inside: how layouts place things.
  void SetInset(Axis axis, float inset, float size);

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

  /// Something that layouts go by has changed on this object: what it wants, or how it arranges.
  void LayoutChanged();
  /// Arranges everything anew that has to do with this rectangle, `RectChanged` included. Only code
  /// that relies on that hook needs it: sizes and places are always up to date.
  void LayoutNow();

  /// A controller takes a part of the rectangle over, or lets go of all it had: until then it sets
  /// that part at every layout, whatever others write there.
  void Drive(const Component& controller, Driven what);
  void Release(const Component& controller);
  Driven DrivenParts() const;

 private:
  friend class Object;
  friend class World;
  friend class TreeCopy;
  class Arrangement;

  Rect* ParentRect() const;
  /// The world will look whether the size has changed.
  void List() const;
  void Spoil() const;
  void Refresh() const;
  void Compute() const;
  bool LayoutIsDue() const { return _controllers > 0 && (_layoutDue || _size != _arrangedSize); }
  void Arrange() const;
  void ChildrenChanged() {
    if (_controllers > 0) LayoutChanged();
  }
  void ComponentSwitched(Component& component, bool on);
  /// The parent's controllers have no say here any more.
  void LeaveParent();
  /// Restores what another parent would change.
  void PlaceInWorld(const Matrix& place, Vec2 size);

  /// `SetScale` for templates and clips: an overloaded name can't be described.
  void Set_scale(Vec3 scale) { SetScale(scale); }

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
  mutable bool _listed = false;
  mutable uint32_t _revision = 1;
  mutable Vec2 _size;
  mutable Vec3 _localPosition;
  mutable Matrix _toWorld;
  Vec2 _announcedSize;

  // Layout.
  struct Driver {
    Entity::Id controller;
    Driven what;
  };
  std::vector<Driver> _drivers;
  int _controllers = 0;  // on this object, switched on
  mutable bool _layoutDue = false;
  mutable Vec2 _arrangedSize;

  BOOST_DESCRIBE_CLASS(Rect, (Component),
                       (SetAnchorMin, SetAnchorMax, SetPivot, SetAnchoredPosition, SetSizeDelta,
                        SetRotation, SetLocalPosition, Set_scale),
                       (),
                       (_anchorMin, _anchorMax, _pivot, _anchoredPosition, _sizeDelta, _rotation,
                        _scale))
};

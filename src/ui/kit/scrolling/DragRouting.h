#pragma once

#include "engine/scene/Object.h"
#include "engine/ui/touch/Pointer.h"

class ScrollView;

/// Lets an element that takes drags itself, like a button in a list, scroll the list nevertheless.
class ForwardDragsToScrollRect : public Component, public DragHandler {
 public:
  ScrollView* ScrollRect() const { return _scrollRect.Get(); }
  void SetScrollRect(Ref<ScrollView> scrollRect) { _scrollRect = scrollRect; }

  void OnBeginDrag(PointerEvent& event) override;
  void OnDrag(PointerEvent& event) override;
  void OnEndDrag(PointerEvent& event) override;

 private:
  Ref<ScrollView> _scrollRect = MayBeMissing;

  BOOST_DESCRIBE_CLASS(ForwardDragsToScrollRect, (Component), (SetScrollRect), (), (_scrollRect))
};

/// For a scroll view inside another one that scrolls the other way: a drag that begins along that
/// axis goes to the outer one, and this one stands still. It sits beside the inner view.
class PassOnPointerDrag : public Component, public DragHandler {
 public:
  /// The object that gets these drags, if not the nearest scroll view around it.
  void Initialize(Ref<Object> newTargetIn) { _newTarget = newTargetIn; }

  void OnBeginDrag(PointerEvent& event) override;
  void OnDrag(PointerEvent& event) override;
  void OnEndDrag(PointerEvent& event) override;
  void Disabled() override { _routeToTarget = false; }

 protected:
  explicit PassOnPointerDrag(Axis axis) : _axis(axis) {}

 private:
  void HoldOwnView(PointerEvent& event);

  Ref<Object> _newTarget = MayBeMissing;
  Axis _axis;
  bool _routeToTarget = false;

  BOOST_DESCRIBE_CLASS(PassOnPointerDrag, (Component), (), (), (_newTarget))
};

class PassOnPointerHorizontalDrag : public PassOnPointerDrag {
 public:
  PassOnPointerHorizontalDrag() : PassOnPointerDrag(Axis::Horizontal) {}
  BOOST_DESCRIBE_CLASS(PassOnPointerHorizontalDrag, (PassOnPointerDrag), (), (), ())
};

class PassOnPointerVerticalDrag : public PassOnPointerDrag {
 public:
  PassOnPointerVerticalDrag() : PassOnPointerDrag(Axis::Vertical) {}
  BOOST_DESCRIBE_CLASS(PassOnPointerVerticalDrag, (PassOnPointerDrag), (), (), ())
};

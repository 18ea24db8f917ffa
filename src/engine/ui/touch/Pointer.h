#pragma once

#include <memory>

#include "engine/device/Input.h"
#include "engine/scene/Guard.h"
#include "engine/scene/Object.h"

/// What one finger does, from touching the screen to leaving it: one and the same object goes to
/// all handlers. Whoever needs it longer than its handler runs takes a `Keep`.
class PointerEvent : public std::enable_shared_from_this<PointerEvent> {
 public:
  int64_t finger = Touch::Mouse;
  /// In pixels from the screen's lower left; `ScreenToLocal` gives a rectangle's own point.
  Vec2 position;
  Vec2 pressPosition;
  /// Since the last event of this finger.
  Vec2 delta;
  /// Notches of the mouse wheel, up and right.
  Vec2 wheel;
  /// The foremost object under the finger.
  Ref<Object> over;
  /// The object that took the press, and the one that gets the click if nothing comes between.
  Ref<Object> pressed;
  Ref<Object> clickTarget;
  /// The object that is dragged, or would be. Without one, neither a drop nor the drag's end
  /// follows; with another one, that gets the rest.
  Ref<Object> dragged;
  bool dragging = false;
  /// A handler tells the later ones of the same touch that it is taken care of.
  bool used = false;

  void Use() { used = true; }
  std::shared_ptr<PointerEvent> Keep() { return shared_from_this(); }
};

/// What components can do about fingers: they derive from these beside `Component`. An event goes
/// to the nearest object, from the touched one upwards, with a component that handles it, and there
/// to all that do. Components that are switched off get nothing.

class PressHandler {
 public:
  virtual ~PressHandler() = default;
  virtual void OnPointerDown(PointerEvent& event) = 0;
  /// Whoever took the press gets this, wherever the finger is by then, or when a drag of another
  /// object begins.
  virtual void OnPointerUp(PointerEvent& event) {}
};

class ClickHandler {
 public:
  virtual ~ClickHandler() = default;
  /// Pressed and released here, without a drag in between.
  virtual void OnPointerClick(PointerEvent& event) = 0;
};

/// The finger is over the object or something inside it: all objects upwards are told, not only the
/// nearest. It goes on during drags.
class HoverHandler {
 public:
  virtual ~HoverHandler() = default;
  virtual void OnPointerEnter(PointerEvent& event) = 0;
  virtual void OnPointerExit(PointerEvent& event) = 0;
};

class DragHandler {
 public:
  virtual ~DragHandler() = default;
  virtual void OnBeginDrag(PointerEvent& event) {}
  virtual void OnDrag(PointerEvent& event) = 0;
  /// After the drop.
  virtual void OnEndDrag(PointerEvent& event) {}
};

class DropHandler {
 public:
  virtual ~DropHandler() = default;
  /// Something, `event.dragged`, was let go over this.
  virtual void OnDrop(PointerEvent& event) = 0;
};

class WheelHandler {
 public:
  virtual ~WheelHandler() = default;
  virtual void OnScroll(PointerEvent& event) = 0;
};

/// The nearest object from here upwards with a component that handles this, or null.
template <class Handler>
Object* FindHandler(Object* from) {
  for (Object* object = from; object; object = object->Parent()) {
    for (const auto& component : object->Components()) {
      if (component->IsActiveAndEnabled() && component->As<Handler>()) return object;
    }
  }
  return nullptr;
}

/// Passes an event on to another object: `Send(*scrollView, &DragHandler::OnDrag, event)`. False
/// when nothing there handles it.
template <class Handler>
bool Send(Object& to, void (Handler::*call)(PointerEvent&), PointerEvent& event) {
  bool handled = false;
  // By index: a handler may add components.
  for (size_t i = 0; i < to.Components().size(); ++i) {
    Component& component = *to.Components()[i];
    if (!component.IsActiveAndEnabled()) continue;
    auto* handler = component.As<Handler>();
    if (!handler) continue;
    handled = true;
    Guarded(&component, "a pointer event", [&] { (handler->*call)(event); });
  }
  return handled;
}
template <class Handler>
bool Send(Component& to, void (Handler::*call)(PointerEvent&), PointerEvent& event) {
  return Send(to.GetObject(), call, event);
}

/// Leaves a drag that begins here, and all that follows of it, to the nearest object around that
/// takes any.
inline void LeaveDrag(Component& here, PointerEvent& event) {
  event.dragged = FindHandler<DragHandler>(here.GetObject().Parent());
  if (event.dragged) Send(*event.dragged, &DragHandler::OnBeginDrag, event);
}

/// Takes the drag away before the finger goes up. All components of what was dragged hear its end.
inline void CutDrag(PointerEvent& event) {
  const Ref<Object> dragged = std::exchange(event.dragged, nullptr);
  if (dragged && event.dragging) Send(*dragged, &DragHandler::OnEndDrag, event);
}

// Layouts, as rectangles settle them when they are asked. The controllers that hang together are
// arranged at once, from the outermost one; whatever isn't due in between is left alone.
#include "engine/scene/Guard.h"
#include "engine/scene/LayoutController.h"
#include "engine/scene/Object.h"
#include "engine/scene/World.h"

// Arranges one group of nested controllers, widths first and heights after, because a height may
// depend on the width. For each axis, Input climbs from the innermost rectangles to the outermost,
// then Layout goes back down. The state is static, so one run is under way at a time, and
// rectangles that ask meanwhile wait in the postponed list.
class Rect::Arrangement {
 public:
  static bool Running() { return running; }
  static void Postpone(const Rect& rect) { postponed.push_back(&rect); }

  static void Run(const Rect& outermost) {
    running = true;
    Input(outermost, Axis::Horizontal);
    Layout(outermost, Axis::Horizontal);
    // The horizontal layout has left the rectangles that it arranged due, so these passes reach
    // them too, even those that only got another width.
    Input(outermost, Axis::Vertical);
    Layout(outermost, Axis::Vertical);
    running = false;
    // Groups that a plain rectangle parts from this one: they have their turn when they are asked.
    for (const Rect* rect : postponed) {
      // The run may have settled it after it was postponed, so it is asked again.
      if (rect->LayoutIsDue()) rect->Spoil();
    }
    postponed.clear();
  }

 private:
  using Pass = void (LayoutController::*)();

  static void Input(const Rect& rect, Axis axis) {
    // This also ends the descent: nothing below a rectangle that isn't due is asked.
    if (!rect._layoutDue) return;
    // Children come first, so that their wishes are known when the parent's controllers add them
    // up.
    ForChildren(rect, [=](const Rect& child) { Input(child, axis); });
    const Pass pass = axis == Axis::Horizontal ? &LayoutController::HorizontalInput
                                               : &LayoutController::VerticalInput;
    Call(rect, pass, true);
    Call(rect, pass, false);
  }

  static void Layout(const Rect& rect, Axis axis) {
    const bool horizontal = axis == Axis::Horizontal;
    float& arranged = horizontal ? rect._arrangedSize.x : rect._arrangedSize.y;
    const auto size = [&] { return horizontal ? rect.Size().x : rect.Size().y; };
    // A rectangle that isn't due still runs when its size differs: arranged at 200 and now 180
    // wide, it places its children anew; still 200, its whole branch is skipped.
    if (!rect._layoutDue && size() == arranged) return;
    const Pass pass =
        horizontal ? &LayoutController::HorizontalLayout : &LayoutController::VerticalLayout;
    // Controllers that size their own rectangle go first. The size is noted after them, and the
    // others then work within it.
    Call(rect, pass, true);
    arranged = size();
    Call(rect, pass, false);
    ForChildren(rect, [=](const Rect& child) { Layout(child, axis); });
    // Another width may ask for another height.
    rect._layoutDue = horizontal;
  }

  template <class Visit>
  static void ForChildren(const Rect& rect, Visit visit) {
    for (Object* child : *rect.GetObject()._children) {
      // A child without active controllers ends the group, even if there are controllers further
      // down.
      if (child->GetRect()._controllers > 0) visit(child->GetRect());
    }
  }

  static void Call(const Rect& rect, Pass pass, bool sizesItself) {
    for (const auto& component : rect.GetObject().Components()) {
      if (!component->IsActiveAndEnabled()) continue;
      auto* controller = component->As<LayoutController>();
      if (!controller || controller->SizesItself() != sizesItself) continue;
      try {
        (controller->*pass)();
      } catch (const std::exception& error) {
        // One failing controller is logged and the others still have their turn.
        LogFailure(component.get(), "a layout", error);
      }
    }
  }

  static inline bool running = false;
  static inline std::vector<const Rect*> postponed;
};

void Rect::Arrange() const {
  if (Arrangement::Running()) return Arrangement::Postpone(*this);
  for (int round = 0; round < 3; ++round) {
    Arrangement::Run(*this);
    // The run may have moved this rectangle itself, so its values are brought up to date before it
    // is asked again.
    if (_stale) Compute();
    if (!LayoutIsDue()) return;
  }
  // Two controllers want different sizes: the last word counts.
  _layoutDue = false;
  // With the flag cleared as well, Layout skips this rectangle until it is marked or gets another
  // size.
  _arrangedSize = _size;
}

void Rect::LayoutChanged() {
  // What a layout itself changes is part of it.
  if (Arrangement::Running()) return;
  const Rect* outermost = nullptr;
  // The climb ends at the first ancestor without controllers, but the starting rectangle may lack
  // them: a plain label inside two nested groups marks both and spoils the outer one.
  for (Rect* rect = this; rect; rect = rect->ParentRect()) {
    if (rect->_controllers > 0) {
      rect->_layoutDue = true;
      outermost = rect;
    } else if (rect != this) {
      break;
    }
  }
  if (outermost) outermost->Spoil();
}

void Rect::LayoutNow() {
  LayoutChanged();
  GetWorld().LayoutNow();
  // The value is dropped; asking for it is what settles the rectangle.
  Size();
}

void Rect::ComponentSwitched(Component& component, bool on) {
  GetWorld().OrderChanged();
  List();
  if (component.As<LayoutController>()) {
    _controllers += on ? 1 : -1;
    // Without controllers no parent's pass visits this rectangle any more, so nothing else there
    // would clear the flag.
    if (_controllers == 0) _layoutDue = false;
  }
  // This comes after the count, which it reads. When the last controller goes, a group above is
  // still told.
  LayoutChanged();
}

void Rect::Drive(const Component& controller, Driven what) {
  for (Driver& driver : _drivers) {
    if (driver.controller != controller.GetId()) continue;
    // Each controller has one entry, and its parts add up: 1 and later 2 leave 3, until Release
    // removes them all.
    driver.what = Driven(uint8_t(driver.what) | uint8_t(what));
    return;
  }
  _drivers.push_back({controller.GetId(), what});
}

void Rect::Release(const Component& controller) {
  std::erase_if(_drivers, [&](Driver& driver) { return driver.controller == controller.GetId(); });
}

void Rect::LeaveParent() {
  // Only controllers on this object itself go on driving it; entries of any others, such as the
  // old parent's, are dropped.
  std::erase_if(_drivers, [&](const Driver& driver) {
    const auto components = GetObject().Components();
    return std::none_of(components.begin(), components.end(), [&](const auto& component) {
      return component->GetId() == driver.controller;
    });
  });
}

Driven Rect::DrivenParts() const {
  uint8_t parts = 0;
  for (const Driver& driver : _drivers) {
    // Entries of destroyed controllers may still be listed, so they are passed over here.
    if (Entity::Alive(driver.controller)) parts |= uint8_t(driver.what);
  }
  return Driven(parts);
}

#pragma once

#include <optional>
#include <vector>

#include "engine/scene/Event.h"
#include "engine/ui/touch/HoldHandler.h"
#include "engine/ui/touch/Pointer.h"

class Scrollbar;

/// A window onto something larger that fingers push about. The content rolls on when it is let go,
/// until a finger holds it, and springs back at its ends. The viewport is the part that shows it,
/// mostly with a `ClipArea`; without one it is the scroll view's own rectangle. A list, which
/// scrolls along one axis, begins at the left or the top however long it grows.
///
/// Drags that another component took are passed on with `Send(*view, &DragHandler::OnDrag, event)`.
/// A view that is switched off doesn't scroll and leaves the drags to those around it.
class ScrollView : public Component, public HoldHandler, public DragHandler, public WheelHandler {
 public:
  /// What happens at the ends of the content.
  enum class Movement { Elastic, Clamped, Unrestricted };

  Rect* Content() const { return _content.Get(); }
  void SetContent(Ref<Rect> content);
  Rect& Viewport() const { return _viewport ? *_viewport : GetRect(); }
  bool ScrollsHorizontally() const { return _horizontal; }
  bool ScrollsVertically() const { return _vertical; }
  void SetHorizontal(bool scrolls) { _horizontal = scrolls; }
  void SetVertical(bool scrolls) { _vertical = scrolls; }
  void SetMovement(Movement movement) { _movement = movement; }
  Scrollbar* VerticalBar() const { return _verticalBar.Get(); }
  void SetVerticalBar(Ref<Scrollbar> bar) { _verticalBar = bar; }

  /// The place in the content: 0 at its left and lower ends, 1 at the right and upper ones, beyond
  /// while it springs back.
  Vec2 NormalizedPosition() const;
  void SetNormalizedPosition(Vec2 position);
  /// With the normalised position, once a frame while it changes, whoever changes it.
  Event<Vec2> changed;

  /// How far the content would have to move back to fill the viewport, if it were moved so far.
  Vec2 Overhang(Vec2 moved = {}) const;

  /// In units a second.
  Vec2 Velocity() const { return _velocity; }
  void SetVelocity(Vec2 velocity) { _velocity = velocity; }
  void StopMovement() { _velocity = {}; }
  bool IsDragging() const { return !_fingers.empty(); }
  /// Rises whenever a finger takes hold of it or a wheel turns it: whoever moves it for the player
  /// gives way then.
  uint32_t HoldCount() const { return _holdCount; }

  void OnHold(PointerEvent& event) override;
  void OnBeginDrag(PointerEvent& event) override;
  void OnDrag(PointerEvent& event) override;
  void OnEndDrag(PointerEvent& event) override;
  void OnScroll(PointerEvent& event) override;

  void Enabled() override;
  void Disabled() override;
  void RectChanged() override;
  void MotionFrame() override;

 protected:
  /// Where the content stands along the axes that scroll. It may slide in along the other.
  Vec2 ScrollPosition() const;
  /// Moves the content along the axes that scroll.
  virtual void PlaceContent(Vec2 anchoredPosition);
  /// Fingers that drag it go on without it.
  void LetGo() { _fingers.clear(); }
  /// What it does by itself while no finger holds it.
  virtual void Roll(Seconds delta);
  /// Gives a list's content its pivot where it begins.
  void PinContent();
  /// False: it stands where another size of the view has put it. What the player had scrolled to
  /// before is still what he wants to see.
  bool IsScrolled() const;

  std::optional<Vec2> _fittedAt;  ///< where the view's last change of size has put the content

 private:
  Box ContentBox() const;
  void Grab(const PointerEvent& event);
  /// Touch by touch: a whole flick may fall into one long frame.
  void MeasureSpeed();
  bool IsLedBy(const PointerEvent& event) const {
    return IsDragging() && _fingers.back().get() == &event;
  }
  void ShowBars();

  Ref<Rect> _content;
  Ref<Rect> _viewport = MayBeMissing;
  bool _horizontal = false;
  bool _vertical = true;
  Movement _movement = Movement::Elastic;
  Seconds _elasticity = 0.1;  // the time to spring back
  bool _inertia = true;
  float _deceleration = 0.135f;  // the part of the velocity that is left after a second
  float _wheelStep = 250;
  Ref<Scrollbar> _horizontalBar = MayBeMissing;
  Ref<Scrollbar> _verticalBar = MayBeMissing;

  Vec2 _velocity;
  /// That drag it. It follows the last one: whoever scrolls with both thumbs in turn puts one down
  /// before the other goes up.
  std::vector<std::shared_ptr<PointerEvent>> _fingers;
  uint32_t _holdCount = 0;
  Vec2 _grabbedAt;    // in the viewport
  Vec2 _contentFrom;  // when it was grabbed
  Vec2 _draggedTo;
  Vec2 _contentBefore;  // when its speed was measured
  Seconds _measuredAt = 0;
  Vec2 _scrolledTo;  // by the player
  uint32_t _seenContent = 0, _seenViewport = 0;
  Box _shownBox;  // of the content
  Vec2 _shownView;

  BOOST_DESCRIBE_NESTED_ENUM(Movement, Elastic, Clamped, Unrestricted)
  BOOST_DESCRIBE_CLASS(ScrollView, (Component),
                       (changed, SetHorizontal, SetVertical, SetNormalizedPosition, StopMovement),
                       (),
                       (_content, _viewport, _horizontal, _vertical, _movement, _elasticity,
                        _inertia, _deceleration, _wheelStep, _horizontalBar, _verticalBar))
};

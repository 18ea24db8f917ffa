#pragma once

#include <vector>

#include "engine/scene/Event.h"
#include "engine/scene/World.h"
#include "engine/ui/touch/Pointer.h"

/// A control that gets the keyboard when it was touched.
class KeyHandler {
 public:
  virtual ~KeyHandler() = default;
  virtual void OnText(const std::string& text) = 0;
  /// False leaves the key to others.
  virtual bool OnKey(const KeyPress& key) = 0;
  virtual void OnFocusLost() = 0;
};

/// Brings the fingers of a frame to what they touch, and the keys to the control that has the
/// focus.
class Pointers final : public System {
 public:
  static Pointers& Of(const World& world) { return world.GetSystem<Pointers>(); }

  /// All that is under a point of the screen and takes touches, the foremost first.
  std::vector<Object*> ObjectsAt(World& world, Vec2 pixel) const;

  /// How far a finger may slip, in pixels, before a press becomes a drag. In a window smaller than
  /// a phone's screen it is less: lists would seem stuck.
  float DragThreshold() const { return _dragThreshold; }
  void SetDragThreshold(float pixels) { _dragThreshold = _dragThresholdOnButtons = pixels; }
  /// On a button in a list a restless thumb may slip further before the list scrolls instead.
  void SetDragThresholdOnButtons(float pixels) { _dragThresholdOnButtons = pixels; }
  /// A thumb is tapping there and hasn't rested yet. What has come under it meanwhile gets none of
  /// its taps; for a while only, as it may be meant after all.
  bool IsJustTapped(Vec2 pixel) const;
  /// An object stays where it is, but serves something else now, as the rows of a list do, or wakes
  /// up: for a thumb that is pressing or tapping there it has only just come.
  void LetGoOf(const Object& object);
  /// A finger goes up that wasn't dragging, wherever that is: for "tap anywhere". What it has
  /// touched hears of it afterwards.
  Event<const PointerEvent&> tapped;
  /// Switched off, only one finger counts at a time.
  void SetMultiTouch(bool on) { _multiTouch = on; }
  /// Where the screen was last tapped, in pixels from the lower left.
  Vec2 LastTouch() const { return _thumb.place; }
  /// And when, in the world's `realNow`.
  Seconds LastTouchTime() const { return _frameTime - (_now - _thumb.touched); }

  /// The control that gets the keys, if it is a `KeyHandler`; null takes them away. A touch of
  /// anything else does that too.
  void SetFocus(Component* control);
  Component* Focus() const { return _focus.Get(); }
  /// Keys that the focused control has no use for: back, shortcuts.
  Event<const KeyPress&> keyPressed;

  void Step(World& world) override;

 private:
  struct Finger {
    std::shared_ptr<PointerEvent> event;
    std::vector<Ref<Object>> entered;  // innermost first
  };

  static constexpr Seconds kLongAgo = -1000;
  /// Where the screen was last touched: the next tap may be on its way there.
  struct Thumb {
    Vec2 place;
    Seconds touched = kLongAgo;
    Ref<Object> there;           ///< what a tap would be for
    Seconds changed = kLongAgo;  ///< when that has come, if it was after the last tap that counted
    bool ledOut = false;         ///< that tap was for a `WayOut`
  };

  Finger* Find(int64_t finger);
  void Handle(World& world, const Touch& touch);
  void WatchThumb(World& world);
  bool IsAtThumb(Vec2 pixel) const;
  bool IsMeant(const PointerEvent& event) const;
  void Press(Finger& finger);
  void Move(PointerEvent& event);
  void Release(Finger& finger, bool cancelled);
  void Enter(Finger& finger, Object* over);
  void Turn(World& world, const Wheel& wheel);
  KeyHandler* FocusedHandler() const;
  void HandleKey(const KeyPress& key);

  // Pointers to them are kept while handlers run.
  std::vector<std::unique_ptr<Finger>> _fingers;
  float _dragThreshold = 10;
  float _dragThresholdOnButtons = 10;
  bool _multiTouch = true;
  Thumb _thumb;
  float _tapSpread = 0;
  float _slipScale = 1;
  /// By the clock of the touches, which may be handled late: a tap often opens something large.
  Seconds _now = 0;
  Seconds _frameTime = 0;
  Ref<Component> _focus;
};

#pragma once

#include <vector>

#include "engine/scene/Event.h"
#include "engine/scene/World.h"
#include "engine/ui/touch/FirstSight.h"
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
  /// Nothing takes a tap before the player can have seen it, wherever that is: he meant what had
  /// been there. Nor does what comes up under a thumb that taps on and on, or under both in turn,
  /// until they have rested; for a while only, as it may be meant after all. After a single tap
  /// that holds only for its very spot, where the next may be the second half of a double tap. What
  /// spends waits for a pause in which its price can be read.
  bool IsMeant(Object& touched, Vec2 pixel) const;
  /// A thumb is tapping there and hasn't rested yet.
  bool IsJustTapped(Vec2 pixel) const;
  /// What has stood there answers only now: it has just come to light, even for a finger that is
  /// pressing it. One tap may have come too early; whoever has been drumming there has to rest.
  void HasWoken(const Object& object) { Renew(object, 1); }
  /// It serves something else now, as the rows of a list do: a thumb that taps on meant what was
  /// there before.
  void LetGoOf(const Object& object) { Renew(object, 0); }
  /// A finger that wasn't dragging goes up, wherever that is: for "tap anywhere". What it has
  /// touched hears of it afterwards.
  Event<const PointerEvent&> tapped;
  /// Switched off, only one finger counts at a time.
  void SetMultiTouch(bool on) { _multiTouch = on; }
  /// Where the screen was last tapped, in pixels from the lower left.
  Vec2 LastTouch() const { return _series.place; }
  /// And when, by the world's `realNow`.
  Seconds LastTouchTime() const { return _series.touched; }
  /// When the touch that is being handled was made: a long frame hears late of what fell into it,
  /// and a tap often opens something large. Otherwise the world's `realNow`.
  Seconds Now() const { return _now; }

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
  /// Taps without a look in between, of one thumb or of both.
  struct Series {
    Vec2 place, before;  ///< of the last one, and of that before it
    Seconds touched = kLongAgo;
    int taps = 0;
    Seconds began = 0;    ///< the first of them
    Ref<Object> target;   ///< what the first of them was for, or the last if that counted
    bool ledOut = false;  ///< by a `WayOut`, which may be gone
  };

  Finger* Find(int64_t finger);
  /// A tap there goes on with those before it, of the same thumb or of both in turn, if they may
  /// slip this far, in widths of a phone's screen.
  bool TapsOn(Vec2 pixel, float spread) const;
  /// When the last pause in which a price could be read ended.
  Seconds LastLook() const;
  /// If this press was the last one.
  void SetTouched(const PointerEvent& event, Seconds time);
  /// A player who has tapped no more than `spared` times still means it.
  void Renew(const Object& object, int spared);
  void Handle(World& world, const Touch& touch);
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
  FirstSight _sight;
  Series _series;
  Seconds _looked = 0;
  Ref<Object> _aimedAt;   // by the first tap after that pause, and still tapped
  float _phoneWidth = 0;  // in pixels; in a wide window, of what is as high
  float _slipScale = 1;
  Seconds _now = 0;
  Ref<Component> _focus;
};

#pragma once

#include "engine/scene/Event.h"
#include "engine/scene/Object.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/touch/Pointer.h"

/// What fingers operate: the base of buttons, toggles, sliders and fields. The template may have an
/// object for each of its states, like the kit's plates. Whatever has no pressed look of its own
/// gives way under a finger all the same: it sinks a little, a tone darker, and springs back.
class Control : public Component, public PressHandler {
 public:
  enum class State { Normal, Pressed, Off };

  /// Its own switch.
  bool IsInteractable() const { return _interactable; }
  void SetInteractable(bool interactable);
  /// It responds: it is on, and no group around it says otherwise.
  bool Responds() const;
  State GetState() const { return _state; }
  Event<State> stateChanged;

  /// For `GroupFade`: a switch around it was turned.
  void InteractableChanged() { UpdateState(); }

  /// It is the one that counts now, like the tab whose page is seen.
  virtual bool IsChosen() const { return false; }

  void OnPointerDown(PointerEvent& event) override;
  void OnPointerUp(PointerEvent& event) override;
  void Enabled() override;
  void Disabled() override;

 protected:
  /// Brings the `ControlStyle`s below in line.
  void ShowStyles();

 private:
  void UpdateState();
  void ShowState();
  Task MoveFace(float to, Seconds length, bool springs);
  void PlaceFace(float pressed);
  GroupFade::Give GivenWay() const;

  bool _interactable = true;
  // Shown in their state; a missing one is replaced by the normal one.
  Ref<Object> _normalLook = MayBeMissing;
  Ref<Object> _pressedLook = MayBeMissing;
  Ref<Object> _offLook = MayBeMissing;
  // What gives way; by default the whole control.
  Ref<Rect> _face = MayBeMissing;
  // How far it goes down; without one that goes by its height. Needed before a pressed look.
  Vec2 _pressOffset;
  // How large it is when it is pressed. What rises above 1 neither sinks nor darkens.
  float _pressScale = 1;
  Seconds _pressTime = 0.06;
  Seconds _releaseTime = 0.18;

  State _state = State::Normal;
  bool _held = false;
  float _pressed = 0;     // where the face is: 0 at rest, 1 down
  Ref<GroupFade> _given;  // draws it there
  TaskHandle _motion;

  BOOST_DESCRIBE_NESTED_ENUM(State, Normal, Pressed, Off)
  BOOST_DESCRIBE_CLASS(Control, (Component), (SetInteractable, stateChanged), (),
                       (_interactable, _normalLook, _pressedLook, _offLook, _face, _pressOffset,
                        _pressScale, _pressTime, _releaseTime))
};

/// How the text or the picture beside it looks while the control around it is off or chosen:
/// another text style, another colour, another size. What is left out stays as it is, and what
/// others show there, like a price in red, comes back afterwards.
class ControlStyle : public Component {
 public:
  void Show(const Control& control);

 private:
  std::string _off, _chosen;
  Color _offColor{0, 0, 0, 0}, _chosenColor{0, 0, 0, 0};
  float _chosenScale = 1;

  // What it shows now, if anything, and what it took the place of.
  std::string _shownStyle, _restStyle;
  Color _shownColor{0, 0, 0, 0}, _restColor;

  BOOST_DESCRIBE_CLASS(ControlStyle, (Component), (), (),
                       (_off, _chosen, _offColor, _chosenColor, _chosenScale))
};

/// Does something when it is tapped: `clicked`.
class Button : public Control, public ClickHandler {
 public:
  Event<> clicked;

  void OnPointerClick(PointerEvent& event) override;

 private:
  BOOST_DESCRIBE_CLASS(Button, (Control), (clicked), (), ())
};

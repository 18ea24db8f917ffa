#pragma once

#include "engine/scene/Event.h"
#include "engine/ui/touch/Pointer.h"

class ScrollView;

// Small things between controls and those who listen to them.

/// Makes anything that isn't a button tappable: `OnClick`.
class ClickListener : public Component, public ClickHandler {
 public:
  Event<PointerEvent&> OnClick;

  void OnPointerClick(PointerEvent& event) override { OnClick.Raise(event); }

 private:
  BOOST_DESCRIBE_CLASS(ClickListener, (Component), (OnClick), (), ())
};

/// Lets a template answer the two values of a toggle differently: `"changed":
/// "BoolEvents.OnBoolEvent"`.
class BoolEvents : public Component {
 public:
  Event<> OnTrue;
  Event<> OnFalse;

  void OnBoolEvent(bool value) { (value ? OnTrue : OnFalse).Raise(); }

 private:
  BOOST_DESCRIBE_CLASS(BoolEvents, (Component), (OnTrue, OnFalse, OnBoolEvent), (), ())
};

/// On a dropdown's list, which exists only while it is open: the arrow is turned over for as long.
class OnDropdownOpenClose : public Component {
 public:
  void Enabled() override { TurnArrow(-1); }
  void Disabled() override { TurnArrow(1); }

 private:
  void TurnArrow(float scaleY);

  Ref<Rect> arrow = MayBeMissing;

  BOOST_DESCRIBE_CLASS(OnDropdownOpenClose, (Component), (), (), (arrow))
};

/// Lets the mouse wheel scroll a view from over an input field: by default, the one around it.
class TMPInputFieldScrollBypass : public Component, public WheelHandler {
 public:
  void OnScroll(PointerEvent& event) override;

 private:
  Ref<ScrollView> _scrollRect = MayBeMissing;

  BOOST_DESCRIBE_CLASS(TMPInputFieldScrollBypass, (Component), (), (), (_scrollRect))
};

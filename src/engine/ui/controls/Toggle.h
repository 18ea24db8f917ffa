#pragma once

#include <vector>

#include "engine/ui/controls/Control.h"

class ToggleGroup;

/// Something that is on or off: a switch, a check box, a tab. In a group, the one that is switched
/// on switches the others off first; their "off" is heard before its "on".
class Toggle : public Control, public ClickHandler {
 public:
  bool IsOn() const { return _on; }
  /// Tells nobody when it is so already. In a group that always has one on, that one stays on.
  void SetOn(bool on) { Set(on, Tell::Listeners); }
  void SetOnSilently(bool on) { Set(on, Tell::Nobody); }
  Event<bool> changed;

  void SetGroup(Ref<ToggleGroup> group);

  void OnPointerClick(PointerEvent& event) override;
  void Created() override;
  void Enabled() override;
  void Disabled() override;

 private:
  friend class ToggleGroup;
  enum class Tell { Listeners, Nobody };
  bool IsChosen() const override { return _on; }
  void Set(bool on, Tell whom);
  void Show();
  Task MoveKnob();

  bool _on = false;
  Ref<ToggleGroup> _group = MayBeMissing;
  // Shown while it is on, or off.
  Ref<Object> _whenOn = MayBeMissing;
  Ref<Object> _whenOff = MayBeMissing;
  // What slides when it is switched, and how far it is then from its place.
  Ref<Rect> _knob = MayBeMissing;
  Vec2 _knobTravel;
  Seconds _knobTime = 0.12;

  float _shown = 0;  // where the knob is
  Vec2 _knobRest;
  bool _knobKnown = false;
  TaskHandle _motion;

  BOOST_DESCRIBE_CLASS(Toggle, (Control), (changed, SetOn, SetGroup), (),
                       (_on, _group, _whenOn, _whenOff, _knob, _knobTravel, _knobTime))
};

/// Toggles of which at most one is on: those that name it, and those directly below it.
class ToggleGroup : public Component {
 public:
  /// The one that is on, or null.
  Toggle* Active() const;
  bool AllowsAllOff() const { return _allowAllOff; }
  void SetAllowAllOff(bool allow) { _allowAllOff = allow; }
  /// Switches all off, whether it is allowed or not; each tells its listeners.
  void SetAllOff();
  /// A finger switches another one on; none of them knows it yet.
  Event<Toggle&> tapped;

 private:
  friend class Toggle;
  void SwitchOthersOff(Toggle& active, Toggle::Tell whom);

  bool _allowAllOff = false;
  std::vector<Ref<Toggle>> _toggles;  // those that are active

  BOOST_DESCRIBE_CLASS(ToggleGroup, (Component), (SetAllowAllOff, SetAllOff), (), (_allowAllOff))
};

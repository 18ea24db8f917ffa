#pragma once

#include <string>

#include "engine/scene/Component.h"

class Animator;
class Text;
class Toggle;

/// A toggle whose look is an animation: its states "on" and "off" depend on "IsOn". Without
/// references in the template, the toggle and the animator beside it are meant.
class UIToggleAnimated : public Component {
 public:
  void Enabled() override;

  virtual void UpdateToggleValue();

 protected:
  Ref<Toggle> _toggle = MayBeMissing;
  Ref<Animator> _animator = MayBeMissing;

 private:
  void ToggleValueChanged() { UpdateToggleValue(); }

  BOOST_DESCRIBE_CLASS(UIToggleAnimated, (Component), (UpdateToggleValue), (_toggle, _animator), ())
};

/// A switch with "on" and "off" written on it: the word for its present state stands out.
class StyleKitOnOffToggle : public UIToggleAnimated {
 public:
  void UpdateToggleValue() override;

 private:
  // Text styles, for their outline and shadow.
  std::string onMaterial;
  std::string offMaterial;
  Ref<Text> onText = MayBeMissing;
  Ref<Text> offText = MayBeMissing;

  BOOST_DESCRIBE_CLASS(StyleKitOnOffToggle, (UIToggleAnimated), (), (),
                       (onMaterial, offMaterial, onText, offText))
};

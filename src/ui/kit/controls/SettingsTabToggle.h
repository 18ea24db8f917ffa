#pragma once

#include "engine/scene/Component.h"

class Image;
class Toggle;

/// A tab of the settings: the plate behind the chosen one fades in.
class SettingsTabToggle : public Component {
 public:
  void Created() override;

  ::Toggle* Toggle() const { return _toggle.Get(); }
  void SetToggle(bool isOn);

 private:
  void ShowBacking(bool on);

  Ref<Image> _selectedBacking = MayBeMissing;
  Ref<::Toggle> _toggle = MayBeMissing;

  bool _isOn = false;

  BOOST_DESCRIBE_CLASS(SettingsTabToggle, (Component), (SetToggle), (), (_selectedBacking, _toggle))
};

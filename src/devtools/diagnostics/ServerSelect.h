#pragma once

#include <optional>
#include <string>

#include "core/settings/ServerLocation.h"
#include "engine/scene/Component.h"

class Button;
class InputField;
class Text;
class Toggle;

/// Lets testers choose the game server that the next connection goes to. Only shown with `--dev`.
class ServerSelect : public Component {
 public:
  void Created() override;
  void Started() override;

  // The template's controls.
  void OnOptionsClicked();
  void OnDevToggled() { Choose(_devToggle); }
  void OnStagingToggled() { Choose(_stagingToggle); }
  void OnProdToggled() { Choose(_prodToggle); }
  void OnCustomToggled() { Choose(_customToggle); }
  void OnValueChanged(const std::string& text);

  /// With the scheme and the port of a game server, where they are missing; none for what can't be
  /// an address.
  static std::optional<std::string> CompleteAddress(std::string text);

 private:
  void Choose(const Ref<Toggle>& chosen);
  void UpdateLabels();
  void UpdateDestinationUrl();
  void StoreChoice();

  // Set in the template.
  Ref<Button> _options;
  Ref<Object> _optionsDialog;
  Ref<Text> _devLabel, _stagingLabel, _prodLabel, _branchLabel, _customLabel;
  Ref<Toggle> _devToggle, _stagingToggle, _prodToggle, _branchToggle, _customToggle;
  Ref<InputField> _customServerInputField;

  eServerLocation _chosen = eServerLocation::None;

  BOOST_DESCRIBE_CLASS(ServerSelect, (Component),
                       (OnOptionsClicked, OnDevToggled, OnStagingToggled, OnProdToggled,
                        OnCustomToggled, OnValueChanged),
                       (),
                       (_options, _optionsDialog, _devLabel, _stagingLabel, _prodLabel,
                        _branchLabel, _customLabel, _devToggle, _stagingToggle, _prodToggle,
                        _branchToggle, _customToggle, _customServerInputField))
};

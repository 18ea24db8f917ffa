#pragma once

#include <string_view>
#include <vector>

#include "core/scenes/CoversMenu.h"
#include "engine/scene/Component.h"
#include "modes/practice/OptionButtons.h"

class OverlayScreen;
class Toggle;
struct DeckValidationFailed;

/// What practice and friend matches have in common: an overlay on which the player chooses a mode
/// and the turn timer. Each choice is remembered for the next time.
class OptionsPayload : public Component, public ICoversMenu {
 public:
  void Created() override;

  void Close() override;
  void SetMode(GameMode mode, Animated animated);

 protected:
  OptionsPayload(std::string_view modeKey, std::string_view timerKey)
      : _modeKey(modeKey), _timerKey(timerKey) {}

  /// Shows what was chosen last time.
  void RestoreChoices();
  GameMode StoredMode() const;

  // Set in the template.
  std::vector<Ref<MatchOptionsModeButton>> _gameModeButtons;
  Ref<Toggle> _timerToggle;
  Ref<OverlayScreen> _screen;

 private:
  void OnDeckValidationFailed(const DeckValidationFailed&) { Close(); }

  std::string_view _modeKey, _timerKey;

  BOOST_DESCRIBE_CLASS(OptionsPayload, (Component), (Close),
                       (_gameModeButtons, _timerToggle, _screen), ())
};

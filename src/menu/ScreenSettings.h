#pragma once

#include "engine/scene/Component.h"

class AccountSettings;
class AppState;
class OverlayScreen;

/// The settings: the player's account.
class ScreenSettings : public Component {
 public:
  /// Opens it, with what holds now.
  void Initialize();
  void Close();

  /// Takes over what the player has chosen: fast frames, or a battery that lasts.
  static void ApplyHighPerformanceState(const AppState& inAppState);

 private:
  // Set in the template.
  Ref<OverlayScreen> _screen;
  Ref<AccountSettings> AccountContent;

  BOOST_DESCRIBE_CLASS(ScreenSettings, (Component), (Close), (), (_screen, AccountContent))
};

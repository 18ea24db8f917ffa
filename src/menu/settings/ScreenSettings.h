#pragma once

#include <string>
#include <vector>

#include "core/scenes/CoversMenu.h"
#include "engine/draw/Sprite.h"
#include "engine/scene/Component.h"

class AccountSettings;
class AppState;
class GroupFade;
class OverlayScreen;
class SettingsTabToggle;
class Toggle;

/// The settings, on two tabs. The general one has sound, frame rate and language, which hold at
/// once and are remembered, and the ways to the community, creator codes, bug reports and the
/// credits. The other is about the player's account.
class ScreenSettings : public Component, public ICoversMenu {
 public:
  /// Opens it on the general tab.
  void Initialize();
  void Close() override;

  /// Takes over what the player has chosen: fast frames, or a battery that lasts.
  static void ApplyHighPerformanceState(const AppState& inAppState);

  void OnMusicToggled(bool isEnabled);
  void OnSoundToggled(bool isEnabled);
  void OnDialogToggled(bool isEnabled);
  void OnHighPerformanceToggled(bool isEnabled);
  void ShowGeneralTab(bool isGeneral);
  void OnClickJoinCommunity();
  void OnClickCreatorCode();
  void OnClickReportABug();
  void OnClickCredits();

  void Created() override;

 private:
  // Set in the template.
  Ref<OverlayScreen> _screen;
  Ref<Toggle> ToggleMusic, ToggleSound, ToggleDialog, ToggleBatterySaver;
  Ref<SettingsTabToggle> NavigationGeneral, NavigationAccount;
  Ref<AccountSettings> AccountContent;
  Ref<GroupFade> GeneralContentGroup, AccountContentGroup;
  std::vector<std::string> _credits;  // one a line

  BOOST_DESCRIBE_CLASS(ScreenSettings, (Component),
                       (Close, OnMusicToggled, OnSoundToggled, OnDialogToggled,
                        OnHighPerformanceToggled, ShowGeneralTab, OnClickJoinCommunity,
                        OnClickCreatorCode, OnClickReportABug, OnClickCredits),
                       (),
                       (_screen, ToggleMusic, ToggleSound, ToggleDialog, ToggleBatterySaver,
                        NavigationGeneral, NavigationAccount, AccountContent, GeneralContentGroup,
                        AccountContentGroup, _credits))
};

/// Fills the dropdown beside it with the game's languages, and switches to the one that is chosen
/// there.
class SettingsLocalizationDropdown : public Component {
 public:
  struct LanguageOption {
    std::string Locale;
    ::Sprite Sprite;
    BOOST_DESCRIBE_CLASS(LanguageOption, (), (Locale, Sprite), (), ())
  };

  void ChangeLocale(int option);

  void Started() override;

 private:
  Task ListLanguages();

  std::vector<LanguageOption> _optionInfo;  // a language that is missing here has no flag

  BOOST_DESCRIBE_CLASS(SettingsLocalizationDropdown, (Component), (), (), (_optionInfo))
};

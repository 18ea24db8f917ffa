/*
 * Runs the settings screen with its general and account tabs, and the language dropdown. Created
 * brings the toggles in line with the stored state, then Initialize opens the screen on the
 * general tab. A toggle's change goes straight to the audio service or AppState, with no separate
 * step to save. Close destroys the object, whereas the ways to the credits and the bug report only
 * hide it.
 */
#include "menu/settings/ScreenSettings.h"

#include "core/ShowPopup.h"
#include "core/analytics/AnalyticsWrapper.h"
#include "core/audio/AudioManagerService.h"
#include "core/scenes/ScreenManager.h"
#include "core/settings/Settings.h"
#include "core/state/AppState.h"
#include "engine/Log.h"
#include "engine/debug/DebugPanel.h"
#include "engine/device/Device.h"
#include "engine/device/Texts.h"
#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/controls/Dropdown.h"
#include "engine/ui/controls/Toggle.h"
#include "menu/account/AccountSettings.h"
#include "menu/small/ScreenCreatorCode.h"
#include "ui/kit/controls/SettingsTabToggle.h"
#include "ui/popups/PopUpScreen.h"
#include "ui/screens/OverlayScreen.h"

REGISTER_RECORD(SettingsLocalizationDropdown::LanguageOption);
REGISTER_COMPONENT(ScreenSettings);
REGISTER_COMPONENT(SettingsLocalizationDropdown);

namespace {
constexpr const char* HighPerformanceEnabledPrefKey = "HighPerformanceMode";

// Runs from the button of the credits pop-up, which is why it is that pop-up that shows the next
// one.
void ShowLicences(PopUp& credits) {
  auto licences = std::make_shared<Popup>();
  licences->Title = "Licences";
  licences->PayloadPrefabKey = "Menu/Settings/Licences";
  licences->Data = {.CloseButton = true, .Scrollable = true, .AllowFullWidth = true};
  ShowPopup(credits, licences);
}
}  // namespace

void ScreenSettings::ApplyHighPerformanceState(const AppState& inAppState) {
  // A player who has never touched the toggle gets the slower mode: 30 frames without vertical
  // sync.
  const bool isFast = inAppState.GetStateVariable(HighPerformanceEnabledPrefKey, false);
  DisplaySettings& display = Device::Current().display;
  display.frameRate = isFast ? 60 : 30;
  display.verticalSync = isFast;
  LogInfo("High Performance: {}. Setting target fps to {} and vsync to {}",
          isFast ? "True" : "False", display.frameRate, int(display.verticalSync));
}

void ScreenSettings::Created() {
  const auto* audio = GetService<AudioManagerService>();
  // Set silently, since these calls only show what is stored and shouldn't run the handlers that
  // write it.
  ToggleMusic->SetOnSilently(audio->IsMusicEnabled());
  ToggleSound->SetOnSilently(audio->IsSFXEnabled());
  ToggleDialog->SetOnSilently(audio->IsVOEnabled());
  // On means high performance here: the toggle takes the stored value as it is, not reversed.
  ToggleBatterySaver->SetOnSilently(
      GetService<AppState>()->GetStateVariable(HighPerformanceEnabledPrefKey, false));
  // The silent call above leaves the display as it was, so the stored mode is applied here. It
  // also writes the same value back.
  OnHighPerformanceToggled(ToggleBatterySaver->IsOn());
}

void ScreenSettings::Initialize() {
  // OnClickReportABug leaves the object switched off.
  GetObject().SetActive(true);
  NavigationGeneral->SetToggle(true);
  NavigationAccount->SetToggle(false);
  AccountContent->Initialize(
      [self = Ref<ScreenSettings>(*this)] {
        if (self) self->Close();
      },
      true);
  ShowGeneralTab(true);
  _screen->Open();
}

void ScreenSettings::Close() {
  // Destroyed only once the closing is done, or the screen would vanish in the middle of it.
  _screen->Close([this] { GetObject().Destroy(); });
}

// Both groups stay active and differ only in their fade. The hidden one must give up touches too,
// or it could catch taps meant for the other.
void ScreenSettings::ShowGeneralTab(bool isGeneral) {
  const auto show = [](GroupFade& group, bool shown) {
    group.SetAlpha(shown ? 1 : 0);
    group.SetInteractable(shown);
    group.SetBlocksTouches(shown);
  };
  show(*GeneralContentGroup, isGeneral);
  show(*AccountContentGroup, !isGeneral);
}

void ScreenSettings::OnMusicToggled(bool isEnabled) {
  GetService<AudioManagerService>()->SetMusicEnabled(isEnabled, true);
}

void ScreenSettings::OnSoundToggled(bool isEnabled) {
  GetService<AudioManagerService>()->SetSfxEnabled(isEnabled, true);
}

void ScreenSettings::OnDialogToggled(bool isEnabled) {
  GetService<AudioManagerService>()->SetVoEnabled(isEnabled, true);
}

void ScreenSettings::OnHighPerformanceToggled(bool isEnabled) {
  AppState& state = *GetService<AppState>();
  state.SetStateVariable(HighPerformanceEnabledPrefKey, isEnabled);
  ApplyHighPerformanceState(state);
}

void ScreenSettings::OnClickJoinCommunity() {
  AnalyticsWrapper::PublishAnalyticsEvent(*this, "tapped_join_community");
  Device::Current().OpenLink(Settings::Current().CommunityUrl);
}

void ScreenSettings::OnClickCreatorCode() {
  GetService<ScreenManager>()->Get<ScreenCreatorCode>(&ScreenCreatorCode::Open);
}

void ScreenSettings::OnClickReportABug() {
  GetObject().SetActive(false);
  DebugPanel::Of(GetWorld()).Open(DebugPanel::Tab::BugReport);
}

void ScreenSettings::OnClickCredits() {
  _screen->Close();  // it fades as the credits come up: the menu between them would flash
  std::string names;
  // The line break goes in front of a name, and not before the first: A and B become A, break, B.
  for (const std::string& line : _credits) names += (names.empty() ? "" : "\n") + Texts::Say(line);
  ShowPopup(*this, "Game Makers",
            {.BodyText = "<size=65%>" + names + "</size>",
             .ButtonTexts = {"Licences"},
             .CloseButton = true,
             .Scrollable = true,
             .ButtonActions = {&ShowLicences}});
}

void SettingsLocalizationDropdown::Started() {
  Run(ListLanguages());
}

Task SettingsLocalizationDropdown::ListLanguages() {
  // The languages and the selected one are read below, so the texts have to be ready first.
  co_await Texts::Ready();
  std::vector<Dropdown::Option> options;
  int selected = 0;
  for (const Texts::Language& language : Texts::Languages()) {
    // Taken before the option is added, so the size is the index it is about to get: with two
    // options in the list, the third language has index 2.
    if (language.code == Texts::Selected().code) selected = int(options.size());
    // A language without an entry in _optionInfo is still offered, just without a flag.
    const auto flag = std::ranges::find(_optionInfo, language.code, &LanguageOption::Locale);
    options.push_back({language.name, flag == _optionInfo.end() ? Sprite() : flag->Sprite});
  }
  Dropdown& dropdown = *Get<Dropdown>();
  dropdown.SetOptions(std::move(options));
  // The options have to be there before one can be selected. The handler is added last, so that
  // filling the list doesn't change the language.
  dropdown.SetValueSilently(selected);
  dropdown.changed.Add(this, &SettingsLocalizationDropdown::ChangeLocale);
}

void SettingsLocalizationDropdown::ChangeLocale(int option) {
  // The option's index is used on Texts::Languages() directly, so ListLanguages must keep that
  // order and leave no language out.
  Texts::Select(Texts::Languages().at(size_t(option)).code);
}

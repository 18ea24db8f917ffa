#include "menu/ScreenSettings.h"

#include "core/scenes/TrailerPlaying.h"
#include "core/state/AppState.h"
#include "engine/Log.h"
#include "engine/device/Device.h"
#include "engine/reflect/Register.h"
#include "menu/account/AccountSettings.h"
#include "ui/screens/OverlayScreen.h"

REGISTER_COMPONENT(ScreenSettings);

namespace {
constexpr const char* HighPerformanceEnabledPrefKey = "HighPerformanceMode";
}

void ScreenSettings::ApplyHighPerformanceState(const AppState& inAppState) {
  const bool isFast = inAppState.GetStateVariable(HighPerformanceEnabledPrefKey, false);
  DisplaySettings& display = Device::Current().display;
  // The first trailer is smooth in any case.
  display.frameRate = isFast || TrailerPlaying ? 60 : 30;
  display.verticalSync = isFast;
  LogInfo("High Performance: {}. Setting target fps to {} and vsync to {}",
          isFast ? "True" : "False", display.frameRate, int(display.verticalSync));
}

void ScreenSettings::Initialize() {
  GetObject().SetActive(true);
  AccountContent->Initialize(
      [self = Ref<ScreenSettings>(*this)] {
        if (self) self->Close();
      },
      true);
  _screen->Open();
}

void ScreenSettings::Close() {
  _screen->Close([this] { GetObject().Destroy(); });
}

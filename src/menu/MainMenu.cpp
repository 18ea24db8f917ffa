/*
 * Builds the main menu behind a loading screen. CreateMenu runs as one task: it requests the
 * screens, waits until each has arrived or been given up, waits for the connection and its data,
 * and only then arranges the screens and opens the navigation. The cover goes once the sound banks
 * and the synchronous assets are loaded. _screens is the state shared by these steps, and the
 * loading callbacks write into it by position.
 */
#include "menu/MainMenu.h"

#include "core/GameEventDispatcher.h"
#include "core/assets/AssetLoader.h"
#include "core/audio/AudioManagerService.h"
#include "core/state/AppState.h"
#include "data/game/NewsFeedService.h"
#include "engine/Log.h"
#include "engine/assets/Assets.h"
#include "engine/reflect/Register.h"
#include "menu/invitations/ChallengeNotificationScreen.h"
#include "menu/navigation/MainMenuNavigation.h"
#include "menu/settings/ScreenSettings.h"
#include "net/NetworkedConnection.h"
#include "net/playback/Player.h"
#include "net/presence/OutOfOrder.h"
#include "net/presence/PresenceManager.h"
#include "progression/journey/DivudaMap.h"
#include "progression/unlocks/SplashScreens.h"
#include "protocol/session/LoadingScreenCommands.h"

REGISTER_COMPONENT(MainMenu);

void MainMenu::Started() {
  Run(CreateMenu());
}

void MainMenu::Disabled() {
  // The menu may go before CreateMenu reaches its own hide command, and the cover it asked for
  // must not outlast it.
  DispatchEvent(HideLoadingScreenCommand{*this});
}

Task MainMenu::CreateMenu() {
  DispatchEvent(ShowLoadingScreenCommand{*this, LoadingStyle::Splash, {}});
  ScreenSettings::ApplyHighPerformanceState(*GetService<AppState>());

  GetService<SplashScreens>();  // listens from now on
  // Unloading comes before the requests, so that it can't touch the screens asked for below.
  GetService<ScreenManager>()->Unload();
  // Each entry gives the type, the place among the siblings and whether the screen starts active.
  // That place is not the position in this list: the last entry has position 2 but sibling index
  // 4. The navigation starts inactive, since OpenNavigation switches it on later.
  _screens = {{&ComponentType::Of<DivudaMap>(), 1, false},
              {&ComponentType::Of<MainMenuNavigation>(), 2, false},
              {&ComponentType::Of<ChallengeNotificationScreen>(), 4, true}};
  // The list is complete before the first request, because the callbacks find their entry by its
  // index.
  for (size_t i = 0; i < _screens.size(); ++i) RequestScreen(i);
  LogInfo("[Menu] <-- Creating screens");
  // A screen given up counts as done here, otherwise one failed load would keep the player behind
  // the cover for good.
  co_await Until([this] {
    return std::ranges::all_of(
        _screens, [](const ScreenOptions& each) { return each.Screen || each.isMissing; });
  });
  LogInfo("[Menu] --> Creating screens");

  const auto* connection = GetService<NetworkedConnection>();
  co_await WaitOn("connection", Until([connection] { return !connection->IsConnecting(); }));
  co_await WaitOn("database load", connection->Settled());

  for (const ScreenOptions& each : _screens) InitializeScreen(each);
  OpenNavigation();
  // Drops the side that a match may have left behind, as currentId is also read outside of
  // commands.
  GetService<Player>()->currentId = PlayerId::Null;

  const auto* audio = GetService<AudioManagerService>();
  LogInfo("[Menu] --> Waiting on master sound bank");
  co_await Until([audio] { return !audio->IsAnyBankLoading(); });
  LogInfo("[Menu] <-- Waiting on master sound bank");
  // The rest comes while he plays.
  co_await Until([assets = GetService<AssetLoader>()] {
    return std::ranges::none_of(assets->AssetLoadTracking,
                                [](const auto& each) { return each.second.Synchronous; });
  });

  DispatchEvent(HideLoadingScreenCommand{*this});
  _isReady = true;
}

Task MainMenu::WaitOn(const char* what, Until condition) {
  // A wait that is already over leaves no trace in the log, so the two messages mark only real
  // delays.
  if (condition.Over()) co_return;
  LogInfo("[Menu] --> Waiting on {}", what);
  co_await condition;
  LogInfo("[Menu] <-- Waiting on {}", what);
}

void MainMenu::RequestScreen(size_t index) {
  ScreenOptions& options = _screens[index];
  ++options.attempts;
  // The answer may come after the menu has gone, so both callbacks hold a Ref and test it before
  // they touch the list.
  GetService<ScreenManager>()->Get(*options.type,
                                   [self = Ref<MainMenu>(*this), index](Component& screen) {
                                     if (self) self->_screens[index].Screen = screen;
                                   },
                                   {.OnFailed = [self = Ref<MainMenu>(*this), index] {
                                     if (!self) return;
                                     ScreenOptions& failed = self->_screens[index];
                                     LogError("[MainMenu] {} can't be loaded", failed.type->name);
                                     // The attempt was counted before the request: the first
                                     // failure finds 1 and tries again, the second finds 2 and
                                     // marks the screen as missing, which releases the wait in
                                     // CreateMenu.
                                     if (failed.attempts < 2) {
                                       self->RequestScreen(index);
                                     } else {
                                       failed.isMissing = true;
                                     }
                                   }});
}

void MainMenu::InitializeScreen(const ScreenOptions& options) {
  // A screen given up after its second attempt arrives here empty; it is logged, and the others
  // are still set up.
  if (!options.Screen) {
    return LogError("[MainMenu] initializeScreen was provided a null screen for index={}",
                    options.Index);
  }
  Object& screen = options.Screen->GetObject();
  screen.SetActive(options.StartsActive);
  screen.SetSiblingIndex(options.Index);
}

void MainMenu::OpenNavigation() {
  Assets::BeginTrial();  // until it has started
  const auto open = [](MainMenuNavigation& navigation) { navigation.GetObject().SetActive(true); };
  // The menu can open without the other screens, but not without its navigation, so only this
  // one's absence brings up a pop-up.
  if (!GetService<ScreenManager>()->TryGet<MainMenuNavigation>(open)) TellThatMenuIsMissing();
}

void MainMenu::TellThatMenuIsMissing() {
  auto popup = OutOfOrderPopup();
  popup->Data.ButtonActions = {
      [presence = Ref<PresenceManager>(GetService<PresenceManager>())](PopUp&) {
        // The button asks for the main menu scene once more. The pop-up holds only a Ref to the
        // manager, hence the test when it is pressed.
        if (presence) presence->Transition(PresenceManager::MainMenuSceneInfo);
      }};
  GetService<NewsFeedService>()->ShowArticle(std::move(popup));
}

#include "app/CorvalenBootstrapper.h"

#include "core/ConnectionTracker.h"
#include "core/GameEventDispatcher.h"
#include "core/IdentityClient.h"
#include "core/analytics/AnalyticsWrapper.h"
#include "core/assets/AssetLoader.h"
#include "core/assets/LowMemoryService.h"
#include "core/audio/AudioManagerService.h"
#include "core/scenes/TrailerPlaying.h"
#include "core/settings/ServerEnvironment.h"
#include "core/state/AppState.h"
#include "core/state/DeviceIdentifier.h"
#include "core/state/StateKeys.h"
#include "data/DatabaseLoader.h"
#include "data/game/NewsFeedService.h"
#include "devtools/diagnostics/BuildManifestText.h"
#include "devtools/diagnostics/FPSCounter.h"
#include "devtools/diagnostics/NetMonitor.h"
#include "devtools/panel/DebugPanelSetUp.h"
#include "engine/Log.h"
#include "engine/assets/Assets.h"
#include "engine/device/Device.h"
#include "engine/device/Format.h"
#include "engine/motion/Animator.h"
#include "engine/reflect/Register.h"
#include "engine/ui/UiRoot.h"
#include "engine/ui/controls/Control.h"
#include "menu/LevelUps.h"
#include "menu/settings/ScreenSettings.h"
#include "net/NetworkedConnection.h"
#include "net/RPCService.h"
#include "net/playback/Player.h"
#include "net/presence/PresenceManager.h"
#include "net/signin/AuthService.h"
#include "protocol/session/LoadingScreenCommands.h"
#include "ui/loading/AssetLoaderWidget.h"

REGISTER_COMPONENT(CorvalenBootstrapper);

namespace {
// Shorter than the connection waits for a player.
constexpr Seconds kPauseBetweenSignIns = 5;

/// However it ends: whoever says nothing is given up like a silent server.
template <class T>
Until Answered(Future<T> question) {
  return Until([question, patience = Pause(RPCService::kTimeout)]() mutable {
    return question.Ended() || patience.Over();
  });
}
}  // namespace

void CorvalenBootstrapper::Started() {
  Run(InitializeBootstrap());
}

Task CorvalenBootstrapper::InitializeBootstrap() {
  LogInfo("CorvalenBootstrapper:Start");
  Report(AnalyticsWrapper::BootstrapStart);
  CrashReportOptionsConfiguration::Configure(*Device::Current().crashReports);
  Device::Current().crashReports->SetCapture(!Device::Current().application.inEditor);
  SetUpDebugPanel();
  CreateDiagnostics();

  const bool isFirstRun = !PrefsExtended::GetBool(StateKeys::kHasSeenTrailer, false);
  if (isFirstRun) BeginTrailer();
  LoadGameInstances();
  _game->DispatchEvent(ShowLoadingScreenCommand{*this, LoadingStyle::Splash, {}});
  // There is a game, which will look for newer content: that can mend whatever else is wrong.
  Assets::EndTrial();
  co_await LoadIdentityProvider();
  PreInitCoreServices(isFirstRun);
  LogIn();
}

void CorvalenBootstrapper::CreateDiagnostics() {
  const eServerLocation location = ServerLocationInitializer::DefaultDeviceServerLocation();
  const bool isProduction = location == eServerLocation::RemoteProd;
  const bool isStaging = location == eServerLocation::RemoteStaging;
  BuildManifestText::Create();
  FPSCounter::Create(!isProduction && !isStaging && !Device::Current().application.inEditor);
  NetMonitor::Create(!isProduction);
}

void CorvalenBootstrapper::BeginTrailer() {
  _trailer->SetActive(true);
  Report(AnalyticsWrapper::TrailerStart);
  // A start that is broken off doesn't show it again.
  PrefsExtended::SetBool(StateKeys::kHasSeenTrailer, true);
  Device::Current().preferences.Flush();
  _trailerSkip->GetObject().SetActive(true);
  TrailerPlaying = true;
}

void CorvalenBootstrapper::OnTrailerFinished() {
  EndTrailer(AnalyticsWrapper::TrailerFinish);
}

void CorvalenBootstrapper::OnTrailerSkipped() {
  // The sound listener belongs to the game, so nothing in this scene is heard: the game plays the
  // tap.
  _game->GetService<AudioManagerService>()->Play("event:/UI/Generic Tap");
  EndTrailer(AnalyticsWrapper::TrailerSkip);
}

void CorvalenBootstrapper::EndTrailer(const char* analyticsEvent) {
  if (!std::exchange(TrailerPlaying, false)) return;
  Report(analyticsEvent);
  _assetLoaderWidget->Unbind();
  _trailerSkip->GetObject().SetActive(false);
  _trailer->Get<Animator>()->Trigger("Over");
  ScreenSettings::ApplyHighPerformanceState(*_game->GetService<AppState>());
}

void CorvalenBootstrapper::OnTrailerGone() {
  _trailer->SetActive(false);
  HideTrailerScreens();
}

void CorvalenBootstrapper::HideTrailerScreens() {
  for (UiRoot* root : GetObject().FindAll<UiRoot>()) root->GetObject().SetActive(false);
}

void CorvalenBootstrapper::LoadGameInstances() {
  Report("bootstrap_load_game_instance");
  _game = Instantiate(_gameInstanceTemplate, nullptr,
                      [](GameContainer& game) { game.GetObject().SetName("GameInstance_0"); });
  ScreenSettings::ApplyHighPerformanceState(*_game->GetService<AppState>());
  // Only the first audio service is heard, so it is made before a tap in this scene can make
  // another. Also, the table of sounds takes some frames to load, and the first scene asks for
  // sounds at once.
  _game->GetService<AudioManagerService>();
}

Task CorvalenBootstrapper::LoadIdentityProvider() {
  Device& device = Device::Current();
  LogInfo("CorvalenBootstrapper: checking what the identity provider needs");
  Report("bootstrap_load_identity_provider");
  const Future<std::string> dependencies = device.identity->CheckDependencies();
  co_await Answered(dependencies);
  if (!dependencies.Succeeded() || dependencies.Value() != "available") {
    LogError("the identity provider lacks something on this device: {}",
             dependencies.Succeeded() ? dependencies.Value() : "the check failed");
    LogError("updating the device's Google Play services may help");
    co_return;
  }
  LogInfo("the identity provider is loaded for {}", device.application.identifier);
  device.appAnalytics->SetCollection(true);

  LogInfo("CorvalenBootstrapper:Load before instance creation {}",
          Format::Date(DateTime::Now(), "yyyy-MM-dd HH:mm:ss"));
  Report("bootstrap_load_cloud_services");
  const Future<void> services = device.StartCloudServices();
  co_await Answered(services);
  if (services.Status() == Outcome::Failed) {
    LogError("the platform's cloud services didn't start: {}", services.Error());
    Report("bootstrap_load_cloud_services_error");
  }
}

void CorvalenBootstrapper::PreInitCoreServices(bool isFirstRun) {
  const Ref<AssetLoader> assets = _game->GetService<AssetLoader>();
  const std::vector<std::string> all{AssetLoader::assetLabelASAP, AssetLoader::assetLabelSecondary};
  if (isFirstRun) {
    _assetLoaderWidget->BindToGameInstance(*_game);
    assets->PrepareAssetCache({AssetLoader::assetLabelASAP}, true,
                              [assets, all] { assets->PrepareAssetCache(all, false); });
  } else {
    assets->PrepareAssetCache(all, true);
    HideTrailerScreens();
  }
  _game->GetService<Player>();
  _game->GetService<DeviceIdentifier>();
  _game->GetService<ConnectionTracker>();
  _game->GetService<PresenceManager>();
  _game->GetService<LowMemoryService>();
  _game->GetService<NewsFeedService>();
  // The connection looks for it when a session begins.
  _game->GetService<DatabaseLoader>();
  _game->GetService<LevelUps>();
}

void CorvalenBootstrapper::LogIn() {
  // Most players go to the main menu: its pictures are read while the connection opens.
  for (const char* key :
       {"SceneContainers/MainMenuMapScene", "Screens/DivudaMap", "Screens/MainMenuNavigation"}) {
    _menu.push_back(Assets::Load<TemplateFile>(key));
  }
  Run(SignIn());
  Run(DestroyBootstrapper());
}

Task CorvalenBootstrapper::SignIn() {
  auto* identity = _game->GetService<IdentityClient>();
  auto* connection = _game->GetService<NetworkedConnection>();
  connection->ToggleAutoConnect(false);
  if (identity->User()) {
    LogInfo("the player is signed in: {}", identity->GetIdentityUserID());
    Report("connect_has_identity_user");
  } else if (AppState::GetGlobalStateVariable(StateKeys::kLoadIntoLoginScreen, false)) {
    // He has logged out and hasn't chosen yet how to play on: the login screen asks him.
    connection->ResetConnection(SceneLoader::kConnSceneName, eResetConnectionReason::LogOut);
    co_return;
  } else {
    Report("connect_create_identity_user");
  }
  // It waits for a player, and tells him when that takes long.
  connection->ToggleAutoConnect(true);
  while (!identity->User()) {
    co_await _game->GetService<AuthService>()->SignInAsGuest();
    if (!identity->User()) co_await Pause(kPauseBetweenSignIns, Pause::Clock::Real);
  }
}

Task CorvalenBootstrapper::DestroyBootstrapper() {
  const auto isOver = [this] { return !_trailer->IsActive(); };
  const auto isSomewhere = [scenes = _game->GetService<SceneLoader>()] {
    return !scenes->CurrentScene().empty() && !scenes->IsLoading();
  };
  // Behind the trailer the loading screen goes unseen: the game is there when the trailer fades.
  co_await Until([=] { return isOver() || isSomewhere(); });
  if (!isOver()) _game->DispatchEvent(HideLoadingScreenCommand{*this});
  co_await Until(isOver);
  co_await EndOfFrame();
  co_await Until(isSomewhere);
  _game->DispatchEvent(HideLoadingScreenCommand{*this});
  GetObject().Destroy();
}

void CorvalenBootstrapper::Report(const char* analyticsEvent) const {
  // Before there is a game, this scene's own root stands in for it.
  const Component& context = _game ? static_cast<const Component&>(*_game) : *this;
  AnalyticsWrapper::PublishAnalyticsEvent(context, analyticsEvent);
}

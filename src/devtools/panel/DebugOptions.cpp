/*
 * Carries out the actions of the game's debug page. Categories names what the panel lists; the
 * methods do the work, either by sending a command to the server or by calling services found in
 * the world. Some act on the first object found, others on one in each running game. The setters
 * store a value and raise PropertyChanged under its listed name; a later button such as
 * SetPlayerScore or PlayCutscene then uses what was stored.
 */
#include "devtools/panel/DebugOptions.h"

#include "core/assets/AssetLoader.h"
#include "core/scenes/SceneLoader.h"
#include "core/scenes/ScreenManager.h"
#include "core/state/AppState.h"
#include "core/state/NewContent.h"
#include "core/state/StateKeys.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "data/missions/MissionsService.h"
#include "data/modes/ArcadeService.h"
#include "data/player/TutorialService.h"
#include "devtools/diagnostics/BuildManifestText.h"
#include "devtools/diagnostics/FPSCounter.h"
#include "engine/device/Device.h"
#include "engine/reflect/Register.h"
#include "menu/navigation/MainMenuNavigation.h"
#include "net/NetworkedConnection.h"
#include "net/presence/PresenceManager.h"
#include "protocol/devtools/DeveloperCommands.h"
#include "shop/cards/CardShopScreen.h"
#include "tutorial/CutsceneService.h"

REGISTER_COMPONENT(DebugOptions);

namespace {
/// One for each game that has made it.
template <class T>
std::vector<T*> Every() {
  return World::Current().FindAll<T>();
}

/// Gives the connection that has sent it, or null.
NetworkedConnection* SendIfConnected(const AnyCommand& command) {
  // The loop ends at the first connection that is up, so with several games running a bot match
  // starts in one of them.
  for (NetworkedConnection* connection : Every<NetworkedConnection>()) {
    if (!connection->IsConnected()) continue;
    connection->SendCommand(command);
    return connection;
  }
  return nullptr;
}

/// The player gets others, which the game has to read.
template <class Service>
void Reassign(const AnyCommand& request) {
  // The reading goes through the connection that sent the request, so it concerns the game whose
  // content was reassigned. If nothing could be sent, nothing is read again either.
  if (auto* connection = SendIfConnected(request)) ReadAgain<Service>(*connection);
}

void SendScore(CheatPlayer whose, int32_t score) {
  if (auto* connection = World::Current().Find<NetworkedConnection>()) {
    connection->SendCommand(CheatSetScoreCommand{.WhichPlayer = whose, .Score = score});
  }
}

/// Without a player there is no menu to go to.
bool IsAnybodySignedIn() {
  return Device::Current().identity->CurrentUser() != nullptr;
}

void OpenCardShop(const Component& game) {
  // Both steps need the navigation screen, so they run in the callback that receives it, with the
  // page opened before the focus event.
  game.GetService<ScreenManager>()->Get<MainMenuNavigation>([](MainMenuNavigation& navigation) {
    navigation.OpenPage(MainMenuNavigation::Page::Shop);
    navigation.DispatchEvent(CardShopScreen::SetFocused{});
  });
}
}  // namespace

void DebugOptions::OnStartup() {
  DebugPanel::Of(World::Current()).AddOptions(Current());
}

DebugOptions& DebugOptions::Current() {
  // The first call makes the page and later ones find it, so values such as the score last as long
  // as its object does.
  auto* page = World::Current().Find<DebugOptions>();
  return page ? *page : Object::Create("DebugOptions").Add<DebugOptions>();
}

std::vector<DebugOptionsPage::Category> DebugOptions::Categories() const {
  // An entry is a method's name, such as "SkipTutorial", or a value's name, such as "Score", which
  // SetScore also passes to PropertyChanged. These are plain strings the compiler can't check, so
  // renaming a member means changing its entry here and in any PropertyChanged call.
  return {
      {"Server Controls",
       {"StartConstructedBotMatch", "StartTeamBuilderBotMatch", "StartBotTournament",
        "ResetDailyMissions", "ResetWeeklyMissions", "ResetArcadeMachines"}},
      {"Client Controls",
       {"ReturnToLoginScreen", "DeleteAllPreferences", "ClearNotifications", "GoToCardShop",
        "OverrideServerURL"}},
      {"Tutorial", {"SkipTutorial", "ResetTutorialAppState"}},
      {"Debug Info", {"ToggleBuildManifestText", "ToggleFpsCounter", "ThrowException"}},
      {"RemoteAssets", {"ClearRemoteAssetCache"}},
      {"Cheats", {"Score", "SetPlayerScore", "SetOpponentScore"}},
      {"Impersonate", {"ImpersonateUserId"}},
      {"Test", {"VendingMachineID", "ActivateVendingMachine", "MissionID", "ClaimMission"}},
      {"Cutscene", {"CutsceneId", "PlayCutscene"}},
  };
}

void DebugOptions::StartConstructedBotMatch() {
  SendIfConnected(BotStartMatchCommand{.Mode = GameMode::Constructed});
}

void DebugOptions::StartTeamBuilderBotMatch() {
  SendIfConnected(BotStartMatchCommand{.Mode = GameMode::TeamBuilder});
}

void DebugOptions::StartBotTournament() {
  SendIfConnected(BotStartTournamentCommand{.Count = 20});
}

void DebugOptions::ResetDailyMissions() {
  Reassign<MissionsService>(ForceReassignMissionsRequest{.DailyMissions = true});
}

void DebugOptions::ResetWeeklyMissions() {
  Reassign<MissionsService>(ForceReassignMissionsRequest{.WeeklyMissions = true});
}

void DebugOptions::ResetArcadeMachines() {
  Reassign<ArcadeService>(ForceReassignArcadeMachinesRequest{});
}

void DebugOptions::ReturnToLoginScreen() {
  if (auto* connection = GetWorld().Find<NetworkedConnection>()) {
    connection->DEBUG_ReturnToConnectionLanding();
  }
}

void DebugOptions::DeleteAllPreferences() {
  // This reaches beyond the page's own settings: the export toggles that CardExporter keeps go
  // too, and they read as on the next time it starts.
  Device::Current().preferences.RemoveAll();
}

void DebugOptions::ClearNotifications() {
  // What counts as new is kept in two places, the unseen cosmetics and the markers by type, so
  // both have to be cleared.
  for (auto* cosmetics : Every<CosmeticDatabaseService>()) {
    cosmetics->DismissUnseenCosmetics(cosmetics->LoadUnseenCosmetics());
  }
  for (auto* markers : Every<NewContentPlayerPreference>()) {
    using enum eNewContentType;
    // The types are listed by hand; a new kind of content keeps its markers until it is added
    // here.
    for (const auto type : {Card, Cosmetic, CardLevel, Professional, JourneyLocation}) {
      markers->RemoveAllRecordsOfType(type);
    }
  }
}

void DebugOptions::GoToCardShop() {
  if (!IsAnybodySignedIn()) return;
  for (NetworkedConnection* connection : Every<NetworkedConnection>()) {
    // A game that is already in the menu opens the shop at once. Any other first quits its match
    // and opens the shop when the menu scene has loaded. That callback holds a plain pointer, so
    // the connection has to outlive the change of scene.
    if (connection->GetService<SceneLoader>()->CurrentScene() == SceneLoader::kMenuSceneName) {
      OpenCardShop(*connection);
      continue;
    }
    connection->GetService<PresenceManager>()->ExitToMainMenu(
        {.inSendMatchQuitCommand = true,
         .inOnPostSceneLoad = [connection] { OpenCardShop(*connection); }});
  }
}

void DebugOptions::SetOverrideServerURL(const std::string& url) {
  _overrideServerURL = url;
  if (url.find("ws://") == url.npos || url.find(":9001") == url.npos) return;
  // The custom location and its address are set before the socket is closed, so that the next
  // attempt to connect finds both in place.
  if (auto* state = GetWorld().Find<AppState>()) {
    state->SetStateVariable(StateKeys::ServerKey, eServerLocation::Custom);
  }
  ServerEnvironment::SetCustomServerAddress(url);
  PropertyChanged.Raise("OverrideServerURL");
  if (auto* connection = GetWorld().Find<NetworkedConnection>()) {
    connection->Debug_CloseSocketToConnectingScreen();
  }
}

void DebugOptions::SkipTutorial() {
  if (!IsAnybodySignedIn()) return;
  // The tutorials are completed before the exit, so the menu is entered with that already done.
  for (auto* tutorials : Every<TutorialService>()) tutorials->DEV_CompleteTutorial();
  for (auto* presence : Every<PresenceManager>()) {
    presence->ExitToMainMenu({.inSendMatchQuitCommand = true});
  }
}

void DebugOptions::ResetTutorialAppState() {
  for (auto* state : Every<AppState>()) state->ResetTutorials();
}

void DebugOptions::ToggleBuildManifestText() {
  auto* manifest = GetWorld().Find<BuildManifestText>();
  if (!manifest) return LogWarning("Failed to locate BuildManifestText component");
  manifest->IsVisible() ? manifest->Hide() : manifest->Show();
}

void DebugOptions::ToggleFpsCounter() {
  if (FPSCounter* counter = FPSCounter::Instance()) counter->ToggleVisible();
}

void DebugOptions::ThrowException() {
  // Nothing here catches it, so it passes to whatever called the method and shows how errors are
  // handled there.
  throw std::runtime_error("Test exception");
}

void DebugOptions::ClearRemoteAssetCache() {
  for (auto* assets : Every<AssetLoader>()) assets->ClearAssetCache();
}

void DebugOptions::SetScore(int32_t score) {
  // Stored before the event, so a listener that reads the score gets the new one. Nothing is sent
  // yet: both score buttons use this number, and without any input they send 20.
  _score = score;
  PropertyChanged.Raise("Score");
}

void DebugOptions::SetPlayerScore() {
  SendScore(CheatPlayer::Player, _score);
}

void DebugOptions::SetOpponentScore() {
  SendScore(CheatPlayer::Opponent, _score);
}

void DebugOptions::SetImpersonateUserId(int32_t userId) {
  _impersonateUserId = userId;
  // No command goes out from here; the id waits in the app state under its key for whoever reads
  // it.
  if (auto* state = GetWorld().Find<AppState>()) {
    state->SetStateVariable(StateKeys::kDEBUGImpersonateUserId, userId);
  }
  PropertyChanged.Raise("ImpersonateUserId");
}

void DebugOptions::SetVendingMachineId(uint32_t machineId) {
  _vendingMachineId = machineId;
  PropertyChanged.Raise("VendingMachineID");
}

void DebugOptions::ActivateVendingMachine() {
  // The id is passed on as it stands, which is 0 until one has been set.
  for (auto* arcade : Every<ArcadeService>()) arcade->ActivateVendingMachine(_vendingMachineId, 0);
}

void DebugOptions::SetCutsceneId(uint32_t cutsceneId) {
  _cutsceneId = cutsceneId;
  PropertyChanged.Raise("CutsceneId");
}

void DebugOptions::PlayCutscene() {
  // Without any input this plays cutscene 1, the starting value, in each game that has the
  // service.
  for (auto* cutscenes : Every<CutsceneService>()) cutscenes->PlayCutscene(_cutsceneId, {});
}

void DebugOptions::SetMissionId(int32_t missionId) {
  _missionId = missionId;
  PropertyChanged.Raise("MissionID");
}

void DebugOptions::ClaimMission() {
  // The claim is made in each game found, with the id last set, or 0.
  for (auto* missions : Every<MissionsService>()) missions->ClaimMission(_missionId);
}

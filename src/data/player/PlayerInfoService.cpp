/*
 * Keeps what the server last said of the player: his profile, open features, training settings and
 * currency unlocks. Requests go out at startup or later through the request methods, and the
 * handlers that `Initialize` registers store the answers. All four must be there before the
 * service counts as loaded. Own and foreign profiles come as the same kind of response, so
 * `OnPlayerStats` has `IsOthers` sort them before it stores anything.
 */
#include "data/player/PlayerInfoService.h"

#include "data/game/FeatureService.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "engine/device/Texts.h"
#include "net/NetworkedConnection.h"
#include "net/playback/Player.h"
#include "protocol/match/GameOver.h"

REGISTER_DATABASE_SERVICE(PlayerInfoService);

void PlayerInfoService::Initialize() {
  Listen(&PlayerInfoService::OnPlayerStats);
  Listen(&PlayerInfoService::OnFeatureUnlocks);
  Listen(&PlayerInfoService::OnTrainingConfig);
  Listen(&PlayerInfoService::OnCurrencyUnlocks);
  Listen(&PlayerInfoService::OnGameOver);
  // Given as a function, since no profile is there yet when the service is initialized. Without
  // the service the name is empty.
  Texts::SetVariable("PlayerName", [player = Ref<PlayerInfoService>(*this)] {
    return player ? player->LocalPlayerInfo().NameAndHash.Name : "";
  });
}

const PlayerInfoAndStats& PlayerInfoService::LocalPlayerInfo() const {
  // Static, because a reference to it is returned and must outlive the call.
  static const PlayerInfoAndStats nobody;
  return _localPlayerInfo ? *_localPlayerInfo : nobody;
}

std::vector<AnyCommand> PlayerInfoService::GetStartupCommands() {
  return {GetPlayerStatsRequest{}, GetFeatureUnlocksRequest{}, GetTrainingConfigRequest{},
          GetCurrencyUnlockFeaturesRequest{}};
}

void PlayerInfoService::RequestLocalPlayerInfo() {
  Read(GetPlayerStatsRequest{});
}
void PlayerInfoService::RequestUnlockedFeatures() {
  Read(GetFeatureUnlocksRequest{});
}
void PlayerInfoService::RequestTrainingConfig() {
  Read(GetTrainingConfigRequest{});
}
void PlayerInfoService::RequestCurrencyUnlockFeatures() {
  Read(GetCurrencyUnlockFeaturesRequest{});
}
// `PlayerProfileCustomizationService` answers this event by coming here again if its wishes would
// still change the profile. It must not call when nothing differs, or the two would go round for
// ever.
void PlayerInfoService::ShowCustomProfile(const PlayerCustomProfile& profile) {
  if (!_localPlayerInfo) return;
  _localPlayerInfo->Details.CustomProfile = profile;
  ExecuteLoad(LocalPlayerInfoUpdated{});
}
Asked<GetPlayerStatsResponse> PlayerInfoService::RequestPlayerInfo(int32_t playerId) {
  if (!_localPlayerInfo) _askedBeforeOwn.insert(uint32_t(playerId));
  // An answer without a profile has no id to compare, so it is taken for the answer to this
  // question, and then counts as a refusal.
  const auto isIt = [id = uint32_t(playerId)](const GetPlayerStatsResponse& answer) {
    return !answer.PlayerInfoAndStats || answer.PlayerInfoAndStats->PlayerId == id;
  };
  return Ask<GetPlayerStatsResponse>(
      *this, GetPlayerStatsRequest{.PlayerId = playerId, .IncludeStatus = true},
      {.IsMine = isIt, .IsRefusal = [](const auto& answer) { return !answer.PlayerInfoAndStats; }});
}

bool PlayerInfoService::IsOthers(uint32_t playerId) {
  if (_localPlayerInfo) return _localPlayerInfo->PlayerId != playerId;
  // Only once for each question: the player may have asked for his own profile by its id.
  const auto asked = _askedBeforeOwn.find(playerId);
  // Example: the player's own id is 7 and he asks for 7 while the startup request is open. The
  // first answer with 7 uses up the entry and passes as another's, the second becomes his own
  // profile.
  if (asked == _askedBeforeOwn.end()) return false;
  _askedBeforeOwn.erase(asked);
  return true;
}

void PlayerInfoService::OnPlayerStats(const GetPlayerStatsResponse& response) {
  if (!response.PlayerInfoAndStats) return;
  if (IsOthers(response.PlayerInfoAndStats->PlayerId)) {
    DispatchEvent(OtherPlayerInfoReceived{*response.PlayerInfoAndStats});
  } else {
    _localPlayerInfo = response.PlayerInfoAndStats;
    // From here on the own id decides, so the ids that were noted have no more use.
    _askedBeforeOwn.clear();
    auto* connection = GetService<NetworkedConnection>();
    const std::string& name = _localPlayerInfo->NameAndHash.Name;
    if (name != connection->ClientUserName()) connection->SetClientUserName(name);
    DispatchEvent(LocalPlayerInfoUpdated{});
  }
  ExecuteLoad();
}

void PlayerInfoService::OnFeatureUnlocks(const GetFeatureUnlocksResponse& response) {
  _featureUnlocks = response.Features;
  ExecuteLoad(FeatureUnlocksUpdated{});
}

void PlayerInfoService::OnTrainingConfig(const GetTrainingConfigResponse& response) {
  Receive(_trainingConfig, response.Config);
  ExecuteLoad();
}

void PlayerInfoService::OnCurrencyUnlocks(const GetCurrencyUnlockFeaturesResponse& response) {
  _currencyUnlocks = response.CurrencyUnlocks;
  ExecuteLoad(CurrencyUnlocksUpdated{});
}

void PlayerInfoService::OnGameOver(const GameOverCommandV2& result) {
  // A player who plays again at once doesn't pass through the menu, which reads everything.
  if (result.ResultOf(GetService<Player>()->currentId)) RequestLocalPlayerInfo();
}

bool PlayerInfoService::IsFeatureUnlocked(std::string_view feature) const {
  // Until the list has come, every feature counts as locked.
  return _featureUnlocks && std::ranges::find(*_featureUnlocks, feature) != _featureUnlocks->end();
}

PlayerInfoService::GameTypeUnlock PlayerInfoService::IsGameTypeUnlocked(GameType type) const {
  const auto* road = GetObject().Root().Get<IResearchRoad>();
  const int level = road ? road->GetLevelForGameTypeUnlock(type) : -1;
  // Without a road the level is -1, and the test for more than 0 then keeps the null pointer from
  // being used. Example: level 4 with the account at 3 is ahead and is named in the label; with
  // the account at 4 the label says closed.
  const bool isAhead = level > 0 && uint32_t(level) > road->CurrentResearchLevel();
  return {IsFeatureUnlocked(FeatureService::GetFeatureNameForGameType(type)),
          isAhead
              ? Texts::Say("UNLOCKS AT <style=LifetimeTavoCost><size=0.6em>LVL</size>{0}</style>",
                           {level})
              : Texts::Say("CLOSED FOR NOW")};
}

PlayerInfoService::ProUnlock PlayerInfoService::IsProUnlocked(int32_t proId) const {
  const auto* road = GetObject().Root().Get<IResearchRoad>();
  // The purchase alone decides whether the pro is open; the level is only there to be told.
  return {GetService<ProfessionalDatabaseService>()->IsPurchased(proId),
          road ? road->GetLevelForProUnlock(proId) : -1};
}

bool PlayerInfoService::IsLoaded() const {
  return _localPlayerInfo && _featureUnlocks && _trainingConfig && _currencyUnlocks;
}

void PlayerInfoService::Unload() {
  _localPlayerInfo.reset();
  _featureUnlocks.reset();
  _trainingConfig.reset();
  _currencyUnlocks.reset();
  // An id left over from before could make the next own profile pass for somebody else's.
  _askedBeforeOwn.clear();
  DatabaseService::Unload();
}

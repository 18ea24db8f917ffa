#pragma once

#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "data/DatabaseService.h"
#include "net/Ask.h"
#include "net/presence/InvitingPlayer.h"
#include "protocol/lobby/GameModes.h"
#include "protocol/lobby/TrainingConfig.h"
#include "protocol/players/FeatureCommands.h"
#include "protocol/players/PlayerInfoAndStats.h"
#include "protocol/players/ProfileCommands.h"

struct GameOverCommandV2;

/// The player's own profile has been replaced.
struct LocalPlayerInfoUpdated {};
/// Somebody else's profile, for whoever has asked for it.
struct OtherPlayerInfoReceived {
  ::PlayerInfoAndStats PlayerInfoAndStats;
};
struct FeatureUnlocksUpdated {};
struct CurrencyUnlocksUpdated {};

/// The road of the account's level, which says when locks open. Levels count from 1; -1: never.
class IResearchRoad {
 public:
  virtual ~IResearchRoad() = default;
  virtual int GetLevelForGameTypeUnlock(GameType type) const = 0;
  virtual int GetLevelForProUnlock(int32_t proId) const = 0;
  /// The player's own. 0 until it is known.
  virtual uint32_t CurrentResearchLevel() const = 0;
};

/// Who the player is and what is open to him: the profile with its statistics, the features, modes
/// and pros. Others' profiles pass through as `OtherPlayerInfoReceived` and aren't kept. Localised
/// texts get the player's name here.
class PlayerInfoService : public DatabaseService, public ILocalPlayer {
 public:
  void Initialize() override;

  /// Has nobody's name before the server has said whose it is.
  const PlayerInfoAndStats& LocalPlayerInfo() const override;
  bool HasLocalPlayerInfo() const { return _localPlayerInfo.has_value(); }

  // After what has changed them. The answers are told by events.
  void RequestLocalPlayerInfo();
  void RequestUnlockedFeatures();
  void RequestTrainingConfig();
  void RequestCurrencyUnlockFeatures();
  /// What the player has just chosen counts before the server sends the profile anew.
  void ShowCustomProfile(const PlayerCustomProfile& profile);
  /// With what that player is doing now. Also told by `OtherPlayerInfoReceived`, or by
  /// `LocalPlayerInfoUpdated` when it is the player's own.
  Asked<GetPlayerStatsResponse> RequestPlayerInfo(int32_t playerId);

  /// "ByteZone"
  bool IsFeatureUnlocked(std::string_view feature) const;
  struct GameTypeUnlock {
    bool IsUnlocked;
    /// For a lock: "UNLOCKS AT LVL 4", or that it is closed, when no higher level is needed.
    std::string Label;
  };
  GameTypeUnlock IsGameTypeUnlocked(GameType type) const;
  struct ProUnlock {
    bool IsUnlocked;
    int Level;  ///< of the account, that brings the pro; -1: none does
  };
  ProUnlock IsProUnlocked(int32_t proId) const;

  // Without a value until the server has sent them.
  const std::optional<std::vector<std::string>>& FeatureUnlocks() const { return _featureUnlocks; }
  const std::optional<::TrainingConfig>& TrainingConfig() const { return _trainingConfig; }
  const std::optional<std::map<std::string, CurrencyUnlock>>& CurrencyUnlocks() const {
    return _currencyUnlocks;
  }

  std::vector<AnyCommand> GetStartupCommands() override;
  bool IsLoaded() const override;
  void Unload() override;

 private:
  void OnPlayerStats(const GetPlayerStatsResponse& response);
  void OnFeatureUnlocks(const GetFeatureUnlocksResponse& response);
  void OnTrainingConfig(const GetTrainingConfigResponse& response);
  void OnCurrencyUnlocks(const GetCurrencyUnlockFeaturesResponse& response);
  void OnGameOver(const GameOverCommandV2& result);
  bool IsOthers(uint32_t playerId);

  std::optional<PlayerInfoAndStats> _localPlayerInfo;
  std::optional<std::vector<std::string>> _featureUnlocks;
  std::optional<::TrainingConfig> _trainingConfig;
  std::optional<std::map<std::string, CurrencyUnlock>> _currencyUnlocks;
  /// Asked for by id while it wasn't known yet which profile is the player's own.
  std::multiset<uint32_t> _askedBeforeOwn;
};

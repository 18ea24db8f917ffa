#pragma once

#include <string>

#include "engine/debug/DebugPanel.h"

/// The game's page on the debug panel: bot matches and resets on the server, another server or
/// account, a clean slate on this device, cheats, and rewards and scenes by their number.
class DebugOptions : public DebugOptionsPage {
 public:
  /// Puts the page on the panel.
  static void OnStartup();
  static DebugOptions& Current();

  std::vector<Category> Categories() const override;

  void StartConstructedBotMatch();
  void StartTeamBuilderBotMatch();
  void StartBotTournament();
  void ResetDailyMissions();
  void ResetWeeklyMissions();
  void ResetArcadeMachines();

  void ReturnToLoginScreen();
  void DeleteAllPreferences();
  void ClearNotifications();
  void GoToCardShop();
  /// Only an address with "ws://" and ":9001" in it has an effect.
  void SetOverrideServerURL(const std::string& url);

  void SkipTutorial();
  void ResetTutorialAppState();

  void ToggleBuildManifestText();
  void ToggleFpsCounter();
  void ThrowException();
  void ClearRemoteAssetCache();

  void SetScore(int32_t score);
  void SetPlayerScore();
  void SetOpponentScore();
  /// From the next session on, if the server agrees.
  void SetImpersonateUserId(int32_t userId);

  void SetVendingMachineId(uint32_t machineId);
  void ActivateVendingMachine();
  void SetCutsceneId(uint32_t cutsceneId);
  void PlayCutscene();
  void SetMissionId(int32_t missionId);
  void ClaimMission();

 private:
  std::string _overrideServerURL;
  int32_t _score = 20;
  int32_t _impersonateUserId = 0;
  uint32_t _vendingMachineId = 0;
  uint32_t _cutsceneId = 1;
  int32_t _missionId = 0;

  BOOST_DESCRIBE_CLASS(
      DebugOptions, (DebugOptionsPage),
      (StartConstructedBotMatch, StartTeamBuilderBotMatch, StartBotTournament, ResetDailyMissions,
       ResetWeeklyMissions, ResetArcadeMachines, ReturnToLoginScreen, DeleteAllPreferences,
       ClearNotifications, GoToCardShop, SetOverrideServerURL, SkipTutorial, ResetTutorialAppState,
       ToggleBuildManifestText, ToggleFpsCounter, ThrowException, ClearRemoteAssetCache, SetScore,
       SetPlayerScore, SetOpponentScore, SetImpersonateUserId, SetVendingMachineId,
       ActivateVendingMachine, SetCutsceneId, PlayCutscene, SetMissionId, ClaimMission),
      (),
      (_overrideServerURL, _score, _impersonateUserId, _vendingMachineId, _cutsceneId, _missionId))
};

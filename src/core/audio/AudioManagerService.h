#pragma once

#include <map>
#include <string>
#include <vector>

#include "core/ServiceLocator.h"
#include "core/ServiceSwitcher.h"
#include "engine/sound/Sound.h"

struct LoadAudioBankCommand;

/// Plays all that is heard of a game, as the player's settings for music, sounds and voices say.
/// Sounds have names within their families: `PlaySfxUI("Menu Open")`. A name without a sound
/// gives an empty instance, which accepts everything.
class AudioManagerService : public Component,
                            public IContainerService,
                            public IToggleableContainerService {
 public:
  using Name = const char*;

  static constexpr Name MasterBank = "Master";
  static constexpr Name MasterStringsBank = "Master.strings";
  static constexpr Name MusicMainBank = "Music Main";
  static constexpr Name MusicCutsceneBank = "Music Cutscene";
  static constexpr Name MatchBank = "Match";
  static constexpr Name DashboardBank = "Dashboard";
  static constexpr Name DashboardVoBank = "Dashboard VO";

  /// The menu's music, and what changes it.
  static constexpr Name MusicMainMenuLoop = "MainMenuLoop";
  static constexpr Name MusicParamShop = "Shop";
  static constexpr Name MusicParamShopScroll = "Shop Scroll";
  static constexpr Name MusicParamMatchmaking = "Matchmaking";

  void Initialize() override;
  void EachFrame() override;
  /// Off: everything plays unheard.
  void SetServiceEnabled(bool isEnabled) override;

  /// By the whole path, such as "event:/UI/Generic Tap".
  SoundInstance Play(const std::string& eventPath);
  bool DoesEventExist(const std::string& eventPath) const;

  /// Kept under its name, for `SetMusicParameter`.
  SoundInstance PlayMusic(const std::string& eventName);
  /// Instead of all other music. A tune that plays already goes on, as it sounds without
  /// parameters.
  void ChangeMusic(const std::string& eventName);
  /// The first run's trailer has the menu's tune, which nothing behind it changes.
  void SetMusicParameter(std::string_view eventName, std::string_view parameterName, float value);
  void FadeOutAllMusic();

  // These two are silent while the first run's trailer plays.
  SoundInstance PlaySfxGeneric(const std::string& eventName);
  SoundInstance PlaySfxUI(const std::string& eventName);
  SoundInstance PlayerSfxUIPostGameScreen(const std::string& eventName);
  SoundInstance PlayerSfxEnergizingSequence(const std::string& eventName);
  SoundInstance PlaySfxFriend(const std::string& eventName);
  SoundInstance PlaySfxSuperpower(const std::string& eventName);
  SoundInstance PlaySfxPower(const std::string& eventName);
  static std::string GetPathSfxAbilityLaunch(const std::string& abilityName);
  static std::string GetPathSfxAbilityHit(const std::string& abilityName);

  // Sounds can be played while their bank is loaded.
  void LoadBank(const std::string& bankName, bool loadSamples, bool ignoreFailure);
  void LoadBanks(const std::vector<std::string>& bankNames);
  void UnloadBank(const std::string& bankName);
  void UnloadBanks(const std::vector<std::string>& bankNames);
  /// Those of the menu; the others that were loaded since the start go.
  void ResetToDefaultBanks();
  bool IsAnyBankLoading() const;

  bool IsMusicEnabled() const;
  bool IsSFXEnabled() const;
  bool IsVOEnabled() const;
  void SetMusicEnabled(bool inEnabled, bool inWriteToAppState);
  void SetSfxEnabled(bool inEnabled, bool inWriteToAppState);
  void SetVoEnabled(bool inEnabled, bool inWriteToAppState);

 private:
  /// A bus and the player's setting for it.
  struct Channel;
  static const Channel kMusic, kSfx, kVo;

  bool IsChannelEnabled(const Channel& channel) const;
  void SetChannelEnabled(const Channel& channel, bool enabled, bool store);
  void OnLoadAudioBank(const LoadAudioBankCommand& command);
  Task ApplySettings();

  // For sound designers.
  bool logMissingEvents = false;
  bool logAllEvents = false;

  std::vector<SoundInstance> _activeEmitters;
  std::map<std::string, SoundInstance, std::less<>> _musicEmitters;
  bool _isMuted = true;
  // A scene outlasts its banks by some frames: what it asks for then is not missing.
  bool _isSceneEnding = false;
  std::vector<std::string> _allBankNames;
  std::vector<std::string> _loadedBanks;

  BOOST_DESCRIBE_CLASS(AudioManagerService, (Component), (), (), (logMissingEvents, logAllEvents))
};

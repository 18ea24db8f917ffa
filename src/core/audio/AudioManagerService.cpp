/*
 * Starts sounds by event path, keeps the running instances so that muting and fading can reach
 * them, and loads and unloads banks. The methods that play something all go through Play; music is
 * also kept by name, and EachFrame drops whatever has stopped. There are two separate kinds of
 * silence: _isMuted sets the volume of each instance, while the player's settings mute whole
 * buses. LoadBank takes only names in _allBankNames, which ApplySettings fills after the first
 * banks have loaded, so before that it loads nothing.
 */
#include "core/audio/AudioManagerService.h"

#include "core/GameEventDispatcher.h"
#include "core/audio/AudioListenerService.h"
#include "core/scenes/SceneLoader.h"
#include "core/scenes/TrailerPlaying.h"
#include "core/state/AppState.h"
#include "engine/Log.h"
#include "engine/reflect/Register.h"
#include "protocol/match/MatchScene.h"
#include "protocol/session/ConnectionEvents.h"

REGISTER_COMPONENT(AudioManagerService);

struct AudioManagerService::Channel {
  Name bus;
  Name prefKey;
};
const AudioManagerService::Channel AudioManagerService::kMusic{"bus:/music", "EnableMusic"};
const AudioManagerService::Channel AudioManagerService::kSfx{"bus:/sfx", "EnableSound"};
const AudioManagerService::Channel AudioManagerService::kVo{"bus:/vo", "EnableVoice"};

namespace {
// Applies what AppState holds to the buses. Nothing is written back, so a setting that the player
// never touched isn't stored as its default.
void FollowStoredSettings(AudioManagerService& audio) {
  audio.SetMusicEnabled(audio.IsMusicEnabled(), false);
  audio.SetSfxEnabled(audio.IsSFXEnabled(), false);
  audio.SetVoEnabled(audio.IsVOEnabled(), false);
}
}  // namespace

void AudioManagerService::Initialize() {
  ServiceSwitcher::I()->Register(this);
  // _isMuted starts as true, so the listener stays closed until SetServiceEnabled(true) has been
  // called.
  GetService<AudioListenerService>()->SetServiceEnabled(!_isMuted);
  Listen(&AudioManagerService::OnLoadAudioBank);
  // Ends the pause in warnings about missing events that ResetToDefaultBanks began.
  GetService<GameEventDispatcher>()->AddListener<SceneLoader::OnSceneEnded>(
      [this](const SceneLoader::OnSceneEnded&) { _isSceneEnding = false; }, this);
  // The settings are each player's own, and a new session may be another player's.
  GetService<GameEventDispatcher>()->AddListener<ConnectionStateChanged>(
      [this](const ConnectionStateChanged& state) {
        if (state.IsConnected) FollowStoredSettings(*this);
      },
      this);
  if (SoundSystem* sound = SoundSystem::Current()) {
    // These go straight to the sound system, since LoadBank would refuse them while the list of
    // names is empty. They are not in _loadedBanks either, so ResetToDefaultBanks leaves them
    // loaded.
    for (Name bank : {MasterStringsBank, MasterBank, MusicMainBank}) sound->LoadBank(bank);
  }
  Run(ApplySettings());
}

Task AudioManagerService::ApplySettings() {
  // The bank names below are read from the strings bank, which has to be there first.
  co_await Until([this] { return !IsAnyBankLoading(); });
  FollowStoredSettings(*this);
  const SoundSystem* sound = SoundSystem::Current();
  if (!sound) co_return;
  for (const std::string& name : sound->NamesIn(MasterStringsBank)) {
    // Only the part after the last slash is kept, as callers name banks without folders:
    // "bank:/Menu/Dashboard" becomes "Dashboard".
    if (name.starts_with("bank:/")) _allBankNames.push_back(name.substr(name.rfind('/') + 1));
  }
}

void AudioManagerService::EachFrame() {
  const auto stopped = [](const SoundInstance& instance) {
    return instance.GetState() == SoundInstance::State::Stopped;
  };
  // Music is in both lists, so both have to be swept. A tune that is fading stays until it has
  // really stopped.
  std::erase_if(_activeEmitters, stopped);
  std::erase_if(_musicEmitters, [&](const auto& entry) { return stopped(entry.second); });
}

void AudioManagerService::SetServiceEnabled(bool isEnabled) {
  _isMuted = !isEnabled;
  // Muted sounds keep running at volume 0, so they are heard in the right place when the service
  // is switched on again. Later ones get their volume in Play.
  for (SoundInstance& instance : _activeEmitters) instance.SetVolume(_isMuted ? 0 : 1);
}

SoundInstance AudioManagerService::Play(const std::string& eventPath) {
  if (eventPath.empty()) {
    LogError("Cannot play audio event: {}", eventPath);
    return {};
  }
  if (logAllEvents) LogInfo("AudioManager: Trying event '{}'", eventPath);
  SoundSystem* sound = SoundSystem::Current();
  // Without a sound system the instance is empty, and the call ends like one for an unknown event.
  SoundInstance instance = sound ? sound->Create(eventPath) : SoundInstance();
  if (!instance) {
    if (logMissingEvents && !_isSceneEnding)
      LogWarning("AudioManager: there is no event '{}'", eventPath);
    return {};
  }
  // Set before the start, so that a muted game doesn't let the first moment be heard.
  instance.SetVolume(_isMuted ? 0 : 1);
  instance.Start();
  _activeEmitters.push_back(instance);
  return instance;
}

bool AudioManagerService::DoesEventExist(const std::string& eventPath) const {
  if (eventPath.empty()) {
    LogError("Cannot check existence of empty audio event path: {}", eventPath);
    return false;
  }
  const SoundSystem* sound = SoundSystem::Current();
  return sound && sound->EventExists(eventPath);
}

SoundInstance AudioManagerService::PlayMusic(const std::string& eventName) {
  SoundInstance music = Play("event:/Music/" + eventName);
  if (music) {
    // An earlier instance of the same name loses its place here but remains in _activeEmitters
    // until it stops, so muting still reaches it.
    _musicEmitters[eventName] = music;
  } else {
    LogWarning("Cannot find music event: {}", eventName);
  }
  return music;
}

void AudioManagerService::ChangeMusic(const std::string& eventName) {
  for (auto& [name, music] : _musicEmitters) {
    if (name != eventName) music.FadeOut();
  }
  // Music that plays already isn't restarted: it would be heard twice while the old one fades.
  const auto same = _musicEmitters.find(eventName);
  // Relies on the order of the states: those before Stopping count as playing. A tune that is
  // already fading out or has stopped is started afresh.
  if (same != _musicEmitters.end() && same->second.GetState() < SoundInstance::State::Stopping) {
    return same->second.ForgetParameters();
  }
  PlayMusic(eventName);
}

void AudioManagerService::SetMusicParameter(std::string_view eventName,
                                            std::string_view parameterName, float value) {
  if (TrailerPlaying) return;
  auto music = _musicEmitters.find(eventName);
  if (music != _musicEmitters.end()) music->second.SetParameter(parameterName, value);
}

void AudioManagerService::FadeOutAllMusic() {
  // The entries stay in the map; EachFrame removes them once they have stopped.
  for (auto& [name, music] : _musicEmitters) music.FadeOut();
}

SoundInstance AudioManagerService::PlaySfxGeneric(const std::string& eventName) {
  return TrailerPlaying ? SoundInstance() : Play("event:/SFX/" + eventName);
}
SoundInstance AudioManagerService::PlaySfxUI(const std::string& eventName) {
  return TrailerPlaying ? SoundInstance() : Play("event:/UI/" + eventName);
}
SoundInstance AudioManagerService::PlayerSfxUIPostGameScreen(const std::string& eventName) {
  return Play("event:/UI/Post Game Screen/" + eventName);
}
SoundInstance AudioManagerService::PlayerSfxEnergizingSequence(const std::string& eventName) {
  return Play("event:/SFX/Energizing Sequence/" + eventName);
}
SoundInstance AudioManagerService::PlaySfxFriend(const std::string& eventName) {
  return Play("event:/SFX/Friends/" + eventName);
}
SoundInstance AudioManagerService::PlaySfxSuperpower(const std::string& eventName) {
  return Play("event:/SFX/Superpowers/" + eventName);
}
SoundInstance AudioManagerService::PlaySfxPower(const std::string& eventName) {
  return Play("event:/SFX/Powers/" + eventName);
}
std::string AudioManagerService::GetPathSfxAbilityLaunch(const std::string& abilityName) {
  return "event:/SFX/Ability/" + abilityName;
}
std::string AudioManagerService::GetPathSfxAbilityHit(const std::string& abilityName) {
  // "Shield" gives "event:/SFX/Ability/Shield_Hit", next to the launch sound without the ending.
  return GetPathSfxAbilityLaunch(abilityName) + "_Hit";
}

void AudioManagerService::OnLoadAudioBank(const LoadAudioBankCommand& command) {
  // True for an empty name as well as for one made of blanks alone; neither is worth a log line.
  if (command.bank_name.find_first_not_of(" \t\r\n") == std::string::npos) return;
  LoadBank(command.bank_name, false, true);
}

void AudioManagerService::LoadBank(const std::string& bankName, bool loadSamples,
                                   bool ignoreFailure) {
  if (bankName.empty()) return;
  const std::string line = fmt::format("AudioManagerService: LoadBank \"{}\"", bankName);
  LogInfo("{}", line);
  // An unknown name never reaches the sound system. With ignoreFailure set, the line above is all
  // that the log shows of it.
  const bool known =
      std::find(_allBankNames.begin(), _allBankNames.end(), bankName) != _allBankNames.end();
  if (!known) {
    if (!ignoreFailure) LogError("{} NOT FOUND IN BANK LIST", line);
    return;
  }
  SoundSystem* sound = SoundSystem::Current();
  if (sound && sound->LoadBank(bankName, loadSamples)) {
    // One entry for each successful load: a bank loaded twice is listed twice, and UnloadBank
    // takes out one of the two.
    _loadedBanks.push_back(bankName);
  } else if (!ignoreFailure) {
    LogError("{} FAILED TO LOAD", line);
  }
}

void AudioManagerService::LoadBanks(const std::vector<std::string>& bankNames) {
  for (const std::string& name : bankNames) LoadBank(name, false, true);
}

void AudioManagerService::UnloadBank(const std::string& bankName) {
  if (bankName.empty()) return;
  LogInfo("AudioManagerService: UnloadBank \"{}\"", bankName);
  auto loaded = std::find(_loadedBanks.begin(), _loadedBanks.end(), bankName);
  if (loaded != _loadedBanks.end()) _loadedBanks.erase(loaded);
  // Asked even when the bank isn't listed, so this can also unload the banks that Initialize
  // loaded.
  if (SoundSystem* sound = SoundSystem::Current()) sound->UnloadBank(bankName);
}

void AudioManagerService::UnloadBanks(const std::vector<std::string>& bankNames) {
  for (const std::string& name : bankNames) UnloadBank(name);
}

void AudioManagerService::ResetToDefaultBanks() {
  LogInfo("AudioManagerService: UnloadAllBanks");
  // Set before the banks go: from here until OnSceneEnded, Play doesn't warn about events it can't
  // find.
  _isSceneEnding = true;
  // The list is emptied before the loop, so the menu's banks are entered anew below. If they were
  // loaded already, they are unloaded and loaded again.
  for (const std::string& name : std::exchange(_loadedBanks, {})) {
    if (SoundSystem* sound = SoundSystem::Current()) sound->UnloadBank(name);
  }
  LoadBanks({DashboardBank, DashboardVoBank});
}

bool AudioManagerService::IsAnyBankLoading() const {
  const SoundSystem* sound = SoundSystem::Current();
  return sound && sound->IsAnyBankLoading();
}

bool AudioManagerService::IsChannelEnabled(const Channel& channel) const {
  // A channel without a stored setting counts as on.
  return GetService<AppState>()->GetStateVariable(channel.prefKey, true);
}
void AudioManagerService::SetChannelEnabled(const Channel& channel, bool enabled, bool store) {
  // The bus changes at once, whether or not the choice is stored. Without a sound system the
  // choice can still be stored, and ApplySettings reads it at the next start.
  if (SoundSystem* sound = SoundSystem::Current()) sound->SetMuted(channel.bus, !enabled);
  if (store) GetService<AppState>()->SetStateVariable(channel.prefKey, enabled);
}

bool AudioManagerService::IsMusicEnabled() const {
  return IsChannelEnabled(kMusic);
}
bool AudioManagerService::IsSFXEnabled() const {
  return IsChannelEnabled(kSfx);
}
bool AudioManagerService::IsVOEnabled() const {
  return IsChannelEnabled(kVo);
}
void AudioManagerService::SetMusicEnabled(bool inEnabled, bool inWriteToAppState) {
  SetChannelEnabled(kMusic, inEnabled, inWriteToAppState);
}
void AudioManagerService::SetSfxEnabled(bool inEnabled, bool inWriteToAppState) {
  SetChannelEnabled(kSfx, inEnabled, inWriteToAppState);
}
void AudioManagerService::SetVoEnabled(bool inEnabled, bool inWriteToAppState) {
  SetChannelEnabled(kVo, inEnabled, inWriteToAppState);
}

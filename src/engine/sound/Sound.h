#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Math.h"

// The sound module plays all that is heard: the events of `content/sounds`, by their paths.

struct SoundVoice;
class SoundMixer;

/// One playing (or not yet started) event: a tap, a cheer, the menu's music. Copies mean the same
/// one. An empty one accepts everything and does nothing, and so does one that has ended.
class SoundInstance {
 public:
  enum class State { Playing, Sustaining, Starting, Stopping, Stopped };

  SoundInstance() = default;

  /// Whether there is such an event; it may have ended long ago.
  explicit operator bool() const { return _voice != nullptr; }
  bool operator==(const SoundInstance&) const = default;

  /// Heard from the next `SoundSystem::Step` on, with all that is set until then.
  void Start();
  /// Takes the event's own fade-out.
  void FadeOut();
  void StopNow();
  /// 0 to 1, on top of the event's own.
  void SetVolume(float volume);
  /// In semitones, on top of the event's own.
  void SetPitch(float semitones);
  /// One that the event doesn't know changes nothing.
  void SetParameter(std::string_view name, float value);
  /// As if none had ever been set.
  void ForgetParameters();
  /// `Stopped` before the start too. `Sustaining`: held while the application is in the background.
  State GetState() const;

 private:
  friend class SoundSystem;
  explicit SoundInstance(std::shared_ptr<SoundVoice> voice) : _voice(std::move(voice)) {}

  std::shared_ptr<SoundVoice> _voice;
};

struct SoundOptions {
  enum class Output {
    /// The device's speakers. Without any, all goes on in silence.
    Speakers,
    /// Nothing is heard; `Step` computes what would be, always the same for the same steps.
    Offline,
  };

  /// Holds `events.json` and the files that it names.
  std::filesystem::path folder = "content/sounds";
  /// Finds each of them, where they don't lie together.
  std::function<std::filesystem::path(const std::string& file)> find;
  Output output = Output::Speakers;
  /// For the choice among an event's files and pitches.
  uint32_t seed = 1;
};

/// Plays the events that `events.json` describes (README.md beside it says how). Events come in
/// banks: an event exists while its bank is loaded. The frame loop calls `Step`; files are read and
/// decoded on a thread of their own, so that nothing here holds up a frame.
class SoundSystem {
 public:
  explicit SoundSystem(SoundOptions options = {});
  ~SoundSystem();

  /// The one that the game's services use: the latest created. None: there is no sound at all.
  static SoundSystem* Current();

  /// Loads count: a bank stays until it was unloaded as often. With samples, all of its short
  /// sounds are decoded at once instead of when first needed. False: there is no such bank.
  bool LoadBank(std::string_view bank, bool withSamples = false);
  /// What still plays from it rings out; loops fade.
  void UnloadBank(std::string_view bank);
  bool IsAnyBankLoading() const;
  /// The paths of a loaded bank's events. "Master.strings" is the bank of names: once loaded it
  /// lists every bank ("bank:/Match"), bus and event there is.
  std::vector<std::string> NamesIn(std::string_view bank) const;

  bool EventExists(std::string_view path) const;
  /// Empty for an event that doesn't exist.
  SoundInstance Create(std::string_view path);
  SoundInstance Play(std::string_view path);
  /// The paths of what goes on until somebody stops it.
  std::vector<std::string> Loops() const;

  /// "bus:/music", "bus:/sfx" and "bus:/vo". What is muted goes on unheard.
  void SetMuted(std::string_view bus, bool muted);
  void SetVolume(std::string_view bus, float volume);
  /// Nothing is heard while nobody listens.
  void SetListening(bool listening);
  /// Holds every sound where it is, for an application in the background.
  void SetPaused(bool paused);

  void Step(Seconds delta);
  /// What the last step would have sounded like: left and right in turns, 44,100 pairs a second.
  /// Only for `Output::Offline`.
  std::span<const float> Heard() const;

 private:
  std::shared_ptr<SoundMixer> _mixer;
};

#pragma once

#include <AL/al.h>

#include <array>
#include <memory>
#include <random>
#include <string_view>
#include <vector>

#include "engine/sound/Banks.h"
#include "engine/sound/DecodingThread.h"
#include "engine/sound/Glide.h"
#include "engine/sound/Output.h"
#include "engine/sound/Sound.h"

class MusicStream;

/// What a voice has of OpenAL while it is heard.
class Playback {
 public:
  explicit Playback(std::shared_ptr<ShortSound> sound) : _sound(std::move(sound)) {}
  explicit Playback(std::shared_ptr<MusicStream> stream);
  ~Playback();
  Playback(const Playback&) = delete;

  MusicStream* Stream() const { return _stream.get(); }
  bool IsReady() const;
  bool HasEnded() const;
  void Play(bool loop);
  void Set(float volume, float semitones);
  void Silence();

 private:
  std::shared_ptr<ShortSound> _sound;
  std::shared_ptr<MusicStream> _stream;
  ALuint _source = 0;
  float _volume = -1;
  float _semitones = 0;
};

/// What the copies of a `SoundInstance` share.
struct SoundVoice {
  std::weak_ptr<SoundMixer> mixer;
  // The mixer's; not to be touched without it.
  BankEvent* event = nullptr;
  SoundInstance::State state = SoundInstance::State::Stopped;

  // As the caller set them.
  float volume = 1;
  float semitones = 0;
  SoundParameterValues parameters;
  bool changed = false;

  // From a start to its end.
  std::unique_ptr<Playback> playback;
  std::string file;
  float varied = 0;
  bool heard = true;
  // From the event's parameters, and the way out.
  Glide share;
  Glide pitch;
  Glide fade;
};

/// Plays voices: who may start, how loud each one is at the moment, and when it ends.
class SoundMixer {
 public:
  explicit SoundMixer(const SoundOptions& options);
  ~SoundMixer();

  SoundBanks& Banks() { return _banks; }
  SoundOutput& Output() { return _output; }

  void Start(const std::shared_ptr<SoundVoice>& voice);
  void FadeOut(SoundVoice& voice);
  void End(SoundVoice& voice);
  std::vector<std::string> Loops() const;

  void SetMuted(SoundEvent::Bus bus, bool muted) { BusOf(bus).muted = muted; }
  void SetVolume(SoundEvent::Bus bus, float volume) { BusOf(bus).volume = volume; }
  void SetListening(bool listening);
  void SetPaused(bool paused);
  bool IsPaused() const { return _paused; }

  void Step(Seconds delta);

 private:
  struct Bus {
    float volume = 1;
    bool muted = false;
  };
  struct Silenced {
    Seconds since;
    std::unique_ptr<Playback> playback;
  };

  Bus& BusOf(SoundEvent::Bus bus) { return _buses[static_cast<size_t>(bus)]; }
  void MakeRoom(const BankEvent& event);
  const std::string& ChooseFile(BankEvent& event);
  void Advance(Seconds delta);
  void Prepare(SoundVoice& voice);
  void Update(SoundVoice& voice, Seconds delta);
  void SetLayers(SoundVoice& voice, Seconds duration);
  void Hush(Seconds delta);

  const bool _waits;
  SoundOutput _output;
  DecodingThread _decoder;
  SoundBanks _banks;
  std::array<Bus, 3> _buses;
  // In the order of their starts.
  std::vector<std::shared_ptr<SoundVoice>> _voices;
  // Turned down to nothing before they are let go: a sound cut in mid-wave clicks.
  std::vector<Silenced> _silenced;
  Glide _hush{1};
  Seconds _now = 0;
  int _begun = 0;  ///< short sounds, since the last step
  bool _listening = true;
  bool _paused = false;
  std::minstd_rand _random;
};

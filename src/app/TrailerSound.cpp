/*
 * Plays the trailer's music and sounds through the audio service. BeginTune keeps the tune that
 * OpenTune then changes; Disabled fades the other sounds but leaves the tune playing.
 */
#include "app/TrailerSound.h"

#include "core/GameContainer.h"
#include "core/audio/AudioManagerService.h"
#include "engine/reflect/Register.h"

REGISTER_COMPONENT(TrailerSound);

namespace {
constexpr const char* kNight = "Night";
}

void TrailerSound::BeginTune() {
  _tune = Audio().PlayMusic(AudioManagerService::MusicMainMenuLoop);
  _tune.SetParameter(kNight, 1);
}

void TrailerSound::OpenTune() {
  _tune.SetParameter(kNight, 0);
}

void TrailerSound::Play(const std::string& sound) {
  _sounds.push_back(Audio().Play(sound));
}

void TrailerSound::Disabled() {
  // Also for a trailer that ends early: otherwise the tune would stay at its night setting.
  OpenTune();
  for (SoundInstance& sound : _sounds) sound.FadeOut();
}

/// That of the game that gets ready behind the trailer: it outlives this scene.
AudioManagerService& TrailerSound::Audio() const {
  const Component* game = GetWorld().Find<GameContainer>();
  return *(game ? game : this)->GetService<AudioManagerService>();
}

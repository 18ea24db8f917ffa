/*
 * Passes clicks, the start of objects and a match's music command on to the AudioManagerService.
 * The components keep no playing state of their own. Music that is to start waits until the
 * trailer is over, while fading out and single sounds go through at once.
 */
#include "ui/AudioEmitters.h"

#include "core/GameEventDispatcher.h"
#include "core/audio/AudioManagerService.h"
#include "core/scenes/TrailerPlaying.h"
#include "engine/reflect/Register.h"
#include "engine/ui/controls/Toggle.h"
#include "net/playback/Player.h"
#include "protocol/match/MatchScene.h"

REGISTER_COMPONENT(EmitAudioEventOnClick);
REGISTER_COMPONENT(PlayMusicOnStart);
REGISTER_COMPONENT(FadeOutMusicOnStart);
REGISTER_COMPONENT(PlayMusicOnMatchStart);
REGISTER_COMPONENT(PlaySfx);

void EmitAudioEventOnClick::Created() {
  // Two separate checks: where both a button and a toggle are found, both are heard.
  if (auto* button = Find<Button>()) button->clicked.Add(this, &EmitAudioEventOnClick::OnClick);
  if (auto* toggle = Find<Toggle>()) toggle->changed.Add(this, &EmitAudioEventOnClick::OnToggle);
}

void EmitAudioEventOnClick::PlayEvent() const {
  GetService<AudioManagerService>()->Play(eventName);
}

void PlayMusicOnStart::Started() {
  Run(PlayMusic());
}

Task PlayMusicOnStart::PlayMusic() {
  co_await Until([] { return !TrailerPlaying; });
  GetService<AudioManagerService>()->ChangeMusic(audioEventName);
}

void FadeOutMusicOnStart::Started() {
  GetService<AudioManagerService>()->FadeOutAllMusic();
}

void PlayMusicOnMatchStart::Enabled() {
  Listen(&PlayMusicOnMatchStart::OnMusicTrack);
}

void PlayMusicOnMatchStart::OnMusicTrack(const SetCurrentMusicTrackCommand& command) {
  Run(PlayTrack(command));
}

// The command is taken by value, because the event's own may be gone by the time the wait ends.
Task PlayMusicOnMatchStart::PlayTrack(SetCurrentMusicTrackCommand command) {
  co_await Until([] { return !TrailerPlaying; });
  // A command for another player is dropped before it can touch the music that is playing.
  if (command.player_id != GetService<Player>()->currentId) co_return;
  AudioManagerService& audio = *GetService<AudioManagerService>();
  // The fade comes before the new track, which it would otherwise catch too.
  audio.FadeOutAllMusic();
  audio.PlayMusic(command.track_name);
  for (const MusicTrackParameter& each : command.parameters) {
    audio.SetMusicParameter(command.track_name, each.name, each.value);
  }
}

void PlaySfx::Play(const std::string& sfx) {
  GetService<AudioManagerService>()->Play(sfx);
}

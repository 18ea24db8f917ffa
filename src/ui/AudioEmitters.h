#pragma once

#include <string>

#include "engine/scene/Component.h"

struct SetCurrentMusicTrackCommand;

// Sound for screens without a line of code: these stand in templates, on the objects that they
// belong to.

/// A sound for each tap on the button, and each turn of the toggle, here or below.
class EmitAudioEventOnClick : public Component {
 public:
  void Created() override;

 private:
  void OnClick() { PlayEvent(); }
  void OnToggle() { PlayEvent(); }
  void PlayEvent() const;

  std::string eventName = "event:/UI/Generic Tap";

  BOOST_DESCRIBE_CLASS(EmitAudioEventOnClick, (Component), (), (), (eventName))
};

/// Music that begins with its object, once the first run's trailer is over.
class PlayMusicOnStart : public Component {
 public:
  void Started() override;

 private:
  Task PlayMusic();

  // Without "event:/Music/".
  std::string audioEventName;

  BOOST_DESCRIBE_CLASS(PlayMusicOnStart, (Component), (), (), (audioEventName))
};

/// Silence that begins with its object.
class FadeOutMusicOnStart : public Component {
 public:
  void Started() override;

  BOOST_DESCRIBE_CLASS(FadeOutMusicOnStart, (Component), (), (), ())
};

/// The match's music, as the server chooses it for each player.
class PlayMusicOnMatchStart : public Component {
 public:
  void Enabled() override;

 private:
  void OnMusicTrack(const SetCurrentMusicTrackCommand& command);
  Task PlayTrack(SetCurrentMusicTrackCommand command);

  BOOST_DESCRIBE_CLASS(PlayMusicOnMatchStart, (Component), (), (), ())
};

/// For animations and buttons that call `PlaySfx.Play` with a sound's whole path.
class PlaySfx : public Component {
 public:
  void Play(const std::string& sfx);

  BOOST_DESCRIBE_CLASS(PlaySfx, (Component), (Play), (), ())
};

#pragma once

#include <string>
#include <vector>

#include "engine/scene/Component.h"
#include "engine/sound/Sound.h"

class AudioManagerService;

/// What is heard of the first run's trailer, as its timeline calls it. The tune is the menu's:
/// quiet at night, it opens up with the sun and plays on when the trailer is over. All else ends
/// with it.
class TrailerSound : public Component {
 public:
  void BeginTune();
  void OpenTune();
  /// By the whole path.
  void Play(const std::string& sound);
  void Disabled() override;

 private:
  AudioManagerService& Audio() const;

  SoundInstance _tune;
  std::vector<SoundInstance> _sounds;

  BOOST_DESCRIBE_CLASS(TrailerSound, (Component), (BeginTune, OpenTune, Play), (), ())
};

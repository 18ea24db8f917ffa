#pragma once

#include <AL/alc.h>

#include <span>
#include <vector>

#include "engine/Math.h"
#include "engine/sound/Sound.h"

/// Where the sounds go: to the speakers, or, when there are none or nobody is to hear them, into
/// samples that `Render` computes step by step.
class SoundOutput {
 public:
  static constexpr int kRate = 44100;

  /// The sound goes on where the player puts it, in his headset or out of it. OpenAL reads this at
  /// its start; to be called before there are threads.
  static void FollowHeadset();

  explicit SoundOutput(SoundOptions::Output kind);
  ~SoundOutput();
  SoundOutput(const SoundOutput&) = delete;

  /// Sounds move on only with `Render`.
  bool IsRendered() const { return _render != nullptr; }
  /// Adds to `Rendered`.
  void Render(Seconds duration);
  std::span<const float> Rendered() const { return _samples; }
  void Forget() { _samples.clear(); }

  void SetListening(bool listening);
  void SetPaused(bool paused);

 private:
  bool OpenSpeakers();
  void OpenRendered();

  ALCdevice* _device = nullptr;
  ALCcontext* _context = nullptr;
  void (*_render)(ALCdevice*, ALCvoid*, ALCsizei) = nullptr;
  std::vector<float> _samples;
  // What a step was too short for.
  double _owed = 0;
};

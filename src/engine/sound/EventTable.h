#pragma once

#include <filesystem>
#include <limits>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/Math.h"

/// What a parameter's value does to a sound: points of [value, result] with straight lines between.
struct SoundParameter {
  enum class Effect { Volume, Pitch, Steps };

  std::string name;
  Effect effect = Effect::Volume;
  std::vector<Vec2> points;

  /// The share of volume, or the semitones.
  float ResultAt(float value) const;
};

/// The parameters that were set on an instance, by name.
using SoundParameterValues = std::vector<std::pair<std::string, float>>;

/// All effects together: volumes multiply, pitches add up.
struct SoundMix {
  float volume = 1;
  float semitones = 0;
};
SoundMix Combine(const std::vector<SoundParameter>& parameters, const SoundParameterValues& values);

/// One event as `events.json` describes it.
struct SoundEvent {
  enum class Bus { Music, Sfx, Vo };
  struct Layer {
    std::string file;
    std::vector<SoundParameter> parameters;
  };

  std::string path;
  std::string bank;
  Bus bus = Bus::Sfx;
  std::vector<std::string> files;
  std::vector<Layer> layers;
  float volume = 1;
  float pitch = 0;
  float vary = 0;
  int voices = std::numeric_limits<int>::max();
  Seconds gap = 0;
  bool loop = false;
  Seconds fade = 0.02;
  float hush = 1;
  std::vector<SoundParameter> parameters;
};

/// Reads the text of an event table. What is wrong with one event costs that event only, and is
/// logged in one line with `file` and the line's number.
std::vector<SoundEvent> ParseSoundEvents(std::string_view text, const std::filesystem::path& file);

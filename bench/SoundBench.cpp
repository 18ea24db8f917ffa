#include <benchmark/benchmark.h>

#include <fstream>
#include <iterator>

#include "engine/sound/EventTable.h"
#include "engine/sound/Sound.h"

namespace {

const std::string kSounds = SOURCE_DIR "/content/sounds";

void ReadEventTable(benchmark::State& state) {
  std::ifstream file(kSounds + "/events.json");
  const std::string text(std::istreambuf_iterator<char>(file), {});
  for (auto _ : state) benchmark::DoNotOptimize(ParseSoundEvents(text, "events.json"));
}
BENCHMARK(ReadEventTable)->Unit(benchmark::kMillisecond);

/// What the frame pays for music and some taps, without the mixing that the sound card's thread
/// does.
void StepSounds(benchmark::State& state) {
  SoundSystem sound({.folder = kSounds});
  sound.LoadBank("Master", true);
  sound.LoadBank("Music Main");
  SoundInstance music = sound.Play("event:/Music/MainMenuLoop");
  for (auto _ : state) {
    sound.Play("event:/UI/Generic Tap");
    music.SetParameter("Shop Scroll", 0.5f);
    sound.Step(1.0 / 60);
  }
}
BENCHMARK(StepSounds)->Unit(benchmark::kMicrosecond);

}  // namespace

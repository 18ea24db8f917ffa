/*
 * Renders the first seconds after a trailer into memory and compares two such recordings, one
 * plain and one with a sound still in the air when the trailer ends. The tune has to be heard in
 * the first, and Includes() looks for it in the second. Both runs take the same steps in the same
 * order, so that they can be compared at all.
 */
#include "app/TrailerSound.h"
#include "core/GameContainer.h"
#include "core/audio/AudioManagerService.h"
#include "core/scenes/TrailerPlaying.h"
#include "engine/scene/Template.h"
#include "tests/core/GameTest.h"
#include "tests/engine/sound/Includes.h"

namespace {
class TrailerSoundTest : public GameTest {
 protected:
  ~TrailerSoundTest() override { TrailerPlaying = false; }

  SoundSystem sound{
      {.folder = SOURCE_DIR "/content/sounds", .output = SoundOptions::Output::Offline}};
};

TEST_F(TrailerSoundTest, OnlyTheTuneGoesOnIntoTheMenu) {
  container.Add<GameContainer>();
  // The second after a trailer that ends with its confetti in the air, and after one without a
  // sound.
  const auto record = [&](bool skipped) {
    TrailerPlaying = true;
    TrailerSound& trailer = Object::Create("trailer").Add<TrailerSound>();
    Object& menu =
        Instantiate(TemplateFrom(R"({ "PlayMusicOnStart": "MainMenuLoop" })"), container);
    trailer.BeginTune();
    Frame();
    sound.Step(0.5);
    if (skipped) trailer.Play("event:/Trailer/Confetti");
    sound.Step(0.5);
    trailer.GetObject().Destroy();
    TrailerPlaying = !skipped;
    Frame();
    sound.Step(1.5);  // the tune opens up
    sound.Step(1);
    // Copied out, because the fade-out below steps the sound further before the next recording.
    const std::vector<float> heard(sound.Heard().begin(), sound.Heard().end());
    menu.Destroy();
    Service<AudioManagerService>().FadeOutAllMusic();
    sound.Step(2);
    Frame();
    return heard;
  };
  const std::vector<float> tune = record(false);
  EXPECT_GT(*std::max_element(tune.begin(), tune.end()), 0.1f);
  EXPECT_THAT(record(true), Includes(tune));
}
}  // namespace

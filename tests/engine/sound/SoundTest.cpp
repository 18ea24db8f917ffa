/*
 * Plays small made-up events through a sound system that renders into samples, and judges it by
 * those samples, by the states of the instances and by the lines it logged. Most tests write an
 * event table with Play, start an instance, move time on with Step and measure what that one step
 * rendered. Time moves on by the steps alone there, so the order and length of the steps decide
 * what each check sees. Loudness is mostly compared with a level taken earlier in the same test,
 * which keeps the checks apart from how loud a recording is.
 */
#include <fstream>

#include "engine/Log.h"
#include "engine/scene/Object.h"
#include "engine/scene/World.h"
#include "engine/sound/Sound.h"
#include "engine/sound/SoundListener.h"
#include "tests/engine/Waiting.h"

namespace {

using State = SoundInstance::State;

// Read when OpenAL is first used: tests stay silent, whatever the machine has.
const int kNoSoundCard = setenv("ALSOFT_DRIVERS", "null", 1);

/// The events of a test stand in a folder of its own: they name the game's files in full.
std::string Sounds() {
  // The path is taken from the working directory, so the tests must run where content/sounds can
  // be found. The slash at the end stays, and File() relies on it to put a name right behind.
  return std::filesystem::absolute("content/sounds/");
}

/// A sound system that plays the given events into samples, and what it logged.
class SoundTest : public testing::Test {
 protected:
  TestFolder folder;
  std::vector<std::string> logged;

  SoundTest() {
    // The sink keeps a pointer to this fixture, so it must not outlive it.
    SetLogSink([this](LogLevel, std::string_view line) { logged.emplace_back(line); });
  }
  // A destructor's body runs before the members go, so no line can reach logged once it is
  // destroyed.
  ~SoundTest() override { SetLogSink({}); }

  /// Events are lines as in the table, with paths, banks ("Test") and buses left out: `"Tap":
  /// {...}`.
  std::unique_ptr<SoundSystem> Play(std::string events) {
    std::ofstream(folder.path / "events.json") << "{\"Events\": {\n" << events << "\n}}\n";
    auto sound = std::make_unique<SoundSystem>(
        SoundOptions{.folder = folder.path, .output = SoundOptions::Output::Offline});
    // Events can't be played before their bank is loaded. A table that names another bank has to
    // load that one itself.
    sound->LoadBank("Test");
    return sound;
  }
  // The quotes are part of the result, so it goes into the JSON as it is.
  std::string File(std::string_view name) { return fmt::format("\"{}{}\"", Sounds(), name); }
};

// The root of the mean square: 0.5 and -0.5 give 0.5, where a plain mean would give 0. Twice the
// volume gives twice the result, which the ratios in the tests need.
float Loudness(std::span<const float> samples) {
  double sum = 0;
  for (const float sample : samples) sum += sample * sample;
  // With no samples this is 0 / 1, silence, and not a division by zero.
  return static_cast<float>(std::sqrt(sum / std::max<size_t>(samples.size(), 1)));
}

// Each call moves time on, so two calls in a row measure two different stretches of the sound.
float LoudnessOf(SoundSystem& sound, Seconds duration) {
  sound.Step(duration);
  return Loudness(sound.Heard());
}

// Returns a copy, because the next step puts its own samples in the place of these.
std::vector<float> Render(SoundSystem& sound, Seconds duration) {
  sound.Step(duration);
  return {sound.Heard().begin(), sound.Heard().end()};
}

}  // namespace

// Runs on the game's own table instead of one from Play, so a broken entry or a missing piece of
// music shows up here.
TEST_F(SoundTest, AllSoundsOfTheGameAreThere) {
  SoundSystem sound({.folder = Sounds(), .output = SoundOptions::Output::Offline});
  ASSERT_TRUE(sound.LoadBank("Master.strings"));
  int events = 0;
  for (const std::string& name : sound.NamesIn("Master.strings")) {
    // Six characters are "bank:/"; LoadBank wants the bare name.
    if (name.starts_with("bank:/")) EXPECT_TRUE(sound.LoadBank(name.substr(6), true));
    events += name.starts_with("event:/");
  }
  EXPECT_GE(events, 731);
  EXPECT_TRUE(WaitUntil([&] { return !sound.IsAnyBankLoading(); }));
  for (const char* music : {"MainMenuLoop", "MatchDayLoop", "MatchDuskLoop", "StoryLoop"}) {
    SoundInstance instance = sound.Play(std::string("event:/Music/") + music);
    EXPECT_GT(LoudnessOf(sound, 1), 0.01f) << music;
    // Without this the next piece would pass on the loudness of the one before.
    instance.StopNow();
  }
  EXPECT_THAT(logged, testing::IsEmpty());
}

TEST_F(SoundTest, ASoundIsHeardOnceFromTheNextStepOn) {
  // The file is played once from its start, so the steps below can be added up against its length.
  const auto sound =
      Play(R"("event:/Tap": {"bank": "Test", "files": [)" + File("ui/victory.ogg") + "]}");
  SoundInstance tap = sound->Create("event:/Tap");
  EXPECT_EQ(tap.GetState(), State::Stopped);
  EXPECT_EQ(LoudnessOf(*sound, 0.1), 0);

  // Start only marks the instance: it is Starting until the next step renders its first samples.
  tap.Start();
  EXPECT_EQ(tap.GetState(), State::Starting);
  EXPECT_GT(LoudnessOf(*sound, 0.5), 0.01f);
  EXPECT_EQ(tap.GetState(), State::Playing);
  // Now 3.5 s are played, just short of the end; the 0.2 s after it lead to 3.7 s, just past it.
  sound->Step(3);  // the file lasts 3.59 s
  EXPECT_EQ(tap.GetState(), State::Playing);
  sound->Step(0.2);
  EXPECT_EQ(tap.GetState(), State::Stopped);
  EXPECT_EQ(LoudnessOf(*sound, 0.1), 0);

  // Pitch counts in semitones, so 12 doubles the speed: 3.59 s shrink to about 1.8 s, which the
  // step of 1.9 s covers. At the old pitch the sound would still be playing.
  tap.SetPitch(12);  // an octave up is over in half the time
  tap.Start();
  sound->Step(1.9);
  EXPECT_EQ(tap.GetState(), State::Stopped);
}

TEST_F(SoundTest, LayersStayInStepToTheSample) {
  const std::string file = File("ui/victory.ogg");
  const auto play = [&](const char* second) {
    auto sound = Play(
        R"("event:/Music": {"bank": "Test", "bus": "music", "volume": 0.5, "loop": true, "fade": 0.3, "layers": [{"file": )" +
        file + "}" + second + "]}");
    return sound;
  };
  // The curve gives volume 0 at Joy 0 and 1 at Joy 1, so this layer runs along unheard until the
  // parameter is set.
  const std::string layer =
      R"(, {"file": )" + file + R"(, "parameters": {"Joy": {"volume": [[0, 0], [1, 1]]}}})";
  // The second layer is the first one again: from when it joins in, all is exactly twice as loud,
  // over the loop's end too.
  std::vector<std::vector<float>> heard;
  // The first round fills heard[0] and heard[1] with one layer, the second heard[2] and heard[3]
  // with two. Both take the same steps, so the samples can be compared one by one.
  for (const char* second : {"", layer.c_str()}) {
    const auto sound = play(second);
    SoundInstance music = sound->Play("event:/Music");
    heard.push_back(Render(*sound, 1.01));
    music.SetParameter("Joy", 1);
    // Not recorded: the second layer is still coming up to its full volume here.
    sound->Step(1);
    // This covers 2.01 s to 5.01 s, with the loop's end at 3.59 s inside it.
    heard.push_back(Render(*sound, 3));
    EXPECT_EQ(music.GetState(), State::Playing);
  }
  EXPECT_GT(Loudness(heard[0]), 0.01f);
  // As long as Joy is 0 the second layer must not change a single sample.
  EXPECT_EQ(heard[0], heard[2]);
  float most = 0;
  // Keeps the largest miss and not a mean, so one sample out of step is enough to fail. A layer
  // late by a sample would miss nearly everywhere.
  for (size_t i = 0; i < heard[1].size(); ++i)
    most = std::max(most, std::abs(heard[1][i] * 2 - heard[3][i]));
  // Silence doubled is silence too; this makes sure there was something to compare.
  EXPECT_GT(Loudness(heard[1]), 0.01f);
  EXPECT_LT(most, 1e-4f);
}

TEST_F(SoundTest, AStopFadesAsLongAsTheEventSays) {
  const auto sound = Play(R"("event:/Hum": {"bank": "Test", "loop": true, "fade": 1, "files": [)" +
                          File("night/loop.ogg") + "]}");
  SoundInstance hum = sound->Play("event:/Hum");
  sound->Step(2);
  const float full = LoudnessOf(*sound, 0.5);
  hum.FadeOut();
  EXPECT_EQ(hum.GetState(), State::Stopping);
  sound->Step(0.4);
  // The window runs from 0.4 s to 0.6 s of a fade of 1 s, so its middle lies at half the volume.
  EXPECT_NEAR(LoudnessOf(*sound, 0.2) / full, 0.5, 0.15);
  // This makes 0.9 s of the fade, and the next step 1.1 s: the state has to change between them.
  sound->Step(0.3);
  EXPECT_EQ(hum.GetState(), State::Stopping);
  sound->Step(0.2);
  EXPECT_EQ(hum.GetState(), State::Stopped);
  EXPECT_EQ(LoudnessOf(*sound, 0.1), 0);
}

TEST_F(SoundTest, ACelebrationHushesTheMusic) {
  // Win is all but silent at 0.0001, so what is measured while it plays is the hushed music alone.
  const auto sound =
      Play(R"("event:/Music": {"bank": "Test", "bus": "music", "loop": true, "files": [)" +
           File("night/loop.ogg") + "]},\n" +
           R"("event:/Win": {"bank": "Test", "volume": 0.0001, "hush": 0.2, "files": [)" +
           File("ui/victory.ogg") + "]}");
  // The handle is dropped at once and the music plays on: an instance doesn't need its handle to
  // be heard.
  sound->Play("event:/Music");
  sound->Step(2);
  const float full = LoudnessOf(*sound, 1);
  sound->Play("event:/Win");
  // Leaves the music time to sink before it is measured.
  sound->Step(0.5);
  EXPECT_NEAR(LoudnessOf(*sound, 1) / full, 0.2, 0.05);
  // By now 4.5 s have gone by since the start of Win, which lasts 3.59 s, so the music has had
  // time to come back.
  sound->Step(3);
  EXPECT_NEAR(LoudnessOf(*sound, 1) / full, 1, 0.2);

  // What the player has switched off hushes nothing.
  sound->SetMuted("bus:/sfx", true);
  // Win names no bus in the table, and muting sfx has to reach it all the same.
  sound->Play("event:/Win");
  sound->Step(0.5);
  EXPECT_NEAR(LoudnessOf(*sound, 1) / full, 1, 0.2);
}

TEST_F(SoundTest, TooManyAtOnceFadeAndTooSoonIsDropped) {
  const auto sound =
      Play(R"("event:/Two": {"bank": "Test", "voices": 2, "files": [)" + File("ui/victory.ogg") +
           "]},\n" + R"("event:/Gap": {"bank": "Test", "gap": 0.1, "files": [)" +
           File("ui/victory.ogg") + "]}");
  SoundInstance first = sound->Play("event:/Two");
  sound->Step(0.1);
  SoundInstance second = sound->Play("event:/Two");
  sound->Step(0.1);
  // With two voices allowed, the third takes the place of the oldest. That one fades out within
  // the next 0.1 s instead of being cut off.
  SoundInstance third = sound->Play("event:/Two");
  EXPECT_EQ(first.GetState(), State::Stopping);
  sound->Step(0.1);
  EXPECT_EQ(first.GetState(), State::Stopped);
  EXPECT_EQ(second.GetState(), State::Playing);
  EXPECT_EQ(third.GetState(), State::Playing);

  sound->Play("event:/Gap");
  sound->Step(0.05);
  // Only 0.05 s after the last one, so it is dropped. The handle is still a true one that is
  // Stopped, while an unknown event gives a false one.
  SoundInstance tooSoon = sound->Play("event:/Gap");
  EXPECT_TRUE(tooSoon);
  EXPECT_EQ(tooSoon.GetState(), State::Stopped);
  // Now 0.1 s have passed since the one that was played, but only 0.05 s since the dropped one: a
  // dropped play must not start the gap anew.
  sound->Step(0.05);
  EXPECT_EQ(sound->Play("event:/Gap").GetState(), State::Starting);
}

TEST_F(SoundTest, NoVariationComesTwiceRunning) {
  const auto sound = Play(R"("event:/Tap": {"bank": "Test", "files": [)" + File("ui/tap-1.ogg") +
                          "," + File("ui/tap-2.ogg") + "," + File("ui/tap-3.ogg") + "]}");
  std::vector<std::vector<float>> heard;
  for (int i = 0; i < 20; ++i) {
    SoundInstance tap = sound->Play("event:/Tap");
    heard.push_back(Render(*sound, 0.05));
    // Stopping and a step unrecorded keep the rest of this tap out of the next recording, which
    // would otherwise differ for the wrong reason.
    tap.StopNow();
    sound->Step(0.05);
    if (i > 0) EXPECT_NE(heard[i], heard[i - 1]);
  }
  // std::unique only drops equal neighbours, so the recordings have to be sorted first. Three must
  // remain, one for each file.
  std::sort(heard.begin(), heard.end());
  EXPECT_EQ(std::unique(heard.begin(), heard.end()) - heard.begin(), 3);
}

TEST_F(SoundTest, ParametersMakeItLouderAndHigher) {
  const auto sound = Play(
      R"("event:/Coin": {"bank": "Test", "files": [)" + File("ui/victory.ogg") +
      R"(], "parameters": {"Count": {"steps": [[1, 0], [10, 5]]}, "Force": {"volume": [[0, 0.5], [1, 1]]}}})");
  SoundInstance soft = sound->Play("event:/Coin");
  // Force hasn't been set and counts as 0, where its curve gives 0.5.
  const float half = LoudnessOf(*sound, 0.3);
  soft.StopNow();
  sound->Step(0.1);

  // Set in the frame of the start, it counts from the first sample on.
  SoundInstance loud = sound->Play("event:/Coin");
  loud.SetParameter("Force", 1);
  loud.SetParameter("Unknown", 1);
  // The curve gives 1 at Force 1, and 1 / 0.5 is 2. A volume that only slid up from 0.5 would
  // bring the ratio below that. The unknown parameter must change nothing.
  EXPECT_NEAR(LoudnessOf(*sound, 0.3) / half, 2, 0.01);
  loud.StopNow();
  sound->Step(0.1);

  SoundInstance high = sound->Play("event:/Coin");
  high.SetParameter("Count", 10);  // five steps up the scale are an octave
  // An octave up, the 3.59 s are over after about 1.8 s.
  sound->Step(1.9);
  EXPECT_EQ(high.GetState(), State::Stopped);
}

TEST_F(SoundTest, BusesVolumeAndListenerSilenceWhatGoesOn) {
  const auto sound =
      Play(R"("event:/Hum": {"bank": "Test", "bus": "vo", "loop": true, "files": [)" +
           File("night/loop.ogg") + "]}");
  SoundInstance hum = sound->Play("event:/Hum");
  sound->Step(2);
  const float full = LoudnessOf(*sound, 1);
  const auto isSilent = [&] {
    sound->Step(0.1);  // the change itself is smoothed
    // Compared with exactly 0: silence here means no signal at all, not a faint one.
    return LoudnessOf(*sound, 0.1) == 0;
  };
  sound->SetMuted("bus:/vo", true);
  EXPECT_TRUE(isSilent());
  sound->SetMuted("bus:/vo", false);
  sound->SetListening(false);
  EXPECT_TRUE(isSilent());
  sound->SetListening(true);
  hum.SetVolume(0);
  EXPECT_TRUE(isSilent());
  // Silenced is not stopped: the loop goes on unheard, so it can come back without a new start.
  EXPECT_EQ(hum.GetState(), State::Playing);
  hum.SetVolume(1);
  sound->SetVolume("bus:/vo", 0.5);
  // The hum is on the vo bus, so muting another one must leave the ratio at 0.5.
  sound->SetMuted("bus:/music", true);
  sound->Step(0.1);
  EXPECT_NEAR(LoudnessOf(*sound, 1) / full, 0.5, 0.1);

  sound->SetPaused(true);
  EXPECT_EQ(hum.GetState(), State::Sustaining);
  EXPECT_EQ(LoudnessOf(*sound, 1), 0);
}

TEST_F(SoundTest, OneListenerOfSeveralIsEnough) {
  const auto sound =
      Play(R"("event:/Win": {"bank": "Test", "files": [)" + File("ui/victory.ogg") + "]}");
  World world;
  SoundListener& first = Object::Create("first").Add<SoundListener>();
  SoundListener& second = Object::Create("second").Add<SoundListener>();
  sound->Play("event:/Win");
  EXPECT_GT(LoudnessOf(*sound, 0.1), 0);
  first.SetEnabled(false);
  EXPECT_GT(LoudnessOf(*sound, 0.1), 0);
  // Switching off the object counts like switching off the listener on it. Only 0.2 s of the 3.59
  // s are played, so the silence that follows isn't the sound's end.
  second.GetObject().SetActive(false);
  sound->Step(0.1);
  EXPECT_EQ(LoudnessOf(*sound, 0.1), 0);
}

TEST_F(SoundTest, EventsComeAndGoWithTheirBank) {
  // Both events belong to Night, so the Test bank loaded by Play brings in neither.
  const auto sound = Play(
      R"("event:/Hum": {"bank": "Night", "loop": true, "files": [)" + File("night/loop.ogg") +
      "]},\n" + R"("event:/Win": {"bank": "Night", "files": [)" + File("ui/victory.ogg") + "]}");
  EXPECT_FALSE(sound->LoadBank("Day"));
  EXPECT_FALSE(sound->EventExists("event:/Win"));
  EXPECT_FALSE(sound->Play("event:/Win"));
  EXPECT_TRUE(sound->LoadBank("Night", true));
  // Loads are counted: this second one means that it takes two unloads to let the bank go.
  EXPECT_TRUE(sound->LoadBank("Night"));
  EXPECT_THAT(sound->NamesIn("Night"), testing::UnorderedElementsAre("event:/Hum", "event:/Win"));

  SoundInstance hum = sound->Play("event:/Hum");
  SoundInstance win = sound->Play("event:/Win");
  sound->Step(0.1);
  EXPECT_FALSE(sound->IsAnyBankLoading());
  sound->UnloadBank("Night");
  sound->Step(0.1);
  EXPECT_EQ(hum.GetState(), State::Playing);  // the other one who loaded it still needs it
  sound->UnloadBank("Night");
  // The events are gone as soon as the last unload returns, without a step in between.
  EXPECT_FALSE(sound->EventExists("event:/Win"));
  sound->Step(0.1);
  // Without its bank a loop has to be stopped, as it would never end; a sound played once may
  // finish.
  EXPECT_EQ(hum.GetState(), State::Stopped);
  EXPECT_EQ(win.GetState(), State::Playing);
}

TEST_F(SoundTest, ABrokenEventCostsOnlyItself) {
  // Enough for a valid event, though there is no a.ogg: a file is only missed once it is played,
  // so it adds no line to the log.
  const std::string rest = R"("bank": "Test", "files": ["a.ogg"])";
  const std::pair<std::string, std::string> cases[] = {
      {R"({"files": ["a.ogg"]})", "\"bank\" must be there"},
      {R"({"bank": "Test"})", "\"files\" must be there"},
      {"{" + rest + R"(, "volume": 2})", "\"volume\" must be a number from 0 to 1"},
      {"{" + rest + R"(, "volum": 1})", "there is no such field"},
      {"{" + rest + R"(, "bus": "sfy"})", "\"bus\" must be music, sfx or vo"},
      {"{" + rest + R"(, "parameters": {"A": {"pitch": []}}})",
       "\"A\" must be made of one point at least"},
      {"{" + rest + R"(, "parameters": {"A": {"pitch": [[1, 1], [0, 2]]}}})", "rising order"},
      {"[1]", "must be an object"},
      {"{" + rest + ",,}", "can't be read"},
  };
  // The faults range from a wrong value to text that isn't JSON, and even that must not spoil the
  // event after it.
  for (const auto& [event, fault] : cases) {
    logged.clear();
    const auto sound = Play("\"event:/Good\": {" + rest + "},\n\"event:/Bad\": " + event +
                            ",\n\"event:/Fine\": {" + rest + "}");
    EXPECT_TRUE(sound->EventExists("event:/Good")) << event;
    EXPECT_TRUE(sound->EventExists("event:/Fine")) << event;
    EXPECT_FALSE(sound->EventExists("event:/Bad")) << event;
    EXPECT_THAT(logged, testing::ElementsAre(testing::AllOf(testing::HasSubstr("events.json:3: "),
                                                            testing::HasSubstr(fault))));
  }
}

TEST_F(SoundTest, MissingFilesEndAtOnceWithOneLine) {
  const auto sound = Play(R"("event:/Tap": {"bank": "Test", "files": ["none.ogg"]},
"event:/Music": {"bank": "Test", "bus": "music", "loop": true, "layers": [{"file": "events.json"}]})");
  // Tap is played twice but may be logged once only; otherwise a missing file would fill the log.
  // The table itself serves as a file that exists but holds no sound.
  for (const char* path : {"event:/Tap", "event:/Tap", "event:/Music"}) {
    SoundInstance instance = sound->Play(path);
    sound->Step(0.1);
    EXPECT_EQ(instance.GetState(), State::Stopped);
  }
  EXPECT_THAT(logged,
              testing::ElementsAre(testing::HasSubstr("none.ogg: no such sound file"),
                                   testing::HasSubstr("events.json: not an Ogg Vorbis file")));

  std::filesystem::remove_all(folder.path);
  // Without a table the system still comes up; it just knows no events.
  SoundSystem without({.folder = folder.path, .output = SoundOptions::Output::Offline});
  EXPECT_FALSE(without.Play("event:/Tap"));
}

TEST_F(SoundTest, InstancesOutliveTheirSystem) {
  auto sound = Play(R"("event:/Hum": {"bank": "Test", "loop": true, "files": [)" +
                    File("night/loop.ogg") + "]}");
  SoundInstance hum = sound->Play("event:/Hum");
  sound->Step(0.1);
  sound = nullptr;
  EXPECT_EQ(SoundSystem::Current(), nullptr);
  // One handle has lost its system and the other never had one. Every call must do nothing on both
  // and leave them Stopped.
  for (SoundInstance instance : {hum, SoundInstance()}) {
    instance.Start();
    instance.SetParameter("A", 1);
    instance.SetVolume(1);
    instance.FadeOut();
    instance.StopNow();
    EXPECT_EQ(instance.GetState(), State::Stopped);
  }
}

TEST_F(SoundTest, WithoutASoundCardTheShowGoesOn) {
  // No output is named, so this one goes the usual way through OpenAL, with the null driver set at
  // the top of the file.
  SoundSystem sound({.folder = Sounds()});
  sound.LoadBank("Master", true);
  EXPECT_TRUE(WaitUntil([&] { return !sound.IsAnyBankLoading(); }));
  SoundInstance tap = sound.Play("event:/UI/Generic Tap");
  sound.Step(0.01);
  EXPECT_EQ(tap.GetState(), State::Playing);
  sound.Step(1);
  EXPECT_EQ(tap.GetState(), State::Stopped);
}

/*
 * Checks the audio service by listening: the sound system runs offline on the project's own
 * sounds, and the tests look at the samples it produces. Step moves the sound on by seconds and
 * Heard returns what the last step gave, while Frame moves the game and its components. Fades and
 * stops need time, so a step often stands between an action and its check. The trailer flag is
 * global and is reset after each test.
 */
#include "core/audio/AudioManagerService.h"
#include "core/scenes/TrailerPlaying.h"
#include "engine/scene/Template.h"
#include "engine/ui/controls/Control.h"
#include "net/playback/Player.h"
#include "protocol/match/MatchScene.h"
#include "protocol/session/ConnectionEvents.h"
#include "tests/core/GameTest.h"
#include "tests/engine/sound/Includes.h"
#include "ui/AudioEmitters.h"

namespace {
using State = SoundInstance::State;

class AudioManagerServiceTest : public GameTest {
 protected:
  ~AudioManagerServiceTest() override { TrailerPlaying = false; }

  /// Whether anything can be heard in the next moment.
  bool Sounds() {
    // Each call moves the sound on by half a second, so some tests call it just to let a fade
    // pass. Samples of 1e-4 and below count as silence.
    sound.Step(0.5);
    return std::any_of(sound.Heard().begin(), sound.Heard().end(),
                       [](float sample) { return std::abs(sample) > 1e-4; });
  }
  bool Exists(const char* event) { return audio.DoesEventExist(event); }

  // Declared before the service, so that the sound system exists when the service is first asked
  // for.
  SoundSystem sound{
      {.folder = SOURCE_DIR "/content/sounds", .output = SoundOptions::Output::Offline}};
  AudioManagerService& audio = Service<AudioManagerService>();
};

TEST_F(AudioManagerServiceTest, TheSettingsOfThePlayerHold) {
  EXPECT_TRUE(audio.PlayMusic(AudioManagerService::MusicMainMenuLoop));
  EXPECT_TRUE(Sounds());
  // The second argument decides whether the choice is kept. This one is, as the later object
  // finds; the call with false further down is heard but leaves IsMusicEnabled as it was.
  audio.SetMusicEnabled(false, true);
  Sounds();  // it fades
  EXPECT_FALSE(Sounds());

  // The next start.
  sound.SetMuted("bus:/music", false);
  Object& later = Object::Create("later");
  // The bus was opened again behind the service's back. Asking for the service from a new object
  // must bring the stored setting back to it.
  EXPECT_FALSE(later.Add<Component>().GetService<AudioManagerService>()->IsMusicEnabled());
  Sounds();
  EXPECT_FALSE(Sounds());
  audio.SetMusicEnabled(true, false);
  EXPECT_FALSE(audio.IsMusicEnabled());
  EXPECT_TRUE(Sounds());

  // The session of a player who has switched it off.
  audio.DispatchEvent(ConnectionStateChanged{true});
  Sounds();
  EXPECT_FALSE(Sounds());
}

TEST_F(AudioManagerServiceTest, AGameThatIsSwitchedOffGoesOnUnheard) {
  SoundInstance music = audio.PlayMusic(AudioManagerService::MusicMainMenuLoop);
  audio.SetServiceEnabled(false);
  Sounds();
  SoundInstance tap = audio.PlaySfxUI("Menu Open");
  EXPECT_FALSE(Sounds());
  // Switching off mutes and doesn't stop: the tune runs on and is heard again as soon as the
  // service is enabled.
  EXPECT_EQ(music.GetState(), State::Playing);
  audio.SetServiceEnabled(true);
  EXPECT_TRUE(Sounds());
}

TEST_F(AudioManagerServiceTest, TheTrailerIsDisturbedByNoTap) {
  audio.LoadBanks({"Match"});
  TrailerPlaying = true;
  // During the trailer these two calls return an empty instance, while the one for the post-game
  // screen still plays.
  EXPECT_FALSE(audio.PlaySfxUI("Menu Open"));
  EXPECT_FALSE(audio.PlaySfxGeneric("Pass Turn"));
  EXPECT_TRUE(audio.PlayerSfxUIPostGameScreen("Tavos Confirmed"));
}

TEST_F(AudioManagerServiceTest, TheTrailersTuneIsNotThatOfTheSearchBehindIt) {
  // Records the first second of the tune and then clears it away completely, so that each
  // recording starts from the same state and can be compared sample by sample.
  const auto record = [&](bool searches) {
    SoundInstance tune = audio.PlayMusic(AudioManagerService::MusicMainMenuLoop);
    if (searches) audio.SetMusicParameter("MainMenuLoop", "Matchmaking", 1);
    sound.Step(1);
    const std::vector<float> heard(sound.Heard().begin(), sound.Heard().end());
    tune.StopNow();
    sound.Step(0.5);
    Frame();
    return heard;
  };
  EXPECT_NE(record(true), record(false));
  TrailerPlaying = true;
  // The same parameter that changed the sound before must now make no difference.
  EXPECT_EQ(record(true), record(false));
}

TEST_F(AudioManagerServiceTest, ATuneThatPlaysIsNotBegunAgain) {
  // From its third second on, with and without a change to the same tune.
  const auto record = [&](bool changes) {
    SoundInstance menu = audio.PlayMusic(AudioManagerService::MusicMainMenuLoop);
    if (changes) audio.SetMusicParameter("MainMenuLoop", "Matchmaking", 1);
    sound.Step(1);
    if (changes) audio.ChangeMusic("MainMenuLoop");
    sound.Step(2);  // what the change had switched off comes back
    sound.Step(1);
    const std::vector<float> heard(sound.Heard().begin(), sound.Heard().end());
    menu.StopNow();
    sound.Step(0.5);
    Frame();
    return heard;
  };
  EXPECT_THAT(record(true), Includes(record(false)));

  SoundInstance menu = audio.PlayMusic("MainMenuLoop");
  audio.LoadBanks({"Match"});
  sound.Step(0.1);
  audio.ChangeMusic("MatchDayLoop");
  // A different tune does replace the one that plays, which fades out while the new one is heard.
  EXPECT_EQ(menu.GetState(), State::Stopping);
  EXPECT_TRUE(Sounds());
}

TEST_F(AudioManagerServiceTest, UnknownSoundsAreEmptyAndHarmless) {
  SoundInstance none = audio.PlayMusic("Nothing");
  EXPECT_FALSE(none);
  // Calls on an empty instance must do nothing, so callers needn't check whether a sound was
  // found.
  none.SetParameter("Shop", 1);
  audio.SetMusicParameter("Nothing", "Shop", 1);
  EXPECT_EQ(Logged("Cannot find music event: Nothing"), 1);
  EXPECT_FALSE(audio.Play(""));
  EXPECT_EQ(Logged("Cannot play audio event: "), 1);
}

TEST_F(AudioManagerServiceTest, BanksComeAndGoWithTheScene) {
  // Each event belongs to a different bank, so whether it exists tells whether its bank is loaded.
  constexpr const char* kDashboard = "event:/UI/Game Mode Unlock";
  constexpr const char* kMatch = "event:/Music/MatchDayLoop";
  audio.LoadBank("Nowhere", false, false);
  EXPECT_EQ(Logged("AudioManagerService: LoadBank \"Nowhere\" NOT FOUND IN BANK LIST"), 1);
  view.DispatchEvent(LoadAudioBankCommand{.bank_name = "Match"});
  view.DispatchEvent(LoadAudioBankCommand{.bank_name = " "});
  EXPECT_TRUE(Exists(kMatch));
  EXPECT_FALSE(Exists(kDashboard));

  audio.ResetToDefaultBanks();
  // Done twice on purpose: the banks may not be counted double, or the one UnloadBank below would
  // leave Dashboard loaded.
  audio.ResetToDefaultBanks();
  EXPECT_FALSE(Exists(kMatch));
  EXPECT_TRUE(Exists(kDashboard));
  EXPECT_TRUE(Exists("event:/UI/Generic Tap"));
  audio.UnloadBank("Dashboard");
  EXPECT_FALSE(Exists(kDashboard));
}

TEST_F(AudioManagerServiceTest, TheServerChoosesTheMatchMusicOfEachPlayer) {
  Service<Player>().currentId = PlayerId::P1;
  audio.LoadBanks({"Match"});
  Object::Create("match", &container).Add<PlayMusicOnMatchStart>();
  SoundInstance menu = audio.PlayMusic(AudioManagerService::MusicMainMenuLoop);
  sound.Step(0.1);

  // Meant for the other player, since P1 is the current one; the menu music must go on.
  view.DispatchEvent(SetCurrentMusicTrackCommand{{}, PlayerId::P0, "MatchDayLoop", {}});
  EXPECT_EQ(menu.GetState(), State::Playing);
  TrailerPlaying = true;
  // Arrives during the trailer and is held back. It takes effect in the first frame after the flag
  // is cleared, without being sent again.
  view.DispatchEvent(
      SetCurrentMusicTrackCommand{{}, PlayerId::P1, "MatchDayLoop", {{"Tension", 1}}});
  Frame();
  EXPECT_EQ(menu.GetState(), State::Playing);
  TrailerPlaying = false;
  Frame();
  EXPECT_NE(menu.GetState(), State::Playing);
  EXPECT_TRUE(Sounds());
  EXPECT_EQ(Logged("Cannot find"), 0);
}

TEST_F(AudioManagerServiceTest, ScreensBringTheirSounds) {
  AddTemplate("Test/Screen", R"({
    "EmitAudioEventOnClick": {}, "PlayMusicOnStart": "MainMenuLoop", "PlaySfx": {},
    "children": [{ "name": "Ok", "active": false, "Button": {} },
                 { "name": "Open", "Button": { "clicked": ["PlaySfx.Play", "event:/UI/Menu Open"] } }]
  })");
  Object& screen = Instantiate(Template<>("Test/Screen"), container);
  // Silences the menu tune, so that what is heard below can come from the buttons alone.
  audio.SetMusicEnabled(false, false);
  Frame();
  EXPECT_FALSE(Sounds());
  // Ok has no sound of its own and is inactive, so it depends on the screen's
  // EmitAudioEventOnClick; Open names its event itself.
  for (const char* name : {"Ok", "Open"}) {
    screen.FindByName(name)->Get<Button>()->clicked.Raise();
    EXPECT_TRUE(Sounds()) << name;
    sound.Step(5);
    EXPECT_FALSE(Sounds());
  }
  audio.SetMusicEnabled(true, false);
  // The tune had been started with the screen and went on unheard in the meantime.
  EXPECT_TRUE(Sounds());

  screen.Add<FadeOutMusicOnStart>();
  Frame();
  sound.Step(5);
  EXPECT_FALSE(Sounds());
}
}  // namespace

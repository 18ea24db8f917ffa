/*
 * Checks the animations of the two pros beside the board. BringToLife swaps the still portraits
 * for animated ones, after which turns, damage, tricks and the end of the game are sent and the
 * current animation's name is read for either side.
 */
#include "cards/character/SpineCharacter.h"
#include "data/emotes/EmoteService.h"
#include "match/pros/PlayerInfoProfessionalView.h"
#include "protocol/board/CardAbilityAnimations.h"
#include "protocol/match/GameOver.h"
#include "tests/match/hud/HudTest.h"

namespace {
class PortraitTest : public HudTest {
 protected:
  void BringToLife() {
    const auto& pros = phone.Service<ProfessionalDatabaseService>().Professionals();
    // Both sides get the same pro, so the same animation names can be expected of them.
    Tell(ShowSelectedProfessionalsCommand{.selected_professionals = {pros[0], pros[0]},
                                          .UseAnimatedPortraits = true});
    game.WaitFor("both pros", [this] { return Mine() == "idle" && Theirs() == "idle"; });
  }
  std::string Mine() { return Below<SpineCharacter>("PlayerSidebar").GetCurrentAnimationName(); }
  std::string Theirs() {
    return Below<SpineCharacter>("OpponentSidebar").GetCurrentAnimationName();
  }
};

TEST_F(PortraitTest, EachProFollowsHisOwnSideUntilTheGameIsOver) {
  BringToLife();
  TellPhase("Turn", kMe);
  EXPECT_EQ(Mine(), "thinking");
  MakeCard(7, MakeRoom(3, TrackLevelType::TrackLevelLobby), kThem);
  // Card 7 belongs to the opponent, so his pro winces while the other goes on thinking.
  Tell(AnimateApplyDamageAbilityCommand{.card_id_affected = 7, .card_id_causing = 7});
  EXPECT_EQ(Mine(), "thinking");
  EXPECT_EQ(Theirs(), "negative");
  game.WaitFor("the wince to pass", [this] { return Theirs() == "idle"; });
  TellPhase("Turn", kThem);
  EXPECT_EQ(Mine(), "idle");

  Tell(GameOverCommandV2{.WinnerId = kMe, .LoserResult = {.Id = kThem}});
  // A turn that starts after the end must not bring back "thinking": both stay in their final
  // pose.
  TellPhase("Turn", kMe);
  game.Play(6);
  EXPECT_EQ(Mine(), "win_hold");
  EXPECT_EQ(Theirs(), "lose_hold");
}

TEST_F(PortraitTest, ATrickThatIsNotShownOrCutShortStillEnds) {
  int ends = 0;
  phone.Service<GameEventDispatcher>().AddListener<EndProTapEmote>(
      [&](const EndProTapEmote& end) { ends += end.PlayerId == kMe; }, &phone.Container());
  phone.Container().DispatchEvent(PlayProTapEmote{kMe});
  // A still portrait has nothing to play, so the end is reported at once and whoever waits for it
  // is not left hanging.
  EXPECT_EQ(ends, 1) << "a still portrait";

  BringToLife();
  phone.Container().DispatchEvent(PlayProTapEmote{kMe});
  EXPECT_EQ(Mine(), "tap_1");
  EXPECT_EQ(ends, 1);
  // The turn replaces the running trick with another animation, and the trick's end must be
  // reported all the same.
  TellPhase("Turn", kMe);
  EXPECT_EQ(ends, 2);
}
}  // namespace

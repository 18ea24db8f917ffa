// Commands that no fair match brings: in a hurry, about nothing, or absurd.

#include <gtest/gtest.h>

#include "cards/CardViewBoard.h"
#include "engine/assets/Assets.h"
#include "engine/draw/Material.h"
#include "engine/motion/SkeletonData.h"
#include "engine/scene/World.h"
#include "engine/ui/Graphic.h"
#include "match/board/CardManager.h"
#include "match/board/CardSlot.h"
#include "match/board/cards/CardMatchController.h"
#include "net/presence/PresenceManager.h"
#include "protocol/board/CardAbilityAnimations.h"
#include "protocol/board/DrawnAndPlayedCards.h"
#include "protocol/match/MatchScene.h"
#include "protocol/match/PlayerActions.h"
#include "server/Player.h"
#include "server/match/Match.h"
#include "server/match/Slots.h"
#include "server/match/rules/Position.h"
#include "tests/harness/Board.h"
#include "tests/harness/Nonsense.h"

namespace {
using namespace server::match;
using harness::Nonsense;

// Sends single board commands from the server to the phone, in orders and with contents that a
// match would not bring, and checks what the client makes of them. The tests share one small
// starting position, send commands with Play, and let board.PlayOut run them to their end before
// they look at views or the log. Errors that a test provokes on purpose have to be allowed before
// the commands are sent. Since the commands bypass the rules, the server's own state stays as it
// was and still serves to look up ids.
class BoardCommandsTest : public testing::Test {
 protected:
  BoardCommandsTest() {
    board.From("coins 9; hand Spike, Mini Boost; L1 Fil; their M2 Volt; their hand Duke");
  }

  template <class Command>
  void Play(Command command, int durationMs = 0) {
    phone.OnServer().Play(std::move(command), durationMs);
  }
  CardManager& Cards() { return phone.Service<CardManager>(); }
  // Asks the server's state, not the screen. After a bare command has moved Fil from L1 to B1 on
  // the screen, IdIn("L1") still gives Fil's id.
  int IdIn(std::string_view room) { return board.TrueState().rooms[RoomNamed(room)].id; }
  static int32_t Slot(std::string_view room) { return SlotIdOf(RoomNamed(room)); }
  // Compared before and after, the count shows a view that was left over or made twice.
  size_t Views() { return Cards().GetObject().FindAll<CardMatchController>(Search::All).size(); }

  harness::Game game;
  harness::Phone& phone = game.Begin();
  harness::Board board{game, phone};
};

TEST_F(BoardCommandsTest, UnknownCardsAndSlotsAreLoggedAndTheMatchGoesOn) {
  for (const char* line : {"Cannot find card", "Couldn't find", "Unable to find"}) {
    game.AllowError(line);
  }
  Nonsense nonsense(phone.OnServer(), Nonsense::kUnknown, 7);
  for (int command = 0; command < 600; ++command) nonsense.AboutCardsAndSlots();
  board.PlayOut();
  // Allowing an error does not require it, so these two lines prove that the nonsense arrived and
  // was looked up.
  EXPECT_GT(game.Logged("Cannot find card with ID: 4711"), 0);
  EXPECT_GT(game.Logged("Couldn't find slot with id: 4711"), 0);

  board.ExpectTruth();
  // An ordinary move afterwards shows that the board still takes input and follows the server.
  board.Play("Spike", "L2");
  board.AwaitTurn();
  board.ExpectTruth();
}

TEST_F(BoardCommandsTest, NonsenseAboutRealCardsBreaksNothingThatANewMatchNeeds) {
  for (const char* known :
       {"Cannot find card", "Couldn't find", "Unable to find", "no card found with ID",
        "failed to find card", "there is no such key", "failed to load", "Failed to load",
        "card type should not be nil", "not handled: cardSlotData", "Exception caught invoking"}) {
    game.AllowError(known);
  }
  Nonsense nonsense(phone.OnServer(), Nonsense::kPlausible, 7);
  // Frames pass in between here, 100 with 40 commands each, so that later commands meet what
  // earlier ones have only begun.
  for (int frame = 0; frame < 100; ++frame) {
    for (int command = 0; command < 40; ++command) nonsense.AboutAnything();
    game.Frame();
  }
  board.PlayOut();
  EXPECT_EQ(game.Logged("that is gone"), 0);
  // The count includes what the nonsense caused. If it is the same at the end, the next match has
  // added no error, not even one of the allowed kinds.
  const size_t errors = game.LinesWith("error: ").size();

  board.From("coins 1; hand Spike, Fil");
  while (phone.Sees("Match Ended")) {  // as he was told, in several ways, of the match before
    phone.Tap("OK");
    game.Play(1);
  }
  board.Play("Spike", "L2");
  board.AwaitTurn();
  board.ExpectTruth();
  EXPECT_EQ(game.LinesWith("error: ").size(), errors);
}

TEST_F(BoardCommandsTest, AFriendStillInFlightLandsBeforeItsNextCommand) {
  const Card spike = board.TrueState().sides[0].hand.front();
  const CardSlotData hand = HandSlot(0, 0);
  // Taken while Spike is in the hand, so its view is already counted.
  const size_t before = Views();
  // No time passes between them, as after a long frame.
  Play(AnimatePlayedCard{
      {}, spike.id, hand.id, Slot("L3"), FaceOf(spike, hand, board.OnServer().GetPlan())});
  // This 7 is looked for in L4 below, so both the health and the move after it must have found the
  // card that was on its way to L3.
  Play(AnimateAddHealthAbilityCommand{{}, spike.id, 7, -1});
  Play(MoveCardCommand{{}, spike.id, Slot("L4"), Slot("L3")});
  board.PlayOut();
  EXPECT_TRUE(phone.Sees("L4 > 7"));
  // Playing and moving the card made no additional view that stayed.
  EXPECT_EQ(Views(), before);

  Play(DestroyCardCommand{{}, spike.id});
  Play(DestroyCardCommand{{}, IdIn("L1")});
  board.PlayOut();
  // Spike and Fil are gone, and nothing else.
  EXPECT_EQ(Views(), before - 2);
}

TEST_F(BoardCommandsTest, AnothersCardIsHeldUpOnceItsPicturesAreLoaded) {
  const Card duke = board.TrueState().sides[1].hand.front();
  const CardSlotData hand = HandSlot(1, 0);
  Play(
      AnimatePlayedCard{
          {}, duke.id, hand.id, Slot("L3"), FaceOf(duke, hand, board.OnServer().GetPlan())},
      2000);
  bool isLoaded = false, wasLoaded = false;
  game.WaitFor("the card", [&] {
    // Each look stores whether the pictures are loaded now and keeps the answer of the look
    // before. When the card is first seen, wasLoaded therefore speaks of the previous look, so
    // pictures that arrive only together with the card fail the test.
    wasLoaded = std::exchange(
        isLoaded, Assets::Find<SkeletonData>("CardCharacters/Duke_SkeletonData") != nullptr);
    return phone.Sees("PlayedCards > Duke");
  });
  EXPECT_TRUE(wasLoaded);
}

TEST_F(BoardCommandsTest, AMoveKeepsTheViewWithinTheHouseAndMakesANewOneElsewhere) {
  game.AllowError("Couldn't find slot with id: 0");
  // Taken before the moves, to be compared with what the same id leads to afterwards.
  const Ref<CardDataSubject> fil = Cards().GetCardById(IdIn("L1"));
  Play(MoveCardCommand{{}, IdIn("L1"), Slot("P4"), Slot("L1"), AbilityFlavor::FlavorDistortion});
  Play(MoveCardCommand{{}, IdIn("L1"), Slot("B1"), Slot("P4")});
  // Without an origin it is where the card lies.
  const int spike = board.TrueState().sides[0].hand.front().id;
  Play(MoveCardCommand{{}, spike, Slot("L2")});
  board.PlayOut();

  EXPECT_EQ(Cards().GetCardById(IdIn("L1")), fil.Get());
  EXPECT_TRUE(phone.Sees("B1 > HealthText"));
  // A view still in P4 would show Fil twice, as it has gone on to B1.
  EXPECT_FALSE(phone.Sees("P4 > HealthText"));
  EXPECT_TRUE(phone.Sees("L2 > HealthText"));
  EXPECT_FALSE(phone.Sees("Hand > Spike"));
}

TEST_F(BoardCommandsTest, AGlitchThatEndsDuringItsFlashIsOverAndTheOtherWayRound) {
  const auto isTorn = [&] {
    const auto& material = phone.See("L1 > Body").Get<Graphic>()->GetMaterial();
    return material && material->ShaderName() == "Glitch";
  };
  for (const bool last : {false, true}) {
    // For a last state of false this sends true, true, false; for true it sends true, false, true.
    // At 30 ms each, a change comes while the flash of the one before is still running, and only
    // the last may count.
    for (const bool glitched : {true, !last, last}) {
      Play(AnimateGlitchedCommand{{}, IdIn("L1"), glitched}, 30);
    }
    board.PlayOut();
    EXPECT_EQ(isTorn(), last);
  }
}

TEST_F(BoardCommandsTest, AFriendHackedInAGlitchHasItsNewOwnersShadowAfterwards) {
  using enum PlayerId;
  const auto glitch = [&](bool glitched) {
    Play(AnimateGlitchedCommand{{}, IdIn("M2"), glitched}, 30);
    board.PlayOut();
  };
  const auto shadow = [&] {
    return phone.See("M2 > Body").Get<Graphic>()->GetMaterial()->GetColor("_ShadowColor");
  };
  const auto colorOf = [&](PlayerId owner) { return Cards().GetOwnerColor(owner, false); };
  // With equal colors the comparisons below would hold even if the shadow never changed.
  ASSERT_NE(colorOf(P0), colorOf(P1));
  // Volt goes to the player and then back, so the second pair starts from the owner that the first
  // has left.
  for (const auto& [from, to] : {std::pair{P1, P0}, {P0, P1}}) {
    EXPECT_EQ(shadow(), colorOf(from));
    glitch(true);
    // The owner changes while the body wears the glitch's material. The new color must therefore
    // reach the material that comes back when the glitch ends.
    Play(AnimateChangeOwnerOfCardCommand{{}, IdIn("M2"), from, to}, 500);
    board.PlayOut();
    glitch(false);
    EXPECT_EQ(shadow(), colorOf(to));
  }
}

TEST_F(BoardCommandsTest, AGlitchedFriendThatBecomesAnotherCardLeavesNoEcho) {
  CardData fil = Cards().GetCardMCById(IdIn("L1"))->GenerateCardData();
  Play(AnimateGlitchedCommand{{}, fil.id, true}, 30);
  board.PlayOut();
  EXPECT_TRUE(phone.Sees("L1 > GlitchEchoes"));
  // The id stays the same, so the update turns the friend in L1 into another card and doesn't add
  // one.
  fil.card_db_record.canonical_name = "Duke";
  Play(UpdateCardCommand{{}, fil});
  board.PlayOut();
  EXPECT_FALSE(phone.Sees("L1 > GlitchEchoes"));
}

TEST_F(BoardCommandsTest, AnUpdateShowsTheFriendAsItIsNow) {
  CardData fil = Cards().GetCardMCById(IdIn("L1"))->GenerateCardData();
  // The server's state knows nothing of the 9 or the cracks, so the screen can have them only from
  // this update.
  fil.current_health = 9;
  fil.is_fractured = true;
  Play(UpdateCardCommand{{}, fil});
  board.PlayOut();
  EXPECT_TRUE(phone.Sees("L1 > 9"));
  EXPECT_TRUE(Cards().GetCardMCById(fil.id)->BoardView()->ShowsCracks());
}

TEST_F(BoardCommandsTest, AMissingWallpaperGivesWayToTheCityAndNoneStaysBelow) {
  game.AllowError("Nowhere");
  // The missing wallpaper comes second, when there is already another that could wrongly stay
  // below it.
  for (const char* name : {"SnowIndoors", "Nowhere"}) Play(SetBackgroundCommandV2{{}, name}, 100);
  board.PlayOut();
  EXPECT_EQ(game.Logged("failed to load background at path GameBG/Nowhere"), 1);
  // The picture, and the ground that shows while one loads.
  EXPECT_EQ(phone.See("Wallpapers").ChildCount(), 2);
}

TEST_F(BoardCommandsTest, MatchesLeaveNothingBehind) {
  // Plays a match to its end, goes home, and counts the objects in the world. AwaitTurn turns
  // false when no turn is left to wait for.
  const auto objectsAfterAMatch = [&] {
    board.From(
        "day 6; coins 9; score 17; hand Overheater, Rude Poke; L1 Fil 9; B1 Spike 9; their M2 "
        "Volt");
    while (board.AwaitTurn()) board.Play(board.GoodMove());
    phone.Service<PresenceManager>().ExitToMainMenu({});
    phone.See("HomeTab");
    // Gives the dashboard time to settle, as objects still on their way out would be counted too.
    game.Play(5);
    size_t objects = 0;
    for (const Object* root : phone.GetWorld().Roots()) {
      // The comma counts the object and then returns false, which lets the walk go on.
      root->Walk(Search::All, [&](const Object&) { return ++objects, false; });
    }
    return objects;
  };
  // The first match sets the measure, since what is loaded once and kept is already there when it
  // ends.
  const size_t first = objectsAfterAMatch();
  // The dashboard may have less to show as missions get done.
  for (int match = 0; match < 3; ++match) EXPECT_LE(objectsAfterAMatch(), first);
}

}  // namespace

// Commands that no fair match brings: in a hurry, about nothing, or absurd.

#include <gtest/gtest.h>

#include "engine/Random.h"
#include "engine/draw/Material.h"
#include "engine/reflect/Json.h"
#include "engine/scene/World.h"
#include "engine/ui/Graphic.h"
#include "match/board/CardManager.h"
#include "match/board/CardSlot.h"
#include "match/board/cards/CardMatchController.h"
#include "match/board/cards/CardViewBoard.h"
#include "net/playback/CommandScheduler.h"
#include "net/presence/PresenceManager.h"
#include "protocol/match/CardAbilityAnimations.h"
#include "protocol/match/Coins.h"
#include "protocol/match/DrawnAndPlayedCards.h"
#include "protocol/match/MatchScene.h"
#include "protocol/match/PlayerActions.h"
#include "protocol/match/PlayerChoices.h"
#include "protocol/match/Scores.h"
#include "protocol/match/Turns.h"
#include "server/Player.h"
#include "server/match/Match.h"
#include "server/match/Slots.h"
#include "server/match/rules/Position.h"
#include "tests/harness/Board.h"

namespace {
using namespace server::match;

class BoardCommandsTest : public testing::Test {
 protected:
  BoardCommandsTest() {
    board.From("coins 9; hand Spike, Mini Boost; L1 Fil; their M2 Volt; their hand Duke");
  }

  template <class Command>
  void Play(Command command, int durationMs = 0) {
    phone.OnServer().Play(std::move(command), durationMs);
  }
  void PlayOut(Seconds more = 2) {
    game.Play(0.2);
    game.WaitFor(
        "the queue's end", [&] { return phone.Service<CommandScheduler>().IsEmpty(); }, 600);
    game.Play(more);
  }
  CardManager& Cards() { return phone.Service<CardManager>(); }
  int IdIn(std::string_view room) { return board.TrueState().rooms[RoomNamed(room)].id; }
  static int32_t Slot(std::string_view room) { return SlotIdOf(RoomNamed(room)); }
  size_t Views() { return Cards().GetObject().FindAll<CardMatchController>(Search::All).size(); }

  /// Every number is one of these, every enumeration anything from -1 to 9.
  void Scramble(const TypeInfo& type, void* value, std::span<const int32_t> numbers,
                int depth = 0) {
    using Kind = TypeInfo::Kind;
    if (type.kind == Kind::Bool) *static_cast<bool*>(value) = chance.Int(0, 2);
    if (type.kind == Kind::Enum) StoreInteger(type, value, chance.Int(-1, 10));
    if (type.kind == Kind::Int || type.kind == Kind::Unsigned) {
      StoreInteger(type, value, numbers[size_t(chance.Int(0, int(numbers.size())))]);
    }
    if (type.kind == Kind::Text) {
      constexpr const char* kTexts[] = {"", "Volt", "HackAbility", "<size=", "../%s{}"};
      *static_cast<std::string*>(value) = kTexts[chance.Int(0, int(std::size(kTexts)))];
    }
    if (type.kind == Kind::Record) {
      for (const FieldInfo& field : type.fields) {
        Scramble(field.Type(), field.In(value), numbers, depth + 1);
      }
    }
    if (type.kind == Kind::List) {
      type.list->resize(value, depth > 4 ? 0 : size_t(chance.Int(0, 4)));
      for (size_t i = 0; i < type.list->size(value); ++i) {
        Scramble(type.list->item(), type.list->at(value, i), numbers, depth + 1);
      }
    }
  }

  template <class... Commands>
  void PlayScrambled(std::span<const int32_t> numbers) {
    const auto play = [&]<class Command>(Command command) {
      Scramble(TypeOf<Command>(), &command, numbers);
      Play(command, chance.Int(0, 4) == 0 ? chance.Int(-50, 200) : 0);
    };
    (play(Commands{}), ...);
  }

  void PlayScrambledAboutCardsAndSlots(std::span<const int32_t> numbers) {
    PlayScrambled<InstantiateCardCommand, UpdateCardCommand, MoveCardCommand, AnimatePlayedCard,
                  AnimateDrawnCard, AnimateHiddenDrawnCard, SetCardIsDraggableCommand,
                  SetCardIsSelectableCommand, SetCardVisibilityCommand,
                  AnimateAddHealthAbilityCommand, AnimateApplyDamageAbilityCommand,
                  AnimateReduceHandCostAbilityCommand, AnimateChangeOwnerOfCardCommand,
                  AnimateAddBloomifyCommand, SetBloomifyCountCommand, AnimateGlitchedCommand,
                  AnimateFracturedCommand, FractureActivationCommand, PlayAbilityAnimationCommand,
                  PlayAbilityVFXCommand, PlayPowerAnimationCommand, ScriptedCardEffectCommand,
                  SetOnceADayLimitCommand, PlayCardSlotAnimationCommand,
                  PlayCardSlotAnimationCommandV2, PlayCardSlotFinancialEffectCommand,
                  SlotNotificationCommand>(numbers);
    if (chance.Int(0, 8) == 0) PlayScrambled<DestroyCardCommand, RemoveCardCommand>(numbers);
  }

  harness::Game game;
  harness::Phone& phone = game.Begin();
  harness::Board board{game, phone};
  Random chance{7};
};

TEST_F(BoardCommandsTest, UnknownCardsAndSlotsAreLoggedAndTheMatchGoesOn) {
  for (const char* line : {"Cannot find card", "Couldn't find", "Unable to find"}) {
    game.AllowError(line);
  }
  constexpr int32_t kUnknown[] = {-1, -7, 0, 4711, INT32_MIN, INT32_MAX};
  for (int round = 0; round < 20; ++round) PlayScrambledAboutCardsAndSlots(kUnknown);
  PlayOut();
  EXPECT_GT(game.Logged("Cannot find card with ID: 4711"), 0);
  EXPECT_GT(game.Logged("Couldn't find slot with id: 4711"), 0);

  board.ExpectTruth();
  board.Play("Spike", "L2");
  board.AwaitTurn();
  board.ExpectTruth();
}

TEST_F(BoardCommandsTest, NonsenseAboutRealCardsBreaksNothingThatANewMatchNeeds) {
  game.AllowError("");
  constexpr int32_t kNumbers[] = {0, 1, 1,  2,  2,  3,  3,   4,    4,         5,        5,
                                  8, 9, 21, 22, 31, -1, 100, 4711, INT32_MIN, INT32_MAX};
  for (int round = 0; round < 150; ++round) {
    PlayScrambledAboutCardsAndSlots(kNumbers);
    PlayScrambled<SendPlayableCardSlotsCommand, SendTargetedLocationCardSlotCommand,
                  SendAffectedCardSlotsForAllSlotsCommand, SetCardSlotsSelectableCommand,
                  SetCardsPlayableCommand, PlayBoardAnimationCommand,
                  PlayProbabilityAnimationCommandV2, PlayCardActivationAnimationCommandV3,
                  SetPlayerScoreCommand, SetPlayerCurrencyCommand, SetPlayerIncomeCommand,
                  SetRoundNumCommand, SetPackTrackerWidgetCommand, RecordLastCardPlayedCommand,
                  SetBackgroundCommandV2>(kNumbers);
    if (round % 10 == 0) PlayScrambled<PopulateOrInstantiateCardSlotCommand>(kNumbers);
    game.Frame();
  }
  PlayOut();
  EXPECT_EQ(game.Logged("that is gone"), 0);

  board.From("coins 1; hand Spike, Fil");
  board.Play("Spike", "L2");
  board.AwaitTurn();
  board.ExpectTruth();
}

TEST_F(BoardCommandsTest, AFriendStillInFlightLandsBeforeItsNextCommand) {
  const Card spike = board.TrueState().sides[0].hand.front();
  const CardSlotData hand = HandSlot(0, 0);
  const size_t before = Views();
  // No time passes between them, as after a long frame.
  Play(AnimatePlayedCard{
      {}, spike.id, hand.id, Slot("L3"), FaceOf(spike, hand, board.OnServer().GetPlan())});
  Play(AnimateAddHealthAbilityCommand{{}, spike.id, 7, -1});
  Play(MoveCardCommand{{}, spike.id, Slot("L4"), Slot("L3")});
  PlayOut();
  EXPECT_TRUE(phone.Sees("L4 > 7"));
  EXPECT_EQ(Views(), before);

  Play(DestroyCardCommand{{}, spike.id});
  Play(DestroyCardCommand{{}, IdIn("L1")});
  PlayOut();
  EXPECT_EQ(Views(), before - 2);
}

TEST_F(BoardCommandsTest, AMoveKeepsTheViewWithinTheHouseAndMakesANewOneElsewhere) {
  game.AllowError("Couldn't find slot with id: 0");
  const Ref<CardDataSubject> fil = Cards().GetCardById(IdIn("L1"));
  Play(MoveCardCommand{{}, IdIn("L1"), Slot("P4"), Slot("L1"), AbilityFlavor::FlavorDistortion});
  Play(MoveCardCommand{{}, IdIn("L1"), Slot("B1"), Slot("P4")});
  // Without an origin it is where the card lies.
  const int spike = board.TrueState().sides[0].hand.front().id;
  Play(MoveCardCommand{{}, spike, Slot("L2")});
  PlayOut();

  EXPECT_EQ(Cards().GetCardById(IdIn("L1")), fil.Get());
  EXPECT_TRUE(phone.Sees("B1 > HealthText"));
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
    for (const bool glitched : {true, !last, last}) {
      Play(AnimateGlitchedCommand{{}, IdIn("L1"), glitched}, 30);
    }
    PlayOut();
    EXPECT_EQ(isTorn(), last);
  }
}

TEST_F(BoardCommandsTest, AnUpdateShowsTheFriendAsItIsNow) {
  CardData fil = Cards().GetCardMCById(IdIn("L1"))->GenerateCardData();
  fil.current_health = 9;
  fil.is_fractured = true;
  Play(UpdateCardCommand{{}, fil});
  PlayOut();
  EXPECT_TRUE(phone.Sees("L1 > 9"));
  EXPECT_TRUE(Cards().GetCardMCById(fil.id)->BoardView()->ShowsCracks());
}

TEST_F(BoardCommandsTest, AMissingWallpaperGivesWayToTheCityAndNoneStaysBelow) {
  game.AllowError("Nowhere");
  for (const char* name : {"SnowIndoors", "Nowhere"}) Play(SetBackgroundCommandV2{{}, name}, 100);
  PlayOut();
  EXPECT_EQ(game.Logged("failed to load background at path GameBG/Nowhere"), 1);
  // The picture, and the ground that shows while one loads.
  EXPECT_EQ(phone.See("Wallpapers").ChildCount(), 2);
}

TEST_F(BoardCommandsTest, MatchesLeaveNothingBehind) {
  const auto objectsAfterAMatch = [&] {
    board.From(
        "day 6; coins 9; score 17; hand Overheater, Rude Poke; L1 Fil 9; B1 Spike 9; their M2 "
        "Volt");
    while (board.AwaitTurn()) board.Play(board.GoodMove());
    phone.Service<PresenceManager>().ExitToMainMenu({});
    phone.See("HomeTab");
    game.Play(5);
    size_t objects = 0;
    for (const Object* root : phone.GetWorld().Roots()) {
      root->Walk(Search::All, [&](const Object&) { return ++objects, false; });
    }
    return objects;
  };
  const size_t first = objectsAfterAMatch();
  for (int match = 0; match < 3; ++match) EXPECT_EQ(objectsAfterAMatch(), first);
}

}  // namespace

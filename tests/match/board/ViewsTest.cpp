// The board's smaller views, each on its own.

#include <gtest/gtest.h>

#include "cards/CardViewBoard.h"
#include "cards/character/SpineCharacter.h"
#include "core/GameEventDispatcher.h"
#include "data/cards/CardDatabaseService.h"
#include "data/emotes/EmoteService.h"
#include "engine/ui/Image.h"
#include "match/board/CardManager.h"
#include "match/board/CardSlot.h"
#include "match/board/cards/CardMatchController.h"
#include "match/board/effects/PlayCardArrow.h"
#include "protocol/match/ProfessionalMoments.h"
#include "server/Player.h"
#include "server/match/Slots.h"
#include "tests/harness/Board.h"
#include "ui/kit/followers/TooltipAnimator.h"

namespace {
// The members are declared in the order they need each other: phone comes from game, and board
// takes both. The constructor body runs after all three exist, so board.From can already lay out
// the rooms and the hand that the tests look up by name.
class BoardViews : public testing::Test {
 protected:
  BoardViews() { board.From("coins 1; hand Spike; L1 Overheater; L2 Fil; their M2 Fern"); }

  CardManager& Cards() { return phone.Service<CardManager>(); }
  // Looks up the room by name below the card manager's object, then the card's controller below
  // the room. Both results are dereferenced unchecked, so the room must exist and hold a card.
  CardMatchController& In(std::string_view room) {
    return *Cards().GetObject().FindByName(room)->Find<CardMatchController>();
  }
  // Builds an object from a JSON node and hangs it under "House", so a test can try a view that
  // the laid-out board does not have.
  Object& Make(const std::string& node) {
    return Instantiate(TemplateFrom(node), phone.See("House"));
  }

  harness::Game game;
  harness::Phone& phone = game.Begin();
  harness::Board board{game, phone};
};

TEST_F(BoardViews, OfTwoCardsInARowTheLaterOneIsShownAndTheLaterActionRunsOnce) {
  auto& view = *Make(R"({"template": "Match/Board/FriendView"})").Get<CardViewBoard>();
  CardData card = In("L1").GenerateCardData();
  std::vector<std::string> ready;
  // No time passes between the two updates, so the second arrives before the first has been played
  // out. The callback takes name by value because it runs later, in Play, when the loop variable
  // is gone.
  for (const char* name : {"Duke", "Momo"}) {
    card.card_db_record.canonical_name = name;
    view.UpdateUI(card);
    view.WhenReady([&, name] { ready.push_back(name); });
  }
  game.Play(1);
  // A single entry proves two things: the action that waited for Duke was dropped, and Momo's did
  // not run twice.
  EXPECT_EQ(ready, std::vector<std::string>{"Momo"});
  EXPECT_EQ(view.Find<SpineCharacter>()->CardCharSuffix(), "_momo");
  EXPECT_TRUE(view.Find<SpineCharacter>()->IsShowing());
}

TEST_F(BoardViews, AFriendWithoutArtShowsItsNameAndDiesOnce) {
  game.AllowError("Nobody");
  CardViewBoard& view = *In("L1").BoardView();
  CardData card = view.GetCardData();
  // Just canonical_name is changed. The card keeps its title, so the view can still be found as
  // Overheater.
  card.card_db_record.canonical_name = "Nobody";
  view.UpdateUI(card);
  phone.See("L1 > Overheater");

  int deaths = 0;
  view.OnDestroyAction = [&] { ++deaths; };
  // Two removals are begun with no time between them. The second must not lead to another call of
  // OnDestroyAction, whichever of them finishes.
  view.DoDestroyAnimation(0.1);
  view.DoRemoveAnimation(0.1, RemoveCardReason::Erase);
  game.Play(1);
  EXPECT_EQ(deaths, 1);
}

TEST_F(BoardViews, ATapEmoteIsPlayedByItsFriendAloneAndEnds) {
  std::vector<int32_t> ended;
  phone.Service<GameEventDispatcher>().AddListener<EndTapEmote>(
      [&](const EndTapEmote& event) { ended.push_back(event.CardInstanceId); }, &Cards());
  const int32_t id = In("L1").CDSubject().GetCardId();
  Cards().DispatchEvent(PlayTapEmote{id});
  // Read straight after the dispatch, with no frame in between, so the flag has to be set while
  // the event is handled. L2 gets the same event and must see that the id is not its own.
  EXPECT_TRUE(In("L1").BoardView()->AnimatingTapEmote);
  EXPECT_FALSE(In("L2").BoardView()->AnimatingTapEmote);
  game.Play(4);
  EXPECT_FALSE(In("L1").BoardView()->AnimatingTapEmote);
  EXPECT_EQ(ended, std::vector{id});
}

TEST_F(BoardViews, AnAbilityTakesTheMostSpecialEffectThatThereIs) {
  // From special to plain: Overheater has an effect of its own for ApplyDamage, while Fil falls
  // back to the shared one. Energy_AddHealth goes before plain AddHealth, and
  // AddHealthBasedOnFriendCount ends at AddHealth because the longer name has no effect.
  const std::tuple<const char*, const char*, const char*> cases[] = {
      {"L1", "ApplyDamageAbility", "Overheater_ApplyDamage"},
      {"L2", "ApplyDamageAbility", "ApplyDamage"},
      {"L2", "AddHealthAbility", "Energy_AddHealth"},
      {"M2", "AddHealthBasedOnFriendCount", "AddHealth"},
  };
  CardSlot& room = *In("M2").FindAbove<CardSlot>();
  for (const auto& [user, ability, effect] : cases) {
    In(user).PlayAbilityVFX(ability, "OnPlay", room, 300);
    // The folder stands directly before the effect's name, so the earlier line for
    // Overheater_ApplyDamage does not count towards ApplyDamage, and the expected count stays at 1
    // in each case.
    EXPECT_EQ(game.Logged(std::string("[VFX] Playing: VFX/Ability/") + effect), 1) << effect;
  }
  game.Play(3);
  // The effects were put under "Abilities" and must have removed themselves by now.
  EXPECT_EQ(Cards().GetObject().FindByName("Abilities")->ChildCount(), 0);
}

TEST_F(BoardViews, TheArrowBowsToTheRightOfItsWay) {
  auto& arrow = *Cards().Find<PlayCardArrow>();
  EXPECT_NEAR(arrow.AppendArrowPoint(Sequence(arrow), {0, 0}, {100, 0}, 0.1), 45, 0.01);
  // Two equal points give no direction to bow from, so the angle is 0 instead of the 45 degrees of
  // the step before.
  EXPECT_EQ(arrow.AppendArrowPoint(Sequence(arrow), {5, 5}, {5, 5}, 0.1), 0);
  game.Play(2);
  EXPECT_EQ(arrow.GetObject().FindByName("Arrow"), nullptr);
}

TEST_F(BoardViews, ATapPicksADraftCardForTheFirstFreePlaceOfTheHand) {
  auto& slot =
      *Make(R"({"template": "Match/Board/Slot", "rect": [0, 0, 320, 480]})").Get<CardSlot>();
  const CardSlotData place = server::match::DraftSlot(0, 0);
  // Until NetworkInjectData gives the new slot its place, the manager cannot find it by that
  // place. The injection must therefore come before AddCard and the tap.
  EXPECT_EQ(Cards().GetMatchingCardSlot(place), nullptr);
  slot.NetworkInjectData(place);
  CardData card = In("L1").GenerateCardData();
  card.id = 77;
  Cards().AddCard(slot, card);

  std::vector<int32_t> picks;
  phone.Service<GameEventDispatcher>().AddListener<CardManager::CardDrafted>(
      [&](const auto& pick) {
        // The list is overwritten, not added to, so it shows the last pick alone. That the tap
        // sent a single pick is proved by the command count at the end.
        picks = {pick.CardId, pick.OriginSlotId, pick.SlotId};
      },
      &Cards());
  phone.Tap("DraftCard");
  game.Play(0.2);
  // Spike already holds the hand's place 0, so the first free one is place 1.
  EXPECT_EQ(picks, (std::vector{77, place.id, server::match::HandSlot(0, 1).id}));
  EXPECT_EQ(game.Received("SelectCardCommand").size(), 1u);
}

TEST_F(BoardViews, APatternRunsAwayFromTheSideOfTheProWhoHasHisMoment) {
  const auto& pattern = *Make(R"({"RawImage": {},
      "MoveUVsOnSuperPowers": {"uvMoveTime": 1, "uvSpeed": [2, 1]}})")
                             .Get<RawImage>();
  // The offset adds up over both moments: P0 moves it by (2, 1) from zero, then P1 moves it by
  // (-2, 1), which gives (0, 2). The side turns x round and leaves y as it is.
  for (const auto& [player, rest] : {std::pair{PlayerId::P0, Vec2{2, 1}}, {PlayerId::P1, {0, 2}}}) {
    phone.OnServer().Play(ProfessionalEmoteCommand{.player_id = player});
    game.Play(2);
    EXPECT_LT((pattern.TextureRect().Position() - rest).Length(), 0.1f);
  }
}

TEST_F(BoardViews, ALiftedTooltipFollowsItsTargetOnTheScreenAndGoesHome) {
  Object& home =
      Make(R"({"children": [{"name": "Tip", "rect": {"size": [300, 100]}, "Image": {}}]})");
  Rect& tip = home.FindByName("Tip")->GetRect();
  Rect& target = Make("{}").GetRect();
  // The flag true lifts the tip out of its home to a parent with a TooltipAnimator. The same event
  // with false must put it back under the very object it came from.
  Cards().DispatchEvent(TooltipAnimator::TooltipEvent{tip, target, true});
  EXPECT_TRUE(tip.GetObject().Parent()->Get<TooltipAnimator>());

  target.SetAnchoredPosition({100, 50});
  game.Frame();
  EXPECT_LT((tip.WorldPosition() - target.WorldPosition()).Length(), 0.01f);
  // This target lies far off the screen. The tip must stop following exactly and remain visible.
  target.SetAnchoredPosition({5000, 50});
  game.Frame();
  EXPECT_TRUE(phone.Sees("Tooltips > Tip"));

  Cards().DispatchEvent(TooltipAnimator::TooltipEvent{tip, target, false});
  EXPECT_EQ(tip.GetObject().Parent(), &home);
}

TEST_F(BoardViews, EveryDanceEndsItsRoundWhereItBegan) {
  const std::pair<const char*, int> dances[] = {{"squareDancing1", 4},   {"squareDancing2", 4},
                                                {"triangleDancing1", 3}, {"triangleDancing2", 3},
                                                {"diamondDancing", 4},   {"diamondDancingV2", 4},
                                                {"pentagonDancing", 5}};
  for (const auto& [dance, steps] : dances) {
    // A step takes 0.1 s of moving and 0.9 s of waiting, so the checks fall into the waits. With 4
    // steps, the first look at 0.5 s finds the dancer at its first stop, and the second at 3.5 s
    // finds it back at the start, after the fourth move.
    Rect& dancer = Make(fmt::format(R"({{"rect": {{"size": [40, 60], "rotation": 30}},
        "{}": {{"moveTime": 0.1, "waitTime": 0.9}}}})",
                                    dance))
                       .GetRect();
    game.Play(0.5);
    EXPECT_GT(dancer.AnchoredPosition().Length(), 0.9f) << dance;
    game.Play(steps - 1);
    EXPECT_LT(dancer.AnchoredPosition().Length(), 0.01f) << dance;
  }
}

}  // namespace

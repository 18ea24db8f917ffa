// The steps that scripts are made of, with the first match's payload in an ordinary match.

#include <gtest/gtest.h>

#include "cards/card/CardDataSubject.h"
#include "core/scenes/SceneContainer.h"
#include "core/state/AppState.h"
#include "engine/assets/Assets.h"
#include "engine/scene/World.h"
#include "engine/ui/UiRoot.h"
#include "match/board/CardManager.h"
#include "match/board/CardSlot.h"
#include "match/board/cards/CardDragDrop.h"
#include "server/match/Match.h"
#include "tests/harness/Board.h"
#include "tutorial/TutorialScript.h"
#include "tutorial/dashboard/TutorialDashboard.h"
#include "tutorial/match/TutorialMatch.h"

namespace {

// Puts the tutorial's payload into a match set up from a short description, so that single steps
// can be run without the lessons before them. Each test calls In first and then works on the
// payload it returns.
class PayloadSteps : public testing::Test {
 protected:
  TutorialMatch& In(const std::string& position) {
    board.From(position);
    // The template is loaded before it is instantiated, and the handle is kept in a member so that
    // it outlives this call.
    _template = Assets::Load<void>("Tutorial/TutorialMatch");
    game.Frame();
    auto& payload = Instantiate(Template<TutorialMatch>("Tutorial/TutorialMatch"),
                                phone.GetWorld().Find<SceneContainer>()->GetObject());
    // Gives the new payload a second of game time before a test uses it.
    game.Play(1);
    return payload;
  }
  int DraggableCards() {
    return int(
        std::ranges::count_if(phone.GetWorld().FindAll<CardDragDrop>(), &CardDragDrop::Draggable));
  }
  size_t RefusedRooms() {
    return phone.GetWorld().Find<CardManager>()->ClientDiscouragedSlots.size();
  }

  harness::Game game;
  harness::Phone& phone = game.Begin();
  harness::Board board{game, phone};

 private:
  // As the last member it is released first, before the board, the phone and the game.
  AnyAssetHandle _template;
};

TEST_F(PayloadSteps, RoutinesAreRememberedBeforeTheyAreLookedUp) {
  TutorialMatch& payload = In("hand Spike");
  const auto stored = [&] { return phone.Service<AppState>().GetStateVariable("List", ""); };
  // A routine without a name leaves no entry in the list.
  payload.RunRoutine("", "List");
  EXPECT_EQ(stored(), "");
  payload.TriggerRoutine("PresentNoCoins", "List");
  payload.TriggerRoutine("PresentNoCoins", "List");
  // The second trigger finds the name in the list and does not run the routine again.
  EXPECT_EQ(game.Logged("tutorial_match_no_coins"), 1);
  // One that only another version knows is remembered, too, but not resumed.
  payload.TriggerRoutine("explainhealth", "List");
  EXPECT_EQ(game.Logged("Failed to find routine with name explainhealth"), 1);
  EXPECT_TRUE(payload.ResumeRoutine("List"));
  // Resuming passes over the unknown last entry and runs PresentNoCoins once more, although it was
  // triggered before.
  EXPECT_EQ(game.Logged("tutorial_match_no_coins"), 2);
  // Every name is stored once, with a comma in front of it, so the list starts with one.
  EXPECT_EQ(stored(), ",PresentNoCoins,explainhealth");
  EXPECT_FALSE(payload.ResumeRoutine("Another list"));
}

TEST_F(PayloadSteps, WhatIsLoweredIsSortedAsBefore) {
  TutorialMatch& payload = In("hand Spike");
  UiRoot& stage =
      *phone.GetWorld().Find<SceneContainer>()->GetObject().FindByName("Stage")->Get<UiRoot>();
  CardSlot* room = payload.GetSlotExplicitly(1, TrackLevelLobby);
  const auto layerOfRoom = [&] { return UiRoot::Of(room->GetObject())->Layer(); };

  // The fade has to go on while the match stands still: with the time scale at 0 it must still be
  // done within 0.3 seconds.
  phone.GetWorld().SetTimeScale(0);
  const TaskHandle dimming = payload.ToggleFadeOn(PayloadBase::DefaultFade, {stage});
  payload.ShowHighlight(PayloadBase::HighlightType::Circle, room);
  game.Play(0.3);
  EXPECT_FALSE(dimming.Running());
  EXPECT_EQ(layerOfRoom(), "Tutorial");
  payload.HideHighlights();
  // Without the highlight the room falls back to its own layer, while the stage stays lowered
  // until the fade is taken off.
  EXPECT_EQ(layerOfRoom(), "Default");
  EXPECT_EQ(stage.Layer(), "Tutorial");
  payload.ToggleFadeOff({stage});
  game.Play(0.3);
  // Layer and order are compared together, since both decide what is drawn above what.
  EXPECT_EQ(std::pair(stage.Layer(), stage.Order()), std::pair(std::string("Stage"), 0));
}

TEST_F(PayloadSteps, ALessonThatLacksItsRoomLeavesTheHandFree) {
  game.AllowError("AwaitCardPlayed_Coroutine supplied null card or null/empty target slots");
  TutorialMatch& payload = In("hand Overheater, Mini Boost; coins 5; M1 Volt");
  // No roll so far, and no Spike in the house.
  for (const char* lesson : {"PlayOverheater", "PlayMiniBoost"}) {
    payload.RunRoutine(lesson);
    game.Play(3);
    // A lesson that gives up must leave no restriction behind: both cards can be dragged and no
    // room is refused.
    EXPECT_EQ(DraggableCards(), 2) << lesson;
    EXPECT_EQ(RefusedRooms(), 0u) << lesson;
  }
  EXPECT_EQ(game.Logged("aborting"), 2);
}

TEST_F(PayloadSteps, EncouragedCardsGoOnlyIntoTheirRoomsUnderAMessageThatStays) {
  TutorialMatch& payload = In("hand Spike, Volt; coins 5");
  // A copy, because the cue switches off AutoHide through the pointer and the script's own message
  // should stay as it is. It has to live as long as the cue.
  SpeechBubbleCommand message = TutorialScript::Match::SpeechLobby;
  const TaskHandle cue = payload.EncourageCardsPlayed(
      {payload.StageCard("Spike")}, payload.GetSlotsInTrack(2), {.PersistentMessage = &message});
  // Of the two cards in the hand, only the encouraged Spike can be dragged.
  EXPECT_EQ(DraggableCards(), 1);
  EXPECT_FALSE(message.AutoHide);
  // Tracks count from 0, so track 2 holds B3 but not B1. The first drop is refused, and cue and
  // message stay; the second ends both.
  phone.Drag("Hand > Spike", "B1");
  game.Play(1);
  EXPECT_TRUE(cue.Running() && phone.Sees("This is the Lobby*"));
  phone.Drag("Hand > Spike", "B3");
  game.Play(1);
  EXPECT_FALSE(cue.Running() || phone.Sees("This is the Lobby*"));
  EXPECT_EQ(RefusedRooms(), 0u);
}

TEST_F(PayloadSteps, WaitsEndInTheOrderOfTheNight) {
  TutorialMatch& payload = In("hand Spike; L1 Volt; L4 Fil; their passed; rolls 40 40 40 40");
  const auto isFil = [](const CardDataSubject& card) { return card.GetCardName() == "Fil"; };
  // All waits are started before the turn ends, so none can miss its moment. They stand in the
  // order in which they should end.
  const TaskHandle waits[] = {payload.Run(payload.AwaitBoardAnimation(AnimBoardStartEnergizing)),
                              payload.Run(payload.AwaitTrackAnimation(3)),
                              payload.Run(payload.AwaitEnergizingComplete()),
                              payload.Run(payload.AwaitTavoCollection(isFil, 0.1)),
                              payload.Run(payload.AwaitBoardAnimation(AnimBoardStopEnergizing))};
  payload.EndTurn();
  for (size_t i = 0; i < std::size(waits); ++i) {
    game.WaitFor(fmt::format("wait {}", i), [&] { return !waits[i].Running(); });
    // When one wait is over the next must still be running, which proves the order; the last has
    // no successor.
    EXPECT_TRUE(i + 1 == std::size(waits) || waits[i + 1].Running()) << i;
  }
  // Only the lobby of the first track holds a card, so the level above must not count as
  // activated.
  EXPECT_TRUE(payload.IsSlotActivated(*payload.GetSlotExplicitly(0, TrackLevelLobby)));
  EXPECT_FALSE(payload.IsSlotActivated(*payload.GetSlotExplicitly(0, TrackLevelMezzanine)));
}

TEST_F(PayloadSteps, ATooltipIsAwaitedUntilTheCardIsLetGo) {
  TutorialMatch& payload = In("hand Spike");
  bool hasOpened = false;
  const TaskHandle wait = payload.Run(payload.AwaitTooltip(
      payload.StageCard("Spike"), [&] { hasOpened = true; }, true, nullptr));
  game.Play(0.5);
  // Time alone does not open the tooltip; the card has to be held.
  EXPECT_FALSE(hasOpened);
  phone.Press(phone.Locate("Hand > Spike"));
  game.Play(1);
  // Opening calls back at once, but the wait goes on for as long as the finger is down.
  EXPECT_TRUE(hasOpened && wait.Running());
  phone.Release();
  game.Play(1);
  EXPECT_FALSE(wait.Running());
}

TEST(DeckLesson, TheDeckIsMadeToFit) {
  using Ids = std::vector<int32_t>;
  // Builds a deck from the ids 1 to 10 with others before and after them, so two more make a full
  // deck of twelve.
  const auto around = [](Ids before, const Ids& after) {
    for (int32_t id = 1; id <= 10; ++id) before.push_back(id);
    before.insert(before.end(), after.begin(), after.end());
    return before;
  };
  // Card 176 has to be in the deck and 179 must not be. In the fourth case ten cards get 176
  // first, then 20 from the spares, since 179 is barred and 1 is already in. In the fifth the
  // spares run out and the deck stays at three cards. The last has fourteen and loses 30 and 31.
  const struct {
    Ids deck, spare, fitted;
  } cases[] = {
      {around({}, {11, 176}), {20}, around({}, {11, 176})},
      {around({179}, {11}), {20}, around({}, {11, 176})},
      {around({}, {11}), {20}, around({}, {11, 176})},
      {around({}, {}), {179, 1, 20, 21}, around({}, {176, 20})},
      {{1}, {1, 2}, {1, 176, 2}},
      {around({176, 30, 31}, {11}), {}, around({176}, {11})},
  };
  for (const auto& [deck, spare, fitted] : cases) {
    // Vectors are compared with their order, so it also matters where a card is added.
    EXPECT_EQ(TutorialDashboard::FitForLesson(deck, spare), fitted);
  }
}

}  // namespace

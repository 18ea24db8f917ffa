// Dragging a card, and all that can come in between.

#include <gtest/gtest.h>

#include "core/GameEventDispatcher.h"
#include "engine/ui/UiRoot.h"
#include "match/board/CardManager.h"
#include "match/board/CardSlot.h"
#include "match/board/cards/CardDragDrop.h"
#include "match/board/cards/CardMatchController.h"
#include "match/board/dressing/BoardLabelSettings.h"
#include "protocol/board/CardDragEvents.h"
#include "protocol/match/PlayerActions.h"
#include "protocol/match/PlayerChoices.h"
#include "server/Player.h"
#include "server/match/Slots.h"
#include "server/match/rules/Position.h"
#include "tests/harness/Board.h"

namespace {
using server::match::RoomNamed;
using server::match::SlotIdOf;

// Drags cards with touches and lets something come in between: slow answers, a lost connection, a
// second finger or rooms closed by the client. Begin lays out the board and works out the move of
// Overheater to L2, and Carry holds the card there, so Begin has to come first. Then a test
// interferes, mostly releases the finger, and asks what the server received and what the board
// shows. ExpectCardBack is the common ending for a drag that must come to nothing.
class BoardDrag : public testing::Test {
 protected:
  // The addition is put right behind "their hand Fil", so it has to bring its own semicolon, as ";
  // timer" does.
  void Begin(const std::string& more = {}) {
    board.From("coins 9; hand Overheater, Spike; their M2 Volt; their hand Fil" + more);
    move = board.MoveOf("Overheater", "L2");
  }
  void Carry() {
    board.Hold(move);
    // Returns only when the hit on Volt is shown, so a test interferes with a drag whose preview
    // is already up.
    phone.See("M2 > Hit");
  }
  CardManager& Cards() { return phone.Service<CardManager>(); }
  CardSlot& Room(std::string_view name) {
    return *Cards().GetCardSlotById(SlotIdOf(RoomNamed(name)));
  }
  // Plays 0.2 s first, so that a command just sent can arrive. The count runs on within a test: a
  // second canceled drag raises it and doesn't start again at 1.
  size_t Sent(const std::string& command) { return game.Play(0.2), game.Received(command).size(); }
  void ExpectCardBack() {
    board.AwaitTurn();
    board.ExpectTruth();
    // Agreement of screen and server is not enough, as it would also hold if the card had been
    // played.
    EXPECT_TRUE(board.TrueState().sides[0].Find(move.cardId));
  }

  harness::Game game;
  harness::Phone& phone = game.Begin();
  harness::Board board{game, phone};
  harness::Board::Move move;
};

TEST_F(BoardDrag, TheCardIsUnderTheFingerInTheFrameOfTheTouch) {
  Begin();
  Carry();
  const Vec2 pixel = phone.Locate("P4");
  phone.Do(Touch{.finger = Touch::Mouse, .phase = Touch::Phase::Moved, .position = pixel});
  // Nothing is played between the touch and this look, so a card that glides after the finger
  // would still be too far away.
  const Vec3 card = Cards().GetCardById(move.cardId)->GetRect().WorldPosition();
  const Rect& room = Room("P4").GetRect();
  // Measured in the room's own units, from its origin, so the size of the screen plays no part.
  EXPECT_LT(room.ToLocal(card).Length(), 12);
}

TEST_F(BoardDrag, TheServerIsAskedOnceAndOnlyAfterSomeWay) {
  Begin();
  const Vec2 start = phone.Reach("Hand > Overheater");
  phone.Press(start);
  phone.MoveTo(start + Vec2{0, 39});
  EXPECT_EQ(Sent("GetPlayableCardSlotsCommand"), 0u);
  // The 39 pixels before were too short to ask the server; 300 are enough. Going back to the start
  // and out again belongs to the same drag and must not ask a second time.
  phone.MoveTo(start + Vec2{0, 300});
  phone.MoveTo(start);
  phone.MoveTo(start + Vec2{0, 300});
  EXPECT_EQ(Sent("GetPlayableCardSlotsCommand"), 1u);
}

TEST_F(BoardDrag, ACardWhoseMoveIsOnItsWayStaysInItsRoom) {
  Begin();
  Carry();
  // Raised only after the card is held, so that just the answer to its move is slow and the next
  // press falls into the gap.
  game.Server().latency = TimeSpan::FromSeconds(1);
  phone.Release();
  phone.Press(phone.Locate("L2"));
  phone.MoveTo(phone.Locate("L3"));
  EXPECT_FALSE(Cards().GetCardMCById(move.cardId)->DragDrop()->IsDragging());
  phone.Release();
  board.AwaitTurn();
  EXPECT_EQ(Sent("CardDragCanceledCommand"), 0u);
  // One move is the release over L2. A second would mean that the drag towards L3 had counted.
  EXPECT_EQ(Sent("MoveCardCommand"), 1u);
}

TEST_F(BoardDrag, AnswersAboutTheLastCardMarkNothingUnderTheNext) {
  Begin();
  game.Server().latency = TimeSpan::FromSeconds(1);
  const auto isMarked = [&] { return phone.Sees("LightenLayer") || phone.Sees("DarkenLayer"); };
  const Vec2 start = phone.Reach("Hand > Spike");
  phone.Press(start);
  phone.MoveTo(start + Vec2{0, 100});
  phone.Release();
  game.Play(0.3);
  board.Hold(move);
  // Spike was asked about at least 0.3 s before Overheater, so its answer comes first. A mark in
  // this half second would be Spike's; the one expected within the next second is Overheater's
  // own.
  EXPECT_FALSE(game.PlayUntil(isMarked, 0.5));
  EXPECT_TRUE(game.PlayUntil(isMarked, 1));
  phone.Release();
  board.AwaitTurn();
  board.ExpectTruth();
}

TEST_F(BoardDrag, NoInterruptionLeavesACardInTheAirOrARoomDark) {
  const std::pair<const char*, std::function<void()>> interruptions[] = {
      {"the window loses the focus",
       [&] { phone.Do(AppEvent::FocusLost), phone.Do(AppEvent::FocusGained); }},
      {"the game is paused", [&] { phone.Do(AppEvent::Paused), phone.Do(AppEvent::Resumed); }},
      {"the connection is lost", [&] { game.Server().CutSockets(), game.Play(3); }},
      {"the time runs out",
       [&] {
         // Waits up to 300 s for the server to end the turn by itself, which needs the "; timer"
         // given to Begin below.
         game.WaitFor(
             "the timer", [&] { return board.TrueState().turn > 0; }, 300),
             game.Play(1);
       }},
  };
  for (const auto& [what, interrupt] : interruptions) {
    SCOPED_TRACE(what);
    Begin("; timer");
    Carry();
    interrupt();
    const auto isLight = [&] { return !phone.Sees("DarkenLayer"); };
    // The finger is still down here, so it is the interruption that must end the drag and light
    // the rooms, not the release.
    EXPECT_TRUE(game.PlayUntil(isLight, 0.2));
    // The finger is still over an open room, but holds nothing.
    phone.Release();
    ExpectCardBack();
  }
}

TEST_F(BoardDrag, ASecondFingerTakesNoSecondCard) {
  Begin();
  // Found before the drag begins, while both cards still lie in the hand.
  const Vec2 other = phone.Reach("Hand > Spike");
  Carry();
  using enum Touch::Phase;
  // A whole drag of the second finger, from Spike to L1, while the first still holds Overheater
  // over L2.
  for (const auto& [phase, pixel] :
       {std::pair{Began, other}, {Moved, phone.Locate("L1")}, {Ended, phone.Locate("L1")}}) {
    phone.Do(Touch{.finger = 7, .phase = phase, .position = pixel});
  }
  phone.Release();
  board.AwaitTurn();
  board.ExpectTruth();
  // The one move must be Overheater's, which the next line confirms by its room.
  EXPECT_EQ(Sent("MoveCardCommand"), 1u);
  EXPECT_TRUE(board.TrueState().rooms[move.room]);
}

TEST_F(BoardDrag, ASecondFingersTapLeavesNoLargeCardBehind) {
  Begin();
  const Vec2 card = phone.Reach("M2");
  phone.Press(card);
  phone.See("ExpandedCard*");
  using enum Touch::Phase;
  // The second tap begins and ends while the first finger still holds the card large, so it must
  // neither open another nor make the first be forgotten.
  for (const Touch::Phase phase : {Began, Ended}) {
    phone.Do(Touch{.finger = 7, .phase = phase, .position = card});
  }
  phone.Release();
  game.Play(0.5);
  EXPECT_FALSE(phone.Sees("ExpandedCard*"));
}

TEST_F(BoardDrag, RoomsThatTheClientHasClosedTakeNoCard) {
  Begin();
  int discouraged = 0;
  phone.Service<GameEventDispatcher>().AddListener<CardDragDiscouragedCommand>(
      [&](const auto&) { ++discouraged; }, &Cards());

  // Set before the drag, as the room has to be dark already while the card is carried over it.
  Cards().ClientDisabledSlots = {Room("L2")};
  Carry();
  EXPECT_TRUE(phone.Sees("L2 > DarkenLayer"));
  phone.Release();
  ExpectCardBack();
  EXPECT_EQ(Sent("CardDragCanceledCommand"), 2u);

  // L2 is still among the disabled rooms from the first half, so this drop meets both lists. The
  // listener must have been called once by the end.
  Cards().ClientDiscouragedSlots = {Room("L2")};
  Carry();
  phone.Release();
  ExpectCardBack();
  EXPECT_EQ(Sent("CardDragCanceledCommand"), 3u);
  EXPECT_EQ(discouraged, 1);
  EXPECT_EQ(Sent("MoveCardCommand"), 0u);
}

TEST_F(BoardDrag, ABlocksCornersAreItsExtremesInWhateverOrder) {
  Begin();
  Carry();
  SendTargetedLocationCardSlotCommand block;
  // Deliberately out of order. M lies above L and 2 to the left of 3, so M2 is the top left corner
  // although L3 leads the list.
  for (const char* room : {"L3", "M2", "L2", "M3"}) {
    block.card_slot_ids.push_back(SlotIdOf(RoomNamed(room)));
  }
  Cards().DispatchEvent(block);
  EXPECT_EQ(Room("M2").VisualTargetingFlags, CardSlot::TopLeftValidLocation);
  EXPECT_EQ(Room("M3").VisualTargetingFlags, CardSlot::TopRightValidLocation);
  EXPECT_EQ(Room("L2").VisualTargetingFlags, CardSlot::BottomLeftValidLocation);
  EXPECT_EQ(Room("L3").VisualTargetingFlags, CardSlot::BottomRightValidLocation);
  // L1 lies outside the block and must stay unmarked.
  EXPECT_EQ(Room("L1").VisualTargetingFlags, CardSlot::NoTarget);
}

TEST_F(BoardDrag, OnlyTheRoomsOfAChoiceAnswerATapAndTheHandWaitsMeanwhile) {
  Begin();
  const CardDragDrop& card = *Cards().GetCardMCById(move.cardId)->DragDrop();
  SetCardSlotsSelectableCommand choice;
  // Only B1 is offered, so of the two taps below just the second may reach the server.
  choice.card_slots_data = {Room("B1").GetCardSlotData()};
  Cards().DispatchEvent(choice);
  EXPECT_FALSE(card.Draggable());
  phone.Tap("B2");
  phone.Tap("B1");
  EXPECT_EQ(Sent("SelectSlotCommand"), 1u);

  // An empty choice ends the choosing: the hand can be dragged again, and the next tap on B1 sends
  // nothing, which leaves the count at 1.
  Cards().DispatchEvent(SetCardSlotsSelectableCommand{});
  EXPECT_TRUE(card.Draggable());
  phone.Tap("B1");
  EXPECT_EQ(Sent("SelectSlotCommand"), 1u);
}

TEST_F(BoardDrag, ChancesAreShownAsThePlayerHasSetThem) {
  Begin();
  auto& setting = phone.Service<ShowBoardPercentService>();
  for (const auto& [always, onDrag] : {std::pair{true, false}, {false, true}, {false, false}}) {
    setting.SetShowPercent(always);
    setting.SetShowPercentOnDrag(onDrag);
    Carry();
    // While the card is held either setting is enough to show the chance; once it is back only the
    // first one counts.
    EXPECT_EQ(phone.Sees("L1 > 45%"), always || onDrag);
    // Letting go over the coins plays no card, so the next pair of settings finds the same board.
    phone.MoveTo(phone.Locate("Coins"));
    phone.Release();
    ExpectCardBack();
    EXPECT_EQ(phone.Sees("L1 > 45%"), always);
  }
}

}  // namespace

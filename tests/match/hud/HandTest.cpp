/*
 * Checks where cards lie in the player's hand and how many it counts while they are made, moved,
 * removed or drawn. The tests create slots first and then cards in them, send the commands that
 * shift them, and let time pass before looking. Card and LiesIn go through the card manager to
 * compare a card with its slot, while Shown asks the hand itself. Several tests cut an animation
 * short, because a card must reach its slot then too.
 */
#include "cards/card/CardDataSubject.h"
#include "match/board/CardManager.h"
#include "match/board/CardSlot.h"
#include "match/board/cards/CardMatchController.h"
#include "match/hud/player/DrawnCardAnimator.h"
#include "match/hud/player/PlayerHand.h"
#include "protocol/match/PlayerActions.h"
#include "tests/match/hud/HudTest.h"

namespace {
class HandTest : public HudTest {
 protected:
  int Shown() { return Below<PlayerHand>("PlayerSide").CardsInHand(); }
  Rect& Card(int id) { return phone.Service<CardManager>().GetCardById(id)->GetRect(); }
  // Being near is not enough: the card must also hang below the slot's object, since a card in
  // flight has another parent. The distance may be off by less than one unit.
  bool LiesIn(int cardId, const CardSlotData& slot) {
    const Rect& place = phone.Service<CardManager>().GetCardSlot(slot)->GetRect();
    return Card(cardId).GetObject().IsBelow(place.GetObject()) &&
           (Card(cardId).WorldPosition() - place.WorldPosition()).Length() < 1;
  }
};

TEST_F(HandTest, RowsStayEvenAndCardsShrinkToFit) {
  const Rect& region = Node("FittingRegion").GetRect();
  for (int cards = 1; cards <= 12; ++cards) {
    MakeCard(cards, MakeHandSlot(cards));
    game.Play(0.4);
    // The upper row takes the odd card: 5 cards lie as 3 and 2.
    EXPECT_EQ(Node("UpperRow").ChildCount(), (cards + 1) / 2);
    EXPECT_EQ(Node("LowerRow").ChildCount(), cards / 2);
    EXPECT_LE(Card(cards).WorldCorners()[3].x, region.WorldCorners()[3].x + 1) << cards;
    // From nine cards on, the cards no longer show their name.
    EXPECT_EQ(phone.Sees("Hand > Spike"), cards < 9) << cards;
  }
  // The upper row empties first, and is filled up from the lower.
  for (int id : {1, 3, 5, 7}) Tell(RemoveCardCommand{.card_id = id}, 100);
  game.Play(1);
  EXPECT_EQ(Node("UpperRow").ChildCount(), 4);
  EXPECT_EQ(Node("LowerRow").ChildCount(), 4);
}

TEST_F(HandTest, ASlotIsSeenJustWhileItHoldsACard) {
  const CardSlotData first = MakeHandSlot(1), second = MakeHandSlot(2);
  const CardSlotData theirs = MakeHandSlot(3, kThem), room = MakeRoom(4, TrackLevelLobby);
  MakeCard(7, first);
  // One card goes through the moves in turn, so a row starts where the one before it ended. The
  // first move leads back to its own slot and must not change the count.
  const struct {
    const char* what;
    CardSlotData from, to;
    int shown;
  } moves[] = {{"refused", first, first, 1},
               {"played", first, room, 0},
               {"sent back", room, second, 1},
               {"given away", second, theirs, 0},
               {"taken back", theirs, first, 1}};
  for (const auto& move : moves) {
    Tell(MoveCardCommand{.card_id = 7, .slot_id = move.to.id, .origin_slot_id = move.from.id});
    game.Play(1);
    EXPECT_EQ(Shown(), move.shown) << move.what;
  }
  EXPECT_TRUE(LiesIn(7, first));

  // One that changes its kind is made anew while the old view still shrinks.
  Tell(RemoveCardCommand{.card_id = 7}, 200);
  // The removal takes 200 ms and the new card comes at once under the same id. The end of the old
  // view must not take the new card out of the count, nor may both be counted.
  MakeCard(7, first);
  game.Play(1);
  EXPECT_EQ(Shown(), 1);
  // Destroyed without a command, so the hand has to notice by itself.
  Card(7).GetObject().Destroy();
  game.Play(0.1);
  EXPECT_EQ(Shown(), 0);
}

TEST_F(HandTest, AFriendThatAnUpdateSendsBackIsSeenInTheHand) {
  const CardSlotData place = MakeHandSlot(1);
  MakeCard(7, MakeRoom(4, TrackLevelLobby));
  CardData card = phone.Service<CardManager>().GetCardMCById(7)->GenerateCardData();
  // The new place comes inside the card's data, with no move command, and the card must still
  // travel into the hand.
  card.card_slot = place;
  Tell(UpdateCardCommand{.card_data = card});
  game.Play(1);
  EXPECT_EQ(Shown(), 1);
  EXPECT_TRUE(LiesIn(7, place));
}

TEST_F(HandTest, ADrawEndsInItsSlotAlsoWhenItIsCutShort) {
  const auto draw = [this](int id) {
    const CardSlotData slot = MakeHandSlot(id);
    MakeCard(id, slot);
    // The flight lasts a second: at 0.6 s the card still hangs under "Draws", and at 1.1 s it lies
    // in its slot.
    Tell(
        AnimateDrawnCard{
            .card_id = id, .slot_id = id, .animationStyle = eAnimateDrawCardFromLocation::FromDeck},
        1000);
    return slot;
  };
  const CardSlotData first = draw(1);
  game.Play(0.6);
  EXPECT_FALSE(LiesIn(1, first));
  EXPECT_TRUE(phone.Sees("Draws > Spike"));
  game.Play(0.5);
  EXPECT_TRUE(LiesIn(1, first));

  const CardSlotData second = draw(2);
  game.Play(0.1);
  Object& draws = Node("Draws");
  // Switching the flight's parent off stops it at the beginning. The card must be handed to its
  // slot, or it would stay hidden with that parent.
  draws.SetActive(false);
  game.Play(0.5);
  EXPECT_TRUE(LiesIn(2, second));
  EXPECT_TRUE(phone.Sees("LowerRow > Spike"));

  // A scene that ends switches the board off before the HUD.
  draws.SetActive(true);
  draw(3);
  game.Play(0.1);
  // With the card manager off first, a cut-short draw must cope with the board already going.
  // There is nothing to compare: the test passes if this ends without an error.
  phone.Service<CardManager>().SetEnabled(false);
  draws.SetActive(false);
}

TEST_F(HandTest, ThePackFollowsItsOwnSideAndWhatIsInIt) {
  Tell(SetCurrentPlayerIdCommand{.value = PlayerId::Spectator});
  const auto tellPack = [this](PlayerId whose, std::vector<int> pack, std::vector<int> drawn) {
    Tell(SetPackTrackerWidgetCommand{
        .player_id = whose, .cards_in_pack = pack, .cards_drawn_from_pack = drawn});
    game.Frame();
  };
  tellPack(kMe, {kSpike, kSpike, kZip}, {kSpike});
  tellPack(kThem, {kZip}, {kZip});
  EXPECT_EQ(phone.TextOf("PlayerPack > PackButton"), "2");
  EXPECT_EQ(phone.TextOf("OpponentPack > PackButton"), "1");

  // A new list replaces the old one, so Spike must be gone from the opened pack.
  tellPack(kMe, {kZip, kZip}, {});
  phone.Tap("PlayerPack > PackButton");
  phone.See("CardContainer > Zip[2]");
  EXPECT_FALSE(phone.Sees("CardContainer > Spike"));
  game.Play(0.3);
  // A tap at a position beside the cards closes the pack.
  phone.Tap("540,100");
  phone.DontSee("CardContainer");
}
}  // namespace

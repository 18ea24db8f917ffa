/*
 * Runs two kinds of draft: a first hand picked from the top of the deck, and a whole deck built
 * from pairs of cards. Open lays out the first cards, Start sets the deadlines, and from then on
 * picks come through Pick, called from outside or by Tick once a deadline has passed. Pick takes
 * the card out of the offer, notes it in _picks and hands it to the draft's own Take, which
 * decides what is offered next. A side is done when its offer stays empty, and the draft is over
 * when both are.
 */
#include "server/match/Drafts.h"

#include "protocol/board/BoardCards.h"
#include "protocol/lobby/Draft.h"
#include "protocol/match/MatchScene.h"
#include "protocol/match/PlayerActions.h"
#include "protocol/match/PlayerChoices.h"
#include "server/match/Slots.h"

namespace server::match {
namespace {
// The time given to clearing the timer after a side's last pick; the notice that it waits for the
// other comes only after it.
constexpr int kLastPickTime = 900;

class HandDraft : public Draft {
 public:
  using Draft::Draft;

  void Close() override {
    // The screen takes half a second to go.
    _table.audience.ToAll(HideStandardDraftCommand{}, 600);
  }

 private:
  static constexpr int kOffered = 6;

  int TimeToPick() const override { return 30'000; }

  // A small pack limits the picks: a setting of 4 with 3 cards in the pack gives 3.
  int Picks(Side side) const {
    return std::min(_table.state.book->Settings().NumOfCardsToDraft,
                    int(_table.state.sides[side].pack.size()));
  }

  void Begin(Side side) override {
    // Spectators only learn that cards are picked.
    _table.audience.ToAllBut(IdOf(Opponent(side)),
                             ShowStandardDraftCommand{.PicksRemaining = Picks(side)});
    const Pile& deck = _table.state.sides[side].deck;
    for (int place = 0; place < std::min(kOffered, int(deck.size())); ++place) {
      _table.audience.To(IdOf(side),
                         PopulateOrInstantiateCardSlotCommand{{}, DraftSlot(side, place)});
      _offers[side].push_back(Lay(side, *deck[size_t(place)], place, 0, true));
    }
  }

  // The offer isn't refilled: with six cards and four picks, two are left over and go after the
  // fourth. Pick has already counted this card in _picks.
  void Take(Side side, const Offered& picked) override {
    TakeFromDeck(_table.state, picked.card);
    _table.teller.TellDrafted(picked.card, DraftSlot(side, picked.place));
    if (int(_picks[side].size()) < Picks(side)) return;
    // At once: the screen counts a tap on any card that it still has.
    for (const Offered& left : std::exchange(_offers[side], {})) {
      _table.audience.To(IdOf(side),
                         RemoveCardCommand{{}, left.card.id, RemoveCardReason::DeckBuilding});
    }
    _table.audience.To(IdOf(side), SetDraftTimerCommand{}, kLastPickTime);
    // This side's offer is empty by now, so IsOver tells whether the other side has finished too.
    // Whoever finishes last has nobody to wait for.
    if (!IsOver()) _table.audience.To(IdOf(side), SetStandardDraftWaitingCommand{});
  }
};

class DeckDraft : public Draft {
 public:
  using Draft::Draft;

  void Close() override {
    SetShown(false);
    for (Side side : kSides) {
      for (int cardId : _inDeck[side]) {
        Show(side, RemoveCardCommand{{}, cardId, RemoveCardReason::DeckBuilding});
      }
      // The picked cards replace the deck in the seat's plan as well as in the state, so that both
      // agree on what is played.
      DeckModel& deck = _table.plan.seats[side].deck;
      deck.CardIds = _picks[side];
      SetDeck(_table.state, side, deck.CardIds, deck.ChosenSuperpowers());
    }
  }

 private:
  static constexpr int kPicks = 10;
  static constexpr int kDropTime = 200;

  /// Friends who play without a timer aren't to feel one.
  int TimeToPick() const override { return _table.plan.timed ? 15'000 : 30'000; }

  void Begin(Side side) override {
    // Open begins both sides in turn, but the screen is shown to everybody at once, so only the
    // first side does it, ahead of its slots.
    if (side == 0) SetShown(true);
    for (int place = 0; place < 4; ++place) {
      Show(side, PopulateOrInstantiateCardSlotCommand{{}, DraftSlot(side, place)});
    }
    for (int place = 0; place < kPicks; ++place) {
      Show(side, PopulateOrInstantiateCardSlotCommand{{}, DeckSlot(side, place)});
    }
    _offers[side] = LayPair(side, 0);
    _next[side] = LayPair(side, 1);
  }

  // Moves the side on by one pair. After the first pick `taken` is 1: the card goes to deck slot
  // 0, its partner is dropped, pair 1 becomes the offer and pair 2 is laid out behind it. After
  // the ninth pick no pair is left to lay, so the tenth finds `_next` empty, the offer stays empty
  // and the side is done.
  void Take(Side side, const Offered& picked) override {
    Audience& audience = _table.audience;
    const PlayerId id = IdOf(side);
    const int taken = int(_picks[side].size());
    _inDeck[side].push_back(picked.card.id);
    audience.To(id, SetCardIsSelectableCommand{{}, picked.card.id, false});
    Show(side,
         MoveCardCommand{
             {}, picked.card.id, DeckSlot(side, taken - 1).id, DraftSlot(side, picked.place).id});
    for (const Offered& left : _offers[side]) {
      Show(side, RemoveCardCommand{{}, left.card.id, RemoveCardReason::None}, kDropTime);
    }
    _offers[side] = std::exchange(_next[side], {});
    for (const Offered& next : _offers[side]) {
      // The pair was laid out locked, as a preview; it can be tapped only now that it is the
      // offer.
      audience.To(id, SetCardIsSelectableCommand{{}, next.card.id, true});
    }
    if (taken + 1 < kPicks) _next[side] = LayPair(side, taken + 1);
    if (taken < kPicks) return StartTimer(side, TimeToPick());
    audience.To(id, SetDraftTimerCommand{}, kLastPickTime);
    if (!IsOver()) Show(side, SetTeamBuilderDraftWaitingCommand{.Waiting = true});
  }

  /// Players have their deck on the draft's screen; spectators need the displays.
  void SetShown(bool shown) {
    _table.audience.ToAll(SetTeamBuilderDraftShownCommand{.Visible = shown});
    _table.audience.To(PlayerId::Spectator, SetShowDeckDisplayAreaCommand{.show = shown});
  }

  /// Spectators see both drafts.
  void Show(Side side, const AnyCommand& command, int length = 0) {
    _table.audience.ToAllBut(IdOf(Opponent(side)), command, length);
  }

  /// The pairs take turns in the first two places and in the other two.
  std::vector<Offered> LayPair(Side side, int pair) {
    std::vector<Offered> cards;
    for (int i = 0; i < 2; ++i) {
      // Pair 3 lies in places 2 and 3, pair 4 in 0 and 1 again, so the offer and its preview don't
      // share a slot. Only pair 0 starts selectable; Take unlocks the others.
      cards.push_back(Lay(side, NextCard(side), pair % 2 * 2 + i, pair, pair == 0));
      // Lay shows a card to its own side only, so spectators get theirs here.
      CardData face = FaceOf(cards.back().card, DraftSlot(side, cards.back().place), _table.plan);
      face.draft_pair = pair;
      _table.audience.To(PlayerId::Spectator, InstantiateCardCommand{.card_data = face});
    }
    return cards;
  }

  /// Nobody sees a card twice while the group has others.
  const PrintedCard& NextCard(Side side) {
    std::vector<const PrintedCard*>& pool = _pools[side];
    // Each side has its own shuffled pool, filled on first use and again when it has run out. The
    // group must have at least one active card that isn't a superpower, or at(0) throws.
    if (pool.empty()) {
      for (const PrintedCard& card : _table.state.book->Cards()) {
        if (card.record.active && !card.IsSuperpower() &&
            std::ranges::count(_table.plan.group->card_pools, int(card.record.card_class)) != 0) {
          pool.push_back(&card);
        }
      }
      _table.state.dice.Shuffle(pool);
    }
    const PrintedCard* card = pool.at(0);
    pool.erase(pool.begin());
    return *card;
  }

  std::array<std::vector<const PrintedCard*>, 2> _pools;
  std::array<std::vector<Offered>, 2> _next;
  std::array<std::vector<int>, 2> _inDeck;
};
}  // namespace

void Draft::Open() {
  for (Side side : kSides) Begin(side);
}

void Draft::Start() {
  for (Side side : kSides) {
    // The order matters: for a computer's seat the short thinking time has to replace the deadline
    // that the timer has just set. Pick keeps the same order, as Take may start a timer.
    StartTimer(side, TimeToPick());
    LetComputerThink(side, _table.audience.ShownUntil());
  }
}

void Draft::Pick(Side side, int cardId) {
  std::vector<Offered>& offer = _offers[side];
  const auto found =
      std::ranges::find(offer, cardId, [](const Offered& each) { return each.card.id; });
  if (found == offer.end()) return;
  // Copied, because the erase and then Take change the offer that it lies in.
  const Offered picked = *found;
  offer.erase(found);
  _picks[side].push_back(picked.card.printed->Id());
  Take(side, picked);
  LetComputerThink(side, _table.audience.Now());
}

void Draft::PickAll() {
  for (Side side : kSides) {
    while (!_offers[side].empty()) PickFor(side);
  }
}

/// It keeps no person waiting for long, and lets spectators follow.
void Draft::LetComputerThink(Side side, DateTime from) {
  if (_table.plan.seats[side].player) return;
  _deadlines[side] = from + Milliseconds(_table.plan.seats[Opponent(side)].player ? 400 : 1500);
}

void Draft::Tick() {
  for (Side side : kSides) {
    // A pick that sets a new deadline ends the loop, so the computer picks once per tick. In the
    // hand draft a player's deadline isn't renewed, so once it has passed all his remaining picks
    // are made at once. Without a deadline nothing is picked for him.
    while (!_offers[side].empty() && _deadlines[side] &&
           _table.audience.Now() >= *_deadlines[side]) {
      PickFor(side);
    }
  }
}

void Draft::PickFor(Side side) {
  std::vector<const PrintedCard*> offered;
  for (const Offered& each : _offers[side]) offered.push_back(each.card.printed);
  // ChooseCard names a printed card, while Pick wants the id of the card on the table. Both lists
  // have the same order, so the position leads from one to the other.
  const auto chosen = std::ranges::find(offered, ChooseCard(offered, _picks[side]));
  Pick(side, _offers[side][size_t(chosen - offered.begin())].card.id);
}

Draft::Offered Draft::Lay(Side side, const PrintedCard& printed, int place, int pair,
                          bool selectable) {
  // Makes a new card in the state and shows its face to this side alone; the opponent must not see
  // what is on offer.
  const Card card = _table.state.NewCard(printed, side);
  CardData face = FaceOf(card, DraftSlot(side, place), _table.plan);
  face.draft_pair = pair;
  face.InteractionState.IsSelectable = selectable;
  _table.audience.To(IdOf(side), InstantiateCardCommand{.card_data = face});
  return {card, place};
}

void Draft::StartTimer(Side side, int milliseconds) {
  if (!_table.plan.HurriesDrafts()) return;
  // Spectators have one clock for both sides.
  _table.audience.ToAllBut(IdOf(Opponent(side)),
                           SetDraftTimerCommand{.TimerDuration = milliseconds});
  // Counted from when everything sent so far has been shown, so animations don't eat into the time
  // to pick.
  _deadlines[side] = _table.audience.ShownUntil() + Milliseconds(milliseconds);
}

void Draft::TellTimeLeft(PlayerId viewer, TimeSpan delay) {
  if (!_table.plan.HurriesDrafts()) return;
  std::optional<DateTime> end;
  for (Side side : kSides) {
    const bool isSeen = viewer == PlayerId::Spectator || viewer == IdOf(side);
    // Spectators get the later of the two deadlines. An empty optional compares as less than any
    // time, so a side without a deadline doesn't count.
    if (isSeen && !_offers[side].empty()) end = std::max(end, _deadlines[side]);
  }
  if (!end) return;
  const TimeSpan left = *end - _table.audience.Now() - delay;
  // A deadline 12 seconds away and a delay of 2 give 10000. One that has passed already still
  // gives a positive duration of 1.
  const int milliseconds = std::max(int(left.TotalSeconds() * 1000), 1);
  _table.audience.To(viewer, SetDraftTimerCommand{.TimerDuration = milliseconds});
}

std::unique_ptr<Draft> MakeHandDraft(Table table) {
  return std::make_unique<HandDraft>(table);
}
std::unique_ptr<Draft> MakeDeckDraft(Table table) {
  return std::make_unique<DeckDraft>(table);
}

}  // namespace server::match

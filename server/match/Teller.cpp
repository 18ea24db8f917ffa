/*
 * Turns the events of a match into timed commands for the clients, where a card's owner often gets
 * other commands than the rest. The public Tell takes a batch, puts its deaths in order, hands the
 * events one by one to their handlers and finally tells what has left the packs. By then the state
 * is already at the end of the batch, so handlers rely on the event and on the teller's own record
 * of hands and board, which they update as they go. TakeAsTold fills that record from a state
 * whose events aren't told.
 */
#include "server/match/Teller.h"

#include "engine/Letters.h"
#include "engine/reflect/EnumName.h"
#include "protocol/board/BoardAnimations.h"
#include "protocol/board/BoardCards.h"
#include "protocol/board/CardAbilityAnimations.h"
#include "protocol/board/CardAssist.h"
#include "protocol/board/DrawnAndPlayedCards.h"
#include "protocol/match/Coins.h"
#include "protocol/match/PlayerActions.h"
#include "protocol/match/PlayerChoices.h"
#include "protocol/match/ProfessionalMoments.h"
#include "protocol/match/Scores.h"
#include "protocol/match/SpeechBubbleCommands.h"
#include "protocol/match/Turns.h"
#include "server/match/Slots.h"
#include "server/match/WireNames.h"

namespace server::match {
namespace {
/// How long things are seen, in milliseconds.
namespace pace {
constexpr int kRoundBanner = 1300;
constexpr int kFirstHandDraw = 450;
constexpr int kDraw = 900;
constexpr int kHiddenDraw = 500;
constexpr int kSuperpowerDraw = 1800;
constexpr int kOwnPlay = 350;
constexpr int kOtherPlay = 2000;
constexpr int kSplash = 1900;
constexpr int kPass = 500;
constexpr int kWindUp = 200;
constexpr int kEffect = 450;
constexpr int kChange = 350;
constexpr int kLeave = 450;
constexpr int kHack = 700;
constexpr int kMove = 600;
constexpr int kPortal = 1000;
constexpr int kNightBanner = 200;
constexpr int kNightfall = 800;
constexpr int kScan = 800;
constexpr int kNoScan = 250;
constexpr int kDaybreak = 600;
}  // namespace pace

constexpr const char* kClockHint = "The big button ends your round. When it turns red, hurry!";
constexpr const char* kTie = "It’s a tie, so nobody has won yet: one more round!";

/// More Tavos take longer, but not much.
FlightAnimData FlightOf(int tavos) {
  // In milliseconds: 3 Tavos take 450 + 150 = 600, and from 8 on it stays at 850. A loss counts by
  // its size, so -3 takes 600 as well.
  return {tavos, 450 + 50 * std::min(std::abs(tavos), 8), 0.4f};
}

/// What is done to hands, coins and scores: its sign only springs up in the card's own room.
bool StaysInItsRoom(Effect effect) {
  // Relies on the order of the enumerators: an effect that is added between ComeBack and Override
  // falls under this rule too.
  return effect >= Effect::ComeBack && effect < Effect::Override;
}

/// Friends who are struck together lose their health together: those who die leave afterwards.
Events WithDeathsLast(Events events) {
  const auto isHit = [](const AnyEvent& event) {
    const auto* change = std::get_if<HealthChanged>(&event);
    return change && change->card.health < change->before;
  };
  const auto isDeath = [](const AnyEvent& event) {
    const auto* left = std::get_if<FriendLeft>(&event);
    return left && left->how == FriendLeft::How::Destroyed;
  };
  // A hit moves ahead of the deaths directly before it: hit A, death A, hit B, death B becomes hit
  // A, hit B, death A, death B. Another kind of event in between ends the run, so nothing is moved
  // past it.
  for (auto event = events.begin(); event != events.end(); ++event) {
    if (!isHit(*event)) continue;
    auto place = event;
    while (place != events.begin() && isDeath(place[-1])) --place;
    std::rotate(place, event, event + 1);
  }
  return events;
}

std::string SplashPictureOf(const ProfessionalDbRecord& pro, bool altColors) {
  return fmt::format("{0}Portraits[legendary_superpower_{0}{1}]", InLowerCase(pro.Name),
                     altColors ? "_alt" : "");
}
}  // namespace

void Teller::Tell(const Events& inOrder) {
  const Events events = WithDeathsLast(inOrder);
  for (size_t i = 0; i < events.size(); ++i) {
    // Alike means of the same event type, whatever the contents. Of three HealthChanged in a row
    // the first two get no time and the third 350, so they are seen at once.
    _nextIsAlike = i + 1 < events.size() && events[i + 1].index() == events[i].index();
    // Points into the local list, so it is valid just while this call runs.
    _next = std::span(events).subspan(i + 1);
    std::visit([this](const auto& event) { Tell(event); }, events[i]);
  }
  // After the whole batch, so a pack that changes several times is sent once.
  TellPacks();
}

void Teller::TellTurn() {
  const PlayerId id = _state.winner ? PlayerId::Null : IdOf(_state.current);
  ShowTurn(_audience, std::exchange(_turnOf, id) != id);
}

/// The client closes the list of a pack when it hears of that pack, so it only hears of those that
/// have changed.
void Teller::TellPacks() {
  for (Side side : kSides) {
    for (bool forItself : {false, true}) {
      std::vector<int32_t> gone = GoneFromPack(side, forItself);
      if (gone == _goneAsTold[side][forItself]) continue;
      _goneAsTold[side][forItself] = std::move(gone);
      ShowPack(_audience, side, forItself);
    }
  }
}

// The owner gets a move from the draft slot, the others a new card that shows its back. PutInHand
// comes first, because the slot and the hand sizes depend on it.
void Teller::TellDrafted(const Card& card, const CardSlotData& from) {
  const PlayerId owner = IdOf(card.owner);
  const CardSlotData slot = PutInHand(card);
  _audience.To(owner, SetCardIsSelectableCommand{.card_id = card.id, .value = false});
  _audience.To(owner, MoveCardCommand{{}, card.id, slot.id, from.id});
  _audience.ToAllBut(owner, InstantiateCardCommand{.card_data = BackOf(card, slot)});
  ShowHandSizes(_audience);
}

void Teller::TellRefused(Side side, int cardId) {
  // A move that comes twice is no refusal: by then he may be carrying another card.
  if (!_state.sides[side].Find(cardId)) return;
  _audience.To(IdOf(side), ClearPlayableCardSlotsCommand{});
  // The place comes from the told hand. With the same slot as start and goal, the card returns to
  // where it lay.
  const int32_t slot = SlotInHand(side, cardId).id;
  _audience.To(IdOf(side), MoveCardCommand{{.TurnIndex = _state.turn}, cardId, slot, slot});
}

void Teller::TellHint() {
  for (Side side : kSides) {
    // The scenario's hint is for side 0 and replaces the clock hint there, so a newcomer gets one
    // bubble and not two.
    if (side == 0 && _plan.story && !_plan.story->Hint.empty()) {
      ProSays(side, _plan.story->Hint);
    } else if (_plan.IsNewcomer(side)) {
      ProSays(side, kClockHint);
    }
  }
}

void Teller::ProSays(Side side, const std::string& text) {
  const Seat& seat = _plan.seats[side];
  if (!seat.player) return;
  _audience.To(
      IdOf(side),
      SpeechBubbleCommand{.CharacterName = _catalogue.Pro(seat.deck.ProfessionalId).DisplayName,
                          .Lines = {{.Text = text}}});
}

void Teller::TakeAsTold() {
  // Emptied first, since PutInHand looks for places that hold 0 and would otherwise add the cards
  // a second time.
  _hands = {};
  _onBoard.clear();
  for (const Holdings& own : _state.sides) {
    for (const Card& card : own.hand) PutInHand(card);
  }
  for (const Card& card : _state.rooms) {
    if (card) _onBoard.insert(card.id);
  }
  for (Side side : kSides) {
    for (bool forItself : {false, true}) {
      _goneAsTold[side][forItself] = GoneFromPack(side, forItself);
    }
  }
  // The next TellTurn for this player counts as a continuation and sends no new phase.
  _turnOf = IdOf(_state.current);
  // The history starts afresh with the present round and its passes. Rounds are numbered one below
  // the day, so day 3 is round 2.
  _history = {SetRoundNumCommand{.value = _state.day - 1}};
  for (Side side : kSides) {
    if (!_state.sides[side].passed) continue;
    _history.emplace_back(
        SetPlayerHasPassedTheirTurnCommand{.player_id = IdOf(side), .value = true});
  }
}

// The index in the told hand is the place: in {12, 0, 7} card 7 is at 2, and 0 finds place 1. The
// id must be there, as a missing one gives kHandSize, one past the last place.
CardSlotData Teller::SlotInHand(Side side, int cardId) const {
  return HandSlot(side, int(std::ranges::find(_hands[side], cardId) - _hands[side].begin()));
}

CardSlotData Teller::PutInHand(const Card& card) {
  const CardSlotData slot = SlotInHand(card.owner, 0);
  // The slot's track_id serves as the place. A hand without a free place makes at() throw, so
  // there must be one.
  _hands[card.owner].at(size_t(slot.track_id)) = card.id;
  return slot;
}

void Teller::LockHand(Side side) {
  SetCardIsDraggableCommand locked{.value = false};
  // Zeros are free places, not cards. A card that is being played must have left the record by
  // now, or it would be locked too.
  std::ranges::remove_copy(_hands[side], std::back_inserter(locked.card_ids), 0);
  _audience.To(IdOf(side), ClearPlayableCardSlotsCommand{});
  _audience.To(IdOf(side), locked);
}

void Teller::DarkenHand(Audience& to, Side side) const {
  SetCardsPlayableCommand dark;
  for (const int cardId : _hands[side]) {
    if (cardId != 0) dark.cards.push_back({cardId, false});
  }
  to.To(IdOf(side), dark);
}

// The day.

void Teller::TellForHistory(const AnyCommand& command, int length) {
  _history.push_back(command);
  _audience.ToAll(command, length);
}

void Teller::Tell(const MorningCame& event) {
  const int best = std::max(_state.sides[0].score, _state.sides[1].score);
  // Dusk begins when the better score reaches three fifths of the goal, 60 of 100. The flag isn't
  // set back, so the music changes once.
  if (!_isDusk && best >= _state.book->Settings().TavosToWin * 3 / 5) {
    _isDusk = true;
    ShowMusic(_audience);
  }
  // The income shown is that of the day after the one that begins. If today gives 4 and tomorrow
  // 5, the clients get 5 with a delta of 1.
  const int tomorrow = _state.Income(event.day + 1);
  for (Side side : kSides) {
    TellForHistory(SetPlayerHasPassedTheirTurnCommand{.player_id = IdOf(side), .value = false});
    _audience.ToAll(SetPlayerIncomeCommand{
        .income = tomorrow, .delta = tomorrow - _state.Income(event.day), .player_id = IdOf(side)});
  }
  TellForHistory(SetRoundNumCommand{.value = event.day - 1});
  // The banner stays up while day breaks and a card is drawn.
  const SetMatchPhaseCommand round{
      .Phase = "Round", .Index = event.day - 1, .CurrentPlayerId = IdOf(event.first)};
  for (PlayerId id : kViews) {
    // The spectator has no hand, and he must be ruled out first, since the id is used as an index.
    const bool draws = id != PlayerId::Spectator && std::ranges::count(_hands[int(id)], 0) > 0;
    // What runs beneath the banner is taken off its time. With daybreak and a draw, 1300 - 600 -
    // 900 is below 0 and becomes 0; with daybreak alone 700 remain; without it the banner keeps
    // its 1300.
    const int meanwhile = _isDaybreakDue ? pace::kDaybreak + (draws ? pace::kDraw : 0) : 0;
    _audience.To(id, round, std::max(pace::kRoundBanner - meanwhile, 0));
  }
  // NightEnded has left this to the morning. It is told after the banner, so that the two overlap,
  // and the exchange makes it happen once.
  if (std::exchange(_isDaybreakDue, false)) TellDaybreak();
  const bool isTie = _state.sides[0].score == _state.sides[1].score;
  // With equal scores the better one is the score of both, so both have reached the goal here.
  if (isTie && best >= _state.book->Settings().TavosToWin) {
    for (Side side : kSides) ProSays(side, kTie);
  }
  // With nobody on turn as told, the first turn of the day is announced even if the same player
  // had the last one.
  _turnOf = PlayerId::Null;
}

void Teller::Tell(const CoinsChanged& event) {
  using Why = CoinsChanged::Why;
  using enum SetCurrencyCmdType;
  const bool isCut = event.why == Why::NotKept;
  // NotKept sets both the animation and the type to Clamped. Only a change by an ability takes
  // time; the others run along with what comes next.
  _audience.ToAll(SetPlayerCurrencyCommand{.player_id = IdOf(event.side),
                                           .animation_type = isCut ? SetCurrencyAnimType::Clamped
                                                                   : SetCurrencyAnimType::Changed,
                                           .currency_type = isCut                      ? Clamped
                                                            : event.why == Why::Income ? EndOfDay
                                                            : event.why == Why::Price  ? CardPlay
                                                                                       : None,
                                           .value = event.coins,
                                           .delta = event.delta},
                  event.why == Why::Ability ? pace::kChange : 0);
}

void Teller::Tell(const CardCame& event) {
  using enum eAnimateDrawCardFromLocation;
  const Card& card = event.card;
  const PlayerId owner = IdOf(card.owner);
  // Must come before ShowInHand, which looks up the card's place in the record that this fills.
  const CardSlotData slot = PutInHand(card);
  ShowInHand(_audience, card);
  const bool isSuperpower = event.from == CardCame::From::Superpowers;
  // Cards that come at turn 0 without a cause are dealt faster: 450 instead of 900, and 900
  // instead of 1800 for a superpower.
  const bool isFirstHand = _state.turn == 0 && event.cause == kNoCause;
  _audience.To(owner,
               AnimateDrawnCard{.card_id = card.id,
                                .slot_id = slot.id,
                                .animationStyle = isSuperpower                         ? FromSP
                                                  : event.from == CardCame::From::Deck ? FromDeck
                                                                                       : Nothing},
               isSuperpower  ? pace::kSuperpowerDraw / (isFirstHand ? 2 : 1)
               : isFirstHand ? pace::kFirstHandDraw
                             : pace::kDraw);
  // The others see the draw as coming from the card that caused it. If that isn't on the board,
  // they just get the back and the new hand size.
  if (_onBoard.contains(event.cause)) {
    _audience.ToAllBut(owner,
                       AnimateHiddenDrawnCard{.PlayerId = owner, .SourceCardId = event.cause},
                       pace::kHiddenDraw);
  }
  ShowHandSizes(_audience);
}

void Teller::Tell(const HandWasFull& event) {
  _audience.ToAll(SlotNotificationCommand{{}, "Hand full!", SlotIdOf(event.room)}, pace::kLeave);
}

/// The view of a Power can't become a Friend's, or the other way round: such a card is made anew.
void Teller::Tell(const CardCopied& event) {
  const Card& card = event.card;
  const PlayerId owner = IdOf(card.owner);
  CardData face = FaceOf(card, SlotInHand(card.owner, card.id), _plan);
  // The new face first carries the old printed cost, and the last command brings it to the real
  // one: a card that costs 3 in place of a 5 appears with 5 and then turns to 3.
  const int32_t cost = std::exchange(face.current_cost, event.before->record.cost);
  if (card.printed->IsFriend() == event.before->IsFriend()) {
    _audience.To(owner, UpdateCardCommand{.card_data = face});
  } else {
    _audience.To(owner, RemoveCardCommand{{}, card.id, RemoveCardReason::Transform}, pace::kWindUp);
    _audience.To(owner, InstantiateCardCommand{.card_data = face});
  }
  _audience.To(owner, AnimateReduceHandCostAbilityCommand{{}, card.id, cost, card.id});
}

void Teller::Tell(const CardPlayed& event) {
  const Card& card = event.card;
  const PlayerId owner = IdOf(card.owner);
  const CardSlotData from = SlotInHand(card.owner, card.id);
  const CardSlotData to = RoomSlot(_state, event.room);
  // The old slot is read before this, or the card would no longer be found. LockHand and
  // ShowHandSizes come after it, so the played card is neither locked nor counted.
  _hands[card.owner].at(size_t(from.track_id)) = 0;
  _onBoard.insert(card.id);
  LockHand(card.owner);

  const AnimatePlayedCard played{{}, card.id, from.id, to.id, FaceOf(card, from, _plan)};
  // A superpower's splash begins with its flight.
  const bool isSuperpower = card.printed->IsSuperpower();
  _audience.To(owner, played, isSuperpower ? pace::kWindUp : pace::kOwnPlay);
  _audience.ToAllBut(owner, played, pace::kOtherPlay);
  // A Friend is seated when its flight ends, which may be a frame after the flight's time.
  TellForHistory(RecordLastCardPlayedCommand{{}, FaceOf(card, to, _plan), to.id},
                 isSuperpower ? 0 : pace::kWindUp);
  ShowHandSizes(_audience);

  const CardDbRecord& record = card.printed->record;
  if (isSuperpower) {
    const int32_t proId = _plan.seats[card.owner].deck.ProfessionalId;
    const bool isMirrored = proId == _plan.seats[Opponent(card.owner)].deck.ProfessionalId;
    for (PlayerId viewer : kViews) {
      // Of two equal pros each viewer sees the far one in other colours.
      const bool isFar = owner != (viewer == PlayerId::P1 ? PlayerId::P1 : PlayerId::P0);
      _audience.To(viewer,
                   ProfessionalSplashMomentCommand{
                       .resource_name = SplashPictureOf(_catalogue.Pro(proId), isMirrored && isFar),
                       .player_id = owner,
                       .title = record.name,
                       .description = record.description,
                       .card_id = card.id},
                   pace::kSplash);
    }
  } else if (!card.printed->IsFriend()) {
    _audience.ToAll(PlayPowerAnimationCommand{.card_id = card.id});
  }

  NotePlayed(event);
}

void Teller::NotePlayed(const CardPlayed& event) {
  const Pile& pack = _state.sides[event.card.owner].pack;
  std::vector<int32_t>& gone = _playedFromPack[event.card.owner];
  // As many as the pack holds means that it has been played through, so the list starts again.
  if (gone.size() == pack.size()) gone.clear();
  // An id is noted no more often than the pack has copies of it: with two copies a third play is
  // ignored, and a card that isn't of the pack has none and is left out.
  if (std::ranges::count(gone, event.ofPack->Id()) <
      std::count(pack.begin(), pack.end(), event.ofPack)) {
    gone.push_back(event.ofPack->Id());
  }
}

void Teller::Tell(const PowerSpent& event) {
  _onBoard.erase(event.card.id);
  _audience.ToAll(RemoveCardCommand{{}, event.card.id, RemoveCardReason::Power}, pace::kChange);
}

void Teller::Tell(const Passed& event) {
  const PlayerId id = IdOf(event.side);
  // If night comes next, the pass takes 200 instead of 500.
  const bool endsTheDay = !_next.empty() && std::holds_alternative<NightFell>(_next.front());
  LockHand(event.side);
  TellForHistory(SetPlayerHasPassedTheirTurnCommand{.player_id = id, .value = true},
                 endsTheDay ? pace::kWindUp : pace::kPass);
  DarkenHand(_audience, event.side);  // through the night, too
}

void Teller::Tell(const PlaysAgain& event) {
  _audience.ToAll(SlotNotificationCommand{{}, "Play again!", SlotIdOf(event.room)}, pace::kChange);
}

// Abilities.

void Teller::Tell(const AbilityUsed& event) {
  const Card& card = event.card;
  if (!_onBoard.contains(card.id)) return;
  // The full name goes to the effects in the rooms, the shortened one to the Friend's own
  // animation: HealAbility becomes Heal, and a name without that ending stays whole.
  const std::string name = EnumName(WireName(*event.ability));
  const std::string trigger = EnumName(WireName(event.ability->when));
  if (card.printed->IsFriend()) {
    // A friend's animations are named without the "Ability" at the end.
    const std::string bare = name.substr(0, name.rfind("Ability"));
    _audience.ToAll(PlayAbilityAnimationCommand{{}, card.id, bare, trigger}, pace::kWindUp);
  }
  // A Power has no room of its own: its sign would fly to where it was dropped, maybe an empty one.
  if (!card.printed->IsFriend() && StaysInItsRoom(event.ability->does)) return;
  // A projectile flies for as long as its command lasts, so they come one after the other.
  const int all = StaysInItsRoom(event.ability->does) ? pace::kWindUp : pace::kEffect;
  // The aims share the time, but none gets less than 200: 450 for one, 225 each for two, 200
  // instead of 150 for three. Counting at least one aim avoids a division by zero.
  const int each = std::max(all / std::max(int(event.aims.size()), 1), pace::kWindUp);
  for (Room room : event.aims) {
    if (room == kNoRoom) continue;
    _audience.ToAll(PlayAbilityVFXCommand{{}, card.id, SlotIdOf(room), name, trigger}, each);
  }
}

void Teller::Tell(const HealthChanged& event) {
  const Card& card = event.card;
  // A cause that has left the board is told as none, so that the client isn't pointed to a card
  // that is gone.
  const int32_t cause = _onBoard.contains(event.cause) ? event.cause : kNoCause;
  const int length = Together(pace::kChange);
  if (card.health < event.before) {
    _audience.ToAll(AnimateApplyDamageAbilityCommand{{}, card.id, card.health, cause}, length);
  } else {
    _audience.ToAll(AnimateAddHealthAbilityCommand{{}, card.id, card.health, cause, event.bloomed},
                    length);
  }
}

void Teller::Tell(const Absorbed& event) {
  // The flight needs the causing card at one end, so without it nothing is told.
  if (!_onBoard.contains(event.cause)) return;
  const FlightAnimData flight = FlightOf(event.amount);
  _audience.ToAll(AnimateAbsorbAbilityCommand{{}, event.card.id, event.cause, flight},
                  flight.duration_total);
}

void Teller::Tell(const BloomAdded& event) {
  _audience.ToAll(SetBloomifyCountCommand{{}, event.card.id, event.card.bloom});
  _audience.ToAll(AnimateAddBloomifyCommand{{}, event.card.id, event.cause},
                  Together(pace::kChange));
}

void Teller::Tell(const GlitchChanged& event) {
  // The flag goes along, so the same command serves for the beginning and the end of a glitch.
  _audience.ToAll(AnimateGlitchedCommand{{}, event.card.id, event.card.glitched},
                  Together(pace::kChange));
}

void Teller::Tell(const GlitchBlocked& event) {
  _audience.ToAll(SlotNotificationCommand{{}, "<style=GlitchIcon>Blocked", SlotIdOf(event.room)},
                  Together(pace::kLeave));
}

void Teller::Tell(const Fractured& event) {
  _audience.ToAll(AnimateFracturedCommand{{}, event.card.id, true}, Together(pace::kLeave));
}

void Teller::Tell(const DailyUseChanged& event) {
  _audience.ToAll(SetOnceADayLimitCommand{{}, event.card.id, true, event.card.usedToday});
}

void Teller::Tell(const Hacked& event) {
  const Card& card = event.card;
  // The card already belongs to its new owner, so the one who lost it is the opponent.
  _audience.ToAll(
      AnimateChangeOwnerOfCardCommand{{}, card.id, IdOf(Opponent(card.owner)), IdOf(card.owner)},
      pace::kHack);
}

void Teller::Tell(const FriendMoved& event) {
  const AbilityFlavor flavor = FlavorOf(event.byClass);
  _audience.ToAll(
      MoveCardCommand{{}, event.card.id, SlotIdOf(event.to), SlotIdOf(event.from), flavor},
      flavor == AbilityFlavor::FlavorDistortion ? pace::kPortal : pace::kMove);
}

void Teller::Tell(const FriendLeft& event) {
  using enum RemoveCardReason;
  // In the order of `How`.
  constexpr RemoveCardReason kReasons[] = {None, Erase, Eject, Transform, Reset};
  const int32_t id = event.card.id;
  _onBoard.erase(id);
  if (event.how == FriendLeft::How::Destroyed) {
    _audience.ToAll(DestroyCardCommand{.card_id = id}, pace::kLeave);
  } else {
    // The array is indexed by How, so a new value there needs an entry at the same position.
    _audience.ToAll(RemoveCardCommand{{}, id, kReasons[int(event.how)]}, pace::kLeave);
  }
}

void Teller::Tell(const FriendCame& event) {
  _onBoard.insert(event.card.id);
  _audience.ToAll(
      InstantiateCardCommand{.card_data = FaceOf(event.card, RoomSlot(_state, event.room), _plan)},
      pace::kLeave);
}

void Teller::Tell(const TavosChanged& event) {
  const PlayerId id = IdOf(event.side);
  if (_onBoard.contains(event.cause)) {
    // The score is reckoned from the event, as the state may be further on: before 7 and delta 3
    // fly for 600 and end at 10. Without a cause on the board there is no flight.
    const FlightAnimData flight = FlightOf(event.delta);
    _audience.ToAll(
        AnimateChangeHeartsInBankAbilityCommand{{}, id, event.before, event.cause, flight},
        flight.duration_total);
  }
  _audience.ToAll(SetPlayerScoreCommand{.player_id = id, .value = event.before + event.delta});
}

void Teller::Tell(const BlockChanged& event) {
  _audience.ToAll(
      SetPlayerIsBlockedFromCollectingHeartsTodayCommand{{}, IdOf(event.side), event.blocked},
      event.blocked ? pace::kLeave : 0);
}

void Teller::Tell(const LightChanged& event) {
  // A suspended column is known by its frost. An overridden room needs a word as well.
  const bool isSuspended = event.light.kind == Light::Kind::Suspended;
  // Sends the light of the event, as the one in the state may have changed again since.
  ShowLight(_audience, event.column, event.light, isSuspended ? Together(pace::kLeave) : 0);
  if (event.light.kind != Light::Kind::Overridden) return;
  const Room room = RoomAt(event.column, event.light.floor);
  _audience.ToAll(SlotNotificationCommand{{}, "<style=OverrideIcon>overrode", SlotIdOf(room)},
                  Together(pace::kLeave));
}

// The night.

void Teller::Tell(const NightFell&) {
  // The banner stays up while night falls.
  _audience.ToAll(SetMatchPhaseCommand{.Phase = "Energize", .CurrentPlayerId = PlayerId::Null},
                  pace::kNightBanner);
  _audience.ToAll(PlayBoardAnimationCommand{.animation = AnimBoardStartEnergizing},
                  pace::kNightfall);
}

void Teller::Tell(const ColumnLit& event) {
  std::vector<CardSlotData> slots;
  // No lit room means that the column is suspended. Its rooms are still remembered, so that
  // NightEnded puts them out like the others.
  if (event.lit.empty()) {
    for (int floor = 0; floor < kFloors; ++floor) {
      slots.push_back(RoomSlot(_state, RoomAt(event.column, Floor(floor))));
    }
    _lit.insert(_lit.end(), slots.begin(), slots.end());
    _audience.ToAll(PlayCardSlotAnimationCommandV2{{}, slots, AnimCardSlotEnergizeSuspended},
                    event.isEmpty ? pace::kNoScan : pace::kLeave);
    return;
  }
  // A roll of 30 is sent as 70, with the level of the last lit room. A roll of 0 gets no such
  // animation.
  if (event.roll != 0) {
    // The client's scale runs the other way: its low numbers are the Basement's. Where nobody
    // waits for the light, it comes without the scan.
    _audience.ToAll(PlayProbabilityAnimationCommandV2{.track_id = event.column,
                                                      .probability = 100 - event.roll,
                                                      .is_anim_skipped = event.isEmpty,
                                                      .ActivationTrackLevel =
                                                          LevelOf(FloorOf(event.lit.back()))},
                    event.isEmpty ? 0 : pace::kScan);
  }
  // In the client, the bar beside the house listens for single slots, and the pips for lists.
  for (Room room : event.lit) {
    slots.push_back(RoomSlot(_state, room));
    _audience.ToAll(PlayCardSlotAnimationCommand{{}, slots.back(), AnimCardSlotEnergizeOn});
  }
  // Gathered from column to column until NightEnded puts them out with one command.
  _lit.insert(_lit.end(), slots.begin(), slots.end());
  _audience.ToAll(PlayCardSlotAnimationCommandV2{{}, slots, AnimCardSlotEnergizeOn}, pace::kNoScan);
}

void Teller::Tell(const Energized& event) {
  const Card& card = event.card;
  const PlayerId id = IdOf(card.owner);
  if (card.fractured) {
    return _audience.ToAll(FractureActivationCommand{.CardId = card.id}, pace::kLeave);
  }
  const FlightAnimData flight = FlightOf(event.tavos);
  if (event.tavos == 0) {
    _audience.ToAll(SlotNotificationCommand{{}, "Blocked", SlotIdOf(event.room)});
  }
  _audience.ToAll(
      PlayCardActivationAnimationCommandV3{.card_id = card.id,
                                           .player_score_data = {{id, event.scoreBefore, flight}}},
      flight.duration_total);
  // Reckoned from the event again: 12 before and 4 Tavos fly for 650, then the score is set to 16.
  _audience.ToAll(SetPlayerScoreCommand{.player_id = id, .value = event.scoreBefore + event.tavos});
}

void Teller::Tell(const NightEnded&) {
  if (_state.winner) return;  // the match ends in the light that has decided it
  _audience.ToAll(
      PlayCardSlotAnimationCommandV2{{}, std::exchange(_lit, {}), AnimCardSlotEnergizeOff},
      pace::kWindUp);
  // If a morning follows in this batch, daybreak waits for it and runs beneath its banner.
  // Otherwise it is told here, as no banner is coming.
  _isDaybreakDue = std::ranges::any_of(
      _next, [](const AnyEvent& event) { return std::holds_alternative<MorningCame>(event); });
  if (!_isDaybreakDue) TellDaybreak();
}

void Teller::TellDaybreak() {
  _audience.ToAll(PlayBoardAnimationCommand{.animation = AnimBoardStopEnergizing}, pace::kDaybreak);
}

}  // namespace server::match

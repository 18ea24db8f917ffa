/*
 * Narrows the hand and the rooms to the move that a script wants, shows the way to it and waits
 * until a card is played. Both kinds of cue come down to UntilPlayed; PlayCued puts the arrow and
 * the highlights around it. A script can lock the hand with StageCard first, and the cue then
 * frees its own cards. The cue's listeners hang on a holder component, the refused rooms are kept
 * in the card manager, and the arrow repeats through _cardDragSequence, so each of the three has
 * to be cleared in its own way.
 */
#include "tutorial/match/MatchPayload.h"

#include <algorithm>

#include "engine/Log.h"
#include "engine/motion/Animator.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Image.h"
#include "match/board/CardManager.h"
#include "match/board/CardSlot.h"
#include "match/board/TurnTracker.h"
#include "match/board/cards/CardMatchController.h"
#include "match/board/effects/PlayCardArrow.h"
#include "match/hud/speech/SpeechBubble.h"
#include "match/hud/turn/TurnControls.h"
#include "net/NetworkedConnection.h"
#include "protocol/board/CardDragEvents.h"
#include "protocol/board/DrawnAndPlayedCards.h"
#include "protocol/match/PlayerActions.h"
#include "protocol/match/Turns.h"

namespace {
/// While a card is dragged, the others darken themselves with priority 0: the script beats that.
constexpr int kScriptPriority = 100;
// The hand and the arrow share this time, so that they travel together.
constexpr Seconds kArrowFlight = 0.5;
constexpr Seconds kBetweenArrows = 2;

/// The owner of a cue's listeners.
class PlayCardGameEvent : public Component {};
}  // namespace

void MatchPayload::Enabled() {
  PayloadBase::Enabled();
  Listen(&MatchPayload::OnTurn);
}

void MatchPayload::OnTurn(const SetPlayerTurnCommand& command) {
  _turnOwnerId = command.CurrentPlayerId;
}

// Cards and rooms.

void MatchPayload::ToggleCardPlayable(Card inCard, bool inState) {
  if (!inCard) return;
  CardMatchController& card = *inCard->MatchController();
  // Takes back only what this payload has set, so a card that the match itself holds back stays
  // so.
  if (inState) return card.RemoveOverrideStates(*this);
  card.SetGlowOverrideState(*this, false, kScriptPriority);
  card.SetDraggableOverrideState(*this, false, kScriptPriority);
}

void MatchPayload::ToggleAllCardsPlayable(bool inState) {
  for (const Card& card : GetCardsInLocation(CardLocationType::InInventoryPlayer0)) {
    ToggleCardPlayable(card, inState);
  }
}

MatchPayload::Card MatchPayload::StageCard(std::string_view inCardName) {
  Card staged;
  for (const Card& card : GetCardsInLocation(CardLocationType::InInventoryPlayer0)) {
    if (card->GetCardName() != inCardName) continue;
    if (staged) {
      LogWarning("Payload trying to force the play of {}, but multiple exist in hand.", inCardName);
    }
    // Among cards of the same name the last one wins. With no match the result is null and the
    // hand is locked all the same; AwaitCardPlayed frees it again when it gets that null card.
    staged = card;
  }
  ToggleAllCardsPlayable(false);
  return staged;
}

// The name is taken by value, since the coroutine may run on after the caller's string is gone. A
// card that is already there is found without a pause.
Task MatchPayload::WaitForCard(std::string inCardName, CardLocationType inLocationType) {
  const auto isIt = [&](const Card& card) { return card->GetCardName() == inCardName; };
  while (std::ranges::none_of(GetCardsInLocation(inLocationType), isIt)) co_await Pause(0.5);
  co_await FadeTo(FullscreenFade(), 0, 0.33);
}

std::vector<MatchPayload::Card> MatchPayload::GetCardsInLocation(
    CardLocationType inLocationType) const {
  const auto cards = CardManager().GetCardsWhere([=](const CardDataSubject& card) {
    return card.GetCardSlotLocationType() == inLocationType;
  });
  return {cards.begin(), cards.end()};
}

CardSlot* MatchPayload::GetSlotForCard(Card inCard) const {
  if (!inCard) return nullptr;
  // The leading colons reach the class, whose name is hidden here by the member function
  // CardManager().
  return CardManager().GetCardSlotById(inCard->GetCardSlotData().id, ::CardManager::Report::Yes);
}

MatchPayload::Slots MatchPayload::GetRoomsWhere(
    const std::function<bool(const CardSlot&)>& condition) const {
  const auto slots = CardManager().GetSlotsWhere([&](const CardSlot& slot) {
    // The condition sees rooms in tracks only, so the slots of the hand never get among the
    // refused ones.
    return slot.GetCardSlotData().location_type == CardLocationType::InTrack && condition(slot);
  });
  return {slots.begin(), slots.end()};
}

CardSlot* MatchPayload::GetSlotExplicitly(int32_t inTrackId, TrackLevelType inTrackLevel) const {
  return CardManager().GetMatchingCardSlot({.location_type = CardLocationType::InTrack,
                                            .location_index = inTrackLevel,
                                            .track_id = inTrackId});
}

MatchPayload::Slots MatchPayload::GetSlotsInTrack(int32_t inTrackId) const {
  return GetRoomsWhere(
      [=](const CardSlot& slot) { return slot.GetCardSlotData().track_id == inTrackId; });
}

MatchPayload::Slots MatchPayload::GetSlotsInLevel(TrackLevelType inTrackLevel) const {
  return GetRoomsWhere(
      [=](const CardSlot& slot) { return slot.GetCardSlotData().location_index == inTrackLevel; });
}

// Cues.

template <class E>
void MatchPayload::DuringCue(std::function<void(const E&)> listener) {
  // Made for the first cue and used again by later ones. With a context of its own, a cue's
  // listeners can be removed together without touching others of this payload.
  if (!_playCardGameEventComponent) {
    _playCardGameEventComponent =
        Object::Create("PlayCardGameEvent", &GetObject()).Add<PlayCardGameEvent>();
  }
  GetService<GameEventDispatcher>()->AddListener<E>(std::move(listener),
                                                    _playCardGameEventComponent.Get());
}

TaskHandle MatchPayload::AwaitCardPlayed(Card inCard, Slots inTargetSlots, Vec3 inArrowDestination,
                                         Cue cue) {
  // Goes before the test for emptiness, so that a list of nothing but null rooms counts as empty.
  std::erase_if(inTargetSlots, [](const auto& slot) { return !slot; });
  if (!inCard || inTargetSlots.empty()) {
    LogError("AwaitCardPlayed_Coroutine supplied null card or null/empty target slots, aborting");
    GiveUpCue();
    return {};
  }
  return _playCardRoutine =
             Run(PlayCued(inCard, std::move(inTargetSlots), inArrowDestination, cue));
}

Task MatchPayload::CuePlayCard(Card card, Slots inTargetSlots, Cue cue) {
  // With an empty list this point is never used: AwaitCardPlayed gives up before anything is
  // drawn.
  Vec3 centre;
  for (const auto& slot : inTargetSlots) {
    if (slot) centre = centre + slot->GetRect().WorldPosition() / float(inTargetSlots.size());
  }
  co_await AwaitCardPlayed(card, std::move(inTargetSlots), centre, cue);
}

Task MatchPayload::CuePlayCardClosest(Card card, Slots inTargetSlots, Cue cue) {
  Vec3 closest;
  // The minimum of an empty range is undefined. With the card at 0 and rooms at 3 and -2, the
  // lengths are 3 and 2 and the second room is taken; of equals, the first in the list.
  if (card && !inTargetSlots.empty()) {
    const auto distance = [from = card->GetRect().WorldPosition()](const Ref<CardSlot>& slot) {
      return (slot->GetRect().WorldPosition() - from).Length();
    };
    closest = std::ranges::min(inTargetSlots, {}, distance)->GetRect().WorldPosition();
  }
  co_await AwaitCardPlayed(card, std::move(inTargetSlots), closest, cue);
}

TaskHandle MatchPayload::EncourageCardsPlayed(std::vector<Card> inCards, Slots inTargetSlots,
                                              Cue cue) {
  if (inCards.empty()) {
    LogError("EncouragePlayCards_Coroutine supplied empty or null cards, aborting");
    GiveUpCue();
    return {};
  }
  return _playCardRoutine = Run(UntilPlayed(std::move(inCards), std::move(inTargetSlots), cue));
}

/// There may be no button to end the turn with: a locked hand would hold the player for ever.
void MatchPayload::GiveUpCue() {
  ToggleAllCardsPlayable(true);
  // A cue that was stopped by CleanUpPlayCardRoutine may have left its rooms refused.
  CardManager().ClientDiscouragedSlots.clear();
}

Task MatchPayload::PlayCued(Card card, Slots targets, Vec3 destination, Cue cue) {
  const CardSlot* home = GetSlotForCard(card);
  // The slot is preferred because the card itself may be on the move, and this point is used again
  // for each showing.
  const Vec3 origin = (home ? home->GetRect() : card->GetRect()).WorldPosition();
  DuringCue<CardDragBeginCommand>([this](const auto&) { HideCardDragArrow(); });
  // A drop that wasn't cancelled leaves the arrow hidden.
  DuringCue<CardDragEndCommand>([=, this](const auto& drag) {
    if (drag.wasCanceled) ShowCardDragArrow(origin, destination, 0);
  });
  DuringCue<MoveCardCommand>([=, this](const auto& move) {
    // A card that goes from slot 5 to slot 5 has come back without being played, so the way is
    // shown again at once.
    if (move.slot_id == move.origin_slot_id) ShowCardDragArrow(origin, destination, 0);
  });
  for (const auto& room : targets) {
    ShowHighlight(HighlightType::Rectangle, room.Get(), {.OverrideSort = false});
  }
  ShowCardDragArrow(origin, destination, cue.Delay);

  std::vector<Card> cards = {card};
  co_await UntilPlayed(std::move(cards), std::move(targets), cue);
  // UntilPlayed has removed the drag listeners by now, so none of them can bring the arrow back
  // after this.
  HideCardDragArrow();
  HideHighlights();
  ToggleAllCardsPlayable(true);
}

Task MatchPayload::UntilPlayed(std::vector<Card> cards, Slots targets, Cue cue) {
  for (const Card& card : cards) ToggleCardPlayable(card, true);
  // The manager wants the rooms to refuse, so this is the rest: with rooms 1, 2 and 3 and target
  // 2, it is 1 and 3. Without targets the rest would be all rooms, and no card could be dropped.
  if (!targets.empty()) {
    CardManager().ClientDiscouragedSlots =
        GetRoomsWhere([&](const CardSlot& slot) { return !slot.IsAmong(targets); });
  }
  if (MainBubble()) MainBubble()->HideTapIcon();
  SayPersistently(cue.PersistentMessage);

  // Shared, because the listener can outlive this coroutine when the cue is stopped from outside.
  // It doesn't look at which card was played.
  const auto isPlayed = std::make_shared<bool>(false);
  DuringCue<AnimatePlayedCard>([isPlayed](const auto&) { *isPlayed = true; });
  // Only the pointer is copied: the script's record must live as long as the cue.
  DuringCue<CardDragDiscouragedCommand>([this, message = cue.DiscouragedMessage](const auto&) {
    if (message) Say(*message);
  });
  // A quick player's card may have been on its way before the cue began.
  const auto isGone = [](const Card& card) { return !card; };
  co_await Until([&] { return *isPlayed || std::ranges::any_of(cards, isGone); });

  GetService<GameEventDispatcher>()->RemoveListenersWithContext(*_playCardGameEventComponent);
  HideSpeechBubble();
  CardManager().ClientDiscouragedSlots.clear();
}

void MatchPayload::CleanUpPlayCardRoutine() {
  // The routine stops first, as it would use the holder when it woke. The emptied field makes the
  // next cue create a new one.
  std::exchange(_playCardRoutine, {}).Stop();
  if (const Ref<Component> holder = std::exchange(_playCardGameEventComponent, nullptr)) {
    GetService<GameEventDispatcher>()->RemoveListenersWithContext(*holder);
    holder->GetObject().Destroy();
  }
}

void MatchPayload::ShowCardDragArrow(Vec3 origin, Vec3 destination, Seconds delay) {
  auto* arrow = View<PlayCardArrow>();
  if (!arrow) return;
  // A cancelled drag and a card's return can both ask for the arrow; only one sequence may go on
  // repeating.
  _cardDragSequence.Stop();
  _cardDragSequence = Sequence(this).Interval(delay).Call([=, this] {
    _pointer->GetRect().SetWorldPosition(origin);
    _pointer->Play("Drag");
    MoveAlong(*_pointer, arrow->PathOf(origin, destination), kArrowFlight).Ease(Ease::Linear);
  });
  arrow->AppendArrowPoint(_cardDragSequence, origin, destination, kArrowFlight, _arrowTemplate);
  // Each showing starts the next, so stopping the current sequence ends them all. After a first
  // delay of 1 second, later ones wait 2 seconds from the end of the one before.
  _cardDragSequence.OnComplete(
      [=, this] { ShowCardDragArrow(origin, destination, kBetweenArrows); });
}

void MatchPayload::HideCardDragArrow() {
  std::exchange(_cardDragSequence, {}).Stop();
  _pointer->Play("Away");
}

// The turn.

Task MatchPayload::AwaitTurnOwner(PlayerId playerId) {
  // The owner is remembered from the last command, so a turn that has already begun ends the wait
  // too.
  co_await Until([=, this] { return _turnOwnerId == playerId; });
}

// Only asks the server: _turnOwnerId changes when the next SetPlayerTurnCommand arrives.
void MatchPayload::EndTurn() {
  GetService<NetworkedConnection>()->SendCommand(
      PassTurnCommand{.TurnIndex = GetService<TurnTracker>()->TurnIndex});
}

void MatchPayload::ToggleEndTurnButton(bool inState) {
  auto* button = View<EndTurnButton>();
  if (!button) return;
  button->GetObject().SetActive(true);
  // Both states set the same three values, so calls may be repeated or come in either order.
  auto& group = button->GetObject().GetOrAdd<GroupFade>();
  group.SetAlpha(inState ? 1 : 0.5f);
  group.SetBlocksTouches(inState);
  group.SetInteractable(inState);
}

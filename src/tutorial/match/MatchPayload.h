#pragma once

#include <functional>

#include "core/GameEventDispatcher.h"
#include "protocol/board/CardPlaces.h"
#include "protocol/match/PlayerId.h"
#include "tutorial/match/MatchWaits.h"

class Animator;
class CardSlot;
class Particles;
struct SetPlayerTurnCommand;

/// A script in a match. The server plays the match all the same; the script only narrows what the
/// player can do, shows him the move that it wants, and waits for things to happen on the board.
/// The player is `P0`. No wait has a time-out.
class MatchPayload : public MatchWaits {
 public:
  using Slots = std::vector<Ref<CardSlot>>;

  /// What the player is told while a card waits to be played. Either may be null.
  struct Cue {
    /// Stays until it is played. The record is changed for that, and stays so.
    SpeechBubbleCommand* PersistentMessage = nullptr;
    /// For a drop anywhere else.
    const SpeechBubbleCommand* DiscouragedMessage = nullptr;
    /// Until the way is shown for the first time.
    Seconds Delay = 0;
  };

  void Enabled() override;

  // Cards, by their names in the catalogue, and rooms.

  /// On: as the match says. Off: dark, and not to be dragged.
  void ToggleCardPlayable(Card inCard, bool inState);
  void ToggleAllCardsPlayable(bool inState);
  /// Makes the whole hand unplayable, and gives this card of it.
  Card StageCard(std::string_view inCardName);
  /// The dimming clears when it is there.
  Task WaitForCard(std::string inCardName, CardLocationType inLocationType);
  std::vector<Card> GetCardsInLocation(CardLocationType inLocationType) const;
  CardSlot* GetSlotForCard(Card inCard) const;
  CardSlot* GetSlotExplicitly(int32_t inTrackId, TrackLevelType inTrackLevel) const;
  Slots GetSlotsInTrack(int32_t inTrackId) const;
  Slots GetSlotsInLevel(TrackLevelType inTrackLevel) const;

  // A card can be dropped on these rooms only, and a hand shows the way again and again. Each ends
  // when any card is played; at once, and with a free hand, when there is no card or no room.

  TaskHandle AwaitCardPlayed(Card inCard, Slots inTargetSlots, Vec3 inArrowDestination, Cue cue);
  /// The way leads to the middle of the rooms.
  Task CuePlayCard(Card card, Slots inTargetSlots, Cue cue);
  /// The way leads to the room that is nearest to the card.
  Task CuePlayCardClosest(Card card, Slots inTargetSlots, Cue cue);
  /// Any of several cards, and no way is shown. Without rooms, all will do.
  TaskHandle EncourageCardsPlayed(std::vector<Card> inCards, Slots inTargetSlots, Cue cue);
  /// Stops the latest of them. The arrow and the refused rooms stay as they are.
  void CleanUpPlayCardRoutine();
  void ShowCardDragArrow(Vec3 origin, Vec3 destination, Seconds delay);
  void HideCardDragArrow();

  // The turn.

  Task AwaitTurnOwner(PlayerId playerId);
  void EndTurn();
  /// Off: it is seen, pale, and can't be tapped.
  void ToggleEndTurnButton(bool inState);

 protected:
  Slots GetRoomsWhere(const std::function<bool(const CardSlot&)>& condition) const;

 private:
  void OnTurn(const SetPlayerTurnCommand& command);
  Task PlayCued(Card card, Slots targets, Vec3 destination, Cue cue);
  /// Until a card is played, or one of these is gone.
  Task UntilPlayed(std::vector<Card> cards, Slots targets, Cue cue);
  void GiveUpCue();
  /// Listens for as long as the cue lasts.
  template <class E>
  void DuringCue(std::function<void(const E&)> listener);

  // Set in the template.
  Ref<Animator> _pointer;  // the hand; its finger's tip is its pivot
  Template<Particles> _arrowTemplate;

  PlayerId _turnOwnerId = PlayerId::Null;
  TaskHandle _playCardRoutine;
  /// Owns the listeners of the cue that runs.
  Ref<Component> _playCardGameEventComponent;
  Sequence _cardDragSequence;

  BOOST_DESCRIBE_CLASS(MatchPayload, (MatchWaits), (), (), (_pointer, _arrowTemplate))
};

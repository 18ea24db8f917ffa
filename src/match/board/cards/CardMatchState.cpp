/*
 * Keeps what the server says of a card as tagged values in its CardDataSubject, and derives from
 * them whether the card is lit, draggable and selectable. The setters for those three write the
 * tag first and then evaluate, since evaluation reads the tag back; the other state setters leave
 * the board refresh to their caller's choice. An override hides the server's value without
 * changing it, so the latest server value shows again once the override is gone. Board events add
 * and remove the card's own overrides, with the card itself as context.
 */
#include "match/board/cards/CardMatchState.h"

#include "cards/card/CardRegularView.h"
#include "core/GameEventDispatcher.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "match/board/cards/CardDragDrop.h"
#include "net/playback/Player.h"
#include "net/playback/ScheduledCommand.h"
#include "protocol/board/CardDragEvents.h"
#include "protocol/board/DrawnAndPlayedCards.h"
#include "protocol/match/PlayerActions.h"
#include "protocol/match/PlayerChoices.h"
#include "protocol/match/Turns.h"
#include "ui/binding/ValueElements.h"

// The OnChanged hooks are the only link from an override to the view: the methods that add or
// remove overrides do not evaluate anything themselves.
void CardMatchState::Created() {
  GlowOverrideState.OnChanged = [this] { EvaluateGlow(); };
  SelectableOverrideState.OnChanged = [this] { EvaluateSelectable(); };
  DraggableOverrideState.OnChanged = [this] { EvaluateDraggable(); };
  Listen(&CardMatchState::OnDragBegin);
  Listen(&CardMatchState::OnSlotsSelectable);
  Listen(&CardMatchState::OnTurn<SetMatchPhaseCommand>);
  Listen(&CardMatchState::OnTurn<SetPlayerTurnCommand>);
  Listen(&CardMatchState::OnMove);
  Listen(&CardMatchState::OnPlayed);
  Listen(&CardMatchState::OnDragCanceled);
}

CardDataSubject& CardMatchState::CDSubject() const {
  return *Get<CardDataSubject>();
}

CardDragDrop* CardMatchState::DragDrop() const {
  return Get<CardDragDrop>();
}

// What the server says.

bool CardMatchState::Flag(std::string_view tag) const {
  // A tag that was never set reads as false, so a card without server values is neither draggable,
  // selectable nor playable.
  const auto element = CDSubject().Get<BoolDataElement>(tag);
  return element && element->Value();
}

int32_t CardMatchState::Number(std::string_view tag) const {
  const auto element = CDSubject().Get<IntDataElement>(tag);
  return element ? element->Value() : 0;
}

CardInteractionState CardMatchState::InteractionState() const {
  return {Flag("IsDraggable"), Flag("IsSelectable"), Flag("IsPlayable")};
}

// Reads the same tags that SetMatchStateValues writes, so a new piece of match state has to be
// added to both or it is lost when the card is copied.
CardData CardMatchState::GenerateCardData() const {
  const CardDataSubject& card = CDSubject();
  const CardData& parsed = card.CardDataElement()->CardData();
  // Designated initializers must follow the order in which CardData declares its fields.
  return {
      .id = card.GetCardId(),
      .card_db_record = parsed.card_db_record,
      .card_slot = card.GetCardSlotData(),
      .owner_id = parsed.owner_id,
      .current_health = card.GetHealth(),
      .current_cost = card.GetCoinCost(),
      .InteractionState = InteractionState(),
      .is_limited = Flag("DailyIsLimited"),
      .is_glitched = IsGlitched(),
      .is_fractured = IsFractured(),
      .has_been_triggered = Flag("DailyIsTriggered"),
      .bloomify_count = Number("BloomCount"),
      .draft_pair = Number("DraftPair"),
      .Cosmetic =
          GetService<CosmeticDatabaseService>()->GetCosmeticById(parsed.Cosmetic.CosmeticId).Record,
      .CardFXLevel = parsed.CardFXLevel};
}

void CardMatchState::SetMatchStateValues(const CardData& data) {
  // With No throughout, one bulk update does not set off a refresh for each value; a caller that
  // wants the board redrawn must call RefreshBoardView afterwards.
  SetGlitched(data.is_glitched, UpdateBoard::No);
  SetFractured(data.is_fractured, UpdateBoard::No);
  SetBloomifyCount(data.bloomify_count, UpdateBoard::No);
  SetDailyLimit(data.is_limited, data.has_been_triggered, UpdateBoard::No);
  SetIsPlayable(data.InteractionState.IsPlayable);
  SetIsDraggable(data.InteractionState.IsDraggable);
  SetIsSelectable(data.InteractionState.IsSelectable);
  CDSubject().Set(IntDataElement(data.draft_pair), "DraftPair");
}

void CardMatchState::SetGlitched(bool glitched, UpdateBoard update) {
  CDSubject().Set(BoolDataElement(glitched), "IsGlitched");
  if (update == UpdateBoard::Yes) RefreshBoardView();
}

void CardMatchState::SetFractured(bool fractured, UpdateBoard update) {
  CDSubject().Set(BoolDataElement(fractured), "IsFractured");
  if (update == UpdateBoard::Yes) RefreshBoardView();
}

void CardMatchState::SetBloomifyCount(int32_t bloomifyCount, UpdateBoard update) {
  CDSubject().Set(IntDataElement(bloomifyCount), "BloomCount");
  if (update == UpdateBoard::Yes) RefreshBoardView();
}

// Both flags are written before the one refresh, so a redraw cannot see the new limit beside the
// old trigger.
void CardMatchState::SetDailyLimit(bool isLimited, bool hasBeenTriggered, UpdateBoard update) {
  CDSubject().Set(BoolDataElement(isLimited), "DailyIsLimited");
  CDSubject().Set(BoolDataElement(hasBeenTriggered), "DailyIsTriggered");
  if (update == UpdateBoard::Yes) RefreshBoardView();
}

void CardMatchState::SetIsPlayable(bool playable) {
  CDSubject().Set(BoolDataElement(playable), "IsPlayable");
  EvaluateGlow();
}

void CardMatchState::SetIsDraggable(bool draggable) {
  CDSubject().Set(BoolDataElement(draggable), "IsDraggable");
  EvaluateDraggable();
}

void CardMatchState::SetIsSelectable(bool selectable) {
  CDSubject().Set(BoolDataElement(selectable), "IsSelectable");
  EvaluateSelectable();
}

void CardMatchState::SetOwner(PlayerId newOwner) {
  CDSubject().SetOwner(newOwner);
}

// Lit, draggable, selectable.

void CardMatchState::EvaluateStates() {
  EvaluateDraggable();
  EvaluateGlow();
  EvaluateSelectable();
}

void CardMatchState::EvaluateDraggable() {
  if (auto* drag = DragDrop()) {
    // An override wins even when it is false: with IsDraggable true and an override of false the
    // card stays put, and without an override it can be dragged.
    drag->SetIsDraggable(DraggableOverrideState.Value().value_or(Flag("IsDraggable")));
  }
}

void CardMatchState::EvaluateSelectable() {
  if (auto* drag = DragDrop()) {
    drag->SetIsSelectable(SelectableOverrideState.Value().value_or(Flag("IsSelectable")));
  }
}

// Touches only cards in the local player's own hand, so P0 lights cards in InInventoryPlayer0 and
// leaves those in InInventoryPlayer1 alone. Anywhere else the view keeps its look, and a card that
// has just come into the hand needs a new evaluation.
void CardMatchState::EvaluateGlow() {
  const PlayerId self = GetService<Player>()->currentId;
  const CardLocationType location = CDSubject().GetCardSlotLocationType();
  const bool inOwnHand =
      (self == PlayerId::P0 && location == CardLocationType::InInventoryPlayer0) ||
      (self == PlayerId::P1 && location == CardLocationType::InInventoryPlayer1);
  auto* view = inOwnHand ? Find<CardRegularView>() : nullptr;
  if (!view) return;
  const bool lit = GlowOverrideState.Value().value_or(Flag("IsPlayable"));
  view->ToggleDarken(!lit);
  view->ToggleSelected(lit);
}

// The context is the key for taking the override back: removal must name the same component.
void CardMatchState::SetGlowOverrideState(Component& context, bool state, int priority) {
  GlowOverrideState.Add({context, state, priority});
}

void CardMatchState::SetDraggableOverrideState(Component& context, bool state, int priority) {
  DraggableOverrideState.Add({context, state, priority});
}

void CardMatchState::RemoveOverrideStates(const Component& context) {
  DraggableOverrideState.RemoveWithContext(context);
  RemoveGlowOverrideState(context);
}

void CardMatchState::RemoveGlowOverrideState(const Component& context) {
  GlowOverrideState.RemoveWithContext(context);
}

// Leaves selecting as it was. The card is its own context here, so RemoveOverrideStates(*this)
// undoes exactly this and spares what others have set.
void CardMatchState::StandBack() {
  SetGlowOverrideState(*this, false, 0);
  SetDraggableOverrideState(*this, false, 0);
}

void CardMatchState::OnDragBegin(const CardDragBeginCommand& event) {
  // The dragged card itself keeps its glow and stays draggable; the others step back.
  if (event.card_id != CDSubject().GetCardId()) StandBack();
}

void CardMatchState::OnSlotsSelectable(const SetCardSlotsSelectableCommand& command) {
  // Slot data means that the player is choosing a slot; a command without it ends the choice.
  command.card_slots_data ? StandBack() : RemoveOverrideStates(*this);
}

// Serves any command that has a CurrentPlayerId. The override goes only when the turn is the card
// owner's, so a command for the opponent's turn does not light the hand again.
template <class Command>
void CardMatchState::OnTurn(const Command& command) {
  if (command.CurrentPlayerId == CDSubject().GetOwner()) RemoveOverrideStates(*this);
}

void CardMatchState::OnMove(const MoveCardCommand& command) {
  // The server has sent a card back.
  if (command.slot_id == command.origin_slot_id) RemoveOverrideStates(*this);
}

void CardMatchState::OnPlayed(const ScheduledCommand<AnimatePlayedCard>& command) {
  // Only the glow is released; a draggable override set by StandBack stays until a later event
  // removes it.
  if (command->card_id == CDSubject().GetCardId()) RemoveGlowOverrideState(*this);
}

void CardMatchState::OnDragCanceled(const CardDragCanceledCommand&) {
  RemoveOverrideStates(*this);
}

// The part of `CardManager` that helps with a dragged card.

#include <algorithm>

#include "cards/card/CardDataSubject.h"
#include "core/GameEventDispatcher.h"
#include "match/board/CardManager.h"
#include "match/board/CardSlot.h"
#include "match/board/TurnTracker.h"
#include "match/board/cards/CardDragDrop.h"
#include "match/board/cards/CardMatchController.h"
#include "net/NetworkedConnection.h"
#include "protocol/board/BoardLabels.h"
#include "protocol/match/PlayerActions.h"

namespace {

// Gathers the server's three answers about a dragged card and turns them into marks on the slots.
// `EnterCardAssistMode` clears three flags and sends three requests. Each answer's handler then
// writes its part into the slots, sets its own flag and calls `DrawOnceAllAnswersAreIn`, which
// waits until the three flags are set. `ExitCardAssistMode` takes the marks down and clears the
// flags again. Answers are also taken without a drag while some slot is `Selectable`.
bool Lists(const std::vector<int32_t>& slotIds, const CardSlot& slot) {
  return std::ranges::find(slotIds, slot.GetCardSlotData().id) != slotIds.end();
}

/// Which corners of a block of slots this one is. Higher levels are further up.
uint32_t CornersOf(const CardSlot& slot, const std::vector<CardSlot*>& block) {
  // A slot outside the block has no corner, and so an empty block marks nothing.
  if (std::ranges::find(block, &slot) == block.end()) return CardSlot::NoTarget;
  const CardSlotData& here = slot.GetCardSlotData();
  // Each side holds until another slot lies beyond it; ties and the slot itself leave it standing.
  // In a block of levels 1 and 2 on tracks 0 and 1, the slot at level 1, track 0 keeps bottom and
  // left, which gives `BottomLeftValidLocation`. A block of one slot keeps all four corners (4 + 8
  // + 16 + 32 = 60), while the middle slot of a row of three keeps none.
  bool top = true, bottom = true, left = true, right = true;
  for (const CardSlot* each : block) {
    const CardSlotData& other = each->GetCardSlotData();
    top &= other.location_index <= here.location_index;
    bottom &= other.location_index >= here.location_index;
    left &= other.track_id >= here.track_id;
    right &= other.track_id <= here.track_id;
  }
  uint32_t corners = CardSlot::NoTarget;
  if (top && left) corners |= CardSlot::TopLeftValidLocation;
  if (top && right) corners |= CardSlot::TopRightValidLocation;
  if (bottom && left) corners |= CardSlot::BottomLeftValidLocation;
  if (bottom && right) corners |= CardSlot::BottomRightValidLocation;
  return corners;
}

}  // namespace

bool CardManager::IsDragging(const CardDataSubject& card) {
  // A card without a `CardDragDrop` counts as not dragged.
  const auto* drag = card.GetObject().Get<CardDragDrop>();
  return drag && drag->IsDragging();
}

void CardManager::EnterCardAssistMode() {
  // Cleared before the requests go out, so that flags left by an earlier card can't complete this
  // card's set.
  updateTargetFlags = updatePlayableFlags = updateAffectedCards = false;
  const CardDataSubject* card = GetCardWhere(IsDragging);
  if (!card) return;

  // The three requests carry the same turn index, read once.
  const TurnIndexedCommand turn{.TurnIndex = GetService<TurnTracker>()->TurnIndex};
  auto& connection = *GetService<NetworkedConnection>();
  connection.SendCommand(GetTargetedLocationCardSlotsCommand{turn, card->GetCardId()});
  connection.SendCommand(GetPlayableCardSlotsCommand{turn, card->GetCardId()});
  connection.SendCommand(GetAffectedCardSlotsCommand{turn, card->GetCardId()});

  card->MatchController()->HideExpandedView();
  for (CardSlot* slot : AllSlots()) slot->EnterAssistMode();
}

// Guards the three answer handlers: an answer that comes after the card has been dropped must not
// bring marks back, unless a slot is waiting to be chosen.
bool CardManager::WantsMarks() const {
  return GetCardWhere(IsDragging) || std::ranges::any_of(AllSlots(), &CardSlot::Selectable);
}

void CardManager::ExitCardAssistMode() {
  // With the flags down, one late answer isn't enough to draw on top of the others' old state.
  updateTargetFlags = updatePlayableFlags = updateAffectedCards = false;
  for (CardSlot* slot : AllSlots()) {
    slot->AffectedSlots.clear();
    slot->ResetCardAffectVisual();
    slot->ExitAssistMode();
  }
  // The server says so too, but it may be out of reach.
  DispatchEvent(HidePercentageOnCardDragged{});
}

void CardManager::UpdateTargetedCardSlotUIFlags(const SendTargetedLocationCardSlotCommand& answer) {
  if (!WantsMarks()) return;
  // Found once, before the loop, because a slot's corners depend on the whole block.
  const auto block =
      GetSlotsWhere([&](const CardSlot& slot) { return Lists(answer.card_slot_ids, slot); });
  for (CardSlot* slot : AllSlots()) {
    // The first kind that applies wins: single, row, column, then corners. The first three go to
    // every slot, listed or not, and mean that the aim follows the finger; corners go to listed
    // slots alone. Slots outside the house turn any of them into `NoTarget`.
    slot->UpdateTargetedAreaVisualEffectFlags(answer.show_singular_slot ? CardSlot::SingularTarget
                                              : answer.target_row       ? CardSlot::RowTarget
                                              : answer.target_column    ? CardSlot::ColTarget
                                                                        : CornersOf(*slot, block));
  }
  updateTargetFlags = true;
  DrawOnceAllAnswersAreIn();
}

void CardManager::UpdatePlayableCardSlotUIFlags(const SendPlayableCardSlotsCommand& answer) {
  if (!WantsMarks()) return;
  // It may still be about the last card. Of the three answers only this one names its card, so
  // rooms show nothing of the other two before it.
  const CardDataSubject* dragged = GetCardWhere(IsDragging);
  const int32_t about = answer.SourceCard.card_template_id;
  // Without a dragged card there is nothing to compare, so the answer is taken. A refused answer
  // leaves `updatePlayableFlags` as it was.
  if (dragged && dragged->GetCardDbRecord().card_template_id != about) return;
  using enum CardSlot::eVisualPlayableFlags;
  for (CardSlot* slot : AllSlots()) {
    // The client can narrow the server's list but not widen it: a listed slot in
    // `ClientDisabledSlots` is still marked invalid.
    const bool playable = Lists(answer.card_slot_ids, *slot) && !slot->IsAmong(ClientDisabledSlots);
    // The flags must be set before the visuals, which read them. This also shades the rooms at
    // once, without waiting for the other two answers. The card's class is known here but not in
    // the later common redraw.
    slot->UpdatePlayableAreaVisualEffectFlags(playable ? ValidTarget : InvalidTarget);
    slot->UpdatePlayableAreaVisuals(answer.SourceCard.card_class);
  }
  updatePlayableFlags = true;
  DrawOnceAllAnswersAreIn();
  DispatchEvent(ShowPercentageOnCardDragged{});
}

void CardManager::UpdateAffectedCardMap(const SendAffectedCardSlotsForAllSlotsCommand& answer) {
  if (!WantsMarks()) return;
  ResetAffectedCardsForSlot();
  // The answer need not name every slot, so whatever the last card left behind is emptied first.
  for (CardSlot* slot : AllSlots()) slot->AffectedSlots.clear();
  for (const CardSlotAffectedIds& entry : answer.affected_slot_map) {
    // Ids that match no slot are skipped.
    if (CardSlot* slot = GetCardSlotById(entry.slot_id)) slot->AffectedSlots = entry.affected_slots;
  }
  updateAffectedCards = true;
  DrawOnceAllAnswersAreIn();
}

void CardManager::DrawOnceAllAnswersAreIn() {
  // The answers may come in any order. The flags stay set after the drawing, so a further answer
  // during the same drag draws again at once.
  if (!updateTargetFlags || !updatePlayableFlags || !updateAffectedCards) return;
  for (CardSlot* slot : AllSlots()) slot->DoInitialAssistModeVisualUpdate();
}

void CardManager::OnClearPlayableCardSlots(const ClearPlayableCardSlotsCommand&) {
  // Takes away the overlay alone; targets, playable flags and affected slots stay until
  // `ExitCardAssistMode`.
  for (CardSlot* slot : AllSlots()) slot->ClearSlotOverlay();
  DispatchEvent(HidePercentageOnCardDragged{});
}

void CardManager::ShowAffectedCardsForSlot(int32_t slotId) {
  const CardSlot* from = GetCardSlotById(slotId, Report::Yes);
  if (!from) return;
  // Adds marks without removing older ones, so the caller resets them when the finger leaves. An
  // effect that is neither positive nor negative draws nothing.
  for (const auto& [id, effect] : from->AffectedSlots) {
    CardSlot* affected = GetCardSlotById(id, Report::Yes);
    const bool helps = effect == SlotEffectPreview::PositiveEffect;
    if (affected && (helps || effect == SlotEffectPreview::NegativeEffect)) {
      affected->UpdateCardAffectedVisuals(helps);
    }
  }
}

void CardManager::ResetAffectedCardsForSlot() {
  // The marks lie on other slots than the one aimed at, so all slots are reset.
  for (CardSlot* slot : AllSlots()) slot->ResetCardAffectVisual();
}

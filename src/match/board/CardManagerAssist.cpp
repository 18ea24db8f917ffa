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
#include "net/playback/CommandScheduler.h"
#include "protocol/board/BoardLabels.h"
#include "protocol/match/PlayerActions.h"
#include "protocol/session/ConnectionEvents.h"

namespace {

bool Lists(const std::vector<int32_t>& slotIds, const CardSlot& slot) {
  return std::ranges::find(slotIds, slot.GetCardSlotData().id) != slotIds.end();
}

/// Which corners of a block of slots this one is. Higher levels are further up.
uint32_t CornersOf(const CardSlot& slot, const std::vector<CardSlot*>& block) {
  if (std::ranges::find(block, &slot) == block.end()) return CardSlot::NoTarget;
  const CardSlotData& here = slot.GetCardSlotData();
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
  const auto* drag = card.GetObject().Get<CardDragDrop>();
  return drag && drag->IsDragging();
}

void CardManager::EnterCardAssistMode() {
  updateTargetFlags = updatePlayableFlags = updateAffectedCards = false;
  const CardDataSubject* card = GetCardWhere(IsDragging);
  if (!card) return;

  const TurnIndexedCommand turn{.TurnIndex = GetService<TurnTracker>()->TurnIndex};
  Ask(GetTargetedLocationCardSlotsCommand{turn, card->GetCardId()},
      typeid(SendTargetedLocationCardSlotCommand));
  Ask(GetPlayableCardSlotsCommand{turn, card->GetCardId()}, typeid(SendPlayableCardSlotsCommand));
  Ask(GetAffectedCardSlotsCommand{turn, card->GetCardId()},
      typeid(SendAffectedCardSlotsForAllSlotsCommand));

  card->MatchController()->HideExpandedView();
  for (CardSlot* slot : AllSlots()) slot->EnterAssistMode();
}

void CardManager::Ask(const AnyCommand& question, const std::type_info& answer) {
  _asked.push_back({&answer, _drag});
  GetService<NetworkedConnection>()->SendCommand(question,
                                                 [alive = Ref(this), unsent = _asked.back()] {
                                                   if (alive) std::erase(alive->_asked, unsent);
                                                 });
}

bool CardManager::IsForThisDrag(const std::type_info& answer) {
  const auto question =
      std::ranges::find_if(_asked, [&](const Question& each) { return *each.answer == answer; });
  // Overtaken by a later one, or never asked for.
  if (question == _asked.end()) return GetCardWhere(IsDragging);
  const bool isForThis = question->drag == _drag;
  // What was asked before it and has no answer yet hardly gets one any more.
  _asked.erase(_asked.begin(), question + 1);
  return isForThis;
}

void CardManager::ExitCardAssistMode() {
  updateTargetFlags = updatePlayableFlags = updateAffectedCards = false;
  ++_drag;
  for (CardSlot* slot : AllSlots()) {
    slot->AffectedSlots.clear();
    slot->ResetCardAffectVisual();
    slot->ExitAssistMode();
  }
  // The server says so too, but it may be out of reach.
  DispatchEvent(HidePercentageOnCardDragged{});
}

void CardManager::OnConnection(const ConnectionStateChanged& event) {
  if (event.IsConnected) return;
  // Of what was asked on the closed line only those come that wait in the match's queue.
  const auto* queue = GetService<CommandScheduler>();
  const int come = queue->Count(typeid(SendTargetedLocationCardSlotCommand)) +
                   queue->Count(typeid(SendPlayableCardSlotsCommand)) +
                   queue->Count(typeid(SendAffectedCardSlotsForAllSlotsCommand));
  _asked.resize(std::min(_asked.size(), size_t(come)));
}

void CardManager::UpdateTargetedCardSlotUIFlags(const SendTargetedLocationCardSlotCommand& answer) {
  if (!IsForThisDrag(typeid(answer))) return;
  const auto block =
      GetSlotsWhere([&](const CardSlot& slot) { return Lists(answer.card_slot_ids, slot); });
  for (CardSlot* slot : AllSlots()) {
    slot->UpdateTargetedAreaVisualEffectFlags(answer.show_singular_slot ? CardSlot::SingularTarget
                                              : answer.target_row       ? CardSlot::RowTarget
                                              : answer.target_column    ? CardSlot::ColTarget
                                                                        : CornersOf(*slot, block));
  }
  updateTargetFlags = true;
  DrawOnceAllAnswersAreIn();
}

void CardManager::UpdatePlayableCardSlotUIFlags(const SendPlayableCardSlotsCommand& answer) {
  if (!IsForThisDrag(typeid(answer))) return;
  using enum CardSlot::eVisualPlayableFlags;
  for (CardSlot* slot : AllSlots()) {
    const bool playable = Lists(answer.card_slot_ids, *slot) && !slot->IsAmong(ClientDisabledSlots);
    slot->UpdatePlayableAreaVisualEffectFlags(playable ? ValidTarget : InvalidTarget);
    slot->UpdatePlayableAreaVisuals(answer.SourceCard.card_class);
  }
  updatePlayableFlags = true;
  DrawOnceAllAnswersAreIn();
  DispatchEvent(ShowPercentageOnCardDragged{});
}

void CardManager::UpdateAffectedCardMap(const SendAffectedCardSlotsForAllSlotsCommand& answer) {
  if (!IsForThisDrag(typeid(answer))) return;
  for (const CardSlotAffectedIds& entry : answer.affected_slot_map) {
    if (CardSlot* slot = GetCardSlotById(entry.slot_id)) slot->AffectedSlots = entry.affected_slots;
  }
  updateAffectedCards = true;
  DrawOnceAllAnswersAreIn();
}

void CardManager::DrawOnceAllAnswersAreIn() {
  if (!updateTargetFlags || !updatePlayableFlags || !updateAffectedCards) return;
  for (CardSlot* slot : AllSlots()) slot->DoInitialAssistModeVisualUpdate();
}

void CardManager::OnClearPlayableCardSlots(const ClearPlayableCardSlotsCommand&) {
  for (CardSlot* slot : AllSlots()) slot->ClearSlotOverlay();
  DispatchEvent(HidePercentageOnCardDragged{});
}

void CardManager::ShowAffectedCardsForSlot(int32_t slotId) {
  const CardSlot* from = GetCardSlotById(slotId, Report::Yes);
  if (!from) return;
  for (const auto& [id, effect] : from->AffectedSlots) {
    CardSlot* affected = GetCardSlotById(id, Report::Yes);
    const bool helps = effect == SlotEffectPreview::PositiveEffect;
    if (affected && (helps || effect == SlotEffectPreview::NegativeEffect)) {
      affected->UpdateCardAffectedVisuals(helps);
    }
  }
}

void CardManager::ResetAffectedCardsForSlot() {
  for (CardSlot* slot : AllSlots()) slot->ResetCardAffectVisual();
}

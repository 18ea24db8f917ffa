/*
 * Keeps what the server says of one slot, registers the slot with the `CardManager` and turns taps
 * and drops into commands. Data comes in through `NetworkInjectData`, which stores it, registers
 * the slot if its place is new, redraws it and then raises `injected`. During a drag the manager
 * sets the target and playable flags here, and the virtual methods called along the way leave the
 * drawing to a subclass.
 */
#include "match/board/CardSlot.h"

#include <algorithm>

#include "core/GameEventDispatcher.h"
#include "engine/Log.h"
#include "engine/reflect/Register.h"
#include "match/board/CardManager.h"
#include "match/board/TurnTracker.h"
#include "match/board/cards/CardDragDrop.h"
#include "match/board/dressing/BoardLabelSettings.h"
#include "net/NetworkedConnection.h"
#include "protocol/board/BoardLabels.h"
#include "protocol/board/CardDragEvents.h"
#include "protocol/match/PlayerActions.h"
#include "protocol/match/PlayerChoices.h"

BOOST_DESCRIBE_STRUCT(CardSlotIdentifiers, (), (location_type, location_index, track_id))
REGISTER_RECORD(CardSlotIdentifiers);
REGISTER_COMPONENT(CardSlot);

void CardSlot::Enabled() {
  // The manager may be missing; the slot then goes unregistered but still listens.
  _cards = GetService<CardManager>();
  if (_cards) _cards->RegisterCardSlot(*this);
  Listen(&CardSlot::OnSetCardSlotSelectableCommand);
  Listen(&CardSlot::OnShowPercentages);
  Listen(&CardSlot::OnHidePercentages);
}

void CardSlot::Disabled() {
  if (_cards) _cards->UnregisterCardSlot(*this);
}

CardSlotIdentifiers CardSlot::GetUniqueIdentifiersFromCardSlotData(const CardSlotData& data) {
  return {data.location_type, data.location_index, data.track_id};
}

bool CardSlot::IsRoom() const {
  return _cardSlotData.location_type == CardLocationType::InTrack &&
         _cardSlotData.location_index != TrackLevelBusiness;
}

bool CardSlot::IsAmong(const std::vector<Ref<CardSlot>>& slots) const {
  return std::ranges::any_of(slots, [this](const auto& slot) { return slot.Get() == this; });
}

void CardSlot::NetworkInjectData(const CardSlotData& data) {
  const CardSlotIdentifiers place = GetUniqueIdentifiersFromCardSlotData(data);
  // Registers again for the first data or a new place alone. A changed probability at the same
  // place just redraws.
  const bool isNew = !_hasData || place != uniqueIdentifiers;
  _cardSlotData = data;
  uniqueIdentifiers = place;
  _hasData = true;
  // The new data is stored by now, so the manager sees it on the slot it is handed. A disabled
  // slot isn't registered here, because `Enabled` will do it.
  if (isNew && _cards && IsActiveAndEnabled()) _cards->RegisterCardSlot(*this);
  UpdateUi();
  injected.Raise(data);
}

void CardSlot::CountCard(int change) {
  // Speaks up just when the count crosses zero: 0 to 1 is taken, 1 to 2 is silent, and 1 to 0 is
  // free again.
  const bool wasTaken = _cardCount > 0;
  _cardCount += change;
  const bool taken = _cardCount > 0;
  if (taken != wasTaken) DispatchEvent(CardSlotTaken{*this, taken});
}

// Taps and drops.

void CardSlot::OnSetCardSlotSelectableCommand(const SetCardSlotsSelectableCommand& command) {
  // Each command replaces the last one's result. A command without a list, or a slot without data,
  // makes the slot unselectable.
  Selectable =
      _hasData && command.card_slots_data &&
      std::ranges::count(*command.card_slots_data, _cardSlotData.id, &CardSlotData::id) > 0;
}

void CardSlot::OnPointerClick(PointerEvent&) {
  if (!Selectable) return;
  GetService<NetworkedConnection>()->SendCommand(
      SelectSlotCommand{{.TurnIndex = GetService<TurnTracker>()->TurnIndex}, _cardSlotData.id});
}

void CardSlot::OnDrop(PointerEvent& event) {
  LogInfo("[TRACE] OnDrop {}", GetObject().Name());
  if (_cardSlotData.location_type != CardLocationType::InTrack || !event.dragged) return;
  auto* card = event.dragged->Get<CardDragDrop>();
  if (!card || !card->IsDragging()) return;

  // A drop that isn't used brings the card back when its drag ends.
  if (IsAmong(_cards->ClientDiscouragedSlots)) {
    // Being discouraged is checked first, so a slot in both lists is treated as discouraged.
    DispatchEvent(CardDragDiscouragedCommand{});
  } else if (IsAmong(_cards->ClientDisabledSlots)) {
    card->SendCardDragCanceledCommand();
  } else {
    // The card is put in place and its move sent before the marks go. `Use` comes last and tells
    // the end of the drag to leave the card here.
    card->GetRect().SetWorldPosition(GetRect().WorldPosition());
    card->SendMoveCardToSlotCommand(*this);
    _cards->ExitCardAssistMode();
    event.Use();
  }
}

// What a dragged card would do.

void CardSlot::EnterAssistMode() {
  const auto& setting = *GetService<ShowBoardPercentService>();
  if (setting.ShowBoardPercentOnDrag() || setting.ShowBoardPercent()) ShowFriendProbabilityText();
}

void CardSlot::ExitAssistMode() {
  // Comes before the flags are reset, and a room may keep its number if the setting shows it
  // permanently.
  HideProbabilityText();
  VisualTargetingFlags = NoTarget;
  VisualPlayableFlags = eVisualPlayableFlags::None;
  HideAllBorders();
  ClearSlotOverlay();
}

void CardSlot::UpdateTargetedAreaVisualEffectFlags(uint32_t flags) {
  // Flags are handed to all slots alike, so this is where those of hands, drafts and decks drop
  // out.
  const bool inTrack = _cardSlotData.location_type == CardLocationType::InTrack;
  VisualTargetingFlags = inTrack ? flags : uint32_t(NoTarget);
}

void CardSlot::UpdatePlayableAreaVisualEffectFlags(eVisualPlayableFlags flags) {
  const bool inTrack = _cardSlotData.location_type == CardLocationType::InTrack;
  VisualPlayableFlags = inTrack ? flags : eVisualPlayableFlags::None;
}

void CardSlot::PlayCardSlotAnimation(AnimCardSlot animation, Seconds duration) {
  // Other animations do nothing here, and switching off takes no duration.
  if (animation == AnimCardSlotEnergizeOn) AnimateEnergizeOn(duration);
  if (animation == AnimCardSlotEnergizeOff) AnimateEnergizeOff();
  if (animation == AnimCardSlotEnergizeSuspended) AnimateEnergizeSuspended(duration);
}

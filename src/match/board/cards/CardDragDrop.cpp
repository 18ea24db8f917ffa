/*
 * Carries a card under one finger from the press to the release. OnBeginDrag keeps the finger's
 * event, and holding that event is what counts as dragging; OnDrag moves the card, EachFrame leans
 * and scales it, and EndDrag lets it go, reached from OnEndDrag or CancelDrag. A card that may not
 * be dragged yet keeps the finger in _earlyEvent, and EachFrame starts the drag once it may. After
 * a drop the card remembers the turn, so that OnTurn can send it home when the number changes. A
 * second component picks a draft card by a click.
 */
#include "match/board/cards/CardDragDrop.h"

#include <algorithm>
#include <limits>

#include "cards/card/CardTouchController.h"
#include "core/GameEventDispatcher.h"
#include "core/ListenToAny.h"
#include "core/audio/AudioManagerService.h"
#include "engine/reflect/Register.h"
#include "engine/scene/World.h"
#include "engine/ui/GroupFade.h"
#include "match/board/CardManager.h"
#include "match/board/CardSlot.h"
#include "match/board/TurnTracker.h"
#include "match/board/cards/CardMatchController.h"
#include "net/NetworkedConnection.h"
#include "protocol/board/CardDragEvents.h"
#include "protocol/match/PlayerActions.h"
#include "protocol/match/Turns.h"
#include "protocol/session/ConnectionEvents.h"
#include "ui/kit/UI.h"
#include "ui/kit/followers/CanvasPositioningExtensions.h"

REGISTER_COMPONENT(CardDragDrop);
REGISTER_COMPONENT(CardOnPointerDown);

namespace {

using enum CardLocationType;

/// A card that is only touched is heard, but less than a button.
constexpr float kTouchVolume = 0.5f;

/// Whoever takes a card into his hand goes somewhere sooner, even slowly.
constexpr Seconds kLingering = 0.3;

/// Tells the server; true for a card of a draft.
bool Select(const CardDataSubject& card) {
  // The command goes out wherever the card lies; only the result depends on its place.
  card.GetService<NetworkedConnection>()->SendCommand(SelectCardCommand{{}, card.GetCardId()});
  const CardLocationType location = card.GetCardSlotLocationType();
  return location == InDraftPlayer0 || location == InDraftPlayer1;
}

}  // namespace

void CardDragDrop::Enabled() {
  _cards = GetService<CardManager>();
  _turn = GetService<TurnTracker>();
  _isLineDown = false;
  Listen(&CardDragDrop::OnConnection);
  ListenToAny<SetPlayerTurnCommand>(*this, &CardDragDrop::OnTurn);
}

CardMatchController& CardDragDrop::Controller() const {
  return *Get<CardMatchController>();
}

void CardDragDrop::SetIsDraggable(bool draggable) {
  _draggable = draggable;
  if (!draggable) CancelDrag();
}

void CardDragDrop::OnPointerDown(PointerEvent&) {
  auto* audio = GetService<AudioManagerService>();
  // A selectable card outside a draft is sent too, but it falls through to the quiet tap below.
  if (_selectable && Select(Controller().CDSubject())) return void(audio->PlaySfxUI("Select Card"));
  audio->PlaySfxUI("Generic Tap").SetVolume(kTouchVolume);
}

void CardDragDrop::OnBeginDrag(PointerEvent& event) {
  // Cleared even for a card that can't be dragged, so that each new pull may shake it once.
  _hasResisted = false;
  if (!_draggable) return;
  // A second finger that was on the card too holds nothing.
  if (IsDragging()) return void(event.dragged = nullptr);
  _draggingEvent = event.Keep();
  // A drop of before is forgotten, or the next turn would make OnTurn glide the card home from
  // under the finger.
  _droppedInTurn.reset();

  CardMatchController& controller = Controller();
  // A glide that still runs would pull against the finger.
  controller.StopMoving();
  controller.SetExpandedSortOrder("DraggedCard");
  // The room under the finger is to get the drop.
  controller.Fade().SetBlocksTouches(false);
  // Without this start the first frame would measure its speed from where the last drag ended.
  _lastX = event.position.x;
  _scale = FittingScale();
  _readsAt = GetWorld().Time().realNow + kLingering;

  const CardDataSubject& card = controller.CDSubject();
  DispatchEvent(CardDragBeginCommand{{}, card.GetCardId(), card.GetOwner()});
  DispatchEvent(SetCoinSlotGlow{{}, card.GetCoinCost()});
}

// The card's height is taken at its parent's scale, so its own present scale doesn't count. With a
// room 200 high and a card 300 high, 0.8 * 200 / 300 gives 0.53; with a room 400 high it would be
// 1.07, and _heldScale caps it at 0.86.
float CardDragDrop::FittingScale() const {
  const std::vector<CardSlot*> rooms = _cards->TrackSlots();
  if (rooms.empty()) return _heldScale;
  const Rect& room = rooms.front()->GetRect();
  const float roomHeight = room.Height() * room.WorldScale().y;
  const float height = GetRect().Height() * GetObject().Parent()->GetRect().WorldScale().y;
  return std::min(_heldScale, _mostOfRoom * roomHeight / height);
}

void CardDragDrop::OnDrag(PointerEvent& event) {
  // The straight distance from the press, not the path: 30 across and 40 up make 50.
  const float way = (event.position - event.pressPosition).Length();
  if (!IsDragging()) {
    _earlyEvent = event.Keep();
    return Resist(way);
  }
  // Another finger on the same card has its own event, and doesn't move it.
  if (&event != _draggingEvent.get()) return;
  if (const UiRoot* canvas = UI::GetTopmostCanvas(*this)) {
    const Vec3 finger =
        CanvasPositioningExtensions::ScreenToCanvasPosition(*canvas, event.position);
    GetRect().SetWorldPosition({finger.x, finger.y, GetRect().WorldPosition().z});
  }
  // Up to this distance the card follows, but the board stays as it is. Beyond it the assist mode
  // is entered once a drag, until EndDrag clears the flag.
  if (way <= DragCloseExpandedDist) return;
  Controller().HideExpandedView();
  if (!std::exchange(_isInAssistMode, true)) _cards->EnterCardAssistMode();
}

void CardDragDrop::Resist(float way) {
  const bool isPulled = way > DragCloseExpandedDist;
  // Told at each move, so a finger that comes back within the distance no longer counts as
  // dragging.
  if (auto* touches = Get<CardTouchController>()) touches->SetIsDragging(isPulled);
  if (isPulled && !std::exchange(_hasResisted, true)) Controller().ShakeHead();
}

void CardDragDrop::ReadLarge() {
  // Set before the checks, so this is tried once a drag at most, even when there is nothing to
  // enlarge.
  _readsAt = std::numeric_limits<Seconds>::infinity();
  auto* touches = Get<CardTouchController>();
  if (!touches || Controller().IsShownLarge()) return;
  touches->SetIsDragging(false);
  touches->InvokeAction(CardTouchController::eInteractionType::LongPressBegin);
}

void CardDragDrop::EachFrame() {
  // Comes first, so a drag that begins here leans and scales in this very frame.
  FollowEarlyFinger();
  // A frame without time would divide by zero in the speed below.
  const auto delta = float(GetWorld().Time().unscaledDelta);
  if (!IsDragging() || delta <= 0) return;
  if (!_isInAssistMode && GetWorld().Time().realNow >= _readsAt) ReadLarge();
  Rect& rect = GetRect();
  const float x = _draggingEvent->position.x;
  const float speed = (x - std::exchange(_lastX, x)) / delta;
  // The card leans against the movement: 1000 pixels a second to the right give -6 degrees, and
  // 2000 would give -12 but stop at -8.
  const float lean = std::clamp(-speed * _leanPerSpeed, -_mostLean, _mostLean);
  // The power makes the pace independent of the frame rate. One frame of 1/30 s covers 0.41 of
  // what is left, and so do two of 1/60 s with 0.23 each.
  const float share = 1 - std::exp(-kEagerness * delta);
  rect.SetRotation({0, 0, std::lerp(rect.Rotation().z, lean, share)});
  rect.SetScale(std::lerp(rect.Scale().x, _scale, share));
}

void CardDragDrop::FollowEarlyFinger() {
  if (!_earlyEvent) return;
  // A finger that was lifted, or now drags something else, is forgotten. While the card is shown
  // large the finger is kept, and tried again next frame.
  const bool isLetGo = _earlyEvent->dragged.Get() != &GetObject();
  if (isLetGo || IsDragging()) {
    _earlyEvent = nullptr;
  } else if (_draggable && !Controller().IsShownLarge()) {
    OnBeginDrag(*_earlyEvent);
    // The move is passed on at once, as a resting finger sends none. The pointer taken out here
    // keeps the event alive until OnDrag returns.
    OnDrag(*std::exchange(_earlyEvent, nullptr));
  }
}

void CardDragDrop::OnEndDrag(PointerEvent& event) {
  // After CancelDrag no event is held, so a late release of that finger does nothing. Whether
  // something has used the event decides between a drop and a cancel.
  if (&event == _draggingEvent.get()) EndDrag(event.used);
}

void CardDragDrop::Focused(bool focused) {
  if (!focused) CancelDrag();
}

void CardDragDrop::OnConnection(const ConnectionStateChanged& event) {
  // The flag changes before CancelDrag runs, which relies on it to send nothing into a lost line.
  const bool wasDown = std::exchange(_isLineDown, !event.IsConnected);
  if (_isLineDown) {
    // Each attempt that fails says so once more. A card that he has put down stays there: what the
    // server hasn't heard of it is said again.
    if (!wasDown) CancelDrag();
  } else if (_isInAssistMode) {
    // Without a line the board couldn't ask where the card can go.
    _cards->EnterCardAssistMode();
  }
}

void CardDragDrop::OnTurn() {
  // Dropped in turn 4, the card stays put when 4 is announced again, and goes home at 5.
  if (!_droppedInTurn || _turn->TurnIndex == *_droppedInTurn) return;
  // It was dropped too late, of which the server needn't say a word.
  _droppedInTurn.reset();
  Controller().MoveToSlot();
  Controller().EvaluateStates();
}

void CardDragDrop::CancelDrag() {
  if (!IsDragging()) return;
  // EndDrag lets go of the member, but CutDrag still needs the event.
  const std::shared_ptr<PointerEvent> event = _draggingEvent;
  EndDrag(false);
  CutDrag(*event);
}

void CardDragDrop::EndDrag(bool dropped) {
  // Both are cleared before the early return, so the drag is over even when the board is gone.
  _draggingEvent = nullptr;
  _isInAssistMode = false;
  // The match is over and gone.
  if (!_cards || !_turn || !_cards->IsActiveAndEnabled()) return;

  DispatchEvent(ResetCoinSlotGlow{});
  _cards->ExitCardAssistMode();
  CardMatchController& controller = Controller();
  // Undoes what OnBeginDrag did to let the room feel the finger.
  controller.Fade().SetBlocksTouches(true);
  if (dropped) {
    // Until the server plays it or sends it back.
    _draggable = false;
    _droppedInTurn = _turn->TurnIndex;
    controller.Fade().SetAlpha(1);
    // EachFrame no longer straightens it, and no glide follows a drop that would.
    GetRect().SetRotation({});
  } else {
    controller.MoveToSlot();
    SendCardDragCanceledCommand();
  }
}

void CardDragDrop::SendMoveCardToSlotCommand(const CardSlot& slot) {
  const CardDataSubject& card = Controller().CDSubject();
  GetService<NetworkedConnection>()->SendCommand(MoveCardCommand{
      {.TurnIndex = _turn->TurnIndex}, card.GetCardId(), slot.GetCardSlotData().id});
  // The last value is false for a drop and true for a cancelled drag.
  DispatchEvent(CardDragEndCommand{{}, card.GetCardId(), card.GetOwner(), false});
}

void CardDragDrop::SendCardDragCanceledCommand() {
  const CardDataSubject& card = Controller().CDSubject();
  const CardDragCanceledCommand cancel{{.TurnIndex = _turn->TurnIndex}, card.GetCardId()};
  // A lost line ends the drag on both sides. Sent into it, this would raise the connection's alert.
  if (!_isLineDown) GetService<NetworkedConnection>()->SendCommand(cancel);
  // Listeners on this side hear of it with or without a line.
  DispatchEvent(cancel);
  DispatchEvent(CardDragEndCommand{{}, card.GetCardId(), card.GetOwner(), true});
}

void CardOnPointerDown::OnPointerClick(PointerEvent&) {
  const CardDataSubject& card = *Get<CardDataSubject>();
  if (!Select(card)) return;

  // The side of the draft decides which hand the card goes to.
  const CardLocationType hand =
      card.GetCardSlotLocationType() == InDraftPlayer0 ? InInventoryPlayer0 : InInventoryPlayer1;
  const auto& cards = *GetService<CardManager>();
  // A place is free when no card's data names it, whatever is seen there. The first free one is
  // taken.
  const auto free = cards.GetSlotsWhere([&](const CardSlot& slot) {
    const CardSlotData& place = slot.GetCardSlotData();
    return place.location_type == hand && !cards.GetCardWhere([&](const CardDataSubject& other) {
      return other.GetCardSlotData().id == place.id;
    });
  });
  // With a full hand the server has still been told, but there is no sound and no event.
  if (free.empty()) return;
  GetService<AudioManagerService>()->PlaySfxUI("Select Card");
  DispatchEvent(CardManager::CardDrafted{.CardId = card.GetCardId(),
                                         .SlotId = free.front()->GetCardSlotData().id,
                                         .OriginSlotId = card.GetCardSlotData().id});
}

/*
 * Tells taps, long presses and drags on a card apart and runs the action set for each. The pointer
 * handlers record the finger's state, and Evaluate judges the press from it and from the time that
 * has passed. InvokeAction remembers the last outcome, by which Evaluate knows whether a long
 * press still has to be ended. The Setup methods install actions that enlarge the card or open its
 * details, and drags are passed on to the scroll view.
 */
#include "cards/card/CardTouchController.h"

#include "cards/card/CardDataSubject.h"
#include "cards/card/CardDetails.h"
#include "cards/card/CardExpandedView.h"
#include "engine/reflect/Register.h"
#include "engine/scene/World.h"
#include "engine/ui/UiRoot.h"
#include "engine/ui/controls/ScrollView.h"
#include "engine/ui/touch/Pointers.h"
#include "protocol/collection/DeckModel.h"

REGISTER_COMPONENT(CardTouchController);

namespace {
/// By value: an action may set the card up anew.
void RunAction(std::function<void()> action) {
  if (action) action();
}
}  // namespace

void CardTouchController::Created() {
  // Actions installed before creation are kept.
  if (_expandsByItself && !OnShortPress && !OnLongPressBegin) SetupDefault();
}

void CardTouchController::SetupDefault(UiRoot* root, std::string sortingLayerOverride,
                                       int sortingOrderOverride, ScrollView* scroll) {
  const Ref<CardExpandedViewController> expanded = Find<CardExpandedViewController>();
  // Returns before Reset, so without a controller for the large view the former actions stay.
  if (!expanded) return;
  Reset();
  ScrollRect = scroll ? scroll : FindAbove<ScrollView>();
  OnLongPressBegin = [this, expanded, given = Ref(root), layer = std::move(sortingLayerOverride),
                      order = sortingOrderOverride] {
    if (_isDragging) return;
    // Without a given root it is looked up at the time of the press, as the card may have been
    // moved since the setup.
    const UiRoot* below = given ? given.Get() : UiRoot::Of(GetObject());
    const bool isOnScreen =
        below && SortingLayers::Place(below->Layer()) >= SortingLayers::Place("ScreenManager");
    // A given layer wins; else the card's own layer if it lies at or above ScreenManager, else the
    // default of the expanded view. A negative order means none was given: above a root with order
    // 5 the card then gets 6.
    expanded->ShowExpandedView(!layer.empty() ? layer
                               : isOnScreen   ? below->Layer()
                                              : CardExpandedView::kSortingLayer,
                               order >= 0 ? order
                               : below    ? below->Order() + 1
                                          : 0,
                               false);
  };
  OnLongPressEnd = [expanded] { expanded->HideExpandedView(); };
}

void CardTouchController::SetupDetailsViewable(CardDataSubject& card, UiRoot* root,
                                               ScrollView* scroll, DeckGetter deck) {
  SetupDetails(CardDetails::screens.viewable, card, root, scroll, std::move(deck));
}

void CardTouchController::SetupDetailsShop(CardDataSubject& card, UiRoot* root,
                                           ScrollView* scroll) {
  SetupDetails(CardDetails::screens.shop, card, root, scroll, {});
}

void CardTouchController::SetupDetailsDeck(DeckGetter deck, CardDataSubject& card, UiRoot* root,
                                           ScrollView* scroll) {
  SetupDetails(CardDetails::screens.deckEditor, card, root, scroll, std::move(deck));
}

void CardTouchController::SetupDetails(OpenDetails open, CardDataSubject& card, UiRoot* root,
                                       ScrollView* scroll, DeckGetter deck) {
  // Must come before OnShortPress is set, because it resets the actions.
  SetupDefault(root, {}, -1, scroll);
  OnShortPress = [this, open, card = Ref(card), deck = std::move(deck)] {
    // The deck is fetched at each press, so the details get it as it is then; without a getter
    // they get an empty one.
    open(*this, card->GetCardDbRecord(), &GetRect(), card.Get(), deck ? deck() : DeckModel{});
  };
}

void CardTouchController::Reset() {
  OnShortPress = OnLongPressBegin = OnLongPressEnd = OnDragBegin = nullptr;
  ScrollRect = nullptr;
}

void CardTouchController::InvokeAction(eInteractionType type) {
  // Noted before an action runs or is skipped, since Evaluate reads it. A long press during a drag
  // is noted too, so its end still follows.
  _lastInteractionType = type;
  switch (type) {
    case eInteractionType::ShortPress:
      return RunAction(OnShortPress);
    case eInteractionType::LongPressBegin:
      if (_isDragging) return;
      _isLongPressActive = true;
      return RunAction(OnLongPressBegin);
    case eInteractionType::LongPressEnd:
      return RunAction(OnLongPressEnd);
  }
}

void CardTouchController::Log(std::string_view message) const {
  LogInfo("[TouchController] {}", message);
}

void CardTouchController::Evaluate() {
  // No start time means that the press has been judged. Once the finger is up, a long press gets
  // its end, just once, as that replaces the last type.
  if (!_pointerDownTime) {
    if (!_isPointerDown && _lastInteractionType == eInteractionType::LongPressBegin) {
      InvokeAction(eInteractionType::LongPressEnd);
    }
    return;
  }
  const Seconds now = Pointers::Of(GetWorld()).Now();  // a long frame hears of all at its end
  // With a threshold of 0.5 s and a press at 10.0, a finger still down at 10.3 is left undecided.
  // Lifted at 10.3 it makes a short press, and still down at 10.5 a long one.
  if (_isPointerDown && now < *_pointerDownTime + _longPressDurationThreshold) return;
  // Each press is judged once. If the finger is off the card by then, it counts as neither kind.
  _pointerDownTime.reset();
  if (!_isPointerOverCard) return;
  if (_isPointerDown) {
    InvokeAction(eInteractionType::LongPressBegin);
  } else if (!_isDragging) {
    // Another finger holds the card large: this one's tap ends that, and isn't for the card.
    const bool isHeld = _lastInteractionType == eInteractionType::LongPressBegin;
    InvokeAction(isHeld ? eInteractionType::LongPressEnd : eInteractionType::ShortPress);
  }
}

void CardTouchController::Disabled() {
  // The finger's leaving won't be heard of: the large card must not come back with the small one.
  _pointerDownTime.reset();
  _isPointerDown = _isPointerOverCard = _isDragging = false;
  // With the flags cleared, this does no more than end a long press that is still open.
  if (!GetObject().IsLeaving()) Evaluate();
}

void CardTouchController::OnPointerEnter(PointerEvent&) {
  _isPointerOverCard = true;
  Evaluate();
}

void CardTouchController::OnPointerExit(PointerEvent&) {
  _isPointerOverCard = false;
  Evaluate();
}

void CardTouchController::OnPointerDown(PointerEvent& event) {
  _isPointerDown = true;
  _isLongPressActive = false;  // an earlier one must not keep this finger from scrolling
  _pointerDownTime = Pointers::Of(GetWorld()).Now();
  if (!IsLoose) event.dragged = nullptr;
  Evaluate();
}

// The long press flag is set even if no action is installed. Nothing was enlarged then, so the
// click keeps its target.
void CardTouchController::OnPointerUp(PointerEvent& event) {
  _isPointerDown = false;
  // A player who has looked at the card enlarged hasn't tapped what it lies on.
  if (_isLongPressActive && OnLongPressBegin) event.clickTarget = nullptr;
  Evaluate();
}

void CardTouchController::OnBeginDrag(PointerEvent& event) {
  _isDragging = true;
  RunAction(OnDragBegin);
  if (ScrollRect) Send(*ScrollRect, &DragHandler::OnBeginDrag, event);
}

void CardTouchController::OnDrag(PointerEvent& event) {
  // During a long press the list doesn't move under the enlarged card.
  if (ScrollRect && !_isLongPressActive) Send(*ScrollRect, &DragHandler::OnDrag, event);
}

void CardTouchController::OnEndDrag(PointerEvent& event) {
  // Has to come after OnPointerUp: Evaluate needs the drag flag when the finger lifts, or a quick
  // drag ending on the card would count as a short press.
  _isDragging = _isLongPressActive = false;
  // Even after a long press: the list has heard the beginning, and would go on being held.
  if (ScrollRect) Send(*ScrollRect, &DragHandler::OnEndDrag, event);
}

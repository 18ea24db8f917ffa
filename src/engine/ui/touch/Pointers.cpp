#include "engine/ui/touch/Pointers.h"

#include "engine/ui/Camera.h"
#include "engine/ui/Clip.h"
#include "engine/ui/DrawOrder.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Screen.h"
#include "engine/ui/UiRoot.h"
#include "engine/ui/touch/HoldHandler.h"
#include "engine/ui/touch/Spends.h"
#include "engine/ui/touch/SpringsUp.h"
#include "engine/ui/touch/TouchReceiver.h"
#include "engine/ui/touch/WayOut.h"

REGISTER_SYSTEM(Pointers, Phase::Input, 0);

namespace {
/// Nobody can mean what he hasn't seen for this long, or a price that he hasn't read; and nobody
/// reads while he taps. What a screen brings or uncovers counts as seen as soon as that moves.
constexpr Seconds kToBeSeen = 0.2, kToBeRead = 0.42;
/// Whoever taps faster than this doesn't aim, wherever that is; nor does a player who taps with
/// both thumbs in turn and comes back this soon.
constexpr Seconds kToAim = 0.25, kToComeBack = 0.33;
/// A thumb that taps on has rested after this long, and means what is there now. It also does if
/// that was there when it began, or has been for some time.
constexpr Seconds kRest = 0.55;
constexpr Seconds kLongestUnrest = 2.5;
/// How far it slips meanwhile, and how far within a double tap, in widths of a phone's screen. What
/// lies further away it has aimed at. A thumb that drums may slip further, and goes on drumming.
constexpr float kTapSpread = 0.09f, kDoubleTapSpread = 0.055f, kDrumSpread = 0.2f;
/// The screen for which slips are given, and how far a hand slips on any.
constexpr float kFullWidth = 1080, kFullHeight = 1920;
constexpr float kLeastSlip = 10;

/// Shrunk to nothing, as things are before they pop up: there is nothing to touch.
bool IsFlat(const Rect& rect) {
  const Matrix& place = rect.ToWorld();
  return place.x.x * place.y.y == place.x.y * place.y.x;
}

/// What is under one point, from the front. `found` returns true to end the search.
template <class Found>
void SearchUnder(World& world, Vec2 pixel, Found found) {
  const DrawOrder& order = DrawOrder::Now(world);
  const UiRoot* root = nullptr;
  bool taken = false;
  Vec3 point;
  for (auto item = order.Items().rbegin(); item != order.Items().rend(); ++item) {
    if (!item->graphic->BlocksTouches()) continue;
    if (item->root != root) {
      root = item->root;
      taken = TouchReceiver::IsReachable(*root);
      point = ViewOf(root->GetRect()).ScreenToWorld(pixel, root->PlaneDistance());
    }
    if (!taken || IsFlat(item->graphic->GetRect()) || !item->graphic->HitTest(point)) continue;
    bool lets = true;
    for (int fade = item->fade; fade > 0 && lets; fade = order.Fades()[size_t(fade)].outer) {
      lets = order.Fades()[size_t(fade)].group->BlocksTouches();
    }
    for (int clip = item->clip; clip > 0 && lets; clip = order.Clips()[size_t(clip)].outer) {
      lets = order.Clips()[size_t(clip)].clip->Contains(point);
    }
    if (lets && found(item->graphic->GetObject())) return;
  }
}

Object* Foremost(World& world, Vec2 pixel) {
  Object* foremost = nullptr;
  SearchUnder(world, pixel, [&](Object& object) { return (foremost = &object) != nullptr; });
  return foremost;
}

/// Cards have no click: they answer the press itself.
Object* TakerOf(Object* touched) {
  Object* click = FindHandler<ClickHandler>(touched);
  Object* press = FindHandler<PressHandler>(touched);
  return !click || (press && press->IsBelow(*click)) ? press : click;
}
}  // namespace

std::vector<Object*> Pointers::ObjectsAt(World& world, Vec2 pixel) const {
  std::vector<Object*> objects;
  SearchUnder(world, pixel, [&](Object& object) {
    if (objects.empty() || objects.back() != &object) objects.push_back(&object);
    return false;
  });
  return objects;
}

void Pointers::Step(World& world) {
  _now = world.Time().realNow;
  const Vec2 screen = Screen::Of(world).Size();
  // In a wide window things are as large as its height lets them be.
  _phoneWidth = std::min(screen.x, screen.y * kFullWidth / kFullHeight);
  _slipScale = std::min(screen.x / kFullWidth, 1.f);
  _sight.Look(world);
  for (const InputEvent& event : Screen::Of(world).Events()) {
    if (const auto* touch = std::get_if<Touch>(&event)) {
      Handle(world, *touch);
    } else if (const auto* wheel = std::get_if<Wheel>(&event)) {
      Turn(world, *wheel);
    } else if (const auto* key = std::get_if<KeyPress>(&event)) {
      HandleKey(*key);
    } else if (const auto* typed = std::get_if<TypedText>(&event); typed && FocusedHandler()) {
      Guarded(_focus.Get(), "typing", [&] { FocusedHandler()->OnText(typed->text); });
    }
  }
}

Pointers::Finger* Pointers::Find(int64_t finger) {
  for (const auto& each : _fingers) {
    if (each->event->finger == finger) return each.get();
  }
  return nullptr;
}

void Pointers::Handle(World& world, const Touch& touch) {
  _now = world.Time().realNow - touch.age;
  Finger* finger = Find(touch.finger);
  if (touch.phase == Touch::Phase::Began) {
    _sight.Look(world);                  // the last touch may have changed everything
    if (finger) Release(*finger, true);  // its end got lost
    if (!_multiTouch && !_fingers.empty()) return;
    finger = _fingers.emplace_back(std::make_unique<Finger>()).get();
    finger->event = std::make_shared<PointerEvent>();
    finger->event->finger = touch.finger;
    finger->event->position = finger->event->pressPosition = touch.position;
  }
  // Without a pressed button the mouse is no finger at all, as on a phone.
  if (!finger) return;

  const std::shared_ptr<PointerEvent> event = finger->event;
  event->used = false;
  event->delta = touch.position - event->position;
  event->position = touch.position;
  Object* over = Foremost(world, touch.position);
  event->over = over;
  Enter(*finger, over);
  switch (touch.phase) {
    case Touch::Phase::Began:
      Press(*finger);
      break;
    case Touch::Phase::Moved:
      Move(*event);
      break;
    case Touch::Phase::Ended:
      Release(*finger, false);
      break;
    case Touch::Phase::Cancelled:
      Release(*finger, true);
      break;
    case Touch::Phase::Hovering:
      break;
  }
}

bool Pointers::IsJustTapped(Vec2 pixel) const {
  const float slip = (pixel - _series.place).Length() / _phoneWidth;
  return _now - _series.touched < kRest && slip < kTapSpread;
}

bool Pointers::TapsOn(Vec2 pixel, float spread) const {
  const Seconds pause = _now - _series.touched;
  const auto isNear = [&](Vec2 place) { return (pixel - place).Length() < spread * _phoneWidth; };
  return pause < kToAim || (pause < kToComeBack && isNear(_series.before)) ||
         (pause < kRest && isNear(_series.place));
}

Seconds Pointers::LastLook() const {
  return _now - _series.touched >= kToBeRead ? _now : _looked;
}

void Pointers::SetTouched(const PointerEvent& event, Seconds time) {
  if (_series.place == event.pressPosition) _series.touched = time;
}

bool Pointers::IsMeant(Object& touched, Vec2 pixel) const {
  const Object* taker = TakerOf(&touched);
  if (!taker) return true;
  const auto* screen = taker->FindAbove<SpringsUp>();
  if (screen && screen->IsOpening()) return false;
  const Seconds seenFor = _sight.SeenFor(*taker, _now);
  const bool spends = taker->Get<Spends>();
  // The other thumb's tap isn't the same one again.
  const bool isAgain = taker == _aimedAt.Get() && IsJustTapped(pixel);
  const Seconds sinceLook = isAgain ? 0 : _now - LastLook();
  if (seenFor < (spends ? sinceLook + kToBeRead : kToBeSeen)) return false;
  const float spread = _series.taps <= 1 ? kDoubleTapSpread : spends ? kDrumSpread : kTapSpread;
  if (!TapsOn(pixel, spread) || taker == _series.target.Get()) return true;
  // Where one cross after another is tapped, each is meant.
  const bool leavesMore = _series.ledOut && taker->Get<WayOut>();
  const Seconds unrest = _now - _series.began;
  return leavesMore || seenFor >= (spends ? unrest : std::min(unrest, kLongestUnrest));
}

void Pointers::Renew(const Object& object, int spared) {
  for (const auto& finger : _fingers) {
    PointerEvent& event = *finger->event;
    if (!event.clickTarget || !event.clickTarget->IsBelow(object)) continue;
    event.clickTarget = nullptr;
    const Ref<Object> pressed = std::exchange(event.pressed, nullptr);
    if (pressed) Send(*pressed, &PressHandler::OnPointerUp, event);
  }
  _sight.Renew(object);
  const bool isTarget = _series.target && _series.target->IsBelow(object);
  if (isTarget && _series.taps > spared) _series.target = nullptr;
  if (_aimedAt && _aimedAt->IsBelow(object)) _aimedAt = nullptr;
}

void Pointers::Press(Finger& finger) {
  PointerEvent& event = *finger.event;
  Object* over = event.over.Get();
  // Touching anything else ends typing.
  if (_focus && FindHandler<KeyHandler>(over) != &_focus->GetObject()) SetFocus(nullptr);
  event.clickTarget = FindHandler<ClickHandler>(over);
  event.dragged = FindHandler<DragHandler>(over);
  event.pressed = FindHandler<PressHandler>(over);
  const bool isMeant = !over || IsMeant(*over, event.position);
  if (!isMeant) event.clickTarget = event.pressed = nullptr;
  _looked = LastLook();
  Object* taker = TakerOf(over);
  // A player who aims at a price a little early pays with his next tap on it.
  const bool isNew = _looked == _now || !TapsOn(event.position, kDrumSpread);
  const bool aims = taker && isNew && _sight.SeenFor(*taker, _now) >= kToBeSeen;
  if (aims || taker != _aimedAt.Get()) _aimedAt = aims ? taker : nullptr;
  // After a single tap the next may be aimed at something near by, and begins anew.
  const bool isAgain = _series.target && _series.target.Get() == taker;
  const float spread = _series.taps > 1 ? kDrumSpread : isAgain ? kTapSpread : kDoubleTapSpread;
  if (!TapsOn(event.position, spread)) _series = {.place = _series.place, .began = _now};
  ++_series.taps;
  if (isMeant || _series.taps == 1) {
    _series.target = taker;
    _series.ledOut = _series.target && _series.target->Get<WayOut>();
  } else {
    _series.target = nullptr;
  }
  _series.before = std::exchange(_series.place, event.position);
  _series.touched = _now;
  for (Ref<Object> held = over; held; held = held->Parent()) {
    Send(*held, &HoldHandler::OnHold, event);
  }
  if (event.pressed) Send(*event.pressed, &PressHandler::OnPointerDown, event);
}

void Pointers::Move(PointerEvent& event) {
  if (!event.dragged) return;
  if (!event.dragging) {
    const bool isOnButton = event.clickTarget && event.clickTarget->IsBelow(*event.dragged);
    const float slip = isOnButton ? _dragThresholdOnButtons : _dragThreshold;
    const float threshold = std::max(slip * _slipScale, std::min(slip, kLeastSlip));
    if ((event.position - event.pressPosition).Length() < threshold) return;
    event.dragging = true;
    SetTouched(event, kLongAgo);  // whoever drags looks at what he does
    event.clickTarget = nullptr;
    Send(*event.dragged, &DragHandler::OnBeginDrag, event);
    // A button in a list that begins to scroll is not pressed any more.
    if (event.pressed && event.pressed != event.dragged) {
      const Ref<Object> pressed = std::exchange(event.pressed, nullptr);
      Send(*pressed, &PressHandler::OnPointerUp, event);
    }
  }
  if (event.dragged) Send(*event.dragged, &DragHandler::OnDrag, event);
}

void Pointers::Release(Finger& finger, bool cancelled) {
  const std::shared_ptr<PointerEvent> event = finger.event;
  if (cancelled) Enter(finger, nullptr);  // a finger that goes up above a card taps it
  if (!cancelled && !event->dragging) {
    SetTouched(*event, _now);
    tapped.Raise(*event);
  }
  Object* over = event->over.Get();
  const bool isClick = !cancelled && event->clickTarget &&
                       FindHandler<ClickHandler>(over) == event->clickTarget.Get();
  const Ref<Object> pressed = std::exchange(event->pressed, nullptr);
  if (pressed) Send(*pressed, &PressHandler::OnPointerUp, *event);
  if (isClick && event->clickTarget) {
    Send(*event->clickTarget, &ClickHandler::OnPointerClick, *event);
  } else if (!cancelled && event->dragging && event->dragged) {
    if (Object* target = FindHandler<DropHandler>(event->over.Get())) {
      Send(*target, &DropHandler::OnDrop, *event);
    }
  }
  if (event->dragging && event->dragged) {
    Send(*event->dragged, &DragHandler::OnEndDrag, *event);
  }
  event->dragging = false;
  event->clickTarget = event->dragged = nullptr;
  Enter(finger, nullptr);
  std::erase_if(_fingers, [&](const auto& each) { return each.get() == &finger; });
}

void Pointers::Enter(Finger& finger, Object* over) {
  const Ref<Object> now = over;
  for (const Ref<Object>& left : std::vector(finger.entered)) {
    if (left && now && now->IsBelow(*left)) continue;
    std::erase(finger.entered, left);
    if (left) Send(*left, &HoverHandler::OnPointerExit, *finger.event);
  }
  for (Object* object = now.Get(); object; object = object->Parent()) {
    if (std::find(finger.entered.begin(), finger.entered.end(), Ref(object)) !=
        finger.entered.end()) {
      continue;
    }
    if (FindHandler<HoverHandler>(object) != object) continue;
    finger.entered.push_back(object);
    Send(*object, &HoverHandler::OnPointerEnter, *finger.event);
  }
}

void Pointers::Turn(World& world, const Wheel& wheel) {
  Object* over = Foremost(world, wheel.position);
  Object* target = FindHandler<WheelHandler>(over);
  if (!target) return;
  const auto event = std::make_shared<PointerEvent>();
  event->position = event->pressPosition = wheel.position;
  event->wheel = wheel.steps;
  event->over = over;
  Send(*target, &WheelHandler::OnScroll, *event);
}

KeyHandler* Pointers::FocusedHandler() const {
  return _focus ? _focus->As<KeyHandler>() : nullptr;
}

void Pointers::SetFocus(Component* control) {
  if (_focus == Ref(control)) return;
  const Ref<Component> before = std::exchange(_focus, control);
  if (auto* loser = before ? before->As<KeyHandler>() : nullptr) {
    Guarded(before.Get(), "losing the focus", [&] { loser->OnFocusLost(); });
  }
}

void Pointers::HandleKey(const KeyPress& key) {
  bool handled = false;
  if (KeyHandler* handler = FocusedHandler()) {
    Guarded(_focus.Get(), "a key", [&] { handled = handler->OnKey(key); });
  }
  if (!handled) keyPressed.Raise(key);
}

#include "engine/ui/controls/ScrollView.h"

#include "engine/reflect/Register.h"
#include "engine/scene/World.h"
#include "engine/ui/Camera.h"
#include "engine/ui/controls/Control.h"
#include "engine/ui/controls/Scrollbar.h"
#include "engine/ui/touch/Pointers.h"

REGISTER_DESCRIBED_ENUM(ScrollView::Movement);
REGISTER_COMPONENT(ScrollView);

namespace {
/// Content that is pulled past its end follows the finger less and less, never by more than the
/// view.
float Resisted(float overhang, float view) {
  if (view <= 0) return 0;
  const float pulled = std::abs(overhang);
  return std::copysign((1 - 1 / (pulled * 0.55f / view + 1)) * view, overhang);
}

/// A spring without swinging: `distance` to its rest and `speed` after some time.
void Spring(float& distance, float& speed, Seconds time, Seconds delta) {
  const float pull = 2 / float(std::max(time, 0.0001));
  const float push = (speed + pull * distance) * float(delta);
  const float left = std::exp(-pull * float(delta));
  speed = (speed - pull * push) * left;
  distance = (distance + push) * left;
}

constexpr float kRestingSpeed = 1;
/// A tap on a list that is faster than this was meant for the list, not for what flew by.
constexpr float kRushingSpeed = 600;
constexpr float tolerance = 0.01f;  // of rounding
}  // namespace

void ScrollView::SetContent(Ref<Rect> content) {
  _content = content;
  _velocity = {};
  _seenContent = 0;
  if (IsActiveAndEnabled()) PinContent();
}

void ScrollView::PinContent() {
  if (!_content || _horizontal == _vertical) return;
  // Templates have their pivots in the middle: the list would grow in both directions.
  Vec2 pivot = _content->Pivot();
  if (_horizontal && pivot.x == 0.5f) pivot.x = 0;
  if (_vertical && pivot.y == 0.5f) pivot.y = 1;
  if (pivot != _content->Pivot()) _content->MovePivot(pivot);
}

void ScrollView::Enabled() {
  PinContent();
  if (_horizontalBar) {
    _horizontalBar->moved.Add(this, [this](float x) {
      SetNormalizedPosition({x, NormalizedPosition().y});
    });
  }
  if (_verticalBar) {
    _verticalBar->moved.Add(this, [this](float y) {
      SetNormalizedPosition({NormalizedPosition().x, y});
    });
  }
}

void ScrollView::Disabled() {
  _fingers.clear();
  _velocity = {};
}

Box ScrollView::ContentBox() const {
  const Box box = _content->LocalBox();
  const Matrix place = Viewport().ToWorld().Inverse() * _content->ToWorld();
  const Vec2 low = place.Point(Vec3(box.Position())).Flat();
  const Vec2 high = place.Point(Vec3(box.Right(), box.Top())).Flat();
  return {low.x, low.y, high.x - low.x, high.y - low.y};
}

Vec2 ScrollView::Overhang(Vec2 moved) const {
  if (_movement == Movement::Unrestricted || !_content) return {};
  const Box view = Viewport().LocalBox(), box = ContentBox();
  const Vec2 pivot = _content->Pivot();
  const auto along = [](float low, float size, float viewLow, float viewSize, float pivot) {
    // What is smaller than the view rests at the side of its pivot.
    const float spare = std::max(viewSize - size, 0.f);
    low -= spare * pivot;
    size += spare;
    float back = std::min(viewLow - low, 0.f);
    if (back == 0) back = std::max(viewLow + viewSize - low - size, 0.f);
    return std::abs(back) > tolerance ? back : 0;
  };
  return {_horizontal ? along(box.x + moved.x, box.width, view.x, view.width, pivot.x) : 0,
          _vertical ? along(box.y + moved.y, box.height, view.y, view.height, pivot.y) : 0};
}

Vec2 ScrollView::NormalizedPosition() const {
  if (!_content) return {0, 1};
  const Box view = Viewport().LocalBox(), box = ContentBox();
  const auto along = [](float low, float size, float viewLow, float viewSize) {
    const float hidden = size - viewSize;
    if (hidden <= 0.01f) return viewLow > low ? 1.f : 0.f;
    return (viewLow - low) / hidden;
  };
  return {along(box.x, box.width, view.x, view.width),
          along(box.y, box.height, view.y, view.height)};
}

void ScrollView::SetNormalizedPosition(Vec2 position) {
  if (!_content) return;
  const Box view = Viewport().LocalBox(), box = ContentBox();
  const Vec2 hidden = box.Size() - view.Size();
  Vec2 place = ScrollPosition();
  if (hidden.x > 0) place.x += view.x - position.x * hidden.x - box.x;
  if (hidden.y > 0) place.y += view.y - position.y * hidden.y - box.y;
  _velocity = {};
  PlaceContent(place);
  _fittedAt.reset();
}

bool ScrollView::IsScrolled() const {
  return !_fittedAt || (ScrollPosition() - *_fittedAt).Length() > 1;
}

void ScrollView::RectChanged() {
  if (!_content || IsDragging() || _shownView == Vec2()) return;
  // A large window may show all of it. In a small one the player then finds again what he has read.
  if (IsScrolled()) _scrolledTo = ScrollPosition();
  PlaceContent(_scrolledTo);
  PlaceContent(_scrolledTo + Overhang());
  _fittedAt = ScrollPosition();
}

void ScrollView::PlaceContent(Vec2 anchoredPosition) {
  const Vec2 now = _content->AnchoredPosition();
  _content->SetAnchoredPosition(
      {_horizontal ? anchoredPosition.x : now.x, _vertical ? anchoredPosition.y : now.y});
}

void ScrollView::OnHold(PointerEvent& event) {
  ++_holdCount;
  if (_velocity.Length() > kRushingSpeed) event.pressed = event.clickTarget = nullptr;
  _velocity = {};
}

void ScrollView::OnBeginDrag(PointerEvent& event) {
  if (!_content) return;
  // What has passed this drag on, as a card does, would look pressed until the finger goes up.
  if (auto* pressed = event.pressed ? event.pressed->Get<Control>() : nullptr)
    pressed->OnPointerUp(event);
  _fingers.push_back(event.Keep());
  ++_holdCount;
  _velocity = {};
  Grab(event);
}

Vec2 ScrollView::ScrollPosition() const {
  const Vec2 place = _content->AnchoredPosition();
  return {_horizontal ? place.x : 0, _vertical ? place.y : 0};
}

void ScrollView::Grab(const PointerEvent& event) {
  _grabbedAt = ScreenToLocal(Viewport(), event.position);
  _contentFrom = _draggedTo = _contentBefore = ScrollPosition();
  _measuredAt = Pointers::Of(GetWorld()).Now();
}

void ScrollView::OnDrag(PointerEvent& event) {
  if (!_content || !IsLedBy(event)) return;
  // Something else has moved it, such as a tab that another finger has tapped.
  if (ScrollPosition() != _draggedTo) Grab(event);
  Vec2 place = _contentFrom + ScreenToLocal(Viewport(), event.position) - _grabbedAt;
  const Vec2 overhang = Overhang(place - ScrollPosition());
  place += overhang;
  if (_movement == Movement::Elastic) {
    const Vec2 view = Viewport().Size();
    place = place - Vec2{Resisted(overhang.x, view.x), Resisted(overhang.y, view.y)};
  }
  PlaceContent(place);
  _draggedTo = ScrollPosition();
  MeasureSpeed();
}

void ScrollView::MeasureSpeed() {
  const Seconds now = Pointers::Of(GetWorld()).Now();
  const auto passed = float(now - _measuredAt);
  if (!_inertia || passed <= 0) return;
  // What else moves it, such as the glide to a tab's section, gives it no speed.
  const Vec2 place = ScrollPosition();
  const Vec2 speed = place == _draggedTo ? (place - _contentBefore) / passed : Vec2();
  _velocity = Lerp(_velocity, speed, std::min(passed * 20, 1.f));
  _contentBefore = place;
  _measuredAt = now;
}

void ScrollView::OnEndDrag(PointerEvent& event) {
  const bool hasLed = IsLedBy(event);
  std::erase_if(_fingers, [&event](const auto& finger) { return finger.get() == &event; });
  if (hasLed && IsDragging() && _content) Grab(*_fingers.back());
  // A finger that held still leaves no speed, but what overhangs still has to roll back.
  _seenContent = 0;
}

void ScrollView::OnScroll(PointerEvent& event) {
  if (!_content) return;
  // A wheel turns one way: it serves the list around a row, and without one the row itself.
  const bool isAcross = !_vertical && event.wheel.x == 0;
  auto* around = isAcross ? GetObject().FindInAncestors<ScrollView>() : nullptr;
  if (around && around->ScrollsVertically()) {
    Send(around->GetObject(), &WheelHandler::OnScroll, event);
    return;
  }
  ++_holdCount;
  Vec2 steps{event.wheel.x, -event.wheel.y};
  if (isAcross) steps.x = steps.y;
  const Vec2 by = steps * _wheelStep * Vec2{_horizontal ? -1.f : 0.f, _vertical ? 1.f : 0.f};
  _velocity = {};
  PlaceContent(ScrollPosition() + by + Overhang(by));
}

void ScrollView::MotionFrame() {
  // In a window that has shrunk to nothing, nothing can be measured.
  if (!_content || Viewport().WorldScale().x == 0) return;
  // What had passed the drag on, as a list's card does, may be gone before the finger goes up.
  for (const auto& finger : std::vector(_fingers)) {
    if (!finger->dragging) OnEndDrag(*finger);
  }
  if (IsDragging()) {
    MeasureSpeed();
  } else if (_shownView == Vec2() || _shownView == Viewport().Size()) {
    Roll(GetWorld().Time().unscaledDelta);  // in a new size it is laid out first
  }

  const uint32_t content = _content->Revision(), viewport = Viewport().Revision();
  if (content == _seenContent && viewport == _seenViewport) return;
  _seenContent = content;
  _seenViewport = viewport;
  // When the whole view moves about on the screen, nothing has been scrolled.
  const Box box = ContentBox();
  const Vec2 view = Viewport().Size();
  if (box == _shownBox && view == _shownView) return;
  _shownBox = box;
  _shownView = view;
  ShowBars();
  changed.Raise(NormalizedPosition());
}

void ScrollView::Roll(Seconds delta) {
  // Nothing moved since it came to rest.
  if (_velocity == Vec2() && _content->Revision() == _seenContent &&
      Viewport().Revision() == _seenViewport) {
    return;
  }
  const Vec2 overhang = Overhang();
  if (overhang == Vec2() && _velocity == Vec2()) return;
  Vec2 place = ScrollPosition();
  const auto along = [&](float& place, float& velocity, float overhang) {
    if (overhang != 0 && _movement == Movement::Elastic) {
      float distance = -overhang;
      Spring(distance, velocity, _elasticity, delta);
      if (std::abs(velocity) < kRestingSpeed && std::abs(distance) < 0.5f) distance = velocity = 0;
      place += overhang + distance;
    } else if (_inertia) {
      velocity *= std::pow(_deceleration, float(delta));
      if (std::abs(velocity) < kRestingSpeed) velocity = 0;
      place += velocity * float(delta);
    } else {
      velocity = 0;
    }
  };
  along(place.x, _velocity.x, overhang.x);
  along(place.y, _velocity.y, overhang.y);
  if (_movement == Movement::Clamped) {
    const Vec2 beyond = Overhang(place - ScrollPosition());
    place += beyond;
    if (beyond.x != 0) _velocity.x = 0;
    if (beyond.y != 0) _velocity.y = 0;
  }
  PlaceContent(place);
}

void ScrollView::ShowBars() {
  const Vec2 position = NormalizedPosition();
  const Vec2 view = Viewport().Size(), all = ContentBox().Size();
  if (_horizontalBar) _horizontalBar->Show(position.x, all.x > 0 ? view.x / all.x : 1);
  if (_verticalBar) _verticalBar->Show(position.y, all.y > 0 ? view.y / all.y : 1);
}

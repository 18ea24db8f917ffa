#include "ui/kit/effects/Iris.h"

#include "core/scenes/ScreenManager.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/scene/Object.h"
#include "engine/ui/Camera.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Screen.h"
#include "engine/ui/Shapes.h"
#include "engine/ui/UiRoot.h"
#include "engine/ui/touch/Pointers.h"
#include "ui/screens/OverlayScreen.h"

REGISTER_COMPONENT(Iris);

namespace {
constexpr Color kInk = Color::Hex(0x14213D);
constexpr float kRim = 14;
/// An answer to a tap comes within this time, even on a slow line. Later the player looks
/// elsewhere.
constexpr Seconds kAnswer = 1;
/// Fades end slowly, and the last of a screen would linger: it is whole somewhat earlier.
constexpr float kHaste = 1.15f;
}  // namespace

Graphic* Iris::GetGraphic() const {
  return _open < 1 && !_stands ? _hole.Get() : nullptr;
}

void Iris::Created() {
  _group = GetObject().GetOrAdd<GroupFade>();
  _group->SetSolid(true);
  const auto add = [](const char* name, Object& parent, Color color) {
    Object& object = Object::Create(name, &parent);
    object.Add<LayoutElement>().SetIgnoreLayout(true);
    auto& circle = object.Add<RectangleShape>();
    circle.SetColor(color);
    circle.SetBlocksTouches(false);
    return Ref(circle);
  };
  _hole = add("Hole", GetObject(), {0, 0, 0, 0});
  _rim = add("Rim", _hole->GetObject(), kInk);
  _rim->SetThickness(kRim);
}

Vec2 Iris::Origin() const {
  if (_cause) return ViewOf(*_cause).WorldToScreen(_cause->WorldPosition());
  const auto& fingers = Pointers::Of(GetWorld());
  const bool isAnswer = GetWorld().Time().realNow - fingers.LastTouchTime() < kAnswer;
  return isAnswer ? fingers.LastTouch() : Screen::Of(GetWorld()).Size() / 2;
}

bool Iris::IsOpening() const {
  return IsActiveAndEnabled() && !_closes && _group->Alpha() * kHaste < 1;
}

void Iris::Disabled() {
  if (_stands) HoldTweens(GetObject(), false);
  _open = 0;
  _closes = _stands = false;
}

Task Iris::Leave() {
  _closes = _stands = true;
  HoldTweens(GetObject(), true);
  co_await GetService<ScreenManager>()->Covered();
  HoldTweens(GetObject(), false);
  _stands = false;
  _group->SetBlocksTouches(false);
}

void Iris::AfterFrame() {
  const float open = _group->Alpha();
  if (open == _open) return;
  if (_open <= 0 || _cause) _middle = Origin();
  // An `OverlayScreen` has already waited when it begins to close, and what lies above all screens,
  // such as the night before the game, is covered by none.
  const bool isAmongScreens = SortingLayers::Place(UiRoot::Of(GetObject())->Layer()) <=
                              SortingLayers::Place("ScreenManager");
  const bool hasToStand = open < _open && !_closes && isAmongScreens && !Get<OverlayScreen>();
  _closes = open < _open;
  _open = open;
  if (hasToStand) Run(Leave());
  _group->SetBlocksTouches(!_closes || _stands);
  _rim->SetEnabled(open < 1 && !_stands);
  if (open <= 0 || open >= 1) return;
  // Whole, it reaches the corner that is farthest away.
  const Vec2 window = Screen::Of(GetWorld()).Size();
  const Vec2 farthest{_middle.x < window.x / 2 ? window.x : 0,
                      _middle.y < window.y / 2 ? window.y : 0};
  const Vec2 middle = ScreenToLocal(GetRect(), _middle);
  const float share = _closes ? std::sqrt(open) : open * kHaste;
  const float radius = (ScreenToLocal(GetRect(), farthest) - middle).Length() * share;
  _hole->GetRect().SetLocalPosition({middle.x, middle.y, 0});
  for (const Ref<RectangleShape>& circle : {_hole, _rim}) {
    circle->SetSize({2 * radius, 2 * radius});
    circle->SetRadius(radius);
  }
}

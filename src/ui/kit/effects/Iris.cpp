#include "ui/kit/effects/Iris.h"

#include "engine/reflect/Register.h"
#include "engine/scene/Object.h"
#include "engine/ui/Camera.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Screen.h"
#include "engine/ui/Shapes.h"
#include "engine/ui/touch/Pointers.h"

REGISTER_COMPONENT(Iris);

namespace {
constexpr Color kInk = Color::Hex(0x14213D);
constexpr float kRim = 14;
}  // namespace

Graphic* Iris::GetGraphic() const {
  return _open < 1 ? _hole.Get() : nullptr;
}

bool Iris::Contains(Vec3 world) const {
  if (!_closes) return true;
  return _hole->GetRect().ToLocal(world).Flat().Length() < _hole->Size().x / 2;
}

Box Iris::WorldBox() const {
  if (!_closes) return kEverywhere;
  const Box around = Mask::WorldBox();
  const Vec2 size = around.Size() * std::sqrt(0.5f);
  return {around.Center().x - size.x / 2, around.Center().y - size.y / 2, size.x, size.y};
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

void Iris::AfterFrame() {
  const float open = _group->Alpha();
  if (open == _open) return;
  if (_open <= 0) _middle = Pointers::Of(GetWorld()).LastTouch();
  _closes = open < _open;
  _open = open;
  _rim->SetEnabled(open < 1);
  if (open <= 0 || open >= 1) return;
  // Whole, it reaches the corner that is farthest away.
  const Vec2 window = Screen::Of(GetWorld()).Size();
  const Vec2 farthest{_middle.x < window.x / 2 ? window.x : 0,
                      _middle.y < window.y / 2 ? window.y : 0};
  const Vec2 middle = ScreenToLocal(GetRect(), _middle);
  // Fades end slowly, and the last of the screen would linger.
  const float share = _closes ? std::sqrt(open) : open;
  const float radius = (ScreenToLocal(GetRect(), farthest) - middle).Length() * share;
  _hole->GetRect().SetLocalPosition({middle.x, middle.y, 0});
  for (const Ref<RectangleShape>& circle : {_hole, _rim}) {
    circle->SetSize({2 * radius, 2 * radius});
    circle->SetRadius(radius);
  }
}

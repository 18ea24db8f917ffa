/*
 * Follows the chosen tab frame by frame. `Chosen` finds it through the parent's components or
 * `Choose`; `AfterFrame` begins a slide when it changes and blends from the old place to the tab's
 * present one, which `Stand` applies if it differs.
 */
#include "ui/kit/controls/ChosenPlate.h"

#include "engine/reflect/Register.h"
#include "engine/scene/World.h"
#include "engine/ui/Camera.h"
#include "engine/ui/controls/Toggle.h"
#include "engine/ui/touch/Pointers.h"
#include "ui/kit/controls/MultiToggle.h"

REGISTER_COMPONENT(ChosenPlate);

namespace {
Box Between(Box from, Box to, float share) {
  return {Lerp(from.x, to.x, share), Lerp(from.y, to.y, share), Lerp(from.width, to.width, share),
          Lerp(from.height, to.height, share)};
}
}  // namespace

Rect* ChosenPlate::Chosen() const {
  const Object& tray = *GetObject().Parent();
  Component* tab = nullptr;
  if (const auto* group = tray.Get<ToggleGroup>()) tab = group->Active();
  // A `MultiToggle` takes precedence over a `ToggleGroup` on the same parent. If it has nothing
  // selected, `_chosen` counts.
  if (const auto* choices = tray.Get<MultiToggle>()) tab = choices->Selected();
  return tab ? &tab->GetRect() : _chosen.Get();
}

void ChosenPlate::AfterFrame() {
  Rect* chosen = Chosen();
  if (!chosen) {
    _tab = nullptr;
    return;
  }
  if (_tab.Get() != chosen) {
    // It doesn't slide to the first one, nor to one that is covered by a screen.
    const Vec2 middle = ViewOf(*chosen).WorldToScreen(chosen->ToWorld(chosen->LocalBox().Center()));
    const auto seen = Pointers::Of(GetWorld()).ObjectsAt(GetWorld(), middle);
    const bool isSeen = !seen.empty() && seen.front()->IsBelow(*GetObject().Parent());
    // Beginning with the full `_slideTime` means having arrived, so the plate jumps. A width of 0
    // shows that it has stood nowhere since it was enabled.
    _slid = _place.width > 0 && isSeen ? 0 : _slideTime;
    _from = _place;
    _tab = chosen;
  }
  _slid += GetWorld().Time().unscaledDelta;
  // Fast at first, slow at the end: after half the time `left` is 0.5 and the plate has gone 0.875
  // of the way. The tab's place is read anew each frame, so a tab that moves is still met.
  const float left = 1 - std::min(float(_slid / _slideTime), 1.f);
  Stand(Between(_from, PlaceOf(*_tab), 1 - left * left * left));
}

Box ChosenPlate::PlaceOf(Rect& tab) {
  const Box box = tab.LocalBox();
  const Vec2 corner = tab.LocalPosition().Flat() + box.Position();
  return {corner.x, corner.y, box.width, box.height};
}

void ChosenPlate::Stand(Box place) {
  if (place == _place) return;
  _place = place;
  GetRect().SetSize(place.Size());
  // The box's centre becomes the position, which fits a plate with its pivot in the middle.
  GetRect().SetLocalPosition({place.Center().x, place.Center().y, 0});
}

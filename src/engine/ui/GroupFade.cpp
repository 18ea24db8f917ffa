/*
 * Holds what a branch is multiplied by when drawn, how it gives way under a finger, and whether
 * its controls respond. A change of look only marks the fades as due in `DrawOrder`, which asks
 * for `DrawnTint` when it is next read. A change of `_interactable` goes down to the controls at
 * once, except through `SetInert`. `AlphaOf` and `LetsInteract` go the other way, from an object
 * up through its parents.
 */
#include "engine/ui/GroupFade.h"

#include "engine/reflect/Register.h"
#include "engine/scene/Object.h"
#include "engine/ui/DrawOrder.h"
#include "engine/ui/controls/Control.h"

REGISTER_COMPONENT(GroupFade);

namespace {
template <class Visit>
void ForGroupsAround(const Object& object, Visit visit) {
  for (const Object* at = &object; at; at = at->Parent()) {
    const auto* group = at->Get<GroupFade>();
    if (group && group->IsEnabled()) visit(*group);
  }
}
}  // namespace

void GroupFade::SetAlpha(float alpha) {
  if (alpha == _alpha) return;
  _alpha = alpha;
  GetWorld().GetSystem<DrawOrder>().FadesChanged();
}

void GroupFade::SetSolid(bool solid) {
  _solid = solid;
  GetWorld().GetSystem<DrawOrder>().FadesChanged();
}

void GroupFade::SetTint(Color tint) {
  if (tint == _tint) return;
  _tint = tint;
  GetWorld().GetSystem<DrawOrder>().FadesChanged();
}

Color GroupFade::DrawnTint() const {
  // Solid draws an alpha of 0.3 as 1, but one of 0 stays hidden.
  const float alpha = _solid && _alpha > 0 ? 1 : _alpha;
  // A darker tone is a warmer one: evenly darkened, cream would turn grey.
  const float tone = _give.tone;
  // A tone of 0.8 leaves 0.9 of the red, 0.8 of the green and 0.64 of the blue; a tone of 1
  // changes nothing.
  return _tint * Color{(1 + tone) / 2, tone, tone * tone, alpha};
}

void GroupFade::SetInteractable(bool interactable) {
  // After `SetInert` the value is false already, but the controls haven't been told: `_isUnseen`
  // lets the call through to tell them.
  if (interactable == _interactable && !_isUnseen) return;
  _interactable = interactable;
  _isUnseen = false;
  TellControls();
}

void GroupFade::SetInert() {
  // A group that is off already keeps its mark as it is.
  if (!_interactable) return;
  _interactable = false;
  _isUnseen = true;
}

void GroupFade::SetGive(const Give& give) {
  if (give == _give) return;
  _give = give;
  GetWorld().GetSystem<DrawOrder>().FadesChanged();
}

Affine GroupFade::Displacement() const {
  if (_give.scale == 1 && _give.offset == Vec2{}) return {};
  const Rect& rect = GetRect();
  Object* parent = GetObject().Parent();
  const Vec3 moved{_give.offset.x, _give.offset.y, 0};
  // The offset is in the parent's space. It is turned into the world as a direction, so the
  // parent's place isn't added to it.
  const Vec2 offset = (parent ? parent->GetRect().ToWorld().Direction(moved) : moved).Flat();
  const Vec2 middle = rect.LocalBox().Center();
  const Vec2 centre = rect.ToWorld({middle.x, middle.y, 0}).Flat();
  // Scales about the centre, then moves. With scale 0.9, centre 100 and offset 5 the constant part
  // is 100 + 5 - 90 = 15, so 100 lands on 90 + 15 = 105.
  return {{_give.scale, 0}, {0, _give.scale}, centre + offset - centre * _give.scale};
}

float GroupFade::AlphaOf(const Object& object) {
  float alpha = 1;
  // Multiplies the plain alphas: `SetSolid` and tints have no part in this.
  ForGroupsAround(object, [&](const GroupFade& group) { alpha *= group._alpha; });
  return alpha;
}

bool GroupFade::LetsInteract(const Object& object) {
  bool lets = true;
  ForGroupsAround(object, [&](const GroupFade& group) { lets &= group._interactable; });
  return lets;
}

void GroupFade::Enabled() {
  // A group that lets its controls respond makes no difference to them when it comes or goes.
  if (!_interactable) TellControls();
}
void GroupFade::Disabled() {
  if (!_interactable) TellControls();
}

void GroupFade::TellControls() {
  GetObject().Walk(Search::Active, [](const Object& object) {
    if (auto* control = object.Get<Control>()) control->InteractableChanged();
    return false;
  });
}

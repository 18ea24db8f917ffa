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

void GroupFade::SetInteractable(bool interactable) {
  if (interactable == _interactable) return;
  _interactable = interactable;
  TellControls();
}

float GroupFade::AlphaOf(const Object& object) {
  float alpha = 1;
  ForGroupsAround(object, [&](const GroupFade& group) { alpha *= group._alpha; });
  return alpha;
}

bool GroupFade::LetsInteract(const Object& object) {
  bool lets = true;
  ForGroupsAround(object, [&](const GroupFade& group) { lets &= group._interactable; });
  return lets;
}

void GroupFade::Enabled() {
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

/*
 * Keeps a GroupFade, added if the object has none, interactive at full alpha while connected, and
 * inert at half alpha otherwise.
 */
#include "ui/spare/ToggleInteractableBasedOnConnectivity.h"

#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"

REGISTER_COMPONENT(ToggleInteractableBasedOnConnectivity);

void ToggleInteractableBasedOnConnectivity::UpdateState(bool inisConnected) {
  auto& group = GetObject().GetOrAdd<GroupFade>();
  group.SetInteractable(inisConnected);
  group.SetAlpha(inisConnected ? 1 : 0.5f);
}

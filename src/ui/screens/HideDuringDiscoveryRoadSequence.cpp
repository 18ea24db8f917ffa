/*
 * Disables the screen's `UiRoot` when the road opens, provided the `ScreenManager` has set this
 * screen aside, and enables it again when the road closes.
 */
#include "ui/screens/HideDuringDiscoveryRoadSequence.h"

#include "core/GameEventDispatcher.h"
#include "core/scenes/ScreenManager.h"
#include "engine/reflect/Register.h"
#include "engine/ui/UiRoot.h"

REGISTER_COMPONENT(HideDuringDiscoveryRoadSequence);

void HideDuringDiscoveryRoadSequence::Created() {
  Listen(&HideDuringDiscoveryRoadSequence::OnOpened);
  Listen(&HideDuringDiscoveryRoadSequence::OnClosed);
}

void HideDuringDiscoveryRoadSequence::OnOpened(const DiscoveryRoadOpened&) {
  if (GetService<ScreenManager>()->IsSetAside(GetObject())) Hide(true);
}

void HideDuringDiscoveryRoadSequence::Hide(bool hidden) {
  // The object itself stays active; only its root is switched.
  if (auto* root = Get<UiRoot>()) root->SetEnabled(!hidden);
}

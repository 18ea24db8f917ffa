/*
 * Registers four touch components and decides whether fingers reach a UI root.
 */
#include "engine/ui/touch/TouchArea.h"

#include "engine/reflect/Register.h"
#include "engine/scene/Object.h"
#include "engine/ui/UiRoot.h"
#include "engine/ui/touch/Spends.h"
#include "engine/ui/touch/TouchReceiver.h"
#include "engine/ui/touch/WayOut.h"

REGISTER_COMPONENT(Spends);
REGISTER_COMPONENT(TouchArea);
REGISTER_COMPONENT(TouchReceiver);
REGISTER_COMPONENT(WayOut);

bool TouchReceiver::IsReachable(const UiRoot& root) {
  if (root.IsOutermost()) return true;
  // A root inside another needs the component on itself; one that is switched off counts as none.
  const auto* receiver = root.Get<TouchReceiver>();
  return receiver && receiver->IsActiveAndEnabled();
}

/*
 * Passes the bound number to CutsceneService without a callback; without data, a tap does nothing.
 */
#include "tutorial/CutsceneLauncher.h"

#include "engine/reflect/Register.h"
#include "tutorial/CutsceneService.h"

REGISTER_COMPONENT(CutsceneLauncher);

void CutsceneLauncher::LaunchCutscene() {
  if (TypedData()) GetService<CutsceneService>()->PlayCutscene(uint32_t(TypedData()->Value()), {});
}

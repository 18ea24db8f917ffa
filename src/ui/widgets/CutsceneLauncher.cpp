/*
 * Plays the cutscene whose id its typed data holds; without data or a service it does nothing.
 */
#include "ui/widgets/CutsceneLauncher.h"

#include "core/UpperServices.h"
#include "engine/reflect/Register.h"

REGISTER_COMPONENT(CutsceneLauncher);

void CutsceneLauncher::LaunchCutscene() {
  auto* cutscenes = FindBeside<ICutscenes>(*this);
  if (cutscenes && TypedData()) cutscenes->PlayCutscene(uint32_t(TypedData()->Value()), {});
}

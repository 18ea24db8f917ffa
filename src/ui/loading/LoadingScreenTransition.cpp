#include "ui/loading/LoadingScreenTransition.h"

#include "engine/motion/Animator.h"
#include "engine/reflect/Register.h"

REGISTER_COMPONENT(LoadingScreenTransition);

void LoadingScreenTransition::ShowLoadingScreen() {
  _anim->Set("Needed", true);
  if (_anim->IsIn("There")) return RunLoadActions();
  if (!_anim->IsIn("In")) _anim->Play("In");
}

void LoadingScreenTransition::HideLoadingScreen() {
  _anim->Set("Needed", false);
}

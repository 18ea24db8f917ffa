#include "ui/loading/LoadingScreenTransition.h"

#include "engine/motion/Animator.h"
#include "engine/reflect/Register.h"

REGISTER_COMPONENT(LoadingScreenTransition);

void LoadingScreenTransition::ShowLoadingScreen() {
  _anim->Trigger("In");
}

void LoadingScreenTransition::HideLoadingScreen() {
  _anim->Trigger("Out");
}

// What most files of the game need of the engine and the core: parsed once. A change to any of
// these compiles the whole game anew, so only what seldom changes belongs here.
#pragma once

#include "core/GameEventDispatcher.h"
#include "engine/Future.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Tween.h"
#include "engine/scene/Template.h"
#include "engine/sound/Sound.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Control.h"
#include "protocol/Precompiled.h"

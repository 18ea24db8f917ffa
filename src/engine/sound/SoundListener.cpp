#include "engine/sound/SoundListener.h"

#include "engine/reflect/Register.h"
#include "engine/sound/Sound.h"

REGISTER_COMPONENT(SoundListener);

namespace {

// Several games may run in one program, and take turns in being heard.
int listening = 0;

void CountListener(int more) {
  listening += more;
  if (SoundSystem* sound = SoundSystem::Current()) sound->SetListening(listening > 0);
}

}  // namespace

void SoundListener::Enabled() {
  CountListener(1);
}

void SoundListener::Disabled() {
  CountListener(-1);
}

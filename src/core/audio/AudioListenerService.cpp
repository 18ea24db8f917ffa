/*
 * Adds a disabled listener to the root object; SetServiceEnabled needs it there.
 */
#include "core/audio/AudioListenerService.h"

void AudioListenerService::Initialize() {
  _listener = GetObject().Root().Add<SoundListener>();
  _listener->SetEnabled(false);
  ServiceSwitcher::I()->Register(this);
}

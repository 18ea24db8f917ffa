#pragma once

#include "core/ServiceLocator.h"
#include "core/ServiceSwitcher.h"
#include "engine/sound/SoundListener.h"

/// The ears of one game. With several side by side, only those of one are open.
class AudioListenerService : public Component,
                             public IContainerService,
                             public IToggleableContainerService {
 public:
  void Initialize() override;
  void SetServiceEnabled(bool isEnabled) override { _listener->SetEnabled(isEnabled); }

 private:
  Ref<SoundListener> _listener;
};

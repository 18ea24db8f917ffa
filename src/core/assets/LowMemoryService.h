#pragma once

#include "core/ServiceLocator.h"

/// Notes in the log and in the reports when the phone runs out of memory.
class LowMemoryService : public Component, public IContainerService {
 public:
  void LowMemory() override;
};

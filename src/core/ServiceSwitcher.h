#pragma once

#include <vector>

#include "core/Singleton.h"

/// A service that can be switched on and off for one game, such as its sound.
class IToggleableContainerService {
 public:
  virtual ~IToggleableContainerService() = default;
  virtual void SetServiceEnabled(bool enabled) = 0;
};

/// With several games side by side in one process, only one is heard: its toggleable services are
/// on, those of the others off.
class ServiceSwitcher : public Singleton<ServiceSwitcher> {
 public:
  /// Each type counts once for each container.
  void Register(Component* service);

 private:
  struct Registered {
    Ref<Object> container;
    const ComponentType* type;
    Ref<Component> service;
  };

  void SetServicesEnabled(const Object& container, bool enabled);

  std::vector<Registered> _registeredServices;
  Ref<Object> _currentContainerRoot;
};

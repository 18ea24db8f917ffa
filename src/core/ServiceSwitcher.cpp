/*
 * Records toggleable services by container, and switches a container's services on when it brings
 * the first living service of a type.
 */
#include "core/ServiceSwitcher.h"

void ServiceSwitcher::Register(Component* service) {
  if (!service) throw std::invalid_argument("ServiceLocator.Get called with null parameter!");
  // Services sit on the root of their game's container.
  Object& container = service->GetObject();
  const ComponentType* type = &service->GetType();
  const auto known = [&](const Registered& each) {
    return each.type == type && each.container.Get() == &container;
  };
  // A type that is already registered for this container is ignored.
  if (std::any_of(_registeredServices.begin(), _registeredServices.end(), known)) return;
  _registeredServices.push_back({container, type, *service});
  if (!_currentContainerRoot) _currentContainerRoot = container;
  const auto ofType = [&](const Registered& each) { return each.type == type && each.service; };
  // The new entry is counted too, so 1 means that no other container has a living service of this
  // type.
  if (std::count_if(_registeredServices.begin(), _registeredServices.end(), ofType) == 1) {
    SetServicesEnabled(container, true);
  }
}

void ServiceSwitcher::SetServicesEnabled(const Object& container, bool enabled) {
  for (const Registered& each : _registeredServices) {
    if (each.container.Get() != &container || !each.service) continue;
    // The cast isn't checked: only components that implement `IToggleableContainerService` may be
    // registered.
    each.service->As<IToggleableContainerService>()->SetServiceEnabled(enabled);
  }
}

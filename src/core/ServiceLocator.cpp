/*
 * Finds, creates and remembers the services of each container. `Get` goes from the requester's
 * object to its root, then to that root's table of services; only if the table has no living entry
 * does it search the hierarchy, and only if that fails too does it add a component. A service is
 * entered in the table before it is initialised, and later calls return it from there. `TryGet`
 * takes the same path but neither enters, creates nor initialises a service.
 */
#include "core/ServiceLocator.h"

#include <boost/core/demangle.hpp>

#include "engine/Log.h"
#include "engine/draw/Material.h"

std::string TypeName(const std::type_info& type) {
  return boost::core::demangle(type.name());
}

namespace {
std::string NameOf(const ServiceType& type) {
  return TypeName(*type.type->cppType);
}

/// What is found below the container, without what is about to be destroyed.
std::vector<Component*> FindServices(const ServiceType& type, const Object& root,
                                     const Component& requester) {
  std::vector<Component*> found = root.FindAll<Component>();
  std::erase_if(found, [&](Component* each) { return !type.is(*each); });
  if (found.size() < 2) return found;
  std::vector<Component*> lasting = found;
  std::erase_if(lasting, [](Component* service) {
    return service->GetObject().Name().find(ServiceLocator::kDestroyedTag) != std::string::npos;
  });
  // Only a single remaining service settles the choice. With none or several, the full list goes
  // back and the callers take its first.
  if (lasting.size() == 1) return lasting;
  LogError("Found multiple service instances in hierarchy for type {}, requester: {}", NameOf(type),
           requester.GetObject().Name());
  return found;
}

void Initialize(Component& service) {
  // A component that doesn't implement `IContainerService` can still be a service; it just has
  // nothing to initialise.
  if (auto* contained = service.As<IContainerService>()) contained->Initialize();
}
}  // namespace

const ServiceLocator::Container& ServiceLocator::FindRootContainer(const Component& requester) {
  // A new requester gets an empty entry here, which is filled below. Once filled, the root isn't
  // looked up again while it exists.
  Container& known = _requesterToRootMap[requester.GetObject().GetId()];
  if (!known.root) {
    Object& root = requester.GetObject().Root();
    // The map's nodes stay where they are, so this address does too.
    known = {root, &_activeServices[root.GetId()]};
  }
  return known;
}

Component* ServiceLocator::For(const Component& requester, const ServiceType& type) {
  ServiceLocator* locator = I();
  return locator ? locator->Get(type, &requester) : nullptr;
}

Component* ServiceLocator::Get(const ServiceType& type, const Component* requester) {
  if (!requester || !Alive(requester->GetId())) {
    LogError(
        "[ServiceLocator] (Get) requester has since been destroyed or no requesting context "
        "passed in");
    return nullptr;
  }
  // A copy, because `Initialize` may run code that changes the map of requesters. The table it
  // points to stays, as entries of `_activeServices` are never erased.
  const Container container = FindRootContainer(*requester);
  auto known = container.services->find(type.type);
  // An entry whose component is gone doesn't count: the search below replaces it.
  if (known != container.services->end() && known->second) return known->second.Get();

  Object& root = *container.root;
  const std::vector<Component*> found = FindServices(type, root, *requester);
  // A service that belongs to a scene is never made here. Nothing is remembered either, so the
  // next call searches again.
  if (found.empty() && !type.addable) return nullptr;
  Component& service = found.empty() ? Make(type, root, *requester) : *found.front();
  if (found.size() > 1) {
    LogInfo("ServiceLocator.Get more than one {} service type {} present in root {} - requester {}",
            found.size(), NameOf(type), root.Name(), requester->GetObject().Name());
  }
  // Known before it is initialised: it may ask for itself meanwhile.
  (*container.services)[type.type] = service;
  Initialize(service);
  return &service;
}

Component& ServiceLocator::Make(const ServiceType& type, Object& root, const Component& requester) {
  LogInfo("ServiceLocator.Get adding new service type {} to root {} from requester {}",
          NameOf(type), root.Name(), requester.GetObject().Name());
  try {
    // If this throws, the service hasn't been entered yet, and a later `Get` tries again.
    return root.Add(*type.type);
  } catch (const std::exception& error) {
    throw std::runtime_error(fmt::format("Could not initialize service={} for requester={}: {}",
                                         NameOf(type), requester.GetObject().Name(), error.what()));
  }
}

// Unlike `Get`, it throws when the requester is missing or gone. What it finds isn't entered in
// the table, so that the first `Get` still initialises it.
Component* ServiceLocator::TryGet(const ServiceType& type, const Component* requester) {
  if (!requester || !Alive(requester->GetId())) {
    throw std::invalid_argument("ServiceLocator.Get called with null parameter!");
  }
  const Container container = FindRootContainer(*requester);
  auto known = container.services->find(type.type);
  if (known != container.services->end() && known->second) return known->second.Get();
  const std::vector<Component*> found = FindServices(type, *container.root, *requester);
  return found.empty() ? nullptr : found.front();
}

void ServiceLocator::LogFailedCast(const ServiceType& type, const std::type_info& wanted) {
  LogError("Failed to cast {} to {} in GetAll call?", NameOf(type), TypeName(wanted));
}

void ServiceLocator::RemoveService(Component& service) {
  for (auto& [root, services] : _activeServices) {
    const auto holds = [&](const auto& entry) { return entry.second.Get() == &service; };
    if (std::none_of(services.begin(), services.end(), holds)) continue;
    // Entries are keyed by the type that was asked for, which may be a base of the service's own
    // type. Such an entry is reported, not erased.
    auto own = services.find(&service.GetType());
    if (own != services.end() && holds(*own)) {
      services.erase(own);
    } else {
      LogError("Located service to be removed with type {}, but it's not keyed with that type?",
               TypeName(typeid(service)));
    }
  }
}

void ServiceLocator::Cleanup() {
  // Only the shortcuts from requesters to roots go; the services themselves stay known.
  std::erase_if(_requesterToRootMap, [](const auto& entry) { return !Alive(entry.first); });
}

void ServiceLocator::EachFrame() {
  Material::SetGlobalFloat("_GameTime", float(GetWorld().Time().now));
}

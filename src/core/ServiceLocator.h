#pragma once

#include <span>
#include <unordered_map>
#include <vector>

#include "core/Singleton.h"

/// A service of one game: a component on the root of the game's container, found by its type. It
/// subscribes and starts working in `Initialize`, never earlier.
class IContainerService {
 public:
  virtual ~IContainerService() = default;
  virtual void Initialize() {}
};

/// Marks services that only exist while a scene that carries them is loaded, such as the board's.
struct NonAddableContainerService {};

/// A service's type as a value, for lists of services.
struct ServiceType {
  const ComponentType* type;
  bool addable;
  bool (*is)(Component& component);

  template <class T>
  static const ServiceType& Of() {
    static const ServiceType service{&ComponentType::Of<T>(),
                                     !std::is_base_of_v<NonAddableContainerService, T>,
                                     [](Component& each) { return each.As<T>() != nullptr; }};
    return service;
  }
};

/// This is how every view and every service reaches a service: by its type, and by who asks,
/// because each game container of the process has services of its own. A service is made when it is
/// first asked for and then lives as long as the container.
///
/// Components say `GetService<Player>()`.
class ServiceLocator : public Singleton<ServiceLocator> {
 public:
  /// Scene objects on their way out carry it in their name: services below them don't count.
  static constexpr std::string_view kDestroyedTag = "_Destroyed";

  /// None when the requester is gone, or when the service needs a scene that isn't loaded.
  template <class T>
  T* Get(const Component* requester) {
    Component* service = Get(ServiceType::Of<T>(), requester);
    return static_cast<T*>(service);
  }
  Component* Get(const ServiceType& type, const Component* requester);
  /// `Get` of the application's locator; none when that is gone.
  static Component* For(const Component& requester, const ServiceType& type);

  /// Looks without creating or initialising anything.
  template <class T>
  bool TryGet(const Component* requester, T*& service) {
    service = static_cast<T*>(TryGet(ServiceType::Of<T>(), requester));
    return service != nullptr;
  }

  /// The services of these types, in their order; those that aren't a T are left out.
  template <class T>
  std::vector<T*> GetAll(std::span<const ServiceType* const> types, const Component* requester) {
    std::vector<T*> services;
    for (const ServiceType* type : types) {
      Component* service = Get(*type, requester);
      if (T* cast = service ? service->As<T>() : nullptr) {
        services.push_back(cast);
      } else {
        LogFailedCast(*type, typeid(T));
      }
    }
    return services;
  }

  /// Forgets the instance; a later `Get` that finds it again initialises it again.
  void RemoveService(Component& service);
  /// Forgets requesters that are gone.
  void Cleanup();

  /// Tells all shaders the game's time, as `_GameTime`.
  void EachFrame() override;

 private:
  using Services = std::unordered_map<const ComponentType*, Ref<Component>>;
  struct Container {
    Ref<Object> root;
    Services* services;
  };

  Component* TryGet(const ServiceType& type, const Component* requester);
  const Container& FindRootContainer(const Component& requester);
  Component& Make(const ServiceType& type, Object& root, const Component& requester);
  static void LogFailedCast(const ServiceType& type, const std::type_info& wanted);

  // By the ids of a container's root and of a requester's object.
  std::unordered_map<Entity::Id, Services> _activeServices;
  std::unordered_map<Entity::Id, Container> _requesterToRootMap;
};

template <class T>
T* Component::GetService() const {
  return static_cast<T*>(ServiceLocator::For(*this, ServiceType::Of<T>()));
}

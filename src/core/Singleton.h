#pragma once

#include <string>
#include <unordered_map>

#include "engine/scene/World.h"

/// "Services::Shop" as a log line or an object's name shows it.
std::string TypeName(const std::type_info& type);

/// A component of which the whole application has one. It is made when first asked for, survives
/// scene changes, and is not made any more once the application quits.
template <class T>
class Singleton : public Component {
 public:
  /// None after quitting has begun, unless it exists already.
  static T* I() {
    World& world = World::Current();
    Ref<T>& instance = _instances[&world];
    T* found = instance.Get();
    if (found || world.IsQuitting()) return found;
    found = world.Find<T>();
    if (!found) found = &Object::Create("new singleton").Add<T>();
    found->GetObject().SetName(TypeName(typeid(T)) + " (Singleton)");
    instance = found;
    return found;
  }

 private:
  // Several games may run side by side, each in a world of its own.
  static inline std::unordered_map<const World*, Ref<T>> _instances;
};

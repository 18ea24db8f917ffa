#pragma once

#include <string>

#include "engine/scene/World.h"

/// "Services::Shop" as a log line or an object's name shows it.
std::string TypeName(const std::type_info& type);

/// A component of which the whole application has one. It is made at the first question, survives
/// scene changes, and is not made any more once the application quits.
template <class T>
class Singleton : public Component {
 public:
  /// None after quitting has begun, unless it exists already.
  static T* I() {
    World& world = World::Current();
    // A test's next world has an instance of its own.
    if (_instance && &_instance->GetWorld() == &world) return _instance.Get();
    if (world.IsQuitting()) return nullptr;
    T* found = world.Find<T>();
    if (!found) found = &Object::Create("new singleton").Add<T>();
    found->GetObject().SetName(TypeName(typeid(T)) + " (Singleton)");
    _instance = found;
    return found;
  }

 private:
  static inline Ref<T> _instance;
};

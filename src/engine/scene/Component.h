#pragma once

#include <array>
#include <boost/describe/class.hpp>
#include <functional>
#include <memory>
#include <vector>

#include "engine/Math.h"
#include "engine/scene/ComponentType.h"
#include "engine/scene/Ref.h"
#include "engine/scene/Task.h"

class Object;
class Rect;
class World;

/// How long a subscription lasts: until its owner is destroyed, or, when it was made inside
/// `Enabled`, until the owner is disabled. Whoever calls listeners asks first.
class Lease {
 public:
  Lease() = default;
  explicit Lease(Component& owner);
  bool Valid() const;
  const Ref<Component>& Owner() const { return _owner; }

 private:
  Ref<Component> _owner;
  uint32_t _enabledPeriod = 0;
};

/// One ability of an object: what it shows, or how it behaves. Derive, override the hooks that you
/// need (publicly), describe the fields that templates set, and register the class in its .cpp.
///
/// An object that was never active gets no hooks, yet its components can be found, filled and
/// called.
class Component : public Entity {
 public:
  /// Once, when the object is first active in an active hierarchy: within instantiating, activating
  /// or adding. All fields are set by then, in all objects that came along.
  virtual void Created() {}
  /// Right after, and whenever the object or this component is switched on again.
  virtual void Enabled() {}
  /// Once, before the first `EachFrame`.
  virtual void Started() {}
  virtual void EachFrame() {}
  /// For the engine's own players (scrolling, animations): after all `EachFrame`s and task steps.
  virtual void MotionFrame() {}
  /// After everything else has moved in this frame, before layout and drawing.
  virtual void AfterFrame() {}
  virtual void Disabled() {}
  /// The object is on its way out, its ancestors can still be reached.
  virtual void Destroyed() {}

  /// The object's rectangle has a new size.
  virtual void RectChanged() {}
  virtual void ParentChanged() {}
  virtual void Paused(bool paused) {}
  virtual void Focused(bool focused) {}
  virtual void LowMemory() {}
  virtual void Quitting() {}

  Object& GetObject() const { return *_object; }
  Rect& GetRect() const;
  World& GetWorld() const;
  const ComponentType& GetType() const { return *_type; }

  /// The component's own switch.
  bool IsEnabled() const { return _switchedOn; }
  void SetEnabled(bool enabled);
  /// Switched on, on an object that is active in the hierarchy.
  bool IsActiveAndEnabled() const { return _enabled; }

  /// Starts a task on this component: its first step runs within the call. It ends with the
  /// component, when the object is deactivated, or by its handle.
  TaskHandle Run(Task task);
  void StopTasks();

  /// Destroys this component alone, at the frame's end.
  void Destroy();

  /// The same object as another class or interface, or null.
  template <class T>
  T* As();

  // What the game's core adds to every component: its services and its event bus. Include
  // "core/ServiceLocator.h" or "core/GameEventDispatcher.h" to use them.

  /// The service of this component's game, created at the first request.
  template <class T>
  T* GetService() const;
  /// Calls the handler for each event of its type: until `Disabled` when said inside `Enabled`,
  /// else as long as the component lives. `Listen(&CoinCounter::OnCurrency);`
  template <class C, class E>
  void Listen(void (C::*handler)(const E&));
  /// Sends an event to everybody who listens; true when somebody does.
  template <class E>
  bool DispatchEvent(const E& event) const;

  // The object's searches, for short.
  template <class T>
  T* Get() const;
  template <class T>
  T* Find() const;
  template <class T>
  T* FindAbove() const;

 private:
  friend class Object;
  friend class World;
  friend class Lease;
  friend class TaskRun;
  friend class TreeCopy;

  Object* _object = nullptr;
  const ComponentType* _type = nullptr;
  std::vector<std::shared_ptr<TaskRun>> _tasks;
  std::array<int, size_t(FrameHook::Count)> _places{};  // in the frame's lists
  uint32_t _enabledPeriod = 1;
  bool _switchedOn = true;
  bool _created = false;
  bool _enabled = false;
  bool _insideEnabled = false;
  bool _started = false;
  bool _doomed = false;
  bool _leaving = false;

  BOOST_DESCRIBE_CLASS(Component, (), (), (), ())
};

template <class T>
T* Component::As() {
  const void* tag = &typeTag<T>;
  auto& entry = _type->casts[(reinterpret_cast<uintptr_t>(tag) * 0x9E3779B97F4A7C15ull) >> 59];
  if (entry.tag != tag) {
    T* found = dynamic_cast<T*>(this);
    entry = {tag, found ? reinterpret_cast<char*>(found) - reinterpret_cast<char*>(this)
                        : ComponentType::none};
  }
  if (entry.offset == ComponentType::none) return nullptr;
  return reinterpret_cast<T*>(reinterpret_cast<char*>(this) + entry.offset);
}

template <class T>
ComponentType ComponentType::Describe() {
  ComponentType type;
  type.cppType = &typeid(T);
  if constexpr (std::is_default_constructible_v<T>) {
    type.make = []() -> Component* { return new T; };
  }
  // A hook that the class doesn't override still has the base's own type.
  type.hooks = {!std::is_same_v<decltype(&T::EachFrame), decltype(&Component::EachFrame)>,
                !std::is_same_v<decltype(&T::MotionFrame), decltype(&Component::MotionFrame)>,
                !std::is_same_v<decltype(&T::AfterFrame), decltype(&Component::AfterFrame)>};
  return type;
}

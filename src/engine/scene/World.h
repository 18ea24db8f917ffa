#pragma once

#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

#include "engine/scene/Object.h"

/// The frame's two clocks, in seconds since the world began. What is seen goes by the game's: after
/// a long frame, or an absence, it goes on where it was. Countdowns and fingers go by the real one.
struct FrameTime {
  Seconds now = 0;            ///< the game's own time: it stands still while `scale` is 0
  Seconds delta = 0;          ///< the length of this frame in the game's time
  Seconds unscaledDelta = 0;  ///< the same for what moves on while `scale` is 0
  Seconds realNow = 0;        ///< the player's watch: no frame, no absence holds it up
  double scale = 1;
  uint64_t frame = 0;
};

/// When the engine's own players get their turn in a frame.
enum class Phase { Input, Motion, Layout, Draw };

/// A part of the engine that works once a frame for a whole world: pointer routing, tweens, layout,
/// drawing. Each world makes its own of every registered system.
class System {
 public:
  virtual ~System() = default;
  virtual void Step(World& world) = 0;
};

/// All objects, and the frame that moves them. The client has one; a test makes its own and steps
/// it by hand. The order of a frame: pointer events, results from other threads, `Started`,
/// `EachFrame`, tasks, tweens and other players, `AfterFrame`, layout, drawing, tasks that wait for
/// the frame's end, destruction.
class World {
 public:
  World();
  ~World();
  World(const World&) = delete;
  World& operator=(const World&) = delete;

  /// The one that runs now, or was made last.
  static World& Current();
  /// Another one, without becoming the current one.
  static std::unique_ptr<World> MakeAside();

  /// One frame, in which the game goes on by `delta`. What has passed besides since the last one
  /// was `missed`.
  void Step(Seconds delta, Seconds missed = 0);

  const FrameTime& Time() const { return _time; }
  void SetTimeScale(double scale) { _time.scale = scale; }

  /// The objects without a parent, in order.
  ChildList Roots() const { return ChildList(_roots); }

  /// Among all objects of the loaded scenes.
  template <class T>
  T* Find(Search search = Search::Active) const;
  template <class T>
  std::vector<T*> FindAll(Search search = Search::Active) const;
  Object* FindByName(std::string_view name) const;

  /// Settles all layouts and tells components of new sizes, which may change more: what the frame
  /// does before drawing.
  void LayoutNow();

  /// What happens to the application, told to every component that was created.
  void Pause(bool paused);
  void Focus(bool focused);
  void LowMemory();
  void Quit();
  bool IsQuitting() const { return _quitting; }

  /// Rises when the tree or what is active in it has changed: what is derived from the drawing
  /// order is due for renewal.
  uint32_t OrderRevision() const { return _orderRevision; }
  /// Rises when a rectangle has changed its place or its size.
  uint32_t GeometryRevision() const { return _geometryRevision; }
  void OrderChanged() { ++_orderRevision; }

  template <class S>
  S& GetSystem() const;

  /// See `REGISTER_SYSTEM`. Of one phase, the lower order comes first.
  static bool RegisterSystem(Phase phase, int order, const void* tag,
                             std::unique_ptr<System> (*make)());

 private:
  friend class Object;
  friend class Component;
  friend class Rect;
  friend class TemplateShelf;

  struct SystemEntry {
    Phase phase;
    const void* tag;
    std::unique_ptr<System> system;
  };

  void RunSystems(Phase phase);
  void RunStarted();
  void RunHook(FrameHook which, void (Component::*hook)());
  void RunTasks(bool endOfFrame);
  void RunDestruction();
  void AnnounceSizes();
  void EnterFrame(Component& component);
  void LeaveFrame(Component& component);
  ChildList::List& RootsToChange();
  void RectWasSpoiled(Rect& rect) {
    _spoiledRects.push_back(rect);
    ++_geometryRevision;
  }
  template <class Call>
  void Tell(Call&& call);

  FrameTime _time;
  bool _quitting = false;
  std::shared_ptr<ChildList::List> _roots;
  uint32_t _orderRevision = 1;
  uint32_t _geometryRevision = 1;
  std::vector<SystemEntry> _systems;
  std::vector<Component*> _hooked[size_t(FrameHook::Count)];
  std::vector<Ref<Component>> _unstarted;
  std::vector<std::shared_ptr<TaskRun>> _tasks;
  std::vector<Ref<Object>> _doomedObjects;
  std::vector<Ref<Component>> _doomedComponents;
  std::vector<Ref<Rect>> _spoiledRects;  // each may have a new size
  bool _inLayout = false;
};

#define REGISTER_SYSTEM(Type, phase, order)               \
  static const bool registered##Type =                    \
      World::RegisterSystem(phase, order, &typeTag<Type>, \
                            []() -> std::unique_ptr<System> { return std::make_unique<Type>(); })

template <class T>
T* World::Find(Search search) const {
  for (Object* root : *_roots) {
    if (root->IsLeaving()) continue;
    if (T* found = root->Find<T>(search)) return found;
  }
  return nullptr;
}

template <class T>
std::vector<T*> World::FindAll(Search search) const {
  std::vector<T*> all;
  for (Object* root : *_roots) {
    if (root->IsLeaving()) continue;
    for (T* one : root->FindAll<T>(search)) all.push_back(one);
  }
  return all;
}

template <class S>
S& World::GetSystem() const {
  for (const SystemEntry& entry : _systems) {
    if (entry.tag == &typeTag<S>) return static_cast<S&>(*entry.system);
  }
  throw std::logic_error("a system was asked for that is not registered");
}

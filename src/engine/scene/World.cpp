/*
 * Drives the frames of a scene: Step advances the clock and then runs systems, component hooks,
 * tasks, layout, drawing and destruction in a fixed order. Components come in through EnterFrame,
 * which lists them for `Started` and for the hooks their type has, and go out through LeaveFrame.
 * Spoiled rectangles and doomed objects are collected in lists and dealt with at set points, so
 * hooks can ask for changes while a loop is running. Systems must be registered before a world is
 * made, because the constructor reads the list once.
 */
#include "engine/scene/World.h"

#include "engine/Future.h"
#include "engine/Log.h"
#include "engine/scene/Guard.h"

namespace {
struct SystemMaker {
  Phase phase;
  int order;
  const void* tag;
  std::unique_ptr<System> (*make)();
};

// Made at the first call, so registering works while other files' static variables are still being
// set up, in whatever order that happens.
std::vector<SystemMaker>& SystemMakers() {
  static std::vector<SystemMaker> makers;
  return makers;
}

World* current = nullptr;
}  // namespace

bool World::RegisterSystem(Phase phase, int order, const void* tag,
                           std::unique_ptr<System> (*make)()) {
  SystemMakers().push_back({phase, order, tag, make});
  return true;
}

World& World::Current() {
  if (!current) throw std::logic_error("there is no world");
  return *current;
}

// The constructor makes the new world the current one, so the previous one is put back afterwards.
std::unique_ptr<World> World::MakeAside() {
  World* before = current;
  auto world = std::make_unique<World>();
  current = before;
  return world;
}

World::World() : _roots(std::make_shared<ChildList::List>()) {
  current = this;
  std::vector<SystemMaker> makers = SystemMakers();
  // Systems with equal phase and order keep the order in which they were registered. Only the copy
  // is sorted.
  std::stable_sort(makers.begin(), makers.end(), [](const SystemMaker& a, const SystemMaker& b) {
    return std::pair(a.phase, a.order) < std::pair(b.phase, b.order);
  });
  for (const SystemMaker& maker : makers) {
    _systems.push_back({maker.phase, maker.tag, maker.make()});
  }
}

World::~World() {
  // Hooks that run during the teardown can still ask for the current world and get this one.
  current = this;
  // What a hook creates on the way out goes too; a chain without end is cut off.
  for (int round = 0; round < 8 && !_roots->empty(); ++round) {
    for (Object* root : Roots()) root->Destroy();
    RunDestruction();
  }
  current = nullptr;
}

// If someone else holds the list, perhaps in the middle of a loop, the change goes into a fresh
// copy and theirs stays as it was.
ChildList::List& World::RootsToChange() {
  if (_roots.use_count() > 1) _roots = std::make_shared<ChildList::List>(*_roots);
  OrderChanged();
  return *_roots;
}

// Searches depth first, a root before what is below it and before the next root. Roots that are
// leaving are skipped with all they contain.
Object* World::FindByName(std::string_view name) const {
  for (Object* root : Roots()) {
    if (root->_leaving) continue;
    if (root->_name == name) return root;
    if (Object* found = root->FindByName(name)) return found;
  }
  return nullptr;
}

void World::Step(Seconds delta, Seconds missed) {
  current = this;
  ++_time.frame;
  _time.unscaledDelta = delta;
  // Missed time counts only for the real clock. With a delta of 0.02, 0.5 missed and a scale of
  // 0.5, `realNow` grows by 0.52 but `now` only by 0.01.
  _time.realNow += delta + missed;
  _time.delta = delta * _time.scale;
  _time.now += _time.delta;

  RunSystems(Phase::Input);
  MainThread::Run();
  // Has to come before EachFrame, since RunHook passes over components that haven't started.
  RunStarted();
  RunHook(FrameHook::EachFrame, &Component::EachFrame);
  RunTasks(false);
  RunSystems(Phase::Motion);
  RunHook(FrameHook::MotionFrame, &Component::MotionFrame);
  // What was made in this frame takes part in its end: it is drawn as it should be the first time.
  RunStarted();
  RunHook(FrameHook::AfterFrame, &Component::AfterFrame);
  LayoutNow();
  RunSystems(Phase::Draw);
  RunTasks(true);
  RunDestruction();
}

void World::LayoutNow() {
  // Asked from within: the round under way goes on with what is new.
  if (std::exchange(_inLayout, true)) return;
  // A new size may ask for another layout; what still changes after three rounds waits a frame.
  for (int round = 0; round < 3; ++round) {
    RunSystems(Phase::Layout);
    if (_spoiledRects.empty()) break;
    AnnounceSizes();
  }
  _inLayout = false;
}

void World::RunSystems(Phase phase) {
  for (const SystemEntry& entry : _systems) {
    if (entry.phase != phase) continue;
    Guarded(nullptr, "a step of the engine", [&] { entry.system->Step(*this); });
  }
}

void World::RunStarted() {
  // Whoever starts asks for services, and there are no new ones any more.
  if (_quitting) return;
  // Counts by index and asks for the size each time, because `Started` may add components to this
  // list; they start in the same pass.
  for (size_t i = 0; i < _unstarted.size(); ++i) {
    Component* component = _unstarted[i].Get();
    // Switched off meanwhile: it is listed again when it is switched on.
    if (!component || !component->_enabled || component->_started) continue;
    // Set before the call, so the component can't be started a second time from within its own
    // hook.
    component->_started = true;
    Guarded(component, "Started", [&] { component->Started(); });
  }
  _unstarted.clear();
}

void World::EnterFrame(Component& component) {
  if (!component._started) _unstarted.push_back(component);
  for (size_t hook = 0; hook < component._places.size(); ++hook) {
    if (!component._type->hooks[hook]) continue;
    // Remembers the position in each list, so LeaveFrame finds the entry without searching.
    component._places[hook] = int(_hooked[hook].size());
    _hooked[hook].push_back(&component);
  }
}

// Leaves a gap instead of erasing, since RunHook may be walking the list and the other positions
// must stay right. The component must have gone through EnterFrame.
void World::LeaveFrame(Component& component) {
  for (size_t hook = 0; hook < component._places.size(); ++hook) {
    if (component._type->hooks[hook]) _hooked[hook][size_t(component._places[hook])] = nullptr;
  }
}

void World::RunHook(FrameHook which, void (Component::*hook)()) {
  static constexpr const char* names[] = {"EachFrame", "MotionFrame", "AfterFrame"};
  std::vector<Component*>& list = _hooked[size_t(which)];
  // Whatever joins during the loop has its turn in the next frame, after `Started`.
  const size_t count = list.size();
  size_t kept = 0;
  bool gaps = false;
  for (size_t i = 0; i < count; ++i) {
    Component* component = list[i];
    if (!component) {
      gaps = true;
    } else if (component->_started) {
      try {
        (component->*hook)();
      } catch (const std::exception& error) {
        LogFailure(component, names[size_t(which)], error);
      }
    }
  }
  if (!gaps) return;
  // Closes the gaps once the loop is over: of A, null, C, the last moves to position 1 and its
  // place is updated to match. Components that joined during the loop are moved along too.
  for (Component* component : list) {
    if (!component) continue;
    component->_places[size_t(which)] = int(kept);
    list[kept++] = component;
  }
  list.resize(kept);
}

void World::RunTasks(bool endOfFrame) {
  bool ended = false;
  for (size_t i = 0, count = _tasks.size(); i < count; ++i) {
    // Holds its own share, because a step may add tasks and so move the list's memory. Tasks added
    // now wait for the next call, as the count is already fixed.
    const std::shared_ptr<TaskRun> run = _tasks[i];
    run->Step(endOfFrame);
    ended |= run->Ended();
  }
  if (ended) std::erase_if(_tasks, [](const auto& run) { return run->Ended(); });
}

void World::AnnounceSizes() {
  ++_geometryRevision;
  // Takes the list away first: what hooks spoil from here on lands in a new one, for the next
  // round.
  std::vector<Ref<Rect>> spoiled = std::exchange(_spoiledRects, {});
  for (const Ref<Rect>& ref : spoiled) {
    Rect* rect = ref.Get();
    if (!rect) continue;
    // Cleared even if the size turns out to be unchanged.
    rect->_listed = false;
    const Vec2 size = rect->Size();
    if (size == rect->_announcedSize) continue;
    rect->_announcedSize = size;
    Object& object = rect->GetObject();
    for (size_t i = 0; i < object._components.size(); ++i) {
      Component& component = *object._components[i];
      if (!component._enabled) continue;
      Guarded(&component, "RectChanged", [&] { component.RectChanged(); });
    }
  }
  if (!_spoiledRects.empty()) return;
  spoiled.clear();  // keeps its memory for the next frame
  _spoiledRects = std::move(spoiled);
}

void World::RunDestruction() {
  // Hooks may destroy more: that joins the next round, so that a frame leaves nothing behind.
  for (int round = 0; round < 8 && (!_doomedObjects.empty() || !_doomedComponents.empty());
       ++round) {
    for (const Ref<Component>& ref : std::exchange(_doomedComponents, {})) {
      // Components of a doomed object are left alone here, since they go with the object below.
      if (ref && !ref->_object->_doomed) ref->_object->Remove(*ref);
    }
    std::vector<Object*> doomed;
    for (const Ref<Object>& object : std::exchange(_doomedObjects, {})) {
      if (object) doomed.push_back(object.Get());
    }
    // Below another one that goes: it goes with that.
    std::erase_if(doomed, [](Object* object) {
      for (Object* above = object->_parent; above; above = above->_parent) {
        if (above->_doomed) return true;
      }
      return false;
    });
    // Each step is finished for all objects before the next begins. So when the first destroyed
    // hook runs, the others have begun leaving too, and none is freed while hooks are still to
    // run.
    for (Object* object : doomed) object->BeginLeaving();
    for (Object* object : doomed) object->UpdateActive();
    for (Object* object : doomed) object->RunDestroyedHooks();
    for (Object* object : doomed) {
      object->Detach();
      object->Free();
    }
  }
}

template <class Call>
void World::Tell(Call&& call) {
  for (Component* component : FindAll<Component>(Search::All)) {
    // Components not yet created are passed over, so an application hook isn't their first call.
    if (component->_created) Guarded(component, "an application hook", [&] { call(*component); });
  }
}

void World::Pause(bool paused) {
  Tell([=](Component& component) { component.Paused(paused); });
}
void World::Focus(bool focused) {
  Tell([=](Component& component) { component.Focused(focused); });
}
void World::LowMemory() {
  Tell([](Component& component) { component.LowMemory(); });
}
void World::Quit() {
  // Set before the hooks are told, so whatever they make is no longer started.
  _quitting = true;
  Tell([](Component& component) { component.Quitting(); });
}

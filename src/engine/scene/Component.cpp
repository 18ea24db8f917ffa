/*
 * Does the work behind a component's leases, failure logs, switch, tasks and end. Switching is
 * handed to the object, which wakes or rests the component. A task's run is held by both the
 * component and the world, and destroying only enters the component in the world's list.
 */
#include "engine/scene/Component.h"

#include <boost/core/demangle.hpp>

#include "engine/Log.h"
#include "engine/scene/Event.h"
#include "engine/scene/Guard.h"
#include "engine/scene/Object.h"
#include "engine/scene/World.h"

Lease::Lease(Component& owner)
    : _owner(owner), _enabledPeriod(owner._insideEnabled ? owner._enabledPeriod : 0) {}

bool Lease::Valid() const {
  const Component* owner = _owner.Get();
  // Period 0 ties the lease to the owner's life alone; one taken in period 3 ends once the owner's
  // number differs.
  return owner && (_enabledPeriod == 0 || _enabledPeriod == owner->_enabledPeriod);
}

void LogFailure(const Component* owner, const char* what, const std::exception& error) {
  if (!owner) return LogError("{} failed: {}", what, error.what());
  std::string path = owner->GetObject().Name();
  for (Object* above = owner->GetObject().Parent(); above; above = above->Parent()) {
    path = above->Name() + "/" + path;
  }
  LogError("{} of {} on {} failed: {}", what, boost::core::demangle(typeid(*owner).name()), path,
           error.what());
}

void LogListenerFailure(const Lease& lease, const std::exception& error) {
  LogFailure(lease.Owner().Get(), "a listener", error);
}

Rect& Component::GetRect() const {
  return _object->GetRect();
}
World& Component::GetWorld() const {
  return _object->GetWorld();
}

void Component::SetEnabled(bool enabled) {
  if (_switchedOn == enabled) return;
  _switchedOn = enabled;
  if (enabled) {
    _object->WakeComponent(*this);
  } else {
    _object->RestComponent(*this);
  }
}

TaskHandle Component::Run(Task task) {
  if (!_object->IsActiveInHierarchy()) return {};
  auto run = std::make_shared<TaskRun>(*this, std::move(task));
  std::erase_if(_tasks, [](const auto& each) { return each->Ended(); });
  // Listed before it starts, so that a first step that calls StopTasks finds its own run.
  _tasks.push_back(run);
  GetWorld()._tasks.push_back(run);
  run->Start();
  return TaskHandle(std::move(run));
}

void Component::StopTasks() {
  // The list is emptied first, so stopping a run can't change the one being walked.
  for (const auto& run : std::exchange(_tasks, {})) run->Stop();
}

void Component::Destroy() {
  if (std::exchange(_doomed, true)) return;
  GetWorld()._doomedComponents.push_back(*this);
}

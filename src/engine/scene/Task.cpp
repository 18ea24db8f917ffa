#include "engine/scene/Task.h"

#include "engine/scene/Guard.h"
#include "engine/scene/World.h"

bool TaskHandle::Running() const {
  return _run && !_run->Ended();
}

void TaskHandle::Stop() {
  if (_run) _run->Stop();
}

void TaskRun::Start() {
  _current = _task._handle;
  _current.promise()._run = this;
  Resume();
}

void TaskRun::Stop() {
  _ended = true;
  // While it runs its frame is in use: `Resume` clears it away after the step.
  if (!_running) _task = Task(nullptr);
}

void TaskRun::Resume() {
  _running = true;
  _current.resume();
  _running = false;
  if (!_current) _ended = true;
  if (_ended) _task = Task(nullptr);
}

void TaskRun::Step(bool endOfFrame) {
  if (_ended || _running) return;
  if (!_runner) return Stop();
  const Task::Handle before = _current;
  DropDeadOwners();
  if (_ended) return;
  if (_current == before) {
    if (_wait->AtEndOfFrame() != endOfFrame) return;
    bool over = false;
    // A condition that throws would throw each frame.
    Guarded(_runner.Get(), "what a task waits for", [&] { over = _wait->Over(); });
    if (!over || _ended) return;
  }
  Resume();
}

void TaskRun::DropDeadOwners() {
  for (Task::Handle each = _current; each; each = each.promise()._caller) {
    if (!each.promise()._owner) _current = each.promise()._caller;
  }
  if (!_current) Stop();
}

void Task::promise_type::unhandled_exception() {
  try {
    throw;
  } catch (const std::exception& error) {
    LogFailure(_owner.Get(), "a task", error);
  }
}

std::coroutine_handle<> Task::promise_type::Enter(Handle task) {
  if (RunEnded()) return std::noop_coroutine();
  // Its component died before its turn came.
  if (!task.promise()._owner) return Handle::from_promise(*this);
  task.promise()._run = _run;
  task.promise()._caller = Handle::from_promise(*this);
  _run->_current = task;
  return task;
}

std::coroutine_handle<> Task::promise_type::ReturnToCaller() {
  _run->_current = _caller;
  if (!_caller || RunEnded()) return std::noop_coroutine();
  return _caller;
}

NextFrame::NextFrame() : _frame(World::Current().Time().frame) {}

bool NextFrame::Over() {
  return World::Current().Time().frame != _frame;
}

Pause::Pause(Seconds length, Clock clock) : _frame(World::Current().Time().frame), _clock(clock) {
  const FrameTime& time = World::Current().Time();
  _end = length + (clock == Clock::Game ? time.now : time.realNow);
}

bool Pause::Over() {
  const FrameTime& time = World::Current().Time();
  if (time.frame == _frame) return false;
  // While the app is away only the clock goes on: there is no next step before the player is back.
  return _clock == Clock::Game ? time.now >= _end : time.unscaledDelta > 0 && time.realNow >= _end;
}

/*
 * Runs queued tasks one after another in a single coroutine. EnqueueSequence files a task under
 * its tag and starts RunSequences if the map was empty; that loop drains the lowest tag's queue,
 * erases its entry and ends when no entry is left.
 */
#include "core/scenes/SequenceManager.h"

#include "core/GameEventDispatcher.h"
#include "engine/Log.h"
#include "engine/reflect/EnumName.h"
#include "engine/reflect/Register.h"
#include "protocol/session/ConnectionEvents.h"

REGISTER_ENUM(SequenceTag, None, CardRewards, ResearchRoadRewards, ProRewards, CardPackOpen);

void SequenceManager::Initialize() {
  Listen(&SequenceManager::OnPlayerLogOut);
}

void SequenceManager::EnqueueSequence(Task sequence, SequenceTag tag) {
  const bool isIdle = sequenceQueues.empty();
  const bool isKnown = sequenceQueues.contains(tag);
  LogInfo("[SequenceManager] {} sequence. tag={}", isKnown ? "enqueue" : "add", EnumName(tag));
  sequenceQueues[tag].push_back(std::move(sequence));
  if (!isIdle) return;
  LogInfo("[SequenceManager] start coroutine");
  _runner = Run(RunSequences());
}

bool SequenceManager::IsWaiting(SequenceTag tag) const {
  const auto queue = sequenceQueues.find(tag);
  return queue != sequenceQueues.end() && !queue->second.empty();
}

Task SequenceManager::RunSequences() {
  while (!sequenceQueues.empty()) {
    // The iterator stays valid across the waits: adding to a std::map doesn't disturb it, and a
    // drained queue keeps its entry until the erase below.
    const auto current = sequenceQueues.begin();
    while (!current->second.empty()) {
      Task next = std::move(current->second.front());
      current->second.pop_front();
      LogInfo("[SequenceManager] dequeue sequence");
      co_await std::move(next);
      LogInfo("[SequenceManager] finish sequence");
      DispatchEvent(SequenceEnded{});
    }
    sequenceQueues.erase(current);
  }
  LogInfo("[SequenceManager] finish coroutine");
}

void SequenceManager::OnPlayerLogOut(const PlayerLogOut&) {
  // The runner stops first, as it holds an iterator into the map that is cleared next.
  _runner.Stop();
  sequenceQueues.clear();
  LogInfo("[SequenceManager] reset");
}

#pragma once

#include <deque>
#include <map>

#include "core/ServiceLocator.h"

struct PlayerLogOut;

/// Whose turn comes first: the lower one.
enum class SequenceTag { None, CardRewards, ResearchRoadRewards, ProRewards, CardPackOpen };

/// A presentation is over. What has been raised above it would lie on what the player sees now.
struct SequenceEnded {};

/// Long presentations of rewards and level-ups, one at a time:
///
///     GetService<SequenceManager>()->EnqueueSequence(ShowRewards(), SequenceTag::CardRewards);
///
/// All that wait under one tag are shown before another tag has its turn. The next one begins when
/// a presentation has ended, even when it failed or its screen is gone. Logging out drops them all.
class SequenceManager : public Component, public IContainerService {
 public:
  void Initialize() override;
  void EnqueueSequence(Task sequence, SequenceTag tag);
  bool IsRunning() const { return !sequenceQueues.empty(); }
  /// Whether any under this tag hasn't begun yet.
  bool IsWaiting(SequenceTag tag) const;

 private:
  Task RunSequences();
  void OnPlayerLogOut(const PlayerLogOut& event);

  /// A tag has its entry until the last of its sequences has ended.
  std::map<SequenceTag, std::deque<Task>> sequenceQueues;
  TaskHandle _runner;
};

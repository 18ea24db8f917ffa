#pragma once

#include <functional>
#include <vector>

#include "engine/scene/Component.h"
#include "engine/scene/Task.h"

class CardDataSubject;
class CardSlot;

/// Buttons that make something happen to every friend on the board, as if the server had said so.
class CardAnimTester : public Component {
 public:
  void SetSlotList(std::vector<Ref<CardSlot>> slots) { _slots = std::move(slots); }
  /// `rebuild` puts the friends back, some seconds after the last was destroyed or removed.
  void SetActions(std::function<void(CardDataSubject&)> animateSpawn,
                  std::function<void()> rebuild);

  void SendSpawn();
  void SendHealthLoss();
  void SendHealthGain();
  void SendActivate();
  void SendAbility();
  void SendBloom();
  void SendWin();
  void SendLose();
  void SendTap();
  void SendDestroy();
  void SendRemove();
  void Glitch();
  void Fracture();
  void Hack();

 private:
  std::vector<Ref<CardDataSubject>> VisibleTrackCards() const;
  /// To those who show it at once, and to those who take this long over it.
  template <class T>
  void Tell(const T& command, int durationMs = 0);
  void RebuildAfterDelay();
  Task Rebuild();

  std::vector<Ref<CardSlot>> _slots;
  std::function<void(CardDataSubject&)> _animateSpawnAction;
  std::function<void()> _rebuildAction;
  TaskHandle _rebuildWait;

  BOOST_DESCRIBE_CLASS(CardAnimTester, (Component),
                       (SendSpawn, SendHealthLoss, SendHealthGain, SendActivate, SendAbility,
                        SendBloom, SendWin, SendLose, SendTap, SendDestroy, SendRemove, Glitch,
                        Fracture, Hack),
                       (), ())
};

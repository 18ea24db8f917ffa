#pragma once

#include "core/ServiceLocator.h"

struct SetPlayerTurnCommand;

/// Knows the number of the turn, which every move of the player carries: one that comes too late
/// doesn't count. It belongs to the match's scene, so each match begins with a new one.
class TurnTracker : public Component, public IContainerService, public NonAddableContainerService {
 public:
  void Created() override;
  void Disabled() override;

  int TurnIndex = -1;

 private:
  void OnSetPlayerTurnCommand(const SetPlayerTurnCommand& command);

  BOOST_DESCRIBE_CLASS(TurnTracker, (Component), (), (), ())
};

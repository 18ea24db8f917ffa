#pragma once

#include "core/ServiceLocator.h"

struct GameOverCommandV2;
struct SetPlayerTurnCommand;

/// Knows the number of the turn, which every move of the player carries: one that comes too late
/// doesn't count. A match that is over is in nobody's turn, which it tells all who show the phases.
/// It belongs to the match's scene, so each match begins with a new one.
class TurnTracker : public Component, public IContainerService, public NonAddableContainerService {
 public:
  void Created() override;
  void Disabled() override;

  int TurnIndex = -1;

 private:
  void OnSetPlayerTurnCommand(const SetPlayerTurnCommand& command);
  void OnGameOver(const GameOverCommandV2& command);

  BOOST_DESCRIBE_CLASS(TurnTracker, (Component), (), (), ())
};

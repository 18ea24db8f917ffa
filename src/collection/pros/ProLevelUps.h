#pragma once

#include "core/ServiceLocator.h"

struct CardClassLeveled;
struct PlayerLogOut;

/// Once the player is in the main menu, opens one `ScreenProLevelUp` for each level that a pro has
/// reached.
class ProLevelUps : public Component, public IContainerService {
 public:
  void Initialize() override;

 private:
  void OnClassLeveled(const CardClassLeveled& event);
  void OnLogOut(const PlayerLogOut&) { StopTasks(); }
  Task Present(CardClassLeveled risen);
};

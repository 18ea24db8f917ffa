#pragma once

#include "core/ServiceLocator.h"

struct CardClassLeveled;
struct CardLeveled;
struct PlayerLogOut;

/// Celebrates each level that a card or a pro has reached, wherever the player is in the main menu;
/// elsewhere it waits until he is there.
class LevelUps : public Component, public IContainerService {
 public:
  void Initialize() override;

 private:
  void OnCardLeveled(const CardLeveled& event);
  void OnClassLeveled(const CardClassLeveled& event);
  void OnLogOut(const PlayerLogOut&) { StopTasks(); }
  bool IsMenuReady() const;
  Task PresentCard(CardLeveled risen);
  Task PresentPro(CardClassLeveled risen);
};

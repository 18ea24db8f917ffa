#pragma once

#include "core/ServiceLocator.h"

struct CardClassLeveled;
struct CardLeveled;
struct PlayerLogOut;

/// Celebrates levels. Those of cards where cards are looked after: on the pages of the collection
/// and the shop, and in the arcade; or later, if a match has called the player away from there.
/// Those of pros wait until he is in the main menu.
class LevelUps : public Component, public IContainerService {
 public:
  void Initialize() override;

 private:
  void OnCardLeveled(const CardLeveled& risen);
  void OnClassLeveled(const CardClassLeveled& event);
  void OnLogOut(const PlayerLogOut&) { StopTasks(); }
  Task PresentPro(CardClassLeveled risen);
};

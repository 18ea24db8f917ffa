/*
 * Turns a rise in class level into level-up screens. Each `CardClassLeveled` starts a task of its
 * own, which waits for the main menu and then goes through the levels of the class's pro; logging
 * out stops the tasks that still wait.
 */
#include "collection/pros/ProLevelUps.h"

#include "collection/pros/ScreenProLevelUp.h"
#include "core/scenes/ScreenManager.h"
#include "data/cards/CardEvents.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "engine/Log.h"
#include "menu/MainMenu.h"
#include "protocol/session/ConnectionEvents.h"

void ProLevelUps::Initialize() {
  Listen(&ProLevelUps::OnClassLeveled);
  Listen(&ProLevelUps::OnLogOut);
}

void ProLevelUps::OnClassLeveled(const CardClassLeveled& event) {
  Run(Present(event));
}

// Takes the event by value, because the task runs on after the listener's reference has ended.
Task ProLevelUps::Present(CardClassLeveled risen) {
  co_await Until([this] {
    const auto* menu = GetObject().Root().Find<MainMenu>();
    return menu && menu->IsReady();
  });
  const auto* pros = GetService<ProfessionalDatabaseService>();
  const ProfessionalDbRecord pro = pros->GetProForClass(risen.CardClass);
  for (const ProfessionalLevel& each : pros->GetLevels(pro.id)) {
    // From 3 to 5, the levels that require 4 and 5 pass; the one that requires 3 was reached
    // before.
    if (each.ClassLevelRequired <= risen.LevelBefore || each.ClassLevelRequired > risen.Level)
      continue;
    // Each has a screen of its own: the end of a presentation destroys it.
    GetService<ScreenManager>()->Get<ScreenProLevelUp>(
        [pro, risen](ScreenProLevelUp& screen) { screen.Initialize(pro, risen.Level); },
        {.Registered = false,
         .OnFailed = [pro] { LogWarning("the level-up of {} isn't shown", pro.Name); }});
  }
}

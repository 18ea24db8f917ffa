#include "menu/LevelUps.h"

#include "collection/details/CardLevelUpScreens.h"
#include "collection/pros/ScreenProLevelUp.h"
#include "core/scenes/ScreenManager.h"
#include "core/scenes/SequenceManager.h"
#include "data/cards/CardEvents.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "data/rewards/Celebrate.h"
#include "engine/Log.h"
#include "menu/MainMenu.h"
#include "modes/bytezone/ByteZoneScreen.h"
#include "net/Ask.h"
#include "protocol/session/ConnectionEvents.h"
#include "ui/ways/GoTo.h"

void LevelUps::Initialize() {
  Listen(&LevelUps::OnCardLeveled);
  Listen(&LevelUps::OnClassLeveled);
  Listen(&LevelUps::OnLogOut);
}

void LevelUps::OnCardLeveled(const CardLeveled& risen) {
  auto* screens = GetService<ScreenManager>();
  bool isThere = screens->TryGet<ByteZoneScreen>();
  screens->TryGet<IMainMenu>([&](IMainMenu& menu) {
    isThere |= menu.IsOn(MenuPage::Collection) || menu.IsOn(MenuPage::Shop);
  });
  if (!isThere && IsStillThere(*this)) return;
  // A match may have called him away before the answer came.
  Celebrate(*this, [risen, screens] {
    screens->Get<ScreenRewardsCollectedCard>(
        [risen](ScreenRewardsCollectedCard& screen) { screen.PlayCardLevelUpSequence(risen); },
        {.OnFailed = [risen] { LogWarning("the level-up of card {} isn't shown", risen.CardId); }});
  });
}

void LevelUps::OnClassLeveled(const CardClassLeveled& event) {
  Run(PresentPro(event));
}

Task LevelUps::PresentPro(CardClassLeveled risen) {
  // The card's own celebration opens first. What waited behind it would go with the menu, should a
  // match call him away.
  co_await GetService<ScreenManager>()->Covered();
  co_await Until([this, sequences = GetService<SequenceManager>()] {
    const auto* menu = GetObject().Root().Find<MainMenu>();
    return menu && menu->IsReady() && !sequences->IsRunning();
  });
  const auto* pros = GetService<ProfessionalDatabaseService>();
  const ProfessionalDbRecord pro = pros->GetProForClass(risen.CardClass);
  for (const ProfessionalLevel& each : pros->GetLevels(pro.id)) {
    if (each.ClassLevelRequired <= risen.LevelBefore || each.ClassLevelRequired > risen.Level)
      continue;
    Celebrate(*this, [pro, risen, screens = GetService<ScreenManager>()] {
      // Each has a screen of its own: the end of a presentation destroys it.
      screens->Get<ScreenProLevelUp>(
          [pro, risen](ScreenProLevelUp& screen) { screen.Initialize(pro, risen.Level); },
          {.Registered = false,
           .OnFailed = [pro] { LogWarning("the level-up of {} isn't shown", pro.Name); }});
    });
  }
}

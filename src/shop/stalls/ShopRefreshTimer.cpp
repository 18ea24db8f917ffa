/*
 * Restarts a single countdown whenever the component is enabled or the inventory changes; the task
 * rewrites the text and sleeps until it would read differently.
 */
#include "shop/stalls/ShopRefreshTimer.h"

#include "core/DateTimeExtensions.h"
#include "core/ListenToAny.h"
#include "data/shop/ShopDatabaseService.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Text.h"

REGISTER_COMPONENT(ShopRefreshTimer);

void ShopRefreshTimer::Enabled() {
  if (!_refreshText) _refreshText = Get<Text>();
  ListenToAny<CosmeticShopInventoryUpdated>(*this, &ShopRefreshTimer::Restart);
  Restart();
}

void ShopRefreshTimer::Restart() {
  StopTasks();
  _refreshText->SetText("");
  const auto& inventory = GetService<ShopDatabaseService>()->InventoryCardCosmetics();
  const DateTime refresh = inventory ? inventory->GetClosestRefreshTimeUtc() : DateTime::Max();
  if (refresh != DateTime::Max()) Run(CountDown(refresh));
}

Task ShopRefreshTimer::CountDown(DateTime refresh) {
  while (refresh > DateTime::UtcNow()) {
    _refreshText->Say("Shop refreshes in {0}",
                      {DateTimeExtensions::ToTimeRemainingString(refresh, true)});
    // Until just after the text has changed. By the clock, which goes on while the game sleeps.
    const TimeSpan left = refresh - DateTime::UtcNow();
    // With hours left, the wait ends just past the full hour: 3h 20m 15s waits 1216 s and wakes at
    // 2h 59m 59s. Below an hour it ends just past the full minute: 20m 15s waits 16 s. In the last
    // minute it passes the refresh itself, and the loop ends.
    const int seconds = (left.Hours() > 0 ? left.Minutes() * 60 : 0) + left.Seconds() + 1;
    const DateTime next = DateTime::UtcNow() + TimeSpan::FromSeconds(seconds);
    co_await Until([next] { return DateTime::UtcNow() >= next; });
  }
  _refreshText->SetText("Refreshing shop");
}

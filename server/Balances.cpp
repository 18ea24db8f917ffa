/*
 * Keeps one PlayerBalanceResponse for each currency in the player's record, under the currency's
 * enum name. Pay checks the price and then books it through Earn as a negative amount, so Earn
 * alone writes balances here, and a gain in it can open features.
 */
#include "server/Balances.h"

#include "engine/reflect/EnumName.h"
#include "protocol/players/FeatureCommands.h"
#include "protocol/shop/Balances.h"
#include "protocol/shop/Currency.h"
#include "server/Player.h"

namespace server {
namespace {
/// Some features open for good once he holds a certain amount of a currency.
void UnlockWhatHeCanAfford(Player& player, Currency currency) {
  for (const auto& [feature, needs] :
       player.Get<GetCurrencyUnlockFeaturesResponse>().CurrencyUnlocks) {
    // Earn has stored the new balance by now, so what was just earned counts.
    if (ParseCurrency(needs.Currency) != currency || Balance(player, currency) < needs.Amount)
      continue;
    auto open = player.Get<GetFeatureUnlocksResponse>();
    if (std::ranges::count(open.Features, feature) > 0) continue;
    open.Features.push_back(feature);
    player.Set(open);
    player.Send(open);
  }
}
}  // namespace

int32_t Balance(const Player& player, Currency currency) {
  if (!HasBalance(currency)) return 0;
  return player.Get<PlayerBalanceResponse>(EnumName(currency)).Balance;
}

void Earn(Player& player, Currency currency, int32_t amount) {
  if (!HasBalance(currency)) return;
  const std::string name = EnumName(currency);
  // Added in 64 bits: 2147483000 + 1000 doesn't fit an int32_t, and ends at INT32_MAX. A loss
  // above the balance ends at 0.
  const int64_t sum = int64_t(Balance(player, currency)) + amount;
  player.Set(PlayerBalanceResponse{.Currency = name,
                                   .Balance = int32_t(std::clamp<int64_t>(sum, 0, INT32_MAX))},
             name);
  if (amount > 0) UnlockWhatHeCanAfford(player, currency);
}

bool Pay(Player& player, Currency currency, int32_t price) {
  if (price < 0 || !HasBalance(currency) || Balance(player, currency) < price) {
    return false;
  }
  if (price > 0) Earn(player, currency, -price);
  return true;
}

}  // namespace server

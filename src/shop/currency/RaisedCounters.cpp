#include "shop/currency/RaisedCounters.h"

#include "core/GameEventDispatcher.h"
#include "engine/reflect/Register.h"
#include "protocol/shop/CurrencyWidgets.h"

REGISTER_COMPONENT(RaisedCounters);

void RaisedCounters::Raise(std::vector<Currency> currencies) {
  if (currencies == _currencies) return;
  if (IsActiveAndEnabled()) Tell(false);
  _currencies = std::move(currencies);
  if (IsActiveAndEnabled()) Tell(true);
}

void RaisedCounters::Tell(bool above) {
  for (const Currency currency : _currencies) {
    DispatchEvent(
        ToggleCurrencyWidgetAboveUI{.IsAbove = above, .CurrencyType = currency, .Context = *this});
    if (!_sellsMore) continue;
    DispatchEvent(OverrideCurrencyWidgetPurchasableState{
        .CurrencyType = currency, .OverrideDefaultState = above, .IsPurchasable = above});
  }
}

/*
 * Lifts a list of the top bar's counters above the screen it sits on, and lowers them when it
 * goes. It holds no counter: `Tell` dispatches events for the listed currencies and gives itself
 * as their context, by which a counter later finds the raise to undo.
 */
#include "shop/currency/RaisedCounters.h"

#include "core/GameEventDispatcher.h"
#include "engine/reflect/Register.h"
#include "engine/ui/UiRoot.h"
#include "protocol/shop/CurrencyWidgets.h"
#include "ui/popups/PopUpScreen.h"

REGISTER_COMPONENT(RaisedCounters);

void RaisedCounters::Raise(std::vector<Currency> currencies) {
  if (currencies == _currencies) return;
  // `Tell` goes by `_currencies`, so the old ones are lowered before the list is replaced.
  if (IsActiveAndEnabled()) Tell(false);
  _currencies = std::move(currencies);
  if (IsActiveAndEnabled()) Tell(true);
}

void RaisedCounters::Enabled() {
  _order = OrderOfScreen();
  Tell(true);
}

void RaisedCounters::EachFrame() {
  // The screen may come forward while it is open.
  const int order = OrderOfScreen();
  if (std::exchange(_order, order) == order) return;
  // A counter takes its order when it is raised: if the screen goes from 3 to 7, this moves the
  // counter from 4 to 8.
  Tell(false);
  Tell(true);
}

int RaisedCounters::OrderOfScreen() const {
  const UiRoot* root = UiRoot::Of(GetObject());
  return root ? root->Order() : 0;
}

void RaisedCounters::Tell(bool above) {
  // What a buy button opens would lie under a pop-up.
  const std::optional<bool> sellsMore = Get<PopUp>() ? false : _sellsMore;
  for (const Currency currency : _currencies) {
    DispatchEvent(
        ToggleCurrencyWidgetAboveUI{.IsAbove = above, .CurrencyType = currency, .Context = *this});
    if (!sellsMore) continue;
    DispatchEvent(OverrideCurrencyWidgetPurchasableState{
        .CurrencyType = currency, .OverrideDefaultState = above, .IsPurchasable = *sellsMore});
  }
}

/*
 * Compares costs with balances, and leads a player who has too little to the exchange, directly or
 * by way of a popup. ShowDivudaExchange finds the screen's type by its name and has the
 * ScreenManager load it. _isOpeningExchange marks the time of loading and is cleared on arrival or
 * failure; _exchange then holds the screen until it closes.
 */
#include "shop/currency/PurchaseService.h"

#include "core/ShowPopup.h"
#include "core/scenes/ScreenManager.h"
#include "data/currency/CurrencyService.h"
#include "engine/Log.h"
#include "engine/ui/UiRoot.h"

bool PurchaseService::CanAffordPurchase(Currency currency, uint32_t cost) const {
  // Both sides are widened, since as uint32_t a balance of -1 would be 4294967295 and pay for
  // anything.
  return int64_t(GetService<CurrencyService>()->GetCurrencyBalance(currency)) >= int64_t(cost);
}

void PurchaseService::ShowDefaultNotEnoughPopUp(std::string_view currency, int32_t cost) {
  ShowDefaultNotEnoughPopUp(CurrencyService::ParseCurrency(currency), cost);
}

void PurchaseService::ShowDefaultNotEnoughPopUp(Currency currency, int32_t cost) {
  if (currency == Currency::Unknown) return;
  // What isn't known counts as nothing.
  const int32_t missing =
      cost - std::max(GetService<CurrencyService>()->GetCurrencyBalance(currency), 0);
  // With a balance of 30 and a cost of 100, the exchange is opened for the missing 70.
  const auto getSome = [this, currency, missing](PopUp&) {
    ShowDivudaExchange({currency, missing});
  };
  ShowPopup(*this, "",
            {.BodyText = fmt::format("You don't have enough <style={}></style>!",
                                     CurrencyService::GetIconNameStyleFromCurrency(currency)),
             .ButtonTexts = {"Close", "Get Some"},
             .ColorScheme = PopupData::ColorSchemeOptions::CurrencyShop,
             .ButtonActions = {[](PopUp&) {}, getSome}});
}

void PurchaseService::ShowDivudaExchange(HighlightParams highlight, UiRoot* origin) {
  if (IsShowingExchange()) return;
  const ComponentType* type = ComponentType::Find("DivudaExchangePayload");
  if (!type) return LogError("[Shop] the exchange isn't shown: there is no DivudaExchangePayload");
  LogInfo("[Shop] --> opening the exchange");
  // Set before Get, because both of its callbacks clear it.
  _isOpeningExchange = true;
  GetService<ScreenManager>()->Get(
      *type,
      [this, highlight](Component& screen) {
        LogInfo("[Shop] <-- opening the exchange");
        _isOpeningExchange = false;
        auto* exchange = screen.As<IExchangeScreen>();
        if (!exchange) return LogError("[Shop] {} is no IExchangeScreen", screen.GetType().name);
        _exchange = screen;
        exchange->OnClose([this] { _exchange = nullptr; });
        exchange->Open(highlight.CurrencyType, highlight.CurrencyAmount);
      },
      {.OriginCanvas = origin, .OnFailed = [this] { _isOpeningExchange = false; }});
}

/*
 * Tells sellers whether the player can pay, and leads him to the exchange if he can't. The pop-ups
 * and `ExplainRefusal` rest on `Shortfall`, which is counted as late as possible because the
 * balance may change while a pop-up is open or a request is under way. `ShowDivudaExchange`
 * remembers that the screen is opening or open, so that repeated calls do nothing.
 */
#include "data/shop/PurchaseService.h"

#include "core/ShowPopup.h"
#include "core/scenes/ScreenManager.h"
#include "data/currency/CurrencyService.h"
#include "engine/Log.h"
#include "engine/device/Texts.h"
#include "engine/reflect/EnumName.h"
#include "engine/ui/UiRoot.h"

// Compared in 64 bits, because `cost` is unsigned: in 32 bits a negative balance would turn into a
// huge number and seem to pay for everything.
bool PurchaseService::CanAffordPurchase(Currency currency, uint32_t cost) const {
  return CurrencyService::HasBalance(currency) &&
         int64_t(GetService<CurrencyService>()->GetCurrencyBalance(currency)) >= int64_t(cost);
}

int32_t PurchaseService::Shortfall(Currency currency, uint32_t cost) const {
  const int32_t balance = CurrencyService::HasBalance(currency)
                              ? GetService<CurrencyService>()->GetCurrencyBalance(currency)
                              : 0;
  // A cost of 500 with a balance of 120 gives 380, with 700 it gives 0, and with a negative
  // balance 500. The upper bound keeps a cost beyond INT32_MAX from wrapping round.
  return int32_t(std::clamp<int64_t>(int64_t(cost) - std::max(balance, 0), 0, INT32_MAX));
}

void PurchaseService::ShowDefaultNotEnoughPopUp(std::string_view currency, int32_t cost) {
  ShowDefaultNotEnoughPopUp(CurrencyService::ParseCurrency(currency), cost);
}

void PurchaseService::ShowDefaultNotEnoughPopUp(Currency currency, int32_t cost) {
  if (!CurrencyService::HasBalance(currency)) return;
  // Counted when he asks: the balance may be on its way, where only the server knew that it's
  // short.
  ShowNotEnoughPopUp(currency, [this, currency, cost = uint32_t(std::max(cost, 0))] {
    ShowDivudaExchange({currency, Shortfall(currency, cost)});
  });
}

void PurchaseService::ShowNotEnoughPopUp(Currency currency, std::function<void()> getSome) {
  ShowPopup(*this, "",
            {.BodyText = Texts::Say("You don't have enough <style={0}></style>!",
                                    {CurrencyService::GetIconNameStyleFromCurrency(currency)}),
             .ButtonTexts = {"Close", "Get Some"},
             .ColorScheme = PopupData::ColorSchemeOptions::CurrencyShop,
             .ButtonActions = {[](PopUp&) {}, [getSome](PopUp&) { getSome(); }}});
}

void PurchaseService::ExplainRefusal(Currency currency, std::function<uint32_t()> cost,
                                     FailureNotice otherwise) {
  // An answer with an error counts whatever currency it names, so that the wait ends then, too.
  const auto isMine = [currency](const PlayerBalanceResponse& answer) {
    return !answer.Error.empty() || CurrencyService::ParseCurrency(answer.Currency) == currency;
  };
  const auto read = Ask<PlayerBalanceResponse>(
      *this, PlayerBalanceRequest{.Currency = EnumName(currency)}, {.IsMine = isMine});
  read.Then(*this, [=, this](const auto&) {
    // A price of 0 makes the shortfall 0, so what he owns already never brings up the "not enough"
    // pop-up. Then `otherwise` is shown, or nothing if its body is empty.
    const uint32_t price = cost();
    if (Shortfall(currency, price) > 0) return ShowDefaultNotEnoughPopUp(currency, int32_t(price));
    if (otherwise.Body.empty()) return;
    ShowFailure(*this, otherwise.Title, otherwise.Body, otherwise.Button);
  });
}

void PurchaseService::ShowDivudaExchange(HighlightParams highlight, UiRoot* origin) {
  if (IsShowingExchange()) return;
  LogInfo("[Shop] --> opening the exchange");
  // Set before the screen is asked for, which may take a while. Both outcomes must clear it, or
  // the exchange would stay shut for good.
  _isOpeningExchange = true;
  GetService<ScreenManager>()->Get<ICurrencyExchange>(
      [this, highlight](ICurrencyExchange& exchange) {
        LogInfo("[Shop] <-- opening the exchange");
        _isOpeningExchange = false;
        _exchange = exchange;
        // Forgetting the screen here lets the next call open it again.
        exchange.OnClose([this] { _exchange = nullptr; });
        exchange.Open(highlight.CurrencyType, highlight.CurrencyAmount);
      },
      {.OriginCanvas = origin, .OnFailed = [this] { _isOpeningExchange = false; }});
}

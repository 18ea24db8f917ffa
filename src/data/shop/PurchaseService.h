#pragma once

#include <cstdint>
#include <functional>
#include <string_view>

#include "core/ServiceLocator.h"
#include "net/Ask.h"
#include "protocol/shop/Currency.h"

class UiRoot;

/// The screen of the exchange, where one currency buys another.
class ICurrencyExchange {
 public:
  static constexpr std::string_view kScreen = "DivudaExchangePayload";
  virtual ~ICurrencyExchange() = default;
  virtual void Open(Currency currency, int32_t amount) = 0;
  virtual void OnClose(std::function<void()> callback) = 0;
};

/// For whoever sells something: can the player pay it, and what if not. He is told what he lacks,
/// and may go on to the exchange, which opens once however often he asks.
class PurchaseService : public Component, public IContainerService {
 public:
  struct HighlightParams {
    Currency CurrencyType = Currency::Unknown;
    int32_t CurrencyAmount = 0;
  };

  /// False even for a cost of 0 while the balance isn't known, and for what has no balance.
  bool CanAffordPurchase(Currency currency, uint32_t cost) const;
  /// What the player lacks to pay it. A balance that isn't known counts as nothing.
  int32_t Shortfall(Currency currency, uint32_t cost) const;

  /// "Get Some" leads to the exchange.
  void ShowDefaultNotEnoughPopUp(Currency currency, int32_t cost);
  void ShowDefaultNotEnoughPopUp(std::string_view currency, int32_t cost);
  void ShowNotEnoughPopUp(Currency currency, std::function<void()> getSome);
  /// The server has refused to sell something, and doesn't say why. The player may have paid for
  /// something else meanwhile, so his balance is read first, and `cost` asked after that: 0 if it
  /// is his already.
  void ExplainRefusal(Currency currency, std::function<uint32_t()> cost,
                      FailureNotice otherwise = {});
  /// Above the screen that asks, if that gives its root.
  void ShowDivudaExchange(HighlightParams highlight, UiRoot* origin = nullptr);

 private:
  bool IsShowingExchange() const { return _isOpeningExchange || _exchange; }

  bool _isOpeningExchange = false;
  Ref<ICurrencyExchange> _exchange;  // until it closes, or goes with its scene
};

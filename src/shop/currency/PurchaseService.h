#pragma once

#include <functional>
#include <string_view>

#include "core/ServiceLocator.h"
#include "protocol/shop/Currency.h"

class UiRoot;

/// The screen that sells one currency for another, as `PurchaseService` opens it.
class IExchangeScreen {
 public:
  virtual ~IExchangeScreen() = default;
  /// Points out what brings so much of the currency.
  virtual void Open(Currency currency, int32_t amount) = 0;
  /// Called once, when the player has closed it.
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

  /// Not even nothing, while the balance isn't known.
  bool CanAffordPurchase(Currency currency, uint32_t cost) const;

  void ShowDefaultNotEnoughPopUp(Currency currency, int32_t cost);
  void ShowDefaultNotEnoughPopUp(std::string_view currency, int32_t cost);

  /// Above the screen that asks, if it tells its root.
  void ShowDivudaExchange(HighlightParams highlight, UiRoot* origin = nullptr);

 private:
  bool IsShowingExchange() const { return _isOpeningExchange || _exchange; }

  bool _isOpeningExchange = false;
  Ref<Component> _exchange;  // until it closes, or goes with its scene
};

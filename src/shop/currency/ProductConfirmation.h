#pragma once

#include <functional>

#include "core/scenes/CoversMenu.h"
#include "engine/scene/Component.h"
#include "protocol/shop/CurrencyExchange.h"

class DataSubject;
class OverlayScreen;

/// Shows large what one currency buys of another, and asks whether the player really wants it. It
/// closes when that can't be had any more, or not at this price.
/// `Shop/ProductConfirmation` is the look of all of its kinds.
class ProductConfirmation : public Component, public ICoversMenu {
 public:
  /// Opens it.
  void Initialize(const CurrencyExchangeProduct& product);
  /// What the button "Buy" does.
  void SetOnPurchase(std::function<void()> onPurchase) { _onPurchase = std::move(onPurchase); }
  void ConfirmPurchase();
  void Close() override;
  void OnClickInfo();

  void Enabled() override;

 protected:
  Ref<DataSubject> _dataSubject;

 private:
  void CloseWhenOver();

  Ref<OverlayScreen> _overlayScreen;

  CurrencyExchangeProduct _product;
  std::function<void()> _onPurchase;

  BOOST_DESCRIBE_CLASS(ProductConfirmation, (Component), (ConfirmPurchase, Close, OnClickInfo),
                       (_dataSubject), (_overlayScreen))
};

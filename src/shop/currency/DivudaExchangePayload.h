#pragma once

#include <functional>

#include "core/scenes/CoversMenu.h"
#include "data/shop/PurchaseService.h"
#include "protocol/shop/CurrencyExchange.h"
#include "shop/currency/ProductConfirmation.h"
#include "ui/screens/WidgetOwner.h"
#include "ui/ways/GoTo.h"

class DataSubject;
class DivudaExchangePayload;
class HighlighterRectangle;
class LayoutElement;
class OverlayScreen;

/// A tile of the exchange, which that can point at.
class CurrencyShopItemView : public Component {
 public:
  void Initialize(DivudaExchangePayload* payload);
  void Highlight(HighlighterRectangle& highlighter) const;

 protected:
  Ref<DivudaExchangePayload> _payload;

 private:
  Ref<Rect> _highlighterRoot = MayBeMissing;

  BOOST_DESCRIBE_CLASS(CurrencyShopItemView, (Component), (), (), (_highlighterRoot))
};

/// An amount of one currency for an amount of another. A tap asks once more before it buys.
class CurrencyShopItemViewCurrencyExchange : public CurrencyShopItemView {
 public:
  void Initialize(const CurrencyExchangeProduct& product, DivudaExchangePayload* payload);
  const CurrencyExchangeProduct& Product() const { return _product; }
  void Purchase();

 private:
  /// Otherwise he is told what he lacks.
  bool CanPay();
  void TellNotEnough(Currency currency, int32_t missing);
  void Buy();

  Ref<DataSubject> _dataSubject;

  CurrencyExchangeProduct _product;

  BOOST_DESCRIBE_CLASS(CurrencyShopItemViewCurrencyExchange, (CurrencyShopItemView), (Purchase), (),
                       (_dataSubject))
};

/// The Divuda Exchange, where one currency buys another. Whoever lacks something is shown the
/// smallest offer that covers it. It is a screen that `PurchaseService` opens, and a section of the
/// shop: there it has no overlay.
class DivudaExchangePayload : public WidgetOwner, public ICoversMenu, public ICurrencyExchange {
 public:
  /// Points at what brings this much of the currency.
  void Open(Currency currency, int32_t amount) override;
  /// `Unknown` changes nothing. The shop scrolls there.
  Task Highlight(Currency currency, int32_t amount);
  void PointAtNothing();
  /// Called once, when it has closed.
  void OnClose(std::function<void()> callback) override { _onClose = std::move(callback); }
  void Close() override;
  /// Until the purchase has ended.
  void ShowLoadingScreen() { SetWaiting(true); }
  void EndPurchase(bool isAnswered);
  void OpenInfoSlideshow();

  void Enabled() override;
  void Started() override;

 private:
  void ShowProducts();
  /// The smallest that covers the amount; for credits, otherwise the largest. Null: there is none.
  const CurrencyShopItemView* FindOffer(Currency currency, int32_t amount);
  void SetWaiting(bool waiting);
  void FillScreen();

  Ref<Rect> _currencyExchangeLayoutRoot;
  Template<CurrencyShopItemViewCurrencyExchange> _itemCurrencyExchangeTemplate;
  Ref<Object> _loadingScreen;
  Ref<OverlayScreen> _screen = MayBeMissing;
  Ref<HighlighterRectangle> _highlighterRectangle;
  Ref<LayoutElement> _layoutElement = MayBeMissing;

  std::function<void()> _onClose;

  BOOST_DESCRIBE_CLASS(DivudaExchangePayload, (WidgetOwner), (Close, OpenInfoSlideshow), (),
                       (_currencyExchangeLayoutRoot, _itemCurrencyExchangeTemplate, _loadingScreen,
                        _screen, _highlighterRectangle, _layoutElement))
};

/// Asks before a tile's offer is bought; the tile buys it.
class DivudaExchangeCurrencyView : public ProductConfirmation {
  BOOST_DESCRIBE_CLASS(DivudaExchangeCurrencyView, (ProductConfirmation), (), (), ())
};

/*
 * Runs the exchange of one currency for another, from the list of tiles to the end of a purchase.
 * A tap leads from Purchase through the confirmation view to Buy, which sends the request and lets
 * the payload block input until the reply. When the balance falls short, the pop-up leads back to
 * Highlight, which finds a fitting offer, marks it and scrolls to it. The same payload works as an
 * overlay and as a section of the shop; _screen tells them apart, and without it Close does
 * nothing.
 */
#include "shop/currency/DivudaExchangePayload.h"

#include "core/ListenToAny.h"
#include "core/scenes/ScreenManager.h"
#include "data/currency/CurrencyExchangeService.h"
#include "data/currency/CurrencyService.h"
#include "data/shop/PurchaseService.h"
#include "engine/Log.h"
#include "engine/device/Texts.h"
#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Layout.h"
#include "engine/ui/UiRoot.h"
#include "engine/ui/controls/ScrollView.h"
#include "protocol/session/ConnectionEvents.h"
#include "shop/ShopSubjectData.h"
#include "shop/currency/SingleCurrencyCounters.h"
#include "ui/binding/DataSubject.h"
#include "ui/kit/effects/HighlighterRectangle.h"
#include "ui/kit/scrolling/ScrollRectUtilities.h"
#include "ui/screens/OverlayScreen.h"
#include "ui/ways/Explain.h"

REGISTER_COMPONENT(CurrencyShopItemViewCurrencyExchange);
REGISTER_COMPONENT(DivudaExchangePayload);
REGISTER_COMPONENT(DivudaExchangeCurrencyView);

namespace {
/// Of the screen's height, the shop's section leaves this to the bar at the foot.
constexpr float kRoomBelowSection = 190;
/// There a tile is pointed at: below the last ones the section is empty.
constexpr float kBelowMiddle = -300;
}  // namespace

void CurrencyShopItemView::Initialize(DivudaExchangePayload* payload) {
  _payload = payload;
}

void CurrencyShopItemView::Highlight(HighlighterRectangle& highlighter) const {
  if (!_highlighterRoot) return;
  HighlightParams params{.RippleTweenTime = 0.75, .RippleFrequency = 1.35, .RippleScale = 1.2f};
  highlighter.Initialize(_highlighterRoot, params);
}

void CurrencyShopItemViewCurrencyExchange::Initialize(const CurrencyExchangeProduct& product,
                                                      DivudaExchangePayload* payload) {
  CurrencyShopItemView::Initialize(payload);
  _product = product;
  GetObject().SetName(product.ProductId);
  DataSubjectExtensions::ParseCurrencyExchangeProduct(*_dataSubject, product);
}

bool CurrencyShopItemViewCurrencyExchange::CanPay() {
  const Currency priceType = CurrencyService::ParseCurrency(_product.PriceType);
  // Here the tap is dropped without a pop-up, since no missing amount can be told.
  if (!CurrencyService::HasBalance(priceType)) return false;
  // With a price of 100 and a balance of 70 the shortfall is 30, which goes to the pop-up and on
  // to Highlight as the amount to look for.
  const int32_t missing = GetService<PurchaseService>()->Shortfall(priceType, _product.Price);
  if (missing > 0) TellNotEnough(priceType, missing);
  return missing <= 0;
}

void CurrencyShopItemViewCurrencyExchange::Purchase() {
  if (!CanPay()) return;
  if (CurrencyService::ParseCurrency(_product.CurrencyType) == Currency::Unknown) return;

  GetService<ScreenManager>()->Get<DivudaExchangeCurrencyView>(
      [tile = Ref(this), product = _product](DivudaExchangeCurrencyView& view) {
        view.Initialize(product);
        view.SetOnPurchase([tile, &view] {
          // The tile may be gone by the time he confirms, so it is held as a Ref and checked. The
          // view closes either way.
          if (tile) tile->Buy();
          view.Close();
        });
      });
}

void CurrencyShopItemViewCurrencyExchange::TellNotEnough(Currency currency, int32_t missing) {
  GetService<PurchaseService>()->ShowNotEnoughPopUp(
      currency, [payload = _payload, currency, missing] {
        // The payload may have closed while the pop-up was open. The task runs on the payload, not
        // on this tile.
        if (payload) payload->Run(payload->Highlight(currency, missing));
      });
}

void CurrencyShopItemViewCurrencyExchange::Buy() {
  // What an earlier purchase has cost may have come while he was being asked.
  if (!CanPay()) return;
  LogInfo("[DivudaExchangePayload] Attempting purchase of exchangeId={}, productId={}",
          _product.ExchangeId, _product.ProductId);
  // Waiting starts before the request is sent, and EndPurchase in the reply ends it.
  _payload->ShowLoadingScreen();
  // The reply is bound to the payload and not to this tile, because the list can be spawned anew
  // in the meantime.
  GetService<CurrencyExchangeService>()->PurchaseProduct(_product).Then(
      *_payload, [payload = _payload](const auto& reply) {
        if (reply) payload->PointAtNothing();  // what was missing is there
        payload->EndPurchase(reply.HasAnswer);
      });
}

void DivudaExchangePayload::Enabled() {
  Follow<CurrencyExchangeService>(*this, &DivudaExchangePayload::ShowProducts);
  Texts::Changed().Add(this, &DivudaExchangePayload::ShowProducts);
  // Products that are already there are shown without waiting for a change.
  ShowProducts();
}

void DivudaExchangePayload::ShowProducts() {
  SpawnEach(_itemCurrencyExchangeTemplate, _currencyExchangeLayoutRoot,
            GetService<CurrencyExchangeService>()->GetProducts(ExchangeId::TokenShop),
            &CurrencyExchangeProduct::ProductId,
            [this](auto& tile, const auto& product) { tile.Initialize(product, this); });
}

void DivudaExchangePayload::Started() {
  ListenToAny<TabChangedEvent>(*this, &DivudaExchangePayload::PointAtNothing);
  FillScreen();
}

void DivudaExchangePayload::FillScreen() {
  const auto* scaler = FindAbove<UiRootScaler>();
  if (!_layoutElement || !scaler) return;
  // On a height of 1080 the section gets at least 890. A minimum that is already larger stays.
  _layoutElement->SetMinHeight(
      std::max(_layoutElement->MinHeight(), scaler->GetRect().Height() - kRoomBelowSection));
}

void DivudaExchangePayload::Open(Currency currency, int32_t amount) {
  GetObject().SetActive(true);
  // An earlier Highlight may still be waiting for the products and would then point at its own
  // offer.
  StopTasks();
  Run(Highlight(currency, amount));
  if (_screen) _screen->Open();
}

Task DivudaExchangePayload::Highlight(Currency currency, int32_t amount) {
  const auto* exchange = GetService<CurrencyExchangeService>();
  // The tiles are made from these products; before they are loaded there would be nothing to find.
  co_await Until([exchange] { return exchange->IsLoaded(); });
  if (currency == Currency::Unknown) co_return;
  PointAtNothing();

  const auto* tile = FindOffer(currency, amount);
  if (!tile) co_return;
  tile->Highlight(*_highlighterRectangle);
  // Scrolling needs a ScrollView above; without one the tile is just highlighted.
  if (auto* shop = FindAbove<ScrollView>()) {
    ScrollRectUtilities::ScrollToOnAxis(*shop, tile->GetRect(), Axis::Vertical, true, kBelowMiddle);
  }
}

// Goes through the tiles once and keeps the closest. For 100 wanted and offers of 50, 120 and 500
// the surpluses are -50, 20 and 400, so 120 wins. For 1000 Premium all three fall short, by 950,
// 880 and 500, and the offer of 500 is taken. For other currencies the result would then be null.
const CurrencyShopItemView* DivudaExchangePayload::FindOffer(Currency currency, int32_t amount) {
  const CurrencyShopItemView* best = nullptr;
  std::pair<bool, int64_t> closest;
  for (const auto* tile : GetWidgets(_itemCurrencyExchangeTemplate)) {
    const CurrencyExchangeProduct& product = tile->Product();
    if (CurrencyService::ParseCurrency(product.CurrencyType) != currency) continue;
    // The subtraction is done in 64 bits, so that it can't overflow whatever the amounts are.
    const int64_t surplus = int64_t(product.CurrencyAmount) - amount;
    // Credits come in small amounts only, and whoever taps "Get Some" in here must see something.
    if (surplus < 0 && currency != Currency::Premium) continue;
    // False sorts before true, so an offer that covers the amount beats one that falls short,
    // however near that is.
    const std::pair distance(surplus < 0, std::abs(surplus));
    // Of two equally close offers the earlier tile stays.
    if (best && distance >= closest) continue;
    best = tile;
    closest = distance;
  }
  return best;
}

void DivudaExchangePayload::Close() {
  if (!_screen) return;
  _screen->Close([this] {
    // The callback runs while the object still exists; Destroy comes last.
    if (_onClose) _onClose();
    GetObject().Destroy();
  });
}

void DivudaExchangePayload::SetWaiting(bool waiting) {
  _loadingScreen->SetActive(waiting);
  if (!_screen) return;
  // As an overlay the whole group stops taking input while waiting. In the shop this is skipped,
  // and the loading object alone is switched.
  auto& group = GetObject().GetOrAdd<GroupFade>();
  waiting ? group.SetInert() : group.SetInteractable(true);
}

void DivudaExchangePayload::OpenInfoSlideshow() {
  Explain(*this, "FtueDivudaExchangeInfo", true);
}

void DivudaExchangePayload::EndPurchase(bool isAnswered) {
  SetWaiting(false);
  // Without an answer the exchange stays open and can be used again.
  if (isAnswered) Close();
}

void DivudaExchangePayload::PointAtNothing() {
  _highlighterRectangle->Initialize(nullptr);
}

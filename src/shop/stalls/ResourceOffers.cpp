/*
 * Shows one-time currency offers and leads a tap through to the purchase. ResourceOffersWidget
 * filters the service's offers and deals them out to its tiles; a tile checks claim, balance and
 * price before it opens ShopCurrencyView, which sends the purchase. The ids in _onShelf decide
 * whether a claimed offer is still shown, and they are cleared when ShowOffers runs with the page
 * out of sight.
 */
#include "shop/stalls/ResourceOffers.h"

#include "core/GameEventDispatcher.h"
#include "core/scenes/ScreenManager.h"
#include "data/currency/CurrencyExchangeService.h"
#include "data/shop/PurchaseService.h"
#include "engine/reflect/Register.h"
#include "engine/ui/UiRoot.h"
#include "shop/ShopSubjectData.h"
#include "shop/currency/RaisedCounters.h"
#include "ui/binding/DataSubject.h"
#include "ui/binding/LookElements.h"
#include "ui/screens/OverlayScreen.h"
#include "ui/ways/GoTo.h"
#include "ui/widgets/BusyGroup.h"

REGISTER_COMPONENT(ResourceOfferWidget);
REGISTER_COMPONENT(ResourceOffersWidget);
REGISTER_COMPONENT(ShopCurrencyView);

namespace {
void PublishResourceOffer(DataSubject& subject, const ResourceOffer& offer) {
  DataSubjectExtensions::ParseResourceOffer(subject, offer);
  if (!offer.Claimed) return;
  // Set after the parse, so that grey wins over any background given there.
  subject.Set(MaterialColorsDataElement({Color{0.5f, 0.5f, 0.5f, 1}}), "BackgroundColor");
}
}  // namespace

void ResourceOfferWidget::Initialize(const ResourceOffer& offer) {
  _resourceOffer = offer;
  PublishResourceOffer(*_dataSubject, offer);
}

void ResourceOfferWidget::Purchase() {
  const CurrencyExchangeProduct& product = _resourceOffer.CurrencyExchangeProduct;
  const Currency priceType = ParseCurrency(product.PriceType);
  // Ends without a word, whereas too small a balance gets a pop-up below.
  if (_resourceOffer.Claimed || !HasBalance(priceType)) return;
  auto* purchases = GetService<PurchaseService>();
  if (!purchases->CanAffordPurchase(priceType, product.Price)) {
    return purchases->ShowDefaultNotEnoughPopUp(priceType, int32_t(product.Price));
  }
  if (ParseCurrency(product.CurrencyType) == Currency::Unknown) return;
  // The offer is captured as a copy, because Initialize may give this tile another one before the
  // view opens.
  GetService<ScreenManager>()->Get<ShopCurrencyView>(
      [offer = _resourceOffer](ShopCurrencyView& view) { view.Initialize(offer); });
}

void ResourceOffersWidget::Enabled() {
  Follow<CurrencyExchangeService>(*this, &ResourceOffersWidget::ShowOffers);
  Listen(&ResourceOffersWidget::OnTabChanged);
  ShowOffers();
}

void ResourceOffersWidget::OnTabChanged(const TabChangedEvent& event) {
  if (event.newPage == MenuPage::Shop || _clearing.Running()) return;
  _clearing = Run(ClearOnceOutOfSight());
}

Task ResourceOffersWidget::ClearOnceOutOfSight() {
  // ShowOffers clears the shelf only while the root is disabled, so calling it at once would keep
  // the claimed offers.
  co_await Until([this] { return !UiRoot::Of(GetObject())->IsEnabled(); });
  ShowOffers();
}

void ResourceOffersWidget::ShowOffers() {
  // What he has taken goes while he is on another page.
  if (!UiRoot::Of(GetObject())->IsEnabled()) _onShelf.clear();
  std::vector<ResourceOffer> offers;
  if (const auto& all = GetService<CurrencyExchangeService>()->ResourceOffers()) offers = *all;
  // Say A is open and B claimed at first: A enters the set and B is dropped. Once A is claimed it
  // stays, since its id is still there, until the set is cleared.
  std::erase_if(offers, [this](const ResourceOffer& offer) {
    const std::string& id = offer.CurrencyExchangeProduct.ProductId;
    if (!offer.Claimed) _onShelf.insert(id);
    return !_onShelf.contains(id);
  });
  _section->SetActive(!offers.empty());
  // Spare tiles are hidden, and offers beyond the last tile aren't shown: with three tiles and
  // five offers, two are left out.
  for (size_t index = 0; index < _resourceOffers.size(); ++index) {
    const bool isThere = index < offers.size();
    _resourceOffers[index]->GetObject().SetActive(isThere);
    if (isThere) _resourceOffers[index]->Initialize(offers[index]);
  }
}

void ShopCurrencyView::Initialize(const ResourceOffer& offer) {
  const CurrencyExchangeProduct& product = offer.CurrencyExchangeProduct;
  ProductConfirmation::Initialize(product);
  PublishResourceOffer(*_dataSubject, offer);
  GetObject().GetOrAdd<RaisedCounters>().Raise(
      {ParseCurrency(product.CurrencyType), ParseCurrency(product.PriceType)});
  SetOnPurchase([this, offer] { Buy(offer); });
}

void ShopCurrencyView::Buy(const ResourceOffer& offer) {
  _buttons->While(GetService<CurrencyExchangeService>()->PurchaseResourceOffer(offer))
      .Then(*this, [this](const auto& reply) {
        // Any other reply leaves the view open.
        if (reply.IsDone()) Close();
      });
}

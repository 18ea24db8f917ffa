/*
 * Holds one exchange product on an overlay: Initialize fills and opens it, updates of the exchange
 * service check whether it is still offered, and Close destroys the object through the screen's
 * callback.
 */
#include "shop/currency/ProductConfirmation.h"

#include "cards/rewards/ScreenCurrencyDetails.h"
#include "data/currency/CurrencyExchangeService.h"
#include "engine/reflect/Register.h"
#include "shop/ShopSubjectData.h"
#include "ui/binding/DataSubject.h"
#include "ui/screens/OverlayScreen.h"

REGISTER_COMPONENT(ProductConfirmation);

void ProductConfirmation::Enabled() {
  Follow<CurrencyExchangeService>(*this, &ProductConfirmation::CloseWhenOver);
}

void ProductConfirmation::CloseWhenOver() {
  if (GetService<CurrencyExchangeService>()->IsOffered(_product)) return;
  _overlayScreen->OnceOpen([this] { Close(); });
}

void ProductConfirmation::Initialize(const CurrencyExchangeProduct& product) {
  _product = product;
  DataSubjectExtensions::ParseCurrencyExchangeProduct(*_dataSubject, product);
  // A second tap may have asked for it while it was loading.
  if (GetObject().IsActive()) return;
  // Being active is also the mark that it has been opened, by which a second Initialize only
  // replaces the product.
  GetObject().SetActive(true);
  _overlayScreen->Open();
  CloseWhenOver();  // while it was loading
}

void ProductConfirmation::ConfirmPurchase() {
  // A tap while the screen is still opening or already closing buys nothing.
  if (_onPurchase && !_overlayScreen->IsOpening() && !_overlayScreen->IsClosing()) _onPurchase();
}

void ProductConfirmation::Close() {
  _overlayScreen->Close([this] { GetObject().Destroy(); });
}

void ProductConfirmation::OnClickInfo() {
  const Currency currency = ParseCurrency(_product.CurrencyType);
  if (currency != Currency::Unknown) ScreenCurrencyDetails::Show(*this, currency);
}

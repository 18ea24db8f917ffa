/*
 * Writes prices onto their plates, with words, colours and text styles that follow the state of
 * the purchase. The three product and card observers redraw in UpdateState from the PurchaseParams
 * of their data element, and share Write, WriteOwned and Tint. PurchaseCostText is given its cost
 * by code instead and checks by itself whether the player can pay. WriteOwned changes the colour
 * of a text and remembers the former one, which the next Write puts back, so a text that may say
 * "OWNED" has to be changed through these two.
 */
#include "shop/currency/Prices.h"

#include "core/ServiceLocator.h"
#include "data/shop/PurchaseService.h"
#include "engine/device/Format.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/text/TextAutoStyler.h"
#include "ui/widgets/BusyGroup.h"

REGISTER_COMPONENT(ProductPriceDataObserver);
REGISTER_COMPONENT(ProductPriceSimpleDataObserver);
REGISTER_COMPONENT(CardPriceDataObserver);
REGISTER_COMPONENT(PurchaseCostText);

namespace {
constexpr const char* kFree = "FREE";
constexpr Color kAvailable{0.05f, 0.84f, 0.99f, 1};
constexpr Color kUnavailable{0.75f, 0.75f, 0.75f, 1};

uint32_t ToPay(const PurchaseParams& price) {
  // Without the lower bound, a cost of -1 would become 4294967295 in the cast.
  return uint32_t(std::max(price.Cost(), 0));
}

std::string WithIcon(int32_t amount, Currency currency) {
  return TextAutoStyler::FormatCost(Format::Number(amount, "N0"), currency);
}

/// Grey unless it can be bought now.
std::string CostByState(const PurchaseParams& price) {
  const char* suffix = price.State == PurchaseState::Purchasable ? "" : "Disabled";
  return TextAutoStyler::FormatCostWithSuffix(ToPay(price), price.CurrencyType, suffix, kFree);
}
}  // namespace

void PriceObserver::Write(Text& text, const std::string& words, bool isDim) {
  // The exchange empties _textColor as it puts the colour back, so this happens once and later
  // writes leave the colour alone.
  if (_textColor) text.SetColor(*std::exchange(_textColor, {}));
  text.SetText(words);
  text.SetFontMaterial(isDim ? _unavailableMaterial : "");
  if (!_busy) return;
  const bool isWaiting = Price().State == PurchaseState::AwaitingServer;
  _busy->SetActive(isWaiting);
  text.SetEnabled(!isWaiting);
}

void PriceObserver::WriteOwned(Text& text) {
  Write(text, "OWNED", true);
  // Read after Write, which has just put back the colour from before. Read any earlier, a second
  // "OWNED" in a row would save the grey as if it were the original.
  _textColor = text.GetColor();
  text.SetColor(_unavailableTextColor);
}

void PriceObserver::Tint(Image* banner, bool available) const {
  if (banner) banner->SetColor(available ? _availableColor : _unavailableColor);
}

ProductPriceDataObserver::ProductPriceDataObserver() : PriceObserver(kAvailable, kUnavailable) {}

void ProductPriceDataObserver::UpdateState() {
  const PurchaseParams& price = Price();
  const bool isOwned = price.State == PurchaseState::Owned;
  // Owned goes before discounted: the plain plate then says "OWNED", even if the price is reduced.
  const bool isDiscounted = !isOwned && price.Discounted();
  _originalPriceBanner->SetActive(!isDiscounted);
  if (_discountPriceBanner) _discountPriceBanner->SetActive(isDiscounted);
  if (_discountSticker) _discountSticker->SetActive(isDiscounted);

  const std::string cost = TextAutoStyler::FormatCost(ToPay(price), price.CurrencyType, kFree);
  if (isOwned) {
    WriteOwned(*_originalPriceText);
  } else if (!isDiscounted) {
    Write(*_originalPriceText, cost);
  } else {
    if (_fullPriceText) _fullPriceText->SetText(WithIcon(price.FullPrice, price.CurrencyType));
    if (_discountText) _discountText->SetText(cost);
    if (_discountDifferenceText) {
      _discountDifferenceText->SetText(WithIcon(price.Discount, price.CurrencyType));
    }
  }
  // Waiting for the server keeps the available colour here; what is owned or not purchasable loses
  // it.
  Tint(_originalPriceBanner->Get<Image>(),
       !isOwned && price.State != PurchaseState::NotPurchasable);
}

ProductPriceSimpleDataObserver::ProductPriceSimpleDataObserver()
    : PriceObserver(kAvailable, kUnavailable) {}

void ProductPriceSimpleDataObserver::UpdateState() {
  const PurchaseParams& price = Price();
  const bool showsPrice = price.State != PurchaseState::Owned || _alwaysShowPrice;
  // _hideOnOwned counts only where "OWNED" would be written, so _alwaysShowPrice overrides it.
  // _onlyShowOwned hides whatever would show a price; together with _alwaysShowPrice it hides
  // everything.
  const bool isHidden = showsPrice ? _onlyShowOwned : _hideOnOwned;
  if (_originalPriceBanner) _originalPriceBanner->SetActive(!isHidden);
  if (isHidden) return;

  if (!showsPrice) {
    WriteOwned(*_originalPriceText);
  } else if (price.Discounted()) {
    Write(*_originalPriceText, WithIcon(price.FullPrice, price.CurrencyType));
  } else {
    Write(*_originalPriceText, CostByState(price), price.State != PurchaseState::Purchasable);
  }
  Tint(_originalPriceBanner ? _originalPriceBanner->Get<Image>() : nullptr,
       showsPrice && price.State != PurchaseState::NotPurchasable);
}

CardPriceDataObserver::CardPriceDataObserver() : PriceObserver({}, {0.5f, 0.5f, 0.5f, 1}) {}

void CardPriceDataObserver::UpdateState() {
  // Stricter than the plates of offers: waiting for the server counts as unavailable too.
  const bool available = Price().State == PurchaseState::Purchasable;
  Write(Target(_tmpText), CostByState(Price()), !available);
  Tint(_bannerImage.Get(), available);
}

void PurchaseCostText::SetCost(uint32_t cost, Currency currency) {
  // Judged by the balance at this moment. When the balance changes, the colour follows only once
  // SetCost is called again.
  const bool affordable = GetService<PurchaseService>()->CanAffordPurchase(currency, cost);
  _text->SetText(TextAutoStyler::FormatCost(cost, currency, _noCostText));
  _text->SetFontMaterial(affordable ? _canAffordMaterial : _cannotAffordMaterial);
  _text->SetColor(affordable ? _canAffordColor : _cannotAffordColor);
  if (auto* button = Get<BusyGroup>()) button->SetPrice(cost, currency);
}

/*
 * Turns shop offers into elements on a subject, mostly under tags that tiles bind to. The price
 * and the amount of a currency product go out twice, as finished text and as bare numbers. A
 * resource offer is published as its currency product plus its claimed state, and an emote as its
 * own data plus price and tint.
 */
#include "shop/ShopSubjectData.h"

#include "cards/rewards/EmoteUnlockView.h"
#include "data/currency/CurrencyService.h"
#include "engine/device/Format.h"
#include "engine/draw/text/Look.h"
#include "protocol/shop/CurrencyExchange.h"
#include "protocol/shop/EmoteCommands.h"
#include "protocol/shop/ShopProduct.h"
#include "ui/binding/DataSubject.h"
#include "ui/binding/LookElements.h"
#include "ui/binding/PriceElements.h"
#include "ui/binding/ValueElements.h"
#include "ui/text/TextAutoStyler.h"

namespace {
std::string PriceText(Currency currency, uint32_t price) {
  return price == 0 ? "FREE" : TextAutoStyler::FormatCost(std::to_string(price), currency);
}

/// "9,000", "10,500", "25K"
std::string AmountText(uint32_t amount) {
  // Shortens whole thousands alone, so no digits are lost: 25000 leaves no remainder and gives 25
  // with a K, while 10500 leaves 500 and is written out.
  if (amount >= 10000 && amount % 1000 == 0) return Format::Number(amount / 1000, "N0") + "K";
  return Format::Number(amount, "N0");
}
}  // namespace

void DataSubjectExtensions::ParseCurrencyExchangeProduct(DataSubject& subject,
                                                         const CurrencyExchangeProduct& product) {
  const Currency currency = ParseCurrency(product.CurrencyType);
  subject.Set(StringDataElement(PriceText(ParseCurrency(product.PriceType), product.Price)),
              "Price");
  subject.Set(StringDataElement(CurrencyService::GetIconNameStyleFromCurrency(product.PriceType)),
              "PriceType");
  subject.Set(IntDataElement(product.Price), "PriceInt");
  subject.Set(
      StringDataElement(TextAutoStyler::FormatCost(AmountText(product.CurrencyAmount), currency)),
      "CurrencyAmount");
  subject.Set(StringDataElement(CurrencyService::GetNameFromCurrency(currency)), "CurrencyType");
  subject.Set(IntDataElement(product.CurrencyAmount), "CurrencyInt");
  subject.Set(CurrencyDataElement(currency, int32_t(product.CurrencyAmount), 0));
  subject.Set(AssetKeyDataElement(product.Metadata.AssetKey), "AssetKey");

  Color color;
  if (!ParseColor(product.Metadata.BackgroundColor, color)) return;
  std::vector colors{color};
  // The second colour counts just when the first was readable. `color` can be reused because the
  // vector already holds a copy of the first.
  if (ParseColor(product.Metadata.BackgroundColor2, color)) colors.push_back(color);
  subject.Set(MaterialColorsDataElement(std::move(colors)), "BackgroundColor");
}

void DataSubjectExtensions::ParseResourceOffer(DataSubject& subject, const ResourceOffer& offer) {
  ParseCurrencyExchangeProduct(subject, offer.CurrencyExchangeProduct);
  subject.Set(IntDataElement(offer.Claimed ? 1 : 0), "OfferState");
  subject.Set(BoolDataElement(offer.Claimed), "Claimed");
}

void DataSubjectExtensions::ParseEmoteShopProduct(DataSubject& subject,
                                                  const EmoteShopProduct& product,
                                                  const Emote& emote) {
  ParseEmote(subject, emote);
  // Set after `ParseEmote`, so these values prevail should it use the same tags.
  subject.Set(StringDataElement(emote.Owned ? "OWNED" : PriceText(product.Currency, product.Cost)),
              "Price");
  // Black for an owned emote, white for one still on sale; base and image share it.
  const ColorDataElement tint(emote.Owned ? Color{0, 0, 0, 1} : Color{1, 1, 1, 1});
  subject.Set(tint, "BaseColor");
  subject.Set(tint, "ImageColor");
}

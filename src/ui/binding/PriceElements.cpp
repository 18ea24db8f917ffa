/*
 * Writes price elements out as text and changes the purchase state that two of them carry, marking
 * the element stale after each change.
 */
#include "ui/binding/PriceElements.h"

#include "engine/reflect/EnumName.h"

namespace {
std::string ToText(const PurchaseParams& params) {
  return fmt::format("[Id:{} Cost:{} Discount:{} Currency:{} State:{}]", params.PurchaseId,
                     params.FullPrice, params.Discount, EnumName(params.CurrencyType),
                     EnumName(params.State));
}
}  // namespace

std::string CurrencyDataElement::DataToString() const {
  return fmt::format("Type : {} Amount : {} Subtype ID : {}", EnumName(_type), _amount, _subtypeId);
}

// The rest of the parameters stay as constructed; the mark is set even when the new state equals
// the old one.
void ProductPriceDataElement::SetPurchaseState(PurchaseState state) {
  _purchaseParams.State = state;
  MarkStale();
}
std::string ProductPriceDataElement::DataToString() const {
  return "PurchaseParams: " + ToText(_purchaseParams);
}

void ShopProductDataElement::SetPurchaseState(PurchaseState state) {
  _purchaseParams.State = state;
  MarkStale();
}
std::string ShopProductDataElement::DataToString() const {
  // The product is only tested for null, so an offer without one can be written out too.
  return fmt::format("Product : {} PurchaseParams:{}", _product ? "there" : "none",
                     ToText(_purchaseParams));
}

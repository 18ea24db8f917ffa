#pragma once

#include <memory>

#include "protocol/shop/PurchaseParams.h"
#include "ui/binding/DataElement.h"

struct CardShopProduct;

// What things cost. The purchase state may be changed in place; pass the element to
// `DataSubject::Set` then, so that it is seen.

class CurrencyDataElement : public DataElementOf<CurrencyDataElement> {
 public:
  /// `subtypeIdentifier` tells card bytes of one card from those of another.
  CurrencyDataElement(Currency type, int32_t amount, int32_t subtypeIdentifier)
      : _type(type), _amount(amount), _subtypeId(subtypeIdentifier) {}
  Currency Type() const { return _type; }
  int32_t Amount() const { return _amount; }
  int32_t SubtypeId() const { return _subtypeId; }

 private:
  std::string DataToString() const override;
  Currency _type;
  int32_t _amount;
  int32_t _subtypeId;
};

class ProductPriceDataElement : public DataElementOf<ProductPriceDataElement> {
 public:
  explicit ProductPriceDataElement(::PurchaseParams purchaseParams)
      : _purchaseParams(purchaseParams) {}
  const ::PurchaseParams& PurchaseParams() const { return _purchaseParams; }
  void SetPurchaseState(PurchaseState state);

 private:
  std::string DataToString() const override;
  ::PurchaseParams _purchaseParams;
};

/// An offer of the shop, and its price.
class ShopProductDataElement : public DataElementOf<ShopProductDataElement> {
 public:
  ShopProductDataElement(std::shared_ptr<const CardShopProduct> product, ::PurchaseParams params)
      : _product(std::move(product)), _purchaseParams(params) {}
  const std::shared_ptr<const CardShopProduct>& Product() const { return _product; }
  const ::PurchaseParams& PurchaseParams() const { return _purchaseParams; }
  void SetPurchaseState(PurchaseState state);

 private:
  std::string DataToString() const override;
  std::shared_ptr<const CardShopProduct> _product;
  ::PurchaseParams _purchaseParams;
};

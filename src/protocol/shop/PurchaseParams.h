#pragma once

#include <algorithm>
#include <cstdint>

#include "protocol/shop/Currency.h"

/// How far the player has got with something on sale.
enum class PurchaseState : int32_t { NotPurchasable, Purchasable, AwaitingServer, Owned };

/// Some records have prices that no balance reaches.
inline int32_t AsPrice(int64_t cost) {
  return int32_t(std::min<int64_t>(cost, INT32_MAX));
}

/// A price, as shops and cards show it.
struct PurchaseParams {
  int32_t PurchaseId = 0;  ///< of the thing on sale
  PurchaseState State = PurchaseState::NotPurchasable;
  Currency CurrencyType = Currency::Unknown;
  int32_t FullPrice = 0;
  int32_t Discount = 0;

  bool Discounted() const { return Discount > 0; }
  int32_t Cost() const { return FullPrice - Discount; }
};

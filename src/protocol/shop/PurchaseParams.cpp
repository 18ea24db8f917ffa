/*
 * Describes the purchase states and the price record to the reflection layer, as plain data.
 */
#include "protocol/shop/PurchaseParams.h"

#include "engine/reflect/Register.h"

REGISTER_ENUM(PurchaseState, NotPurchasable, Purchasable, AwaitingServer, Owned);
BOOST_DESCRIBE_STRUCT(PurchaseParams, (), (PurchaseId, State, CurrencyType, FullPrice, Discount))
REGISTER_RECORD(PurchaseParams);

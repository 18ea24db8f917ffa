#include "protocol/shop/PurchaseParams.h"

#include "engine/reflect/Register.h"

REGISTER_ENUM(PurchaseState, NotPurchasable, Purchasable, AwaitingServer, Owned);

#include "protocol/shop/Currency.h"

#include "engine/reflect/Register.h"

REGISTER_ENUM(Currency, Unknown, Tavo, Premium, CardByte, Activation, Token, WildByte);

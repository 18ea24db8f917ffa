/*
 * Turns names or digits into currencies, and tells which of them have a balance and an icon.
 */
#include "protocol/shop/Currency.h"

#include "engine/reflect/EnumName.h"
#include "engine/reflect/Register.h"

REGISTER_ENUM(Currency, Unknown, Tavo, Premium, CardByte, Activation, Token, WildByte);

Currency ParseCurrency(std::string_view name) {
  // "2" gives `Premium`; "7" is past `WildByte` and "12" is too long, so both are looked up as
  // names. This needs `WildByte` to stay last, with a value of one digit.
  const bool isNumber =
      name.size() == 1 && name[0] >= '0' && name[0] - '0' <= int(Currency::WildByte);
  if (isNumber) return Currency(name[0] - '0');
  Currency currency;
  return EnumFromName(name, currency) ? currency : Currency::Unknown;
}

bool HasBalance(Currency currency) {
  // The range check also turns away numbers that lie outside the enum.
  return currency > Currency::Unknown && currency <= Currency::WildByte &&
         currency != Currency::CardByte;
}

std::string IconOf(Currency currency) {
  return HasBalance(currency) ? "Currency" + EnumName(currency) : "";
}

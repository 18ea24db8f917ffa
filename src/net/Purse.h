#pragma once

#include <cstdint>
#include <map>

#include "protocol/shop/Currency.h"

/// What the player can pay with, as the server said it last.
class IPurse {
 public:
  virtual ~IPurse() = default;
  virtual const std::map<Currency, int32_t>& Balances() const = 0;
};

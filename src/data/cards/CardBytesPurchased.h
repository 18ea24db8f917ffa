#pragma once

#include <cstdint>

/// Bytes of a card were bought at the currency exchange.
struct CardBytesPurchased {
  uint32_t CardId = 0;
  uint32_t Amount = 0;
};

#pragma once

#include <cstdint>

/// The player has closed the details of a card.
struct CardDetailsClosed {
  int32_t templateID = 0;
};

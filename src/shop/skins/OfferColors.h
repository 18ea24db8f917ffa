#pragma once

#include <optional>
#include <string_view>

#include "engine/Math.h"

/// What a tile makes of the two colours that the server gives an offer.
namespace OfferColors {
/// None when it is blank or no colour.
std::optional<Color> Parse(std::string_view hex);
/// Half as bright, and a little towards blue.
Color DarkCompanion(Color main);
/// Towards its own grey: 1 is all the way.
Color Desaturate(Color color, float amount);
/// Ink can't be read on it.
bool IsDark(Color color);
}  // namespace OfferColors

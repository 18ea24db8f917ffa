/*
 * Reads an offer's colour text and derives the darker and greyer shades by plain arithmetic,
 * without any state.
 */
#include "shop/skins/OfferColors.h"

#include "engine/draw/Hsv.h"
#include "engine/draw/text/Look.h"

std::optional<Color> OfferColors::Parse(std::string_view hex) {
  Color color;
  return !hex.empty() && ParseColor(hex, color) ? std::optional(color) : std::nullopt;
}

Color OfferColors::DarkCompanion(Color main) {
  Hsv dark = Hsv::From(main);
  dark.hue += dark.hue > 1.f / 6 && dark.hue < 0.76666665f ? 0.083f : -0.083f;
  // Brings the hue back into 0 to 1 after the shift: red at 0 becomes -0.083, and this makes it
  // 0.917.
  dark.hue -= std::floor(dark.hue);
  dark.saturation = std::min(dark.saturation + 0.05f, 1.f);
  dark.value /= 2;
  return dark.ToColor();
}

Color OfferColors::Desaturate(Color color, float amount) {
  const float grey = 0.3f * color.r + 0.59f * color.g + 0.11f * color.b;
  return Lerp(color, Color{grey, grey, grey, 1}, std::clamp(amount, 0.f, 1.f));
}

bool OfferColors::IsDark(Color color) {
  return 0.2126f * color.r + 0.7152f * color.g + 0.0722f * color.b <= 0.4294737f;
}

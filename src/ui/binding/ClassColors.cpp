/*
 * Picks a card class's colour from the palette and derives the darker shade that goes with it.
 */
#include "ui/binding/ClassColors.h"

#include "data/cards/ColorPalette.h"
#include "engine/draw/Hsv.h"

Color ClassColor(CardClass cardClass, bool alternate) {
  const bool swapped = cardClass == CardClassEnergy || cardClass == CardClassMoxie;
  // The two flags cancel out: Energy without `alternate` gets the alternate colour, and with it
  // the main one.
  return alternate != swapped ? ColorPalette::GetAlternateColorFromCardClass(cardClass)
                              : ColorPalette::GetColorFromCardClass(cardClass);
}

Color Darker(Color color) {
  Hsv hsv = Hsv::From(color);
  hsv.saturation = std::clamp(hsv.saturation + 0.05f, 0.f, 1.f);
  // A value of 1 becomes 0.875, and one of 0.1 stops at 0.
  hsv.value = std::clamp(hsv.value - 0.125f, 0.f, 1.f);
  return hsv.ToColor();
}

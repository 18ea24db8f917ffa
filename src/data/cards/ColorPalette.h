#pragma once

#include <string_view>

#include "engine/Math.h"
#include "protocol/collection/CardKinds.h"

/// The colours that mean something to players: of card classes, ranks and levels.
namespace ColorPalette {
/// `saturation` goes from 0, its grey, to 1.
Color GetColorFromCardClass(CardClass cardClass, float saturation = 1);
Color GetAlternateColorFromCardClass(CardClass cardClass, float saturation = 1);
/// The one of those two that suits texts, and the other for what is behind them.
Color GetLegibleColorFromCardClass(CardClass cardClass);
Color GetLegibleColorInverseFromCardClass(CardClass cardClass);
/// Of a section's heading, by the class's name as players read it.
Color GetPrimaryClassColorFromString(std::string_view stringClass);

Color RankedTierColor(int rank);
/// A bag of card bytes is dyed in it.
Color BytesSubColor(CardClass type);
Color ShaderLevelColor(int shaderLevel);
}  // namespace ColorPalette

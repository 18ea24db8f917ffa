/*
 * Describes and registers a game mode's colours and converts them to the engine's Color.
 */
#include "protocol/lobby/GameModeColors.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(GameModeColors, (), (ModeTextColor, ModeBGColor))
REGISTER_RECORD(GameModeColors);

namespace {
/// Parts that are missing count as 0.
Color ColorFrom(const std::vector<uint32_t>& parts) {
  // The cast comes before the division, which would otherwise drop the fraction: {255, 51} gives
  // 1, 0.2 and 0.
  const auto part = [&](size_t i) { return i < parts.size() ? float(parts[i]) / 255 : 0.f; };
  return {part(0), part(1), part(2), 1};
}
}  // namespace

Color GameModeColors::GetModeTextColor() const {
  return ColorFrom(ModeTextColor);
}
Color GameModeColors::GetModeBGColor() const {
  return ColorFrom(ModeBGColor);
}

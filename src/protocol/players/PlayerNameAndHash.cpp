/*
 * Turns a player's name and number into text and back. `Parse` walks the UTF-8 text from its end,
 * taking four digits and then the sign, so what remains in front is the name. Both ways of writing
 * it out start from `GetDisplayName`, which takes the override unless `IsBlank` finds nothing
 * visible in it. The rich form also escapes markup in the name and fades the number with
 * `PalerHex`.
 */
#include "protocol/players/PlayerNameAndHash.h"

#include <unicode/uchar.h>
#include <unicode/utf8.h>

#include <cmath>

#include "engine/draw/text/TextLayout.h"
#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(PlayerNameAndHash, (), (Name, NameOverride, HashId))
REGISTER_RECORD(PlayerNameAndHash);

namespace {
constexpr UChar32 kWideSign = 0xFF03;

/// A fifth of the way to light grey, as "RRGGBB".
std::string PalerHex(Color color) {
  constexpr float grey = 0.7f;
  const auto channel = [](float from) {
    // Black gives 0.14, so 36 or "24"; white comes down to 0.94, so 240 or "F0".
    return int(std::lround(std::clamp(from + (grey - from) * 0.2f, 0.f, 1.f) * 255));
  };
  return fmt::format("{:02X}{:02X}{:02X}", channel(color.r), channel(color.g), channel(color.b));
}
}  // namespace

std::optional<PlayerNameAndHash> PlayerNameAndHash::Parse(std::string_view text) {
  int32_t end = int32_t(text.size());
  const auto takeLast = [&] {
    UChar32 sign = 0;
    if (end > 0) U8_PREV(text.data(), 0, end, sign);
    return sign;
  };
  PlayerNameAndHash player;
  // The place grows because the digits come last first: "0042" adds 2, then 40, then nothing
  // twice. When the text runs out, `takeLast` gives 0, which is no digit, so short input fails
  // here.
  for (int32_t place = 1; place <= 1000; place *= 10) {
    const int32_t digit = u_charDigitValue(takeLast());
    if (digit < 0) return {};
    player.HashId += digit * place;
  }
  const UChar32 sign = takeLast();
  player.Name = text.substr(0, size_t(end));
  // An empty name passes: "#1234" parses, and it is `IsValid` that turns it down.
  if ((sign != '#' && sign != kWideSign) || player.Name.find('#') != std::string::npos) return {};
  return player;
}

bool PlayerNameAndHash::IsBlank(std::string_view name) {
  constexpr UChar32 kEmptyBraille = 0x2800;  // officially a symbol
  for (int32_t at = 0, size = int32_t(name.size()); at < size;) {
    UChar32 sign;
    U8_NEXT(name.data(), at, size, sign);
    // White space alone wouldn't do: a zero width space doesn't count as such in Unicode, but is
    // default ignorable.
    const bool isSeen = !u_isUWhiteSpace(sign) && !u_isISOControl(sign) && sign != kEmptyBraille &&
                        !u_hasBinaryProperty(sign, UCHAR_DEFAULT_IGNORABLE_CODE_POINT);
    if (isSeen) return false;
  }
  return true;
}

const std::string& PlayerNameAndHash::GetDisplayName() const {
  return IsBlank(NameOverride) ? Name : NameOverride;
}

std::string PlayerNameAndHash::ToString() const {
  return fmt::format("{}#{:04}", GetDisplayName(), HashId);  // as `Parse` wants it
}

std::string PlayerNameAndHash::ToRichText(Color textColor) const {
  return fmt::format("{}<size=.6em><color=#{}>#{:04}</color></size>",
                     EscapeMarkup(GetDisplayName()), PalerHex(textColor), HashId);
}

#include "protocol/players/PlayerNameAndHash.h"

#include <unicode/uchar.h>
#include <unicode/utf8.h>

#include <cmath>

#include "engine/draw/text/TextLayout.h"
#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(PlayerNameAndHash, (), (Name, NameOverride, HashId))
REGISTER_RECORD(PlayerNameAndHash);

namespace {
/// A fifth of the way to light grey, as "RRGGBB".
std::string PalerHex(Color color) {
  constexpr float grey = 0.7f;
  const auto channel = [](float from) {
    return int(std::lround(std::clamp(from + (grey - from) * 0.2f, 0.f, 1.f) * 255));
  };
  return fmt::format("{:02X}{:02X}{:02X}", channel(color.r), channel(color.g), channel(color.b));
}
}  // namespace

std::optional<PlayerNameAndHash> PlayerNameAndHash::Parse(std::string_view text) {
  const size_t sign = text.find('#');
  if (sign == text.npos || text.size() - sign != 5) return {};
  PlayerNameAndHash player{.Name = std::string(text.substr(0, sign))};
  for (char digit : text.substr(sign + 1)) {
    if (digit < '0' || digit > '9') return {};
    player.HashId = player.HashId * 10 + (digit - '0');
  }
  return player;
}

bool PlayerNameAndHash::IsBlank(std::string_view name) {
  constexpr UChar32 emptyBraille = 0x2800;  // a symbol by the book
  for (int32_t at = 0, size = int32_t(name.size()); at < size;) {
    UChar32 sign;
    U8_NEXT(name.data(), at, size, sign);
    const bool isSeen = !u_isUWhiteSpace(sign) && !u_isISOControl(sign) && sign != emptyBraille &&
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

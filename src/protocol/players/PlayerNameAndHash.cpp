#include "protocol/players/PlayerNameAndHash.h"

#include <unicode/uchar.h>
#include <unicode/utf8.h>

#include <cmath>

#include "engine/draw/text/TextLayout.h"
#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(PlayerNameAndHash, (), (Name, NameOverride, HashId))
REGISTER_RECORD(PlayerNameAndHash);

namespace {
bool IsBlank(std::string_view text) {
  for (int32_t at = 0, size = int32_t(text.size()); at < size;) {
    UChar32 character;
    U8_NEXT(text.data(), at, size, character);
    if (character < 0 || !u_isUWhiteSpace(character)) return false;
  }
  return true;
}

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

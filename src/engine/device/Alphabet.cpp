#include "engine/device/Alphabet.h"

#include <unicode/ucasemap.h>
#include <unicode/ucol.h>

#include "engine/Log.h"
#include "engine/device/Format.h"

namespace {
/// Made again only when the player has chosen another language.
UCollator* Order() {
  static std::string language;
  static std::unique_ptr<UCollator, decltype(&ucol_close)> order(nullptr, &ucol_close);
  if (!order || language != Format::Language()) {
    language = Format::Language();
    UErrorCode status = U_ZERO_ERROR;
    order.reset(ucol_open(language.c_str(), &status));
    if (U_FAILURE(status)) LogError("no alphabet for \"{}\": {}", language, u_errorName(status));
  }
  return order.get();
}

UCaseMap* Cases() {
  static UErrorCode status = U_ZERO_ERROR;
  static UCaseMap* cases = ucasemap_open("", 0, &status);
  return cases;
}
}  // namespace

int Alphabet::Compare(std::string_view a, std::string_view b) {
  UCollator* order = Order();
  if (!order) return a.compare(b);
  UErrorCode status = U_ZERO_ERROR;
  return ucol_strcollUTF8(order, a.data(), int32_t(a.size()), b.data(), int32_t(b.size()), &status);
}

std::string Alphabet::ToLower(std::string_view text) {
  std::string lower(text.size(), 0);
  // Few letters are longer when they are small.
  for (int tries = 0; tries < 2; ++tries) {
    UErrorCode status = U_ZERO_ERROR;
    const int32_t size = ucasemap_utf8ToLower(Cases(), lower.data(), int32_t(lower.size()),
                                              text.data(), int32_t(text.size()), &status);
    lower.resize(size_t(size));
    if (status != U_BUFFER_OVERFLOW_ERROR) break;
  }
  return lower;
}

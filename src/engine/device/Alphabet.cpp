/*
 * Orders and folds UTF-8 text with ICU. `Compare` uses a collator that `Order` keeps between calls
 * for the current language, while `ToLower` and `ToNarrow` normalise without regard to it.
 */
#include "engine/device/Alphabet.h"

#include <unicode/normalizer2.h>
#include <unicode/ucol.h>

#include "engine/Log.h"
#include "engine/device/Format.h"

namespace {
/// Made again only when the player has chosen another language.
UCollator* Order() {
  static std::string language;
  static std::unique_ptr<UCollator, decltype(&ucol_close)> order(nullptr, &ucol_close);
  // A collator that couldn't be opened stays null, so the next call tries, and logs, again.
  if (!order || language != Format::Language()) {
    language = Format::Language();
    UErrorCode status = U_ZERO_ERROR;
    order.reset(ucol_open(language.c_str(), &status));
    if (U_FAILURE(status)) LogError("no alphabet for \"{}\": {}", language, u_errorName(status));
  }
  return order.get();
}

icu::UnicodeString Normalized(std::string_view text, const icu::Normalizer2* form) {
  UErrorCode status = U_ZERO_ERROR;
  return form->normalize(icu::UnicodeString::fromUTF8({text.data(), int32_t(text.size())}), status);
}
}  // namespace

int Alphabet::Compare(std::string_view a, std::string_view b) {
  UCollator* order = Order();
  // Without a collator the order of the bytes still gives a consistent sorting.
  if (!order) return a.compare(b);
  UErrorCode status = U_ZERO_ERROR;
  return ucol_strcollUTF8(order, a.data(), int32_t(a.size()), b.data(), int32_t(b.size()), &status);
}

std::string Alphabet::ToLower(std::string_view text) {
  UErrorCode status = U_ZERO_ERROR;
  std::string lower;
  // Case folding turns "İ" into "i" and a combining dot, and leaves "ı" alone. After both
  // replacements "I", "İ", "ı" and "i" are all "i".
  return Normalized(text, icu::Normalizer2::getNFKCCasefoldInstance(status))
      .findAndReplace(u"\u0131", u"i")  // in Turkish the small "I"
      .findAndReplace(u"i\u0307", u"i")
      .toUTF8String(lower);
}

std::string Alphabet::ToNarrow(std::string_view text) {
  UErrorCode status = U_ZERO_ERROR;
  std::string narrow;
  return Normalized(text, icu::Normalizer2::getNFKCInstance(status)).toUTF8String(narrow);
}

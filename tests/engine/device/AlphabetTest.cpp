/*
 * Checks that comparing follows the selected language and that lowering and narrowing bring
 * different spellings of a text together. The language is shared by the whole process, so the
 * first test puts back the one it found.
 */
#include "engine/device/Alphabet.h"
#include "engine/device/Format.h"

namespace {
TEST(Alphabet, OrdersAsTheLanguageDoes) {
  const std::string before = Format::Language();
  Format::SetLanguage("de");
  EXPECT_LT(Alphabet::Compare("Ärger", "Arm"), 0);
  EXPECT_LT(Alphabet::Compare("apple", "Banana"), 0);
  // German sorts Ö with O, before Z; Swedish puts it after Z.
  EXPECT_GT(Alphabet::Compare("Zebra", "Öl"), 0);
  EXPECT_EQ(Alphabet::Compare("", ""), 0);
  Format::SetLanguage("sv");
  EXPECT_LT(Alphabet::Compare("Zebra", "Öl"), 0);
  Format::SetLanguage(before);
}

TEST(Alphabet, FindsWhatWasTypedOnAnyKeyboard) {
  EXPECT_EQ(Alphabet::ToLower("\uFF33\uFF50ike\u3000\uFF17"), "spike 7");
  EXPECT_EQ(Alphabet::ToLower("I\u015EIK"), Alphabet::ToLower("\u0131\u015F\u0131k"));  // Turkish
  EXPECT_EQ(Alphabet::ToLower("\u0130pek"), "ipek");
  // Narrowing alone keeps the case.
  EXPECT_EQ(Alphabet::ToNarrow("\uFF21b\uFF11"), "Ab1");
}

TEST(Alphabet, LowersLettersOfAnySize) {
  EXPECT_EQ(Alphabet::ToLower("ÄRGER 3"), "ärger 3");
  EXPECT_EQ(Alphabet::ToLower("Ⱥ"), "ⱥ");  // longer in bytes
  EXPECT_EQ(Alphabet::ToLower(""), "");
}
}  // namespace

#include "engine/device/Alphabet.h"
#include "engine/device/Format.h"

namespace {
TEST(Alphabet, OrdersAsTheLanguageDoes) {
  const std::string before = Format::Language();
  Format::SetLanguage("de");
  EXPECT_LT(Alphabet::Compare("Ärger", "Arm"), 0);
  EXPECT_LT(Alphabet::Compare("apple", "Banana"), 0);
  EXPECT_GT(Alphabet::Compare("Zebra", "Öl"), 0);
  EXPECT_EQ(Alphabet::Compare("", ""), 0);
  Format::SetLanguage("sv");
  EXPECT_LT(Alphabet::Compare("Zebra", "Öl"), 0);
  Format::SetLanguage(before);
}

TEST(Alphabet, LowersLettersOfAnySize) {
  EXPECT_EQ(Alphabet::ToLower("ÄRGER 3"), "ärger 3");
  EXPECT_EQ(Alphabet::ToLower("Ⱥ"), "ⱥ");  // longer in bytes
  EXPECT_EQ(Alphabet::ToLower(""), "");
}
}  // namespace

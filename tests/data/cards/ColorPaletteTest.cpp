/*
 * Pins the colours that the palette functions return for classes, ranks and levels, including the
 * fallbacks for values outside the known ones.
 */
#include "data/cards/ColorPalette.h"

using namespace ColorPalette;

TEST(ColorPaletteTest, ClassesAreToldByTheirColors) {
  EXPECT_EQ(GetColorFromCardClass(CardClassDuvo, 2), Color::Hex(0xB32A00));
  // The expected 0.3066 is 0.299 * 179/255 + 0.587 * 42/255, the usual luma weights applied to the
  // red and green of 0xB32A00, whose blue is 0.
  const Color grey = GetColorFromCardClass(CardClassDuvo, -1);
  EXPECT_NEAR(grey.r, 0.3066, 0.0001);
  // The extra parentheses keep the commas inside the braces from splitting the macro's arguments.
  EXPECT_EQ(grey, (Color{grey.r, grey.r, grey.r}));
  // A newer server may have more of them.
  for (CardClass unknown : {CardClassNil, CardClass(9), CardClass(-1)}) {
    EXPECT_EQ(GetColorFromCardClass(unknown), Color::Hex(0xFF4DE1));
    EXPECT_EQ(GetAlternateColorFromCardClass(unknown), Color::Hex(0x14DBFF));
  }
  EXPECT_EQ(GetLegibleColorFromCardClass(CardClassCyber), Color::Hex(0x18748C));
  EXPECT_EQ(GetLegibleColorInverseFromCardClass(CardClassCyber), Color::Hex(0x80FFFE));
  EXPECT_EQ(GetLegibleColorFromCardClass(CardClassMagic), Color::Hex(0xFD94AC));
  EXPECT_EQ(GetPrimaryClassColorFromString("7"), Color::Hex(0x7C7D7F));
  EXPECT_EQ(GetPrimaryClassColorFromString("energy"), (Color{0, 0, 0, 0}));

  EXPECT_EQ(RankedTierColor(6), Color::Hex(0x692AF7));
  EXPECT_EQ(RankedTierColor(7), (Color{0, 0, 0}));
  EXPECT_EQ(BytesSubColor(CardClassNil), Color::Hex(0x73539F));
  EXPECT_EQ(BytesSubColor(CardClass(9)), (Color{1, 1, 1}));
  EXPECT_EQ(ShaderLevelColor(1), Color::Hex(0x0098CE));
  EXPECT_EQ(ShaderLevelColor(0), Color::Hex(0xA2A2A4));
}

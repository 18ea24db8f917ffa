/*
 * Parses one product after another onto the same tile and reads back the texts and the colour that
 * are left there.
 */
#include "engine/scene/World.h"
#include "protocol/shop/CurrencyExchange.h"
#include "shop/ShopSubjectData.h"
#include "ui/binding/DataSubject.h"
#include "ui/binding/LookElements.h"
#include "ui/binding/ValueElements.h"

TEST(ShopSubjectData, WritesAmountsShortFromTenThousandOnAndKeepsTheFormerColour) {
  World world;
  DataSubject& tile = Object::Create("Tile").Add<DataSubject>();
  CurrencyExchangeProduct product{
      .PriceType = "Premium", .CurrencyType = "Tavo", .Metadata = {.BackgroundColor = "#FF0000"}};
  // Only whole thousands are shortened: 10500 would lose its 500 and is written out, while 1000000
  // becomes 1,000K.
  const std::pair<uint32_t, std::string> amounts[] = {
      {9000, "9,000"}, {10000, "10K"}, {10500, "10,500"}, {1000000, "1,000K"}};
  for (const auto& [amount, text] : amounts) {
    product.CurrencyAmount = amount;
    DataSubjectExtensions::ParseCurrencyExchangeProduct(tile, product);
    EXPECT_EQ(tile.Get<StringDataElement>("CurrencyAmount")->Value(),
              "<style=SoftCurrencyCost>" + text + "</style>");
    // From the second round on the product names no colour, so the red read at the end is still
    // that of the first round.
    product.Metadata = {.BackgroundColor = "none", .BackgroundColor2 = "#00FF00"};
  }
  EXPECT_EQ(tile.Get<StringDataElement>("Price")->Value(), "FREE");
  EXPECT_THAT(tile.Get<MaterialColorsDataElement>("BackgroundColor")->Colors(),
              testing::ElementsAre(Color{1, 0, 0, 1}));
}

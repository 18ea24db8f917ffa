/*
 * Puts one price after another on the same row and compares the text of its three kinds of price
 * plate. As the row is never rebuilt, whatever a state fails to clear shows up in the next one.
 */
#include "engine/assets/Assets.h"
#include "engine/ui/Text.h"
#include "shop/currency/Prices.h"
#include "tests/ui/ScreenTest.h"
#include "ui/binding/DataSubject.h"

namespace {
using PricesTest = ScreenTest;

TEST_F(PricesTest, EachPlateTellsEveryStateAndKeepsNothingOfTheLast) {
  const auto load = Assets::Load<TemplateFile>("Examples/Prices");
  ASSERT_TRUE(PlayUntil([&] { return load.Done(); }));
  Object& row = Instantiate(Template<>(load.Key()), scene);
  // Joins the enabled texts in the order they are found, so a leftover text of an earlier state
  // spoils the comparison.
  const auto read = [](const Component* observer) {
    std::string all;
    for (const Text* text : observer->GetObject().FindAll<Text>()) {
      if (text->IsEnabled()) all += text->GetText();
    }
    return all;
  };
  const auto credits = [](const char* amount, const char* suffix = "") {
    return fmt::format("<style=CreditsCost{}>{}</style>", suffix, amount);
  };

  using enum PurchaseState;
  // With 100 off 500, the offer plate shows 400, the old 500 and the saving, the simple plate only
  // the full price, and the card only the 400.
  const struct {
    PurchaseState state;
    int32_t full, discount;
    std::string offer, simple, card;
  } cases[] = {
      {Purchasable, 500, 100, credits("400") + credits("500") + "−" + credits("100"),
       credits("500"), credits("400")},
      {Owned, 500, 100, "OWNED", "OWNED", credits("400", "Disabled")},
      {AwaitingServer, 500, 0, "", "", ""},
      {NotPurchasable, 1500, 0, credits("1,500"), credits("1,500", "Disabled"),
       credits("1,500", "Disabled")},
      {Purchasable, 0, 0, "FREE", "<style=NoIconCost>FREE</style>",
       "<style=NoIconCost>FREE</style>"},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.offer);
    row.Get<DataSubject>()->Set(
        ProductPriceDataElement({0, each.state, Currency::Premium, each.full, each.discount}));
    Frame();
    EXPECT_EQ(read(row.Find<ProductPriceDataObserver>()), each.offer);
    EXPECT_EQ(read(row.Find<ProductPriceSimpleDataObserver>()), each.simple);
    EXPECT_EQ(read(row.Find<CardPriceDataObserver>()), each.card);
  }
  EXPECT_EQ(Seen("Plain")->Find<Text>()->GetColor(), Color()) << "no longer grey from \"OWNED\"";
}
}  // namespace

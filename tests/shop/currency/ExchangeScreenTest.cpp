/*
 * Opens the exchange from the popup for too few tokens and reads which offer the highlighter rests
 * on. The later cases call Highlight directly on the same open exchange, so each one starts from
 * where the last one left the highlighter.
 */
#include "data/currency/CurrencyService.h"
#include "data/shop/PurchaseService.h"
#include "engine/ui/Graphic.h"
#include "shop/currency/DivudaExchangePayload.h"
#include "tests/harness/Game.h"
#include "ui/kit/effects/HighlighterRectangle.h"

namespace {
TEST(ExchangeScreen, PointsAtTheSmallestOfferOfTheCurrencyThatIsEnough) {
  harness::Game game;
  harness::Phone& phone = game.Begin();
  // When the server refuses a purchase, the player hears of it before his balance has come.
  phone.Service<PurchaseService>().ShowDefaultNotEnoughPopUp(Currency::Token, 80);
  phone.See("Get Some");
  phone.Service<CurrencyService>().SetBalance(Currency::Token, 55);
  phone.Tap("Get Some");
  phone.Service<PurchaseService>().ShowDivudaExchange({Currency::Tavo, 1});  // it opens once
  auto& exchange = *phone.See("tokens1").FindAbove<DivudaExchangePayload>();
  // Plays half a second for the highlighter to settle, then names the tile that lies less than 1
  // away from it. Without a graphic nothing is highlighted, which gives an empty string.
  const auto pointedAt = [&]() -> std::string {
    game.Play(0.5);
    Object& highlighter = exchange.Find<HighlighterRectangle>()->GetObject();
    if (!highlighter.Find<Graphic>()) return "";
    for (auto* tile : exchange.GetObject().FindAll<CurrencyShopItemViewCurrencyExchange>()) {
      const Vec3 apart = tile->GetRect().WorldPosition() - highlighter.GetRect().WorldPosition();
      if (apart.Length() < 1) return tile->Product().ProductId;
    }
    return "nothing that is sold";
  };
  EXPECT_EQ(pointedAt(), "tokens2");

  const struct {
    Currency currency;
    int32_t amount;
    const char* product;
  } cases[] = {
      {Currency::Token, 150, "tokens3"},    {Currency::Unknown, 1, "tokens3"},
      {Currency::Token, 151, ""},           {Currency::Tavo, 30, "juice1"},
      {Currency::Premium, 900, "credits1"},
  };
  for (const auto& each : cases) {
    exchange.Run(exchange.Highlight(each.currency, each.amount));
    EXPECT_EQ(pointedAt(), each.product) << each.amount;
  }
}
}  // namespace

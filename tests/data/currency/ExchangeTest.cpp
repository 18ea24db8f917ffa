/*
 * Plays a signed-in customer against a test server and checks what the exchange service makes of
 * its answers. A calculated purchase takes two steps, first asking for a price and then paying it,
 * while products and resource offers are bought directly. Success shows up as currency flying to
 * its counter or as bytes for a card, failure as an error event and usually a popup. The fixture
 * collects these in lists that the tests compare, and balances are checked on the client and on
 * the server.
 */
#include "data/cards/CardBytesPurchased.h"
#include "data/currency/CurrencyExchangeService.h"
#include "data/currency/CurrencyService.h"
#include "data/shop/PurchaseService.h"
#include "protocol/shop/CurrencyWidgets.h"
#include "server/Balances.h"
#include "tests/net/OnlineTest.h"

namespace {
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Pair;
using Reply = server::GameServer::Reply;

/// A player at the counter where one currency is sold for another.
class ExchangeTest : public OnlineTest {
 protected:
  // The order matters: a connection comes before the requests, and balances must be loaded before
  // a purchase, since a gain is told from the balance known before. Listening begins after
  // loading, so the lists hold what the test itself causes.
  ExchangeTest() {
    SignIn();
    EXPECT_TRUE(PlayUntilConnected());
    currencies.Request();
    exchange.Request({});
    EXPECT_TRUE(PlayUntil([this] { return currencies.IsLoaded() && exchange.IsLoaded(); }));
    Listen<FlyCurrencyToBank>(
        [this](const auto& event) { flown.emplace_back(event.CurrencyType, event.AmountGained); });
    Listen<CardBytesPurchased>(
        [this](const auto& event) { bytes.emplace_back(event.CardId, event.Amount); });
    Listen<CurrencyExchangePurchaseError>(
        [this](const auto& event) { errors.push_back(event.BodyText); });
    Listen<CurrencyExchangeGetProductError>(
        [this](const auto& event) { errors.push_back(event.BodyText); });
  }
  // Returns a copy, or an empty product if the shop doesn't have the id.
  CurrencyExchangeProduct Product(const char* id) {
    for (const CurrencyExchangeProduct& each : exchange.GetProducts(ExchangeId::TokenShop)) {
      if (each.ProductId == id) return each;
    }
    return {};
  }
  // Waits for the client's balance first and looks at the server's afterwards. If the client never
  // gets there, the server isn't asked and the result is false.
  bool HasOnBothSides(Currency currency, int balance) {
    return PlayUntil([=, this] { return currencies.GetCurrencyBalance(currency) == balance; }) &&
           server::Balance(*server->LatestPlayer(), currency) == balance;
  }

  CurrencyService& currencies = Service<CurrencyService>();
  CurrencyExchangeService& exchange = Service<CurrencyExchangeService>();
  std::vector<std::pair<Currency, int>> flown;
  std::vector<std::pair<uint32_t, uint32_t>> bytes;
  std::vector<std::string> errors;
};

TEST_F(ExchangeTest, WhatIsBoughtFliesIntoItsCounter) {
  exchange.PurchaseProduct(Product("tokens1"));
  EXPECT_TRUE(HasOnBothSides(Currency::Token, 95));
  EXPECT_TRUE(HasOnBothSides(Currency::Premium, 1450));
  // The player starts with 75 tokens, so a new balance of 95 lets 20 fly.
  EXPECT_THAT(flown, ElementsAre(Pair(Currency::Token, 20)));
  EXPECT_TRUE(exchange.GetProducts("Nowhere").empty());

  // What the player had isn't known, so nothing can fly; all else goes on.
  exchange.GetAndPurchaseCalculatedProduct(ExchangeId::CreditsToActivation, 5, {});
  EXPECT_TRUE(HasOnBothSides(Currency::Premium, 1440));
  // The purchase alone doesn't give the client a balance for this currency, so it has to be
  // fetched before it can be compared.
  currencies.RefreshBalances({Currency::Activation});
  EXPECT_TRUE(HasOnBothSides(Currency::Activation, 5));
  // The same holds for an answer that brings a balance of 7 for a currency whose earlier balance
  // isn't known: without a difference there is nothing to fly.
  view.DispatchEvent(PurchaseCurrencyExchangeResponse{
      .Result = {.CurrencyType = Currency::CardByte, .CurrencyBalance = 7}});
  EXPECT_EQ(flown.size(), 1u);
  EXPECT_TRUE(errors.empty());
}

TEST_F(ExchangeTest, BytesAreForTheirCard) {
  // Somebody else asks for a price at the same moment; that isn't bought.
  exchange.RequestCalculatedProduct(ExchangeId::CreditsToJuice, 41);
  exchange.GetAndPurchaseCalculatedProduct(ExchangeId::OmniToBytes, 20, {.CardId = 2});
  EXPECT_TRUE(HasOnBothSides(Currency::WildByte, 20));
  EXPECT_THAT(bytes, ElementsAre(Pair(2u, 20u)));
  // The credits would be lower if the 41 juice from the other question had been bought as well.
  EXPECT_TRUE(HasOnBothSides(Currency::Premium, 1480));

  // 20 wild bytes are left, so 21 is one too many and the server's refusal must name that
  // currency.
  exchange.GetAndPurchaseCalculatedProduct(ExchangeId::OmniToBytes, 21, {.CardId = 2});
  ASSERT_TRUE(PlayUntil([this] { return !errors.empty(); }));
  EXPECT_THAT(errors, ElementsAre(HasSubstr("<style=WildByte></style>")));
  EXPECT_EQ(bytes.size(), 1u);
  exchange.GetAndPurchaseCalculatedProduct("Nowhere", 1, {});
  ASSERT_TRUE(PlayUntil([this] { return errors.size() == 2; }));
  EXPECT_EQ(errors[1], "An error occurred while getting product data.");
  // The two are the purchases of 20 and 21. The unknown exchange already failed when its price was
  // asked for, so nothing was sent to pay it.
  EXPECT_EQ(Received("PurchaseCalculatedCurrencyExchangeRequest").size(), 2u);
}

TEST_F(ExchangeTest, APriceMayBeForMoreThanIsMissing) {
  // The server is kept silent so that the two answers dispatched by hand are the ones that count.
  server->replies["GetCalculatedCurrencyExchangeRequest"] = Reply::None;
  uint32_t offered = 0;
  exchange.RequestCalculatedProduct(ExchangeId::CreditsToJuice, 350)
      .Then(view, [&](const auto& reply) { offered = reply.Answer.Product.CurrencyAmount; });
  // The second is for 350; the first comes late, for what he lacked before.
  for (const uint32_t amount : {40u, 400u}) {
    view.DispatchEvent(GetCalculatedCurrencyExchangeResponse{
        .Product = {.ExchangeId = ExchangeId::CreditsToJuice, .CurrencyAmount = amount}});
  }
  // An answer belongs to the question if it covers the amount: 40 is less than 350 and is passed
  // over, 400 is enough. Asking for equality would leave the caller waiting.
  EXPECT_EQ(offered, 400u);
}

// The service has to be done with the first purchase before it sends the event. Otherwise the call
// made inside the listener would be dropped like a second tap. The counter stops the chain after
// two.
TEST_F(ExchangeTest, TheNextPurchaseMayBeginInTheEventOfTheLast) {
  const auto buy = [this] {
    exchange.GetAndPurchaseCalculatedProduct(ExchangeId::OmniToBytes, 5, {.CardId = 2});
  };
  int purchases = 0;
  Listen<CurrencyExchangePurchaseCalculatedProduct>([&](const auto&) {
    if (++purchases == 1) buy();
  });
  buy();
  EXPECT_TRUE(PlayUntil([&] { return purchases == 2; }));

  Connection().Debug_CloseSocketAndDisable();
  // Without a connection the request fails within the call, so the error is there without playing
  // on. Its text is empty, and it is the first error in the list, so both purchases went through
  // without one.
  exchange.RequestCalculatedProduct(ExchangeId::OmniToBytes, 5);
  EXPECT_THAT(errors, ElementsAre("")) << "the alert has told him";
}

TEST_F(ExchangeTest, AnOfferCanBeHadOnce) {
  // A copy, not a reference: it keeps saying that the offer is unclaimed after the service has
  // marked its own as claimed.
  const ResourceOffer sofa = exchange.ResourceOffers()->at(1);
  exchange.PurchaseResourceOffer(sofa);
  // The first purchase is still unanswered, so this one is dropped without an error. The balance
  // rises once, from 75 to 100.
  exchange.PurchaseResourceOffer(sofa);
  EXPECT_TRUE(HasOnBothSides(Currency::Token, 100));
  EXPECT_TRUE(errors.empty());
  // The outdated copy gets past the client, and it is the server that refuses.
  exchange.PurchaseResourceOffer(sofa);
  ASSERT_TRUE(PlayUntil([this] { return !errors.empty(); }));
  EXPECT_EQ(errors[0], "The product is not available to purchase on the store.");
  EXPECT_THAT(flown, ElementsAre(Pair(Currency::Token, 25)));
  EXPECT_TRUE(HasOnBothSides(Currency::Token, 100));
  EXPECT_TRUE(exchange.ResourceOffers()->at(1).Claimed);
  // The service's own offer is marked as claimed, so no request is sent. The two received are the
  // first purchase and the one with the outdated copy.
  exchange.PurchaseResourceOffer(exchange.ResourceOffers()->at(1));
  Play(0.1);
  EXPECT_EQ(Received("PurchaseResourceOfferRequest").size(), 2u);

  // An error without offers takes none away.
  view.DispatchEvent(GetResourceOffersResponse{.Error = "closed"});
  EXPECT_EQ(exchange.ResourceOffers()->size(), 3u);
  view.DispatchEvent(PurchaseResourceOfferResponse{.Result = {.CurrencyType = Currency::Tavo}});
  EXPECT_EQ(flown.back(), std::pair(Currency::Tavo, 10));
}

TEST_F(ExchangeTest, EveryFailureIsExplained) {
  // The codes are plain numbers so that one unknown to the client, such as -3, can stand among
  // them.
  const struct {
    int code;
    const char* text;
  } cases[] = {
      {1, "You don't have enough <style=Credits></style> to complete this purchase."},
      {2, "The product is not available to purchase on the store."},
      {3, "An error occurred during the transaction."},
      {5, "We failed to debit the cost of the product from your account. The purchase is on us."},
      {7, "You already have a transaction in progress."},
      {-3, "Purchase failed for an unknown reason. Try again or restart Tavo Divuda."},
  };
  for (const auto& [code, text] : cases) {
    // The price and the goods are different currencies, so the text for code 1 shows that the
    // missing one is taken from the price.
    const PurchaseResult result{.PriceType = Currency::Premium,
                                .CurrencyType = Currency::Tavo,
                                .Error = "no",
                                .ResultCode = ResultCode(code)};
    view.DispatchEvent(PurchaseCalculatedCurrencyExchangeResponse{
        .Result = result, .CurrencyType = "CardByte", .CurrencyAmount = 3, .Info = {.CardId = 1}});
    EXPECT_EQ(errors.back(), text);
    EXPECT_EQ(around.popups.back()->Data.BodyText, text);
    EXPECT_EQ(around.popups.back()->Title, "Purchase Failed!");
  }
  // An error text without a result code adds no error. The code decides, as the next answer shows
  // from the other side: it has a code, no text, and is explained.
  view.DispatchEvent(PurchaseCurrencyExchangeResponse{.Result = {.Error = "odd"}});
  EXPECT_EQ(errors.size(), std::size(cases));
  // Not every server says why.
  view.DispatchEvent(
      PurchaseCurrencyExchangeResponse{.Result = {.ResultCode = ResultCode::InvalidProduct}});
  EXPECT_EQ(errors.back(), cases[1].text);
  // The refused answers did name a card and an amount of 3, which must not be taken for a gain.
  EXPECT_TRUE(bytes.empty());
  EXPECT_TRUE(flown.empty());
}

TEST_F(ExchangeTest, APurchaseEndsAlsoWhenTheServerRefusesOrIsSilent) {
  server->replies["PurchaseCurrencyExchangeRequest"] = Reply::Failure;
  exchange.PurchaseProduct(Product("juice1"));
  ASSERT_TRUE(PlayUntil([this] { return errors.size() == 1; }));
  // With no answer at all, the purchase ends when the wait for it runs out, and the popup speaks
  // of the connection instead of the purchase.
  server->replies["PurchaseCurrencyExchangeRequest"] = Reply::None;
  exchange.PurchaseProduct(Product("juice1"));
  ASSERT_TRUE(PlayUntil([this] { return errors.size() == 2; }));
  ASSERT_EQ(around.popups.size(), 2u);
  EXPECT_EQ(around.popups[1]->Title, "Connection Lost");
  EXPECT_TRUE(flown.empty());

  // The next player isn't told.
  exchange.PurchaseProduct(Product("juice1"));
  view.DispatchEvent(PlayerLogOut{});
  // Long enough for the wait to have run out if the log-out hadn't ended it.
  Skip(10.1);
  EXPECT_EQ(around.popups.size(), 2u);
}

TEST_F(ExchangeTest, ASecondTapBuysNothingWhileTheFirstIsBeingPaid) {
  server->replies["PurchaseCalculatedCurrencyExchangeRequest"] = Reply::None;
  const auto buy = [this] {
    exchange.GetAndPurchaseCalculatedProduct(ExchangeId::OmniToBytes, 20, {.CardId = 2});
  };
  const auto paid = [this] { return Received("PurchaseCalculatedCurrencyExchangeRequest").size(); };
  buy();
  ASSERT_TRUE(PlayUntil([&] { return paid() == 1; }));
  buy();
  Play(0.1);
  // The second tap is stopped before its price is asked for, so there is one price request and not
  // two.
  EXPECT_EQ(Received("GetCalculatedCurrencyExchangeRequest").size(), 1u);
  // The popup marks the end of the unanswered purchase. From then on buying must work again, or
  // one lost answer would close the counter for good.
  ASSERT_TRUE(PlayUntil([this] { return !around.popups.empty(); }));
  buy();
  EXPECT_TRUE(PlayUntil([&] { return paid() == 2; }));
}

TEST_F(ExchangeTest, WhoeverLacksSomethingIsShownWhereToGetIt) {
  auto& purchases = Service<PurchaseService>();
  EXPECT_TRUE(purchases.CanAffordPurchase(Currency::Token, 75));
  EXPECT_FALSE(purchases.CanAffordPurchase(Currency::Token, 76));
  // Read as a signed number, UINT32_MAX would be -1, and 75 tokens would seem to be enough.
  EXPECT_FALSE(purchases.CanAffordPurchase(Currency::Token, UINT32_MAX));
  EXPECT_FALSE(purchases.CanAffordPurchase(Currency::Activation, 0)) << "it isn't known";

  // Nothing is shown for juice, while the same call for credits opens the popup.
  purchases.ShowDefaultNotEnoughPopUp("Juice", 5);
  EXPECT_TRUE(around.popups.empty());
  purchases.ShowDefaultNotEnoughPopUp("Premium", 5000);
  ASSERT_EQ(around.popups.size(), 1u);
  const PopupData& popup = around.popups[0]->Data;
  EXPECT_EQ(popup.BodyText, "You don't have enough <style=Credits></style>!");
  EXPECT_THAT(popup.ButtonTexts, ElementsAre("Close", "Get Some"));
}
}  // namespace

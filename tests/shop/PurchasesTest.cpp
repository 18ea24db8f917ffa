// Every kind of purchase in every kind of trouble: the player pays at most once, is told the truth,
// and can buy afterwards.
#include "core/scenes/ScreenManager.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "data/currency/CurrencyService.h"
#include "engine/ui/controls/ScrollView.h"
#include "server/Balances.h"
#include "server/GameServer.h"
#include "shop/skins/CosmeticOfferPayloads.h"
#include "tests/harness/Game.h"
#include "ui/kit/scrolling/ScrollRectUtilities.h"

namespace {
struct Goods {
  const char* name;
  const char* request;
  Currency currency;
  int32_t price;
  const char* shelf;  // is scrolled to
  const char* tile;   // leads to the button; empty: that is on the shelf
  const char* buy;
};

void PrintTo(const Goods& goods, std::ostream* out) {
  *out << goods.name;
}

const Goods kGoods[] = {
    {"Card", "ActivateCardRequest", Currency::Token, 60, "Activate", "", "Activate > Buy[2]"},
    {"Level", "PurchaseShopContentCardLevelRequest", Currency::Tavo, 200, "LevelUp", "",
     "LevelUp > Buy[2]"},
    {"ResearchPack", "PurchaseShopContentCardPackRequest", Currency::Token, 65, "ResearchPacks",
     "ScreenCardPacks > Unclaimed Hat", "ScreenCardPackDetails > Buy"},
    {"SkinPack", "PurchaseShopContentCardCosmeticsRequest", Currency::Premium, 1200, "banner1",
     "banner1", "CosmeticPackPayload > Buy"},
    {"FeaturedSkin", "PurchaseShopContentCardCosmeticsRequest", Currency::Premium, 240, "featured",
     "featured", "CosmeticPackPayload > Buy"},
    {"SkinFromList", "PurchaseCosmeticRequest", Currency::Premium, 300, "", "",
     "TapToBuyCosmeticPayload > Buy"},
    {"Emote", "PurchaseShopContentEmotesRequest", Currency::Premium, 120, "EmoteShop", "Snack?",
     "EmoteInspectorScreen > Buy"},
    {"OneTimeOffer", "PurchaseResourceOfferRequest", Currency::Tavo, 250, "Offer2", "Offer2",
     "ShopCurrencyView > Buy"},
    {"Exchange", "PurchaseCurrencyExchangeRequest", Currency::Premium, 30, "tokens1", "tokens1",
     "DivudaExchangeCurrencyView > Buy"},
};

class Purchases : public testing::TestWithParam<Goods> {
 protected:
  using Reply = server::GameServer::Reply;
  static constexpr int32_t kWealth = 5000;
  static constexpr int32_t kSkinInList = 1482;

  Purchases() {
    SetBalance(kWealth);
    phone.Tap("ShopTab");
    game.Play(1);
  }

  void SetBalance(int32_t amount) {
    server::Earn(phone.OnServer(), goods.currency, amount - Balance());
    phone.Service<CurrencyService>().Request();
    game.Play(0.2);
  }
  int32_t Balance() { return server::Balance(phone.OnServer(), goods.currency); }
  size_t Requests() { return game.Received(goods.request).size(); }

  /// As far as the button, from wherever the last try has left the player.
  void GoToGoods() {
    game.Play(0.5);
    if (*goods.tile && phone.Sees(goods.buy)) return;
    if (!*goods.shelf) {
      const auto skin = phone.Service<CosmeticDatabaseService>().GetCosmeticById(kSkinInList);
      return phone.Service<ScreenManager>().Get<TapToBuyCosmeticPayload>(
          [skin](TapToBuyCosmeticPayload& payload) { payload.Initialize(skin); });
    }
    Object& page = phone.See("ShopScroll");
    ScrollRectUtilities::SnapTo(*page.Get<ScrollView>(), page.FindByName(goods.shelf)->GetRect(),
                                true);
    if (goods.shelf == std::string_view("ResearchPacks")) phone.Tap("More");
    if (*goods.tile) phone.Tap(goods.tile);
  }
  void Buy() {
    GoToGoods();
    phone.Tap(goods.buy);
  }

  void ExpectToHavePaid(int times) {
    game.Play(3);
    EXPECT_EQ(Balance(), kWealth - times * goods.price);
    EXPECT_EQ(phone.Service<CurrencyService>().GetCurrencyBalance(goods.currency), Balance());
  }
  /// Nothing is paid, and the next try goes through.
  void ExpectAnotherChance() {
    ExpectToHavePaid(0);
    game.Server().replies.clear();
    game.Server().delays.clear();
    Buy();
    ExpectToHavePaid(1);
  }
  void DismissFailure() { phone.Tap("PopUp > Buttons"); }
  /// The request waits at the server.
  void BuySlowly() {
    game.Server().delays[goods.request] = TimeSpan::FromSeconds(3);
    Buy();
    game.WaitFor("the request", [&] { return Requests() == 1; });
  }
  void CutOff() {
    game.Server().CutSockets();
    game.Play(8);
    // Nobody knows yet whether it has failed.
    EXPECT_TRUE(phone.Sees("PopUp > Connection Lost"));
    DismissFailure();
  }

  const Goods& goods = GetParam();
  harness::Game game;
  harness::Phone& phone = game.Begin();
};

TEST_P(Purchases, TooDear) {
  GoToGoods();
  SetBalance(goods.price - 1);
  game.AllowError("");
  phone.Tap(goods.buy);
  game.WaitFor("a word on what is missing",
               [&] { return phone.Sees("NotEnoughCurrencyPayload") || phone.Sees("*enough*"); });
  EXPECT_EQ(Balance(), goods.price - 1);
}

TEST_P(Purchases, RefusedOrUnanswered) {
  game.AllowError("");
  for (const Reply reply : {Reply::Error, Reply::Failure, Reply::None}) {
    game.Server().replies[goods.request] = reply;
    Buy();
    if (reply == Reply::None) game.Play(10);
    DismissFailure();
  }
  EXPECT_EQ(Requests(), 3);
  ExpectAnotherChance();
}

TEST_P(Purchases, TappedTwice) {
  BuySlowly();
  phone.Press(phone.FingerPosition());
  phone.Release();
  game.Play(3);
  ExpectToHavePaid(1);
  EXPECT_EQ(Requests(), 1);
}

TEST_P(Purchases, CutOffBeforeTheServerTookThePrice) {
  game.AllowError("");
  BuySlowly();
  CutOff();
  ExpectAnotherChance();
}

TEST_P(Purchases, CutOffAfterTheServerTookThePrice) {
  game.AllowError("");
  BuySlowly();
  game.Skip(TimeSpan::FromSeconds(3));
  game.Server().losesAnswers = true;
  game.Server().Tick();
  game.Server().losesAnswers = false;
  CutOff();
  ExpectToHavePaid(1);
  EXPECT_EQ(Requests(), 1);
  EXPECT_FALSE(phone.Sees("Waiting"));
}

INSTANTIATE_TEST_SUITE_P(Shop, Purchases, testing::ValuesIn(kGoods),
                         [](const auto& info) { return info.param.name; });
}  // namespace

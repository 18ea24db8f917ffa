// Everything that costs something, in every kind of trouble: the player pays once at most, is told
// the truth, and can buy afterwards.
#include "data/currency/CurrencyService.h"
#include "server/Balances.h"
#include "server/GameServer.h"
#include "tests/harness/Flow.h"
#include "tests/harness/Trouble.h"

namespace {
/// The ways are lines of a flow.
struct Goods {
  const char* name;
  const char* request;
  Currency currency;
  int32_t price;
  std::string enter;     ///< from the dashboard to where it is sold
  std::string reach;     ///< on to the button, whenever that isn't seen
  const char* buy;       ///< the button
  std::string had = "";  ///< what the player has, before his game starts
  /// The button works again, and that is all.
  bool isRefusedInSilence = false;
};

void PrintTo(const Goods& goods, std::ostream* out) {
  *out << goods.name;
}

const std::string kCards = "tap ShopTab\ntap CardsTab\n";
const std::string kExchange = "tap ShopTab\ntap ExchangeTab\n";
const std::string kArcade = "tap ByteZone\nsee \"Polite Pete\"\nwait 1\n";
const std::string kNext = "swipe Glass left\nwait 0.5\n";
const std::string kWindow = kArcade + kNext + kNext;
const std::string kHandbag = kWindow + kNext;
const std::string kDoors = kHandbag + kNext;
const std::string kHat = kDoors + kNext;
/// Nothing waits to be claimed, which would have to be done first.
const std::string kMissions = "data GetActiveMissionsResponse/Missions/Daily/0/Progress 1";

/// Machines give no tokens, or the price couldn't be told from the balance.
std::string NoTokens(const char* place) {
  return fmt::format("data GetArcadeMachinesResponse/{}/Type \"WildBytes\"\n", place);
}

const Goods kGoods[] = {
    {"Card", "ActivateCardRequest", Currency::Token, 60,
     kCards + "scroll ShopScroll up to \"One-time offers\"", "", "Clipboard > Buy"},
    {"ShopLevel", "PurchaseShopContentCardLevelRequest", Currency::Tavo, 100, kCards,
     "tap \"Low Battery\"", "CardLevelUpConfirmationShop > Confirm"},
    {"ResearchPack", "PurchaseShopContentCardPackRequest", Currency::Token, 65, kCards + "tap More",
     "tap ScreenCardPacks > \"Unclaimed Hat\"", "ScreenCardPackDetails > Buy"},
    {"SkinPack", "PurchaseShopContentCardCosmeticsRequest", Currency::Premium, 1200, "tap ShopTab",
     "tap banner1", "CosmeticPackPayload > Buy"},
    {"FeaturedSkin", "PurchaseShopContentCardCosmeticsRequest", Currency::Premium, 240,
     "tap ShopTab", "tap featured", "CosmeticPackPayload > Buy"},
    {"SkinOfCard", "PurchaseCosmeticRequest", Currency::Premium, 150,
     "details 27\nswipe Description up 500", "tap Skins > \"Shade Only\"",
     "TapToBuyCosmeticPayload > Buy"},
    {"SkinOfShelf", "PurchaseShopContentCardCosmeticsRequest", Currency::Premium, 240,
     "tap ShopTab", "offer skin", "CardCosmeticInspectorScreen > Buy"},
    {"Emote", "PurchaseShopContentEmotesRequest", Currency::Premium, 120,
     "tap ShopTab\nscroll ShopScroll up to \"Lucky!\"", "tap \"Snack?\"",
     "EmoteInspectorScreen > Buy"},
    {"OneTimeOffer", "PurchaseResourceOfferRequest", Currency::Tavo, 250, kExchange, "tap Offer2",
     "ShopCurrencyView > Buy"},
    {"Tokens", "PurchaseCurrencyExchangeRequest", Currency::Premium, 70, kExchange, "tap tokens2",
     "DivudaExchangeCurrencyView > Buy"},
    {"Bytes", "PurchaseCalculatedCurrencyExchangeRequest", Currency::WildByte, 3, "details 2",
     "tap \"Add 3*\"", "NotEnoughCurrencyPayload > Buy"},
    {"CardOfDetails", "ActivateCardRequest", Currency::Token, 60, "details 24", "",
     "CardDetailsLevelFriend > Activate"},
    {"Level", "IncrementCardLevelRequest", Currency::Tavo, 400, "details 2",
     "tap LevelUp > \"Level Up\"", "CardLevelUpConfirmation > Confirm",
     "data GetClientCardsResponse/PlayerCards/2/Bytes 200"},
    {"VendingMachine", "ActivateVendingMachineRequest", Currency::Token, 5, "", kArcade, "Pull",
     NoTokens("VendingMachines/0/Tracks/2/Rewards/3")},
    {"VendingTimesFive", "ActivateVendingMachineRequest", Currency::Token, 25, "",
     kArcade + "tap Insert\ntap Insert", "Pull", NoTokens("VendingMachines/0/Tracks/2/Rewards/3")},
    {"Window", "ActivateVisibleRandomMachineRequest", Currency::Token, 7, "", kWindow, "Pull"},
    {"WindowRefilled", "RefreshVisibleRandomMachineRequest", Currency::Premium, 20, "",
     kWindow + "tap Refresh", "PopUp > 20"},
    {"Handbag", "ActivateSingleRandomMachineRequest", Currency::Token, 8, "", kHandbag, "Pull",
     NoTokens("SingleRandomMachines/0/Tracks/0/Rewards/0") +
         NoTokens("SingleRandomMachines/0/Tracks/2/Rewards/0")},
    {"WholeHandbag", "BuyoutSingleRandomMachineRequest", Currency::Token, 75, "",
     kHandbag + "tap AllPrizes", "Pull",
     NoTokens("SingleRandomMachines/0/Tracks/0/Rewards/0") +
         NoTokens("SingleRandomMachines/0/Tracks/2/Rewards/0")},
    {"Door", "ActivateBuyoutMachineRequest", Currency::Token, 12, "", kDoors + "tap Door1", "Pull"},
    {"Hat", "ActivateClassVendingMachineRequest", Currency::Token, 8, "", kHat, "Pull"},
    {"HatRefilled", "RefreshClassVendingMachineRequest", Currency::Premium, 15, "",
     kHat + "tap Refresh", "PopUp > 15"},
    {"DailyMissions", "RefreshDailyMissionsRequest", Currency::Tavo, 100, "tap Missions",
     "tap \"Daily Research\" > Reroll", "PopUp > REFRESH 100", kMissions, true},
    {"WeeklyMissions", "RefreshWeeklyMissionsRequest", Currency::Premium, 20, "tap Missions",
     "tap \"Weekly Research\" > Reroll", "PopUp > REFRESH 20", kMissions, true},
    {"Tournament", "EnterPvpChallengeRequest", Currency::Premium, 40,
     "tap EventsTab\nscroll EventsScroll up to \"No Second Chance\"\ntap \"No Second Chance\"", "",
     "ENTER", "", true},
};

class Purchases : public testing::TestWithParam<Goods> {
 protected:
  static constexpr int32_t kWealth = 5000;

  Purchases() {
    for (const char* currency : {"Tavo", "Premium", "Token", "WildByte"}) {
      flow.Play(fmt::format("balance {} {}", currency, kWealth));
    }
    flow.Play(goods.had + "\nbegin\n" + goods.enter);
    harness::AllowErrorsOfTrouble(game);
  }

  int32_t Paid() { return kWealth - server::Balance(phone.OnServer(), goods.currency); }
  int Requests() { return int(game.Received(goods.request).size()); }
  bool IsTold(std::string_view what) {
    return phone.TextOf("PopUp").find(what) != std::string::npos;
  }

  /// From wherever the last try has left the player.
  void GoToButton() {
    game.Play(0.7);
    if (!phone.Sees(goods.buy)) flow.Play(goods.reach);
    phone.See(goods.buy);
  }
  void Buy() {
    GoToButton();
    const int before = Requests();
    phone.Tap(goods.buy);
    game.WaitFor("the request", [&] { return Requests() > before; });
  }
  void Dismiss() {
    phone.Tap("PopUp > Buttons");
    phone.DontSee("PopUp");
  }
  void ExpectToHavePaid(int32_t price) {
    game.Play(3);
    EXPECT_EQ(Paid(), price);
    EXPECT_EQ(phone.Service<CurrencyService>().GetCurrencyBalance(goods.currency), kWealth - price);
  }

  const Goods& goods = GetParam();
  harness::Flow flow{harness::Game::Options{}};
  harness::Game& game = flow.GetGame();
  harness::Phone& phone = flow.GetPhone();
};

TEST_P(Purchases, ArePaidOnceAfterAnyTrouble) {
  server::GameServer& server = game.Server();
  const auto fail = [&](const char* trouble, const char* word,
                        const std::function<void()>& happen) {
    SCOPED_TRACE(trouble);
    Buy();
    happen();
    game.Play(1);  // what was tapped may be a pop-up itself
    if (*word || !goods.isRefusedInSilence) {
      phone.See("PopUp", 2 * harness::kPatience);
      EXPECT_TRUE(IsTold(word)) << phone.TextOf("PopUp");
      Dismiss();
    }
    server.replies.clear();
    server.delays.clear();
    ExpectToHavePaid(0);
  };
  const auto nothing = [] {};
  server.replies[goods.request] = server::GameServer::Reply::Error;
  fail("refused", "", nothing);
  server.replies[goods.request] = server::GameServer::Reply::Failure;
  fail("not handled", "", nothing);
  server.replies[goods.request] = server::GameServer::Reply::None;
  fail("lost", "Nothing was spent", nothing);
  server.delays[goods.request] = TimeSpan::FromSeconds(12);
  fail("late", "Nothing was spent", nothing);
  server.delays[goods.request] = TimeSpan::FromSeconds(3);
  fail("cut", "Nothing was spent", [&] { server.CutSockets(); });

  server.delays[goods.request] = TimeSpan::FromSeconds(3);
  Buy();
  flow.Play("restart\n" + goods.enter);
  ExpectToHavePaid(0);

  server.delays[goods.request] = TimeSpan::FromSeconds(1);
  const int before = Requests();
  Buy();
  phone.Press(phone.FingerPosition());
  phone.Release();
  ExpectToHavePaid(goods.price);
  EXPECT_EQ(Requests(), before + 1);
}

TEST_P(Purchases, AreToldWhenOnlyTheAnswerIsLost) {
  GoToButton();
  game.Server().losesAnswers = true;
  Buy();
  game.WaitFor("the price to be taken", [&] { return Paid() == goods.price; });
  game.Play(5);
  EXPECT_FALSE(phone.Sees("PopUp"));
  game.Server().losesAnswers = false;
  phone.See("PopUp", 2 * harness::kPatience);
  EXPECT_TRUE(IsTold("it went through")) << phone.TextOf("PopUp");
  Dismiss();
  ExpectToHavePaid(goods.price);
  EXPECT_EQ(Requests(), 1);
  EXPECT_FALSE(phone.Sees("Waiting"));
  EXPECT_FALSE(phone.Sees(goods.buy)) << "he might buy it again";
}

TEST_P(Purchases, SayWhatIsMissing) {
  GoToButton();
  server::Earn(phone.OnServer(), goods.currency, goods.price - 1 - kWealth);
  phone.Service<CurrencyService>().Request();
  game.Play(0.2);
  phone.Tap(goods.buy);
  game.WaitFor("a word on what is missing", [&] {
    return phone.Sees("NotEnoughCurrencyPayload") || phone.Sees("DivudaExchangePayload") ||
           phone.Sees("*enough*") || phone.Sees("PopUp");
  });
  EXPECT_EQ(Paid(), kWealth - goods.price + 1);
}

INSTANTIATE_TEST_SUITE_P(Shop, Purchases, testing::ValuesIn(kGoods),
                         [](const auto& info) { return info.param.name; });
}  // namespace

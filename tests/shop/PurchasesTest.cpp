// Everything that costs something, in every kind of trouble: the player pays once at most, is told
// the truth, and can buy afterwards.
#include "data/currency/CurrencyService.h"
#include "server/Balances.h"
#include "server/GameServer.h"
#include "tests/harness/Flow.h"
#include "tests/harness/Trouble.h"
#include "tests/shop/Goods.h"

namespace {
// GoogleTest makes a new fixture for each test and row, so each starts its own game with full
// balances. The members are built in the order they are declared, and game and phone refer into
// flow, so flow must stay above them.
class Purchases : public testing::TestWithParam<Goods> {
 protected:
  // More than the highest price, 1200, so nothing fails for lack of money unless a test takes it
  // away. Amounts paid are counted from here.
  static constexpr int32_t kWealth = 5000;

  Purchases() {
    for (const char* currency : {"Tavo", "Premium", "Token", "WildByte"}) {
      flow.Play(fmt::format("balance {} {}", currency, kWealth));
    }
    // Balances and had come before begin, since they set what the player owns when his game
    // starts.
    flow.Play(goods.had + "\nbegin\n" + goods.enter);
    harness::AllowErrorsOfTrouble(game);
  }

  // Asks the server, not the phone: a balance of 4940 means that 60 have been paid.
  int32_t Paid() { return kWealth - server::Balance(phone.OnServer(), goods.currency); }
  int Requests() { return int(game.Received(goods.request).size()); }
  bool IsTold(std::string_view what) {
    return phone.TextOf("PopUp").find(what) != std::string::npos;
  }

  /// From wherever the last try has left the player.
  void GoToButton() {
    // Lets the screen settle before looking, as the last try may have left the button in view or
    // closed its screen.
    game.Play(0.7);
    if (!phone.Sees(goods.buy)) flow.Play(goods.reach);
    phone.See(goods.buy);
  }
  // Returns once the server has the request, perhaps before it has answered. The tests make their
  // trouble in that gap.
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
    // Gives a late charge time to show up. Afterwards the server and the phone must agree on the
    // balance.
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
  // One failed try: buy, let the trouble happen, read and close the pop-up, then check that
  // nothing was paid. Goods refused in silence may go without a pop-up, unless a certain word is
  // expected.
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
    // The next purchase must not meet this trouble again.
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
  // The delay keeps the answer back, so the sockets are cut while the phone is still waiting.
  fail("cut", "Nothing was spent", [&] { server.CutSockets(); });

  // The game is restarted while its request is still unanswered, and that purchase must not be
  // charged either.
  server.delays[goods.request] = TimeSpan::FromSeconds(3);
  Buy();
  flow.Play("restart\n" + goods.enter);
  ExpectToHavePaid(0);

  server.delays[goods.request] = TimeSpan::FromSeconds(1);
  const int before = Requests();
  Buy();
  // A second tap on the same spot while the answer is held back for a second. It must not cause
  // another request, and the price is paid exactly once after all the failed tries.
  phone.Press(phone.FingerPosition());
  phone.Release();
  ExpectToHavePaid(goods.price);
  EXPECT_EQ(Requests(), before + 1);
}

TEST_P(Purchases, AreToldWhenOnlyTheAnswerIsLost) {
  GoToButton();
  // Set only now, so that the way to the button still gets its answers.
  game.Server().losesAnswers = true;
  Buy();
  // Proves that the server has charged, so that only the answer is missing.
  game.WaitFor("the price to be taken", [&] { return Paid() == goods.price; });
  game.Play(5);
  // While answers are still being lost, the phone mustn't claim an outcome; it can tell the truth
  // once they come through again.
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
  // Earns a negative amount that leaves the player one short: for a price of 60 that is -4941,
  // leaving 59. Paid() then gives 4941, and must still do so at the end.
  server::Earn(phone.OnServer(), goods.currency, goods.price - 1 - kWealth);
  // The phone has to know the new balance before the tap, so that it can say what is missing.
  phone.Service<CurrencyService>().Request();
  game.Play(0.2);
  phone.Tap(goods.buy);
  game.WaitFor("a word on what is missing", [&] {
    return phone.Sees("NotEnoughCurrencyPayload") || phone.Sees("DivudaExchangePayload") ||
           phone.Sees("*enough*") || phone.Sees("PopUp");
  });
  EXPECT_EQ(Paid(), kWealth - goods.price + 1);
}

// Takes the same amount away as the test above but doesn't have the phone ask for its balance, so
// the purchase is tried with what the phone last knew.
TEST_P(Purchases, SayWhatHeHasSpentOnAnotherPhone) {
  GoToButton();
  server::Earn(phone.OnServer(), goods.currency, goods.price - 1 - kWealth);
  phone.Tap(goods.buy);
  phone.See("PopUp");
  EXPECT_EQ(Paid(), kWealth - goods.price + 1);
}

TEST(FreeThings, AreToldWhenOnlyTheAnswerIsLost) {
  // Free things have no price to compare, so they aren't rows of kGoods. Each way gets a new game,
  // and only the message is checked.
  for (const char* way : {"tap SkinsTab\nscroll ShopScroll up to class3\ntap \"Daily Freebie\"\n"
                          "tap CosmeticPackPayload > Buy",
                          "tap ExchangeTab\ntap Offer1\ntap ShopCurrencyView > Buy"}) {
    SCOPED_TRACE(way);
    harness::Flow flow{harness::Game::Options{}};
    harness::AllowErrorsOfTrouble(flow.GetGame());
    flow.Play("begin\ntap ShopTab");
    flow.GetGame().Server().losesAnswers = true;
    flow.Play(way);
    flow.GetGame().Play(5);
    flow.GetGame().Server().losesAnswers = false;
    flow.Play("see \"*it went through.\" within 30");
  }
}

INSTANTIATE_TEST_SUITE_P(Shop, Purchases, testing::ValuesIn(kGoods),
                         [](const auto& info) { return info.param.name; });
}  // namespace

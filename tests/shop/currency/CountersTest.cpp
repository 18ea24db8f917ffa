/*
 * Drives the row of currency counters through its events and looks at what a player would see:
 * texts, visibility, sorting order and icons in flight. Pages show counters with one pair of
 * events, overlays raise and lower them with another, and the tests mix the two with balances and
 * flights that are still under way. Since counters count, fade and wait over time, the amounts
 * passed to Run decide which phase a check falls into.
 */
#include "core/GameEventDispatcher.h"
#include "data/currency/CurrencyService.h"
#include "engine/assets/Assets.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Text.h"
#include "engine/ui/UiRoot.h"
#include "shop/currency/FlyingCurrencyManager.h"
#include "shop/currency/RaisedCounters.h"
#include "shop/currency/SingleCurrencyCounters.h"
#include "shop/currency/WidgetCurrency.h"
#include "tests/ui/ScreenTest.h"

namespace {
/// The row of counters, before the server has told any balance.
class CountersTest : public ScreenTest {
 protected:
  // load is a member with an initializer, so the request is already under way when this body waits
  // for it.
  CountersTest() {
    EXPECT_TRUE(PlayUntil([this] { return load.Done(); }));
    row = Instantiate(Template<>(load.Key()), scene);
    Frame();
  }

  // Events go to the row's own rectangle, so they reach the counters from there and not through
  // the game's dispatcher.
  template <class E>
  void Tell(const E& event) {
    row->GetRect().DispatchEvent(event);
  }
  // A page change is these two events in this order. The other way round, the new page's counter
  // would be hidden again.
  void ShowPage(Currency currency) {
    Tell(HideAllCurrencyWidgets{});
    Tell(ToggleCurrencyWidget{.IsVisible = true, .CurrencyType = currency});
  }
  // Stands for an open screen with its own sorting order, above which counters can be raised.
  Component& Overlay(int order) {
    auto& root = Object::Create("Overlay", &scene).Add<UiRoot>();
    root.SetOverrideSorting(true);
    root.SetLayer("ScreenManager");
    root.SetOrder(order);
    return root;
  }
  // The context tells whose raise it is, so the same overlay has to be passed for lowering. The
  // short run lets the change take effect.
  void Raise(Component& overlay, bool above, Currency currency = Currency::Token) {
    Tell(ToggleCurrencyWidgetAboveUI{
        .IsAbove = above, .CurrencyType = currency, .Context = overlay});
    Run(0.1);
  }

  // A counter that is still fading counts as shown.
  bool IsShown(const char* counter) { return Seen(counter)->Get<GroupFade>()->Alpha() > 0; }
  /// 0: it isn't raised.
  int Order(const char* counter) {
    const auto* root = Seen(counter)->Get<UiRoot>();
    return root && root->OverridesSorting() ? root->Order() : 0;
  }
  Text& Part(const char* name) { return *Seen("Tokens")->FindByName(name)->Get<Text>(); }
  size_t Flying() { return scene.FindAll<CurrencyFlyTo>().size(); }

  AnyAssetHandle load = Assets::Load<TemplateFile>("Shop/CurrencyCounters");
  Ref<Object> row;
};

TEST_F(CountersTest, TheFirstBalanceIsNoGainAndLaterOnesAreCountedTo) {
  EXPECT_EQ(Part("Amount").GetText(), "");
  Tell(PlayerBalanceUpdated{Currency::Token, 500});
  Run(0.4);
  EXPECT_EQ(Part("Amount").GetText(), "500");
  EXPECT_EQ(Part("Note").Alpha(), 0);

  Tell(PlayerBalanceUpdated{Currency::Token, 1750});
  Tell(PlayerBalanceUpdated{Currency::Token, 1750});  // a purchase's answer, and the balance itself
  Tell(PlayerBalanceUpdated{Currency::Tavo, 3});
  Run(0.4);
  // 1750 - 500 = 1,250. The repeated balance adds no second note, and the other currency's doesn't
  // disturb this counter.
  EXPECT_EQ(Part("Note").GetText(), "+1,250");
  EXPECT_EQ(Part("Amount").GetText(), "500") << "the note comes first";

  // A balance in the middle of a count goes on from where that would have ended.
  Run(0.5);
  EXPECT_NE(Part("Amount").GetText(), "1,750") << "it counts";
  // The running count is cut short at its goal, 1,750, and the new note is the difference from
  // there: 1450 - 1750 = -300.
  Tell(PlayerBalanceUpdated{Currency::Token, 1450});
  Run(0.4);
  EXPECT_EQ(Part("Note").GetText(), "-300");
  EXPECT_EQ(Part("Amount").GetText(), "1,750");
  Run(3.3);
  EXPECT_EQ(Part("Amount").GetText(), "1,450");
  EXPECT_EQ(Part("Note").Alpha(), 0);
  EXPECT_TRUE(Seen("Tokens")->Get<WidgetCurrency>()->IsDone());
}

TEST_F(CountersTest, OverlaysRaiseACounterAndEachLowersOnlyItsOwnRaise) {
  EXPECT_FALSE(IsShown("Tokens"));
  Component &first = Overlay(4), &second = Overlay(7);
  Raise(first, true);
  // The second overlay asks by widget type instead of by currency, and both ways must reach the
  // same counter.
  Tell(ToggleWidgetAboveUI{.IsEnabled = true, .Target = &typeid(WidgetTokens), .Context = second});
  Run(0.1);
  EXPECT_TRUE(IsShown("Tokens"));
  EXPECT_FALSE(IsShown("Credits"));
  // One above the higher of the two overlays: 7 + 1.
  EXPECT_EQ(Order("Tokens"), 8);
  Raise(first, false);
  EXPECT_EQ(Order("Tokens"), 8);
  Raise(second, false);
  // No page has shown the counter, so with the last raise it vanishes altogether.
  EXPECT_FALSE(IsShown("Tokens"));

  // The lower one was still coming in when the other opened over it.
  Raise(second, true);
  Raise(first, true);
  EXPECT_EQ(Order("Tokens"), 8);
  Raise(second, false);
  // What counts is the highest overlay left, not the latest one: 4 + 1.
  EXPECT_EQ(Order("Tokens"), 5);
  Raise(first, false);

  // The page changes below an overlay: its closing doesn't hide the new page's counter.
  Raise(first, true);
  ShowPage(Currency::Token);
  Raise(first, false);
  EXPECT_TRUE(IsShown("Tokens"));
  EXPECT_EQ(Order("Tokens"), 0);
}

TEST_F(CountersTest, AScreenKeepsItsCountersAboveItselfForAsLongAsItIsThere) {
  ShowPage(Currency::Premium);
  Object& screen = Overlay(4).GetObject();
  // While the screen is off, Raise only notes the currencies. They go up when it is switched on.
  screen.SetActive(false);
  auto& counters = screen.Add<RaisedCounters>();
  counters.Raise({Currency::Token, Currency::Premium});
  Run(0.1);
  EXPECT_FALSE(IsShown("Tokens"));
  screen.SetActive(true);
  Run(0.1);
  // Both stand at 4 + 1, so the sum is 10.
  EXPECT_EQ(Order("Tokens") + Order("Credits"), 10);
  // A new list replaces the old one, so the tokens are lowered without a call of their own.
  counters.Raise({Currency::Premium});
  Run(0.1);
  EXPECT_FALSE(IsShown("Tokens"));
  EXPECT_EQ(Order("Credits"), 5);

  // Destroying the screen has to lower its counters, as nobody else would.
  screen.Destroy();
  Run(0.1);
  EXPECT_TRUE(IsShown("Credits")) << "the page has it";
  EXPECT_EQ(Order("Credits"), 0);
}

TEST_F(CountersTest, ACounterStaysUntilTheIconsHaveLanded) {
  Component& overlay = Overlay(4);
  Raise(overlay, true);
  Tell(FlyCurrencyToBank{.AmountGained = 250, .CurrencyType = Currency::Token});
  // Lowered while the icons are on their way: the counter stays where it is until they have
  // landed, and then a moment longer.
  Raise(overlay, false);
  Run(0.6);
  EXPECT_EQ(Flying(), 11u);
  Run(2);
  EXPECT_EQ(Flying(), 0u);
  EXPECT_TRUE(IsShown("Tokens"));
  EXPECT_EQ(Order("Tokens"), 5);
  Run(0.5);
  EXPECT_FALSE(IsShown("Tokens"));
  EXPECT_EQ(Order("Tokens"), 0);

  // The hiding of a page change that shows it again is no longer due.
  Tell(FlyCurrencyToBank{.AmountGained = -5, .CurrencyType = Currency::Token});
  ShowPage(Currency::Token);
  Run(0.7);
  EXPECT_EQ(Flying(), 2u);
  Run(2);
  EXPECT_TRUE(IsShown("Tokens"));
}

TEST_F(CountersTest, ACounterThatWasSwitchedOffMeanwhileCanBeHidden) {
  ShowPage(Currency::Token);
  Object& counter = *Seen("Tokens");
  Tell(FlyCurrencyToBank{.AmountGained = 5, .CurrencyType = Currency::Token});
  // The counter is switched off in the middle of the flight and for longer than the flight lasts.
  // If it went on waiting for icons afterwards, the page change below couldn't hide it.
  Run(1);
  counter.SetActive(false);
  Run(5);
  counter.SetActive(true);
  Run(5);
  ShowPage(Currency::Premium);
  Run(5);
  EXPECT_FALSE(IsShown("Tokens"));
}

TEST_F(CountersTest, AScreenForcesThePlusOffAndGivesItBack) {
  Object& plus = *Seen("Tokens")->FindByName("Plus");
  Tell(OverrideCurrencyWidgetPurchasableState{.CurrencyType = Currency::Token,
                                              .OverrideDefaultState = true});
  EXPECT_FALSE(plus.IsActive());
  // OverrideDefaultState is left at false here, which ends the override.
  Tell(OverrideCurrencyWidgetPurchasableState{.CurrencyType = Currency::Token});
  EXPECT_TRUE(plus.IsActive());
}

TEST_F(CountersTest, AScreensOwnCounterListensWhileOffAndIsRaisedUntilAllHaveLoweredIt) {
  // With initializeWithListener the counter follows balances even while it is inactive.
  Object& counter = Instantiate(TemplateFrom(R"({ "name": "Own", "template": "Shop/Counter",
    "WidgetCurrencyTemp": { "currencyType": "Token", "initializeWithListener": true,
                            "textCount": "@Amount", "textNotification": "@Note" } })"),
                                scene);
  counter.SetActive(false);
  Tell(PlayerBalanceUpdated{Currency::Token, 5});
  Tell(PlayerBalanceUpdated{Currency::Token, 9});
  counter.SetActive(true);
  // Switched on, it shows the latest balance at once and doesn't count up from 5.
  EXPECT_EQ(TextOf("Own"), "9");
  Tell(PlayerBalanceUpdated{Currency::Token, 309});
  Run(1.2);
  EXPECT_EQ(TextOf("Own"), "309");

  const auto raise = [this](Component& by, bool above) {
    Tell(ToggleWidgetAboveUI{
        .IsEnabled = above, .Target = &typeid(WidgetCurrencyTemp), .Context = by});
    return Order("Own");
  };
  Component &first = Overlay(4), &second = Overlay(7);
  raise(first, true);
  raise(second, true);
  // Its order while raised is 1, whatever the overlays' orders are, and it falls to 0 only when
  // the second overlay lets go as well.
  EXPECT_EQ(raise(first, false), 1);
  EXPECT_EQ(raise(second, false), 0);
}

TEST_F(CountersTest, ASentenceInACounterNamesItsCurrency) {
  auto& words = Instantiate(TemplateFrom<WidgetCurrencyText>(R"({ "Text": "",
      "WidgetCurrencyText": { "templateText": "{sprite} buy {sprite}" } })"),
                            *Seen("Tokens"));
  auto& counter = *Seen("Tokens")->Get<WidgetCurrency>();
  counter.SetCurrencyType(Currency::Premium);
  EXPECT_EQ(words.Get<Text>()->GetText(),
            "<style=CreditsCost>CREDITS</style> buy <style=CreditsCost>CREDITS</style>");
  // This currency has no sprite text, so both placeholders become empty and only the words between
  // them stay.
  counter.SetCurrencyType(Currency::WildByte);
  EXPECT_EQ(words.Get<Text>()->GetText(), " buy ");
}
}  // namespace

// What a player does in the menu, one thing after the other: the real services on both sides, and
// no screen.

#include <re2/re2.h>

#include "data/cards/CardDatabaseService.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "data/currency/CurrencyExchangeService.h"
#include "data/currency/CurrencyService.h"
#include "data/decks/DeckDatabaseService.h"
#include "data/emotes/EmoteService.h"
#include "data/missions/EventMissionService.h"
#include "data/missions/MissionsService.h"
#include "data/modes/ArcadeService.h"
#include "data/modes/CentralCircuitService.h"
#include "data/modes/PvpChallengeService.h"
#include "data/player/PlayerInfoService.h"
#include "data/player/PlayerProfileCustomizationService.h"
#include "data/progression/JourneyService.h"
#include "data/progression/MilestoneService.h"
#include "data/rewards/DailyDripService.h"
#include "data/shop/ShopDatabaseService.h"
#include "data/social/PlayerContactsService.h"
#include "engine/reflect/Json.h"
#include "protocol/lobby/MatchRequests.h"
#include "server/Rewards.h"
#include "server/match/Hall.h"
#include "server/services/Modes.h"
#include "tests/progression/ProgressTest.h"

namespace {
using Reply = server::GameServer::Reply;

// Works on a signed-in client and a server that run within the test. A deed is an action with the
// name of its request; Do() sends it through a refusal, a silence and a double tap. Balance()
// gives the server's amounts, which are held against the client's CurrencyService, and Known()
// turns the client's services into text that can be compared.
class DeedsTest : public ProgressTest {
 protected:
  /// Nothing expires and nobody else does anything, however slow the machine is.
  DeedsTest() {
    // The moment is read once, in the capture, and handed back at each call, so time stands still
    // for whatever asks this clock.
    DateTime::SetClock([now = DateTime::UtcNow()] { return now; });
  }

  // act() is run four times by Do(), twice without success and then twice in a row, so it must be
  // repeatable. `request` has to be the name of the message that act() sends, since the server's
  // reply is set and the arrival checked by that name.
  struct Deed {
    const char* request;
    std::function<void()> act;
    // Has to be false until the server grants the deed: Do() expects that after both rounds
    // without success, so a condition that holds from the start fails.
    std::function<bool()> isDone;
    // Signed amounts. A currency that is left out must stay the same, because Do() compares the
    // whole maps.
    std::map<Currency, int> change = {};  ///< of what the player has
    // Skips just the comparison with the expected amounts; client and server must still agree in
    // the end.
    bool isLottery = false;               ///< nobody can say what the change is
  };

  std::map<Currency, int> Balances() {
    std::map<Currency, int> all;
    // A currency that is missing from this list is compared nowhere, neither in Do() nor between
    // the two sides.
    for (Currency each : {Currency::Tavo, Currency::Premium, Currency::Token, Currency::WildByte}) {
      all[each] = Balance(each);
    }
    return all;
  }
  bool BothSidesAgree() {
    return std::ranges::all_of(Balances(), [this](const auto& each) {
      return Service<CurrencyService>().GetCurrencyBalance(each.first) == each.second;
    });
  }

  /// First the server can't, then it is silent, then the player taps twice.
  void Do(const Deed& deed) {
    SCOPED_TRACE(deed.request);
    std::map<Currency, int> expected = Balances();
    // Neither round may grant or charge anything, so `expected` stays as it was before the first
    // one.
    for (Reply reply : {Reply::Failure, Reply::None}) {
      server->replies[deed.request] = reply;
      // Otherwise the request of the round before would satisfy Asks().
      server->received.clear();
      deed.act();
      EXPECT_TRUE(Asks(deed.request));
      Play(0.1);
      Skip(10.1);
      EXPECT_TRUE(PlayUntilConnected());  // a payment without an answer ends the session
      Play(0.1);
      EXPECT_FALSE(deed.isDone());
      EXPECT_EQ(Balances(), expected);
    }
    // The silence of the last round would go on for this request if its reply weren't taken back.
    server->replies.clear();
    // Nothing is played between the two calls, so the second comes while the first has no answer
    // yet. The change is added just once below: with a price of 40, a second charge would show as
    // 80.
    deed.act();
    deed.act();
    EXPECT_TRUE(PlayUntil(deed.isDone));
    // Goes on a little after the first success, so that a second grant or charge has time to
    // arrive before the amounts are compared.
    Play(0.2);
    for (const auto& [currency, amount] : deed.change) expected[currency] += amount;
    if (!deed.isLottery) EXPECT_EQ(Balances(), expected);
    // The client may hear of its new balance later than of the thing itself, so this waits instead
    // of comparing at once.
    EXPECT_TRUE(PlayUntil([this] { return BothSidesAgree(); }));
  }

  /// What the services know of the player, except for the moments at which things end.
  std::map<std::string, std::string> Known() {
    std::map<std::string, std::string> known;
    const auto add = [&](const char* name, const auto& value) {
      // The assignment yields the text inside the map, so the replacements below change what is
      // kept, not a copy.
      std::string& text = known[name] = ToJson(value);
      // Turns "Ends":"2030-01-02T10:00:00" into "Ends":then. The result is no longer JSON, which
      // doesn't matter as it is only compared.
      RE2::GlobalReplace(&text, R"("\d{4}-\d\d-\d\dT[^"]*")", "then");
      // Only a lone 1 or 2 before a comma matches: 101 or 115 stays as it is, so friends can still
      // be told apart while the player's own id makes no difference.
      RE2::GlobalReplace(&text, R"("PlayerId":[12],)", R"("PlayerId":"his",)");
    };
    auto& currencies = Service<CurrencyService>();
    add("balances", std::vector{currencies.TavoBalance(), currencies.PremiumBalance(),
                                currencies.TokenBalance(), currencies.WildByteBalance()});
    add("cards", Service<CardDatabaseService>().PlayerCards());
    add("skins", Service<CosmeticDatabaseService>().Cosmetics());
    add("decks", Service<DeckDatabaseService>().Decks());
    add("profile", Service<PlayerInfoService>().LocalPlayerInfo().Details);
    add("missions", Service<MissionsService>().Missions());
    add("event", Service<EventMissionService>().EventMissions());
    add("road", Service<MilestoneService>().CurrentResearchPoints());
    add("journey", Service<JourneyService>().PlayerNodes());
    add("machines", Service<ArcadeService>().Machines());
    add("run", Service<CentralCircuitService>().Status());
    add("challenges", Service<PvpChallengeService>().ActivePvpChallenges());
    add("emotes", Service<EmoteService>().Emotes());
    add("emote slots", Service<EmoteService>().EmoteSlots());
    add("friends", Service<PlayerContactsService>().Friends());
    add("asked to be friends", Service<PlayerContactsService>().PendingSent());
    // Without a present the key is missing. The loops over a snapshot look its keys up in another
    // one with at(), which throws if the key isn't there.
    if (const auto& drip = Service<DailyDripService>().InventoryDailyDrip())
      add("present", drip->Claimed);
    return known;
  }
};

// The deeds share one player, and some build on others: the emote is bought before it is equipped.
// Starting values are therefore read right before the deed that needs them, not at the top.
TEST_F(DeedsTest, EachHappensOnceWhateverTheServerSaysFirst) {
  auto& currencies = Service<CurrencyService>();
  auto& exchange = Service<CurrencyExchangeService>();
  const CurrencyExchangeProduct tokens = exchange.GetProducts(ExchangeId::TokenShop).at(0);
  const int tokensBefore = currencies.TokenBalance();
  Do({.request = "PurchaseCurrencyExchangeRequest",
      .act = [&] { exchange.PurchaseProduct(tokens); },
      .isDone = [&] { return currencies.TokenBalance() > tokensBefore; },
      .change = {{Currency::Token, tokens.CurrencyAmount}, {Currency::Premium, -tokens.Price}}});

  auto& shop = Service<ShopDatabaseService>();
  auto& emotes = Service<EmoteService>();
  // A copy, so the deed doesn't depend on what becomes of the shop's list once the emote is
  // bought.
  const EmoteShopProduct emote = *shop.InventoryEmoteShop()->Emotes.at(0);
  const auto emoteId = uint32_t(emote.EmoteId);
  Do({.request = "PurchaseShopContentEmotesRequest",
      .act = [&] { shop.PurchaseEmote(emote); },
      .isDone = [&] { return emotes.Emotes().at(emoteId).Owned; },
      .change = {{Currency::Premium, -int(emote.Cost)}}});
  Do({.request = "EquipEmoteRequest",
      .act = [&] { emotes.EquipEmote(emoteId, 8); },
      .isDone = [&] { return emotes.IsEmoteEquipped(emoteId); }});

  auto& cards = Service<CardDatabaseService>();
  const uint32_t level = cards.GetPlayerCardData(1).Level;
  // Given to the server before Do() notes the balances, so only the price of the step up counts as
  // a change.
  server::GiveBytes(OnServer(), 1, 1000);
  Do({.request = "IncrementCardLevelRequest",
      .act = [&] { cards.LevelUpCard(1); },
      .isDone = [&] { return cards.GetPlayerCardData(1).Level == level + 1; },
      .change = {{Currency::Tavo, -600}}});

  auto& decks = Service<DeckDatabaseService>();
  const size_t decksBefore = decks.Decks().size();
  Do({.request = "CreateDeckRequest",
      .act = [&] { decks.CreateDeck(); },
      .isDone = [&] { return decks.Decks().size() > decksBefore; }});
  // isDone is content with more decks than before; this rules out that the double tap has made
  // two.
  EXPECT_EQ(decks.Decks().size(), decksBefore + 1);

  auto& missions = Service<MissionsService>();
  const auto claimed = [&] {
    // Searched anew at each call, since an answer may replace the list. Mission 1 has to be among
    // the daily ones.
    return std::ranges::find(missions.Missions().at("Daily"), 1, &Mission::PlayerDataId)->Claimed;
  };
  Do({.request = "ClaimMissionRequest",
      .act = [&] { missions.ClaimMission(1); },
      .isDone = claimed,
      .change = {{Currency::Tavo, 100}, {Currency::Token, 6}}});

  auto& contacts = Service<PlayerContactsService>();
  Do({.request = "SendFriendRequestRequestV2",
      .act = [&] { contacts.AddContact(115); },
      .isDone = [&] { return contacts.IsOutgoing(115); }});

  auto& challenges = Service<PvpChallengeService>();
  Do({.request = "EnterPvpChallengeRequest",
      .act = [&] { challenges.EnterChallenge(3); },
      .isDone = [&] { return challenges.GetPvpChallenge(3)->Status.PaidToEnter; },
      .change = {{Currency::Premium, -40}}});

  auto& arcade = Service<ArcadeService>();
  int pulls = 0;
  // What a machine gives is left to chance, so the deed is recognized by its event. The count also
  // shows that two taps made one pull.
  Listen<VendingMachineActivated>([&](const auto&) { ++pulls; });
  Do({.request = "ActivateVendingMachineRequest",
      .act = [&] { arcade.ActivateVendingMachine(arcade.Machines().VendingMachines[0].Id, 0); },
      .isDone = [&] { return pulls > 0; },
      .isLottery = true});
  EXPECT_EQ(pulls, 1);

  auto& skins = Service<CosmeticDatabaseService>();
  const int32_t skin = 11;
  Do({.request = "EquipGlobalCosmeticRequest",
      .act = [&] { skins.EquipGlobalCosmetic(1, skin); },
      .isDone =
          [&] { return skins.GetGloballyEquippedCosmeticForCard(1).Record.CosmeticId == skin; }});
}

// Compares four snapshots: fresh, after a bit of everything, logged out, and the next player's,
// which must equal the fresh one. The ones between prove that each part listed really changes; a
// part that never did would hide what is left behind.
TEST_F(DeedsTest, TheNextPlayerFindsNothingOfTheOneBefore) {
  // The contacts are asked for apart from the databases, and a snapshot needs both, so this waits
  // for both.
  const auto load = [this] {
    auto& loader = Service<DatabaseLoader>();
    auto& contacts = Service<PlayerContactsService>();
    loader.RequestDatabases();
    contacts.Request();
    return PlayUntil([&] { return !loader.DatabasesLoading() && contacts.IsLoaded(); });
  };
  ASSERT_TRUE(load());
  const auto fresh = Known();

  // Together these steps touch what Known() lists. Their answers aren't awaited one by one; the
  // half second of play below leaves time for them.
  Service<CurrencyExchangeService>().PurchaseProduct(
      Service<CurrencyExchangeService>().GetProducts(ExchangeId::TokenShop).at(0));
  Service<ShopDatabaseService>().PurchaseEmote(
      *Service<ShopDatabaseService>().InventoryEmoteShop()->Emotes.at(0));
  Service<EmoteService>().RemoveEmote(1);
  server::GiveBytes(OnServer(), 1, 1000);
  Service<CardDatabaseService>().LevelUpCard(1);
  Service<CosmeticDatabaseService>().PurchaseCosmetic(12, [] {});
  Service<DeckDatabaseService>().CreateDeck();
  Service<MissionsService>().ClaimMission(1);
  Service<PlayerContactsService>().AddContact(115);
  Service<PlayerContactsService>().Unfriend(101);
  // Changed on the server alone: its stored answer is read, cut down to one node and put back. The
  // client learns of it through the next load().
  auto journey = OnServer().Get<GetJourneyDataResponse>();
  journey.PlayerNodes = {{{.Id = 1}}};  // as if it had just begun
  OnServer().Set(journey);
  Service<PvpChallengeService>().EnterChallenge(3);
  Connection().SendCommand(CentralCircuitPlayRequest{});
  Service<ArcadeService>().ActivateSingleRandomMachine(
      Service<ArcadeService>().Machines().SingleRandomMachines.at(0).Id);
  Service<DailyDripService>().ClaimDailyDrip();
  Service<PlayerProfileCustomizationService>().SetTheme(7);
  Play(0.5);
  OnServer().GetHall().Leave(OnServer());
  ASSERT_TRUE(load());
  const auto first = Known();
  for (const auto& [what, value] : first) EXPECT_NE(value, fresh.at(what)) << what;

  bool loggedOut = false;
  // Listens before logging out, or the event could pass unheard.
  Listen<PlayerLogOut>([&](const auto&) { loggedOut = true; });
  Connection().LogOutAndExitToConnectionLanding();
  ASSERT_TRUE(PlayUntil([&] { return loggedOut; }));
  // Logged out, a part may equal neither what the first player had nor what a new one is given.
  for (const auto& [what, value] : Known()) {
    EXPECT_NE(value, first.at(what)) << what;
    EXPECT_NE(value, fresh.at(what)) << what;
  }

  SignIn();
  Connection().ToggleAutoConnect(true);
  ASSERT_TRUE(PlayUntilConnected());
  ASSERT_TRUE(load());
  for (const auto& [what, value] : Known()) EXPECT_EQ(value, fresh.at(what)) << what;
}
}  // namespace

// What a player does in the menu, one thing after the other: the real services on both sides, and no
// screen.

#include "data/CardDatabaseService.h"
#include "data/CosmeticDatabaseService.h"
#include "data/CurrencyExchangeService.h"
#include "data/CurrencyService.h"
#include "menu/social/PlayerContactsService.h"
#include "progression/MissionsService.h"
#include "server/Rewards.h"
#include "shop/EmoteService.h"
#include "shop/ShopDatabaseService.h"
#include "tests/progression/ProgressTest.h"

namespace {
using Reply = server::GameServer::Reply;

class DeedsTest : public ProgressTest {
 protected:
  struct Deed {
    const char* request;
    std::function<void()> act;
    std::function<bool()> isDone;
    std::map<Currency, int> change = {};  ///< of what the player has
  };

  std::map<Currency, int> Balances() {
    std::map<Currency, int> all;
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
    for (Reply reply : {Reply::Failure, Reply::None}) {
      server->replies[deed.request] = reply;
      server->received.clear();
      deed.act();
      EXPECT_TRUE(Asks(deed.request));
      Play(0.1);
      Skip(10.1);
      EXPECT_FALSE(deed.isDone());
      EXPECT_EQ(Balances(), expected);
    }
    server->replies.clear();
    deed.act();
    deed.act();
    EXPECT_TRUE(PlayUntil(deed.isDone));
    Play(0.2);
    for (const auto& [currency, amount] : deed.change) expected[currency] += amount;
    EXPECT_EQ(Balances(), expected);
    EXPECT_TRUE(PlayUntil([this] { return BothSidesAgree(); }));
  }
};

TEST_F(DeedsTest, EachHappensOnceWhateverTheServerSaysFirst) {
  auto& currencies = Service<CurrencyService>();
  auto& exchange = Service<CurrencyExchangeService>();
  const CurrencyExchangeProduct tokens = exchange.GetProducts(Exchanges::TokenShop).at(0);
  const int tokensBefore = currencies.TokenBalance();
  Do({.request = "PurchaseCurrencyExchangeRequest",
      .act = [&] { exchange.PurchaseProduct(tokens); },
      .isDone = [&] { return currencies.TokenBalance() > tokensBefore; },
      .change = {{Currency::Token, tokens.CurrencyAmount}, {Currency::Premium, -tokens.Price}}});

  auto& shop = Service<ShopDatabaseService>();
  auto& emotes = Service<EmoteService>();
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
  server::GiveBytes(OnServer(), 1, 1000);
  Do({.request = "IncrementCardLevelRequest",
      .act = [&] { cards.LevelUpCard(1); },
      .isDone = [&] { return cards.GetPlayerCardData(1).Level == level + 1; },
      .change = {{Currency::Tavo, -600}}});

  auto& missions = Service<MissionsService>();
  const auto claimed = [&] {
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

  auto& skins = Service<CosmeticDatabaseService>();
  const int32_t skin = 11;
  Do({.request = "EquipGlobalCosmeticRequest",
      .act = [&] { skins.EquipGlobalCosmetic(1, skin); },
      .isDone = [&] { return skins.GetGloballyEquippedCosmeticForCard(1).Record.CosmeticId == skin; }});
}
}  // namespace

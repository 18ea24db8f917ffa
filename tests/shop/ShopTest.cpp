/*
 * Buys from a shop that is served by the test server and checks each purchase on both sides:
 * events, popups and inventories on the client, balances and owned cards on the server. A purchase
 * call mostly only starts a request, so the tests play frames until its outcome shows, and the
 * fixture's listeners gather the outcomes in bought, failed, skins and packs. Some tests dispatch
 * responses by hand to reach states that the server wouldn't give. The shelf and inventory tests
 * at the end need no server and work on plain values.
 */
#include "data/cards/CardDatabaseService.h"
#include "data/cards/CardEvents.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "data/currency/CurrencyService.h"
#include "data/emotes/EmoteService.h"
#include "data/shop/ShopDatabaseService.h"
#include "server/services/Cards.h"
#include "server/services/Offers.h"
#include "tests/progression/ProgressTest.h"

namespace {
using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;
using Reply = server::GameServer::Reply;

/// A player with 1480 credits, 8250 juice and 75 tokens in the shop.
class ShopTest : public ProgressTest {
 protected:
  ShopTest() {
    // No day ends while he is in there.
    SetTime(DateTime::UtcNow());
    // The clock has to stand before this, because what is on offer depends on the time it shows.
    Reload();
    // bought grows with every purchase, but skins is replaced, so it holds what the latest
    // cosmetic purchase gave.
    Listen<CosmeticProductPurchased>([this](const auto& event) {
      bought.push_back(event.ProductId);
      skins = event.Results;
    });
    ListenForBought<EmoteProductPurchased>();
    ListenForBought<CardLevelProductPurchased>();
    Listen<CardPackProductPurchased>([this](const auto& event) { packs.push_back(event); });
    ListenForFailed<CosmeticProductPurchaseFailed>();
    ListenForFailed<EmoteProductPurchaseFailed>();
    ListenForFailed<CardLevelProductPurchaseFailed>();
    // The pack event calls its product PackId, not ProductId, so the template below doesn't fit
    // it.
    Listen<CardPackProductPurchaseFailed>(
        [this](const auto& event) { failed.push_back(event.PackId); });
  }
  template <class Event>
  void ListenForBought() {
    Listen<Event>([this](const auto& event) { bought.push_back(event.ProductId); });
  }
  template <class Event>
  void ListenForFailed() {
    Listen<Event>([this](const auto& event) { failed.push_back(event.ProductId); });
  }

  // The time is captured by value: the clock stands still, however many frames are played, until
  // the next call.
  void SetTime(DateTime now) {
    DateTime::SetClock([now] { return now; });
  }
  // Unloading first makes IsLoaded false, so the wait can't end on the old inventory. A load that
  // never finishes fails the test but doesn't stop it.
  void Reload() {
    shop.Unload();
    shop.Request();
    EXPECT_TRUE(PlayUntil([this] { return shop.IsLoaded(); }));
  }
  /// Client and server agree.
  bool Has(Currency currency, int balance) {
    // The client's balance is waited for, as it arrives by message. The server's is compared once,
    // after that.
    return PlayUntil([=, this] { return currencies.GetCurrencyBalance(currency) == balance; }) &&
           Balance(currency) == balance;
  }
  // The shared pointer keeps the product alive when a newer inventory replaces the one it came
  // from. An unknown position gives null, and most callers dereference the result unchecked.
  std::shared_ptr<const CardCosmeticProduct> At(const char* position) {
    for (const auto& each : shop.InventoryCardCosmetics()->GetShopProducts()) {
      if (each->ShopSlot.Position == position) return each;
    }
    return nullptr;
  }
  // The reference leads into the present inventory. Tests that compare an offer with its successor
  // take a copy first. A slot beyond the shelf throws.
  const CardShopProduct& Level(size_t slot) {
    return *shop.InventoryCardShopLevelUp()->FeaturedCards.at(slot);
  }
  // The id must be among the packs on sale, since the end iterator would be dereferenced for any
  // other.
  const ResearchPack& Pack(uint32_t id) {
    return *std::ranges::find(*shop.CardShopResearchPacks(), id, &ResearchPack::Id);
  }
  // Without a popup the text is empty, so a comparison fails instead of reading from an empty
  // list.
  std::string LastPopup() {
    return around.popups.empty() ? "" : around.popups.back()->Data.BodyText;
  }

  ShopDatabaseService& shop = Service<ShopDatabaseService>();
  CurrencyService& currencies = Service<CurrencyService>();
  CosmeticDatabaseService& wardrobe = Service<CosmeticDatabaseService>();
  CardDatabaseService& cards = Service<CardDatabaseService>();
  std::vector<uint32_t> bought, failed;
  std::vector<ShopPurchaseResultCardCosmetics> skins;
  std::vector<CardPackProductPurchased> packs;
};

TEST_F(ShopTest, ASkinIsThePlayersAndSoldOut) {
  const auto skin = At("skin1");
  const int32_t id = skin->GetCosmeticId().value();
  EXPECT_FALSE(wardrobe.GetCosmeticById(id).IsUnlocked);
  shop.PurchaseCardCosmetic(*skin);
  // Asked for twice before any answer has come, the skin is still paid for once and announced
  // once, as the balance and bought show below.
  shop.PurchaseCardCosmetic(*skin);
  ASSERT_TRUE(Has(Currency::Premium, 1480 - int(skin->Cost)));
  EXPECT_TRUE(PlayUntil(
      [&] { return wardrobe.GetCosmeticById(id).IsUnlocked && At("skin1")->ShopSlot.Stock == 0; }));
  EXPECT_TRUE(Asks("PurchaseShopContentCardCosmeticsRequest"));
  EXPECT_THAT(bought, ElementsAre(skin->Id));
  ASSERT_THAT(skins, SizeIs(1));
  EXPECT_EQ(skins[0].Cosmetic.Record.CosmeticId, id);
  EXPECT_THAT(wardrobe.LoadUnseenCosmetics(), ElementsAre(id));
  EXPECT_EQ(Logged("cosmetic_skin_purchase"), 1);
  EXPECT_THAT(around.popups, IsEmpty());

  // With the stock at 0 the purchase is refused. The unchanged balance and the single entry in
  // bought show that nothing was taken or given.
  shop.PurchaseCardCosmetic(*skin);
  ASSERT_TRUE(PlayUntil([this] { return !failed.empty(); }));
  EXPECT_THAT(failed, ElementsAre(skin->Id));
  EXPECT_EQ(around.popups.back()->Title, "Purchase Failed");
  EXPECT_EQ(LastPopup(), "Failed to make a purchase!");
  EXPECT_TRUE(Has(Currency::Premium, 1480 - int(skin->Cost)));
  EXPECT_THAT(bought, SizeIs(1));
}

TEST_F(ShopTest, PacksGiveWholeSkins) {
  // The 1480 credits he starts with needn't be enough for two packs, so he gets more on the
  // server.
  server::Earn(OnServer(), Currency::Premium, 10000);
  // bought is cleared first, so the wait ends with this purchase and not with an earlier one. By
  // then skins holds what this pack gave.
  const auto buy = [this](const char* position) {
    bought.clear();
    shop.PurchaseCardCosmetic(*At(position));
    return PlayUntil([this] { return !bought.empty(); });
  };
  ASSERT_TRUE(buy("banner1"));
  EXPECT_THAT(skins, SizeIs(5));
  for (const auto& each : skins) EXPECT_TRUE(each.Cosmetic.IsUnlocked);

  ASSERT_TRUE(buy("class1"));
  ASSERT_THAT(skins, SizeIs(3));
  // The class isn't known beforehand. The first skin's card sets it, and the others must agree.
  const CardClass first = cards.GetRecord(uint32_t(skins[0].Cosmetic.Record.CardId)).card_class;
  for (const auto& each : skins) {
    EXPECT_EQ(cards.GetRecord(uint32_t(each.Cosmetic.Record.CardId)).card_class, first);
    EXPECT_EQ(each.PackOverflowCount, 0) << "he had none of them";
    const int32_t id = each.Cosmetic.Record.CosmeticId;
    EXPECT_TRUE(PlayUntil([&] { return wardrobe.GetCosmeticById(id).IsUnlocked; }));
  }
  EXPECT_EQ(Logged("cosmetic_pack_purchase"), 2);

  // Whoever has them all gets credits.
  auto all = OnServer().Get<GetAllCardCosmeticsResponse>();
  for (auto& [card, ofCard] : all.Cosmetics->PlayerCardCosmetics) {
    for (CosmeticPlayerInfo& each : ofCard) each.IsUnlocked = true;
  }
  OnServer().Set(all);
  // Taken after the first two packs were paid for. The balance then rises by the whole 40, which
  // means that default1 itself costs nothing.
  const int before = Balance(Currency::Premium);
  ASSERT_TRUE(buy("default1"));
  EXPECT_EQ(skins[0].PackOverflowCurrencyGained, 40);
  EXPECT_TRUE(Has(Currency::Premium, before + 40));
}

TEST_F(ShopTest, ACardsLevelCostsJuiceButNoBytes) {
  // A copy, because the purchase changes what Level(0) returns, and the old level, cost and id are
  // needed afterwards.
  const CardShopProduct offer = Level(0);
  const auto card = uint32_t(offer.CardId);
  const uint32_t bytes = cards.GetPlayerCardData(card).Bytes;
  std::vector<CardLeveled> leveled;
  Listen<CardLeveled>([&](const auto& event) { leveled.push_back(event); });
  // An offer leads to the level right after the present one: a card at level 1 would be offered
  // level 2.
  ASSERT_EQ(offer.LevelOffer, cards.GetPlayerCardData(card).Level + 1);

  shop.PurchaseCardLevel(offer);
  ASSERT_TRUE(PlayUntil([&] { return cards.GetPlayerCardData(card).Level == offer.LevelOffer; }));
  EXPECT_EQ(cards.GetPlayerCardData(card).Bytes, bytes);
  ASSERT_THAT(leveled, SizeIs(1));
  EXPECT_EQ(leveled[0].Level, offer.LevelOffer);
  // The event carries the same number of bytes as before the purchase, as only juice was spent.
  EXPECT_EQ(leveled[0].NewBytes, bytes);
  EXPECT_THAT(bought, ElementsAre(offer.Id));
  EXPECT_EQ(Logged("cards_leveled_1"), 1);
  EXPECT_TRUE(PlayUntil([this] { return Level(0).ShopSlot.Stock == 0; }));

  // A card that rises elsewhere is offered at its next level.
  const CardShopProduct other = Level(1);
  // The level rises on the server alone, so the client has to refresh the shop before it can see
  // the new offer.
  server::LevelUpCard(OnServer(), uint32_t(other.CardId));
  shop.RefreshCardLevelShop();
  EXPECT_TRUE(PlayUntil([&] { return Level(1).LevelOffer == other.LevelOffer + 1; }));
  EXPECT_GT(Level(1).Cost, other.Cost);
}

TEST_F(ShopTest, ADiscoveredCardIsActivatedForTokens) {
  const auto offer = shop.InventoryCardShopActivate()->FeaturedCards.front();
  ASSERT_EQ(offer->Currency, Currency::Token);
  // This purchase goes through the card service and not through the shop, which is why the shop's
  // cards are requested anew below before their stock is read.
  cards.PurchaseCard(uint32_t(offer->CardId), offer->Currency);
  EXPECT_TRUE(Has(Currency::Token, 75 - int(offer->Cost)));
  EXPECT_TRUE(cards.IsCardPurchased(uint32_t(offer->CardId)));
  shop.RequestCardShop();
  EXPECT_TRUE(PlayUntil([&] {
    const auto now = shop.InventoryCardShopActivate()->FeaturedCards.front();
    return now->CardId == offer->CardId && now->ShopSlot.Stock == 0;
  }));
}

TEST_F(ShopTest, APackHasACardThatThePlayerLacks) {
  std::vector<std::pair<uint32_t, bool>> activated;
  Listen<CardPurchased>(
      [&](const auto& event) { activated.emplace_back(event.CardId, event.ShowCardActivation); });
  // The copy keeps the state before the purchase: its AllContentsOwned is still false further
  // down, while Pack(3) already says true.
  const ResearchPack pack = Pack(3);
  shop.PurchaseCardPack(pack);
  ASSERT_TRUE(Has(Currency::Token, 75 - int(pack.Cost)));
  ASSERT_THAT(packs, SizeIs(1));
  EXPECT_TRUE(packs[0].Success);
  const uint32_t card = packs[0].ResearchPack.Result.CardId;
  EXPECT_THAT(pack.Contents.CardIds, testing::Contains(card));
  // The card is announced as purchased, but with the flag for showing its activation off, since
  // the pack shows it.
  EXPECT_THAT(activated, ElementsAre(std::pair(card, false)));
  EXPECT_FALSE(pack.AllContentsOwned);
  EXPECT_TRUE(PlayUntil([&] { return cards.IsCardPurchased(card) && Pack(3).AllContentsOwned; }));

  // The tokens that are left don't cover this pack. The refusal names the currency in its one
  // popup, and no further pack arrives.
  shop.PurchaseCardPack(Pack(4));
  ASSERT_TRUE(PlayUntil([this] { return !failed.empty(); }));
  EXPECT_THAT(failed, ElementsAre(4u));
  EXPECT_EQ(LastPopup(), "You don't have enough <style=Token></style>!");
  EXPECT_THAT(around.popups, SizeIs(1));
  EXPECT_THAT(packs, SizeIs(1));

  // Whoever has all of its cards gets a part of the price back.
  server::Earn(OnServer(), Currency::Token, 100);
  shop.PurchaseCardPack(Pack(3));
  EXPECT_TRUE(Has(Currency::Token, 175 - 2 * int(pack.Cost) + int(pack.RebateAmount)));
  EXPECT_EQ(packs.back().ResearchPack.Result.RebateType, "Token");
  // A pack made by hand, whose only card he has by now. Its rebate of 30 is paid in bytes of that
  // card, and "at least" allows for bytes he had before.
  ResearchPack present{.Contents = {{card}}, .RebateAmount = 30};
  server::OpenPack(OnServer(), present);
  EXPECT_EQ(present.Result.RebateType, "CardByte");
  EXPECT_GE(OnServer().Get<GetClientCardsResponse>().PlayerCards[card].Bytes, 30u);
}

TEST_F(ShopTest, AnEmoteIsOwnedAfterwards) {
  auto& emotes = Service<EmoteService>();
  // Copied, since the inventory's own entry is replaced once the emote is sold out.
  const EmoteShopProduct offer = *shop.InventoryEmoteShop()->Emotes.front();
  const size_t owned = emotes.GetOwnedEmotes().size();
  shop.PurchaseEmote(offer);
  ASSERT_TRUE(Has(Currency::Premium, 1480 - int(offer.Cost)));
  EXPECT_TRUE(PlayUntil([&] { return emotes.Emotes().at(uint32_t(offer.EmoteId)).Owned; }));
  EXPECT_THAT(bought, ElementsAre(offer.Id));
  // The new total is part of the statistic's name: with 11 emotes before, it would be
  // emotes_owned_12.
  EXPECT_EQ(Logged(fmt::format("emotes_owned_{}", owned + 1)), 1);
  EXPECT_TRUE(
      PlayUntil([this] { return shop.InventoryEmoteShop()->Emotes.front()->ShopSlot.Stock == 0; }));
}

TEST_F(ShopTest, EveryFailureIsToldWithItsProduct) {
  const auto skin = At("skin1");
  const EmoteShopProduct emote = *shop.InventoryEmoteShop()->Emotes.front();
  // Starts one purchase of each kind. Both lists are emptied first, so that four entries can only
  // come from this round.
  const auto buyAll = [&] {
    failed.clear();
    around.popups.clear();
    shop.PurchaseCardCosmetic(*skin);
    shop.PurchaseEmote(emote);
    shop.PurchaseCardLevel(Level(0));
    shop.PurchaseCardPack(Pack(3));
  };
  // The ids are fixed here for the whole test. That holds because the clock stands still and no
  // offer changes in between.
  const auto all = testing::UnorderedElementsAre(skin->Id, emote.Id, Level(0).Id, 3u);
  for (const Reply reply : {Reply::Error, Reply::Failure}) {
    SCOPED_TRACE(int(reply));
    for (const char* kind : {"CardCosmetics", "Emotes", "CardLevel", "CardPack"}) {
      // The reply is set by the request's name, for example PurchaseShopContentCardLevelRequest,
      // and stays set until it is overwritten. After the loop all four kinds still answer with
      // Failure.
      server->replies[fmt::format("PurchaseShopContent{}Request", kind)] = reply;
    }
    // Requests of the round before would otherwise count towards the numbers awaited below.
    server->received.clear();
    buyAll();
    ASSERT_TRUE(PlayUntil([this] { return failed.size() >= 4; }));
    // What he saw may have been out of date.
    EXPECT_TRUE(PlayUntil([this] {
      return Received("PlayerBalanceRequest").size() >= 16 &&
             Received("GetShopInventoryCardsRequest").size() >= 2;
    }));
    EXPECT_THAT(failed, all);
    EXPECT_THAT(around.popups, SizeIs(4));
  }

  // The next player hears nothing of what the last one waited for.
  buyAll();
  view.DispatchEvent(PlayerLogOut{});
  shop.Unload();
  // Time runs on well after the log out, so a purchase that was still waited for would turn up in
  // failed.
  Skip(10.5);
  EXPECT_THAT(failed, IsEmpty());
  Reload();

  // One that lacks currency and names no product is told once.
  around.popups.clear();
  // Starts a purchase that the response without a product can belong to. The response is
  // dispatched at once, before any frame could bring the server's own.
  shop.PurchaseEmote(emote);
  PurchaseShopContentEmotesResponse tooDear;
  tooDear.Result = PurchaseShopContentResultInsufficientCurrency;
  tooDear.Currency = Currency::Premium;
  view.DispatchEvent(tooDear);
  EXPECT_THAT(around.popups, SizeIs(1));

  // After a cut only the next session knows whether they have been bought.
  buyAll();
  Connection().Debug_CloseSocket();
  // No frame has been played since the cut, so losing the socket doesn't by itself count as a
  // failure. The four are reported only while the frames below run.
  EXPECT_THAT(failed, IsEmpty());
  EXPECT_TRUE(PlayUntil([this] { return failed.size() >= 4; }));
  EXPECT_TRUE(Connection().IsConnected());
  EXPECT_THAT(failed, all);
  EXPECT_THAT(around.popups, SizeIs(4));
  for (const auto& popup : around.popups) EXPECT_EQ(popup->Title, "Connection Lost");

  device.assumedReachability = Reachability::None;
  Connection().Debug_CloseSocketAndDisable();
  // Without a network nothing is waited for: the four failures are there as soon as the calls
  // return, with no frame played in between.
  buyAll();
  EXPECT_THAT(failed, all);
  EXPECT_THAT(bought, IsEmpty());
}

TEST_F(ShopTest, OffersChangeWhenTheirTimeHasCome) {
  // Lists the ids of all cosmetics and level offers. Emotes are left out because they change by
  // the week, not by the day.
  const auto all = [this] {
    std::vector<std::string> ids;
    for (const auto& each : shop.InventoryCardCosmetics()->GetShopProducts()) {
      ids.push_back(each->Uuid);
    }
    for (const auto& each : shop.InventoryCardShopLevelUp()->GetShopProducts()) {
      ids.push_back(each->Uuid);
    }
    return ids;
  };
  const std::vector<std::string> today = all();
  EXPECT_THAT(today, SizeIs(12 + 8));
  const DateTime end = shop.InventoryCardCosmetics()->GetClosestRefreshTimeUtc();
  EXPECT_GT(end, DateTime::UtcNow());
  // Sells one place out, so that its stock of 1 on the next day proves a new offer.
  shop.PurchaseCardCosmetic(*At("default1"));
  ASSERT_TRUE(PlayUntil([this] { return At("default1")->ShopSlot.Stock == 0; }));
  const CardShopProduct old = Level(0);

  // One hour before a full day after the first change, so still within the day that follows it.
  SetTime(end + TimeSpan::FromHours(23));
  Reload();
  for (const std::string& each : all()) EXPECT_THAT(today, testing::Not(testing::Contains(each)));
  EXPECT_EQ(At("default1")->ShopSlot.Stock, 1u);
  EXPECT_NE(Level(0).CardId, old.CardId);
  // Whoever has kept an old one open can't buy it any more.
  const int32_t balance = Balance(Currency::Tavo);
  shop.PurchaseCardLevel(old);
  ASSERT_TRUE(PlayUntil([this] { return !failed.empty(); }));
  EXPECT_EQ(Balance(Currency::Tavo), balance);

  // Another week has other emotes, none of which he has.
  const int32_t emote = shop.InventoryEmoteShop()->Emotes.front()->EmoteId;
  SetTime(end + TimeSpan::FromDays(7));
  Reload();
  EXPECT_NE(shop.InventoryEmoteShop()->Emotes.front()->EmoteId, emote);
  for (const auto& each : shop.InventoryEmoteShop()->Emotes) {
    EXPECT_FALSE(Service<EmoteService>().Emotes().at(uint32_t(each->EmoteId)).Owned);
  }
}

TEST_F(ShopTest, ASkinIsSoldForItselfRatherThanInAPack) {
  // given lists the cosmetics that the pack has been worked out to contain, shown those that it
  // merely displays. FindOffer has to look at both.
  const auto pack = [](uint32_t id, std::vector<CardCosmeticCalculatedPack> given,
                       std::vector<int32_t> shown, bool isAvailable = true) {
    CardCosmeticPack offer;
    offer.Id = id;
    offer.DisplayData.ContentIds = std::move(shown);
    offer.IsAvailableForPurchase = isAvailable;
    offer.CalculatedPacks = std::move(given);
    return offer;
  };
  CardCosmeticSkin skin;
  skin.Id = 9;
  skin.CosmeticId = 12;
  skin.IsAvailableForPurchase = true;
  // Cosmetic 11 is only in pack 1. Cosmetic 12 is in packs 1 and 3 but also sold as skin 9, and
  // the skin wins. Cosmetic 13 is in packs 2 and 3, of which only 3 can be bought.
  view.DispatchEvent(GetShopInventoryCosmeticsResponse{
      {}, {pack(1, {{11}, {12}}, {}), pack(2, {}, {13}, false), pack(3, {}, {13, 12})}, {skin}});
  // 0 stands for no offer, which works because none of the offers here has that id.
  const auto sells = [this](int32_t id) {
    const auto offer = shop.FindOffer(id);
    return offer ? offer->Id : 0;
  };
  EXPECT_EQ(sells(11), 1u);
  EXPECT_EQ(sells(12), 9u);
  EXPECT_EQ(sells(13), 3u) << "the other is sold out";
  EXPECT_EQ(sells(14), 0u);
}

TEST_F(ShopTest, AFailedAnswerKeepsWhatIsThere) {
  int updates = 0;
  Listen<CardShopInventoryUpdated>([&](const auto&) { ++updates; });
  const int32_t card = Level(0).CardId;
  // Two failed answers follow, one for the levels and one for all cards. Neither may touch the
  // shelf or announce an update, though the second one is logged.
  view.DispatchEvent(RefreshCardLevelShopResponse{.Error = "closed"});
  GetShopInventoryCardsResponse error;
  error.Result = GetShopInventoryResult::GetShopInventoryError;
  error.Error = "closed";
  view.DispatchEvent(error);
  EXPECT_EQ(Level(0).CardId, card);
  EXPECT_TRUE(shop.IsLoaded());
  EXPECT_EQ(updates, 0);
  EXPECT_EQ(
      Logged("GetShopInventoryCardsResponse with result GetShopInventoryError included error: "
             "closed"),
      1);
  // Without packs, it isn't all there; once they are, they stay.
  view.DispatchEvent(GetShopInventoryCardsResponse());
  EXPECT_TRUE(shop.IsLoaded());
  // After this all three inventories are answered, but no answer brings packs. The shop therefore
  // doesn't count as loaded.
  shop.Unload();
  view.DispatchEvent(GetShopInventoryCosmeticsResponse());
  view.DispatchEvent(GetShopInventoryEmotesResponse());
  view.DispatchEvent(GetShopInventoryCardsResponse());
  EXPECT_FALSE(shop.IsLoaded());
}

TEST_F(ShopTest, ALogOutEmptiesTheShelves) {
  EXPECT_THAT(shop.GetCalculatedIdsFromCardCosmeticShop(), SizeIs(4));
  view.DispatchEvent(PlayerLogOut{});
  EXPECT_FALSE(shop.IsLoaded());
  // The inventories are null now, not empty, so the fixture's At and Level can't be used until the
  // next load.
  EXPECT_FALSE(shop.InventoryCardCosmetics());
  EXPECT_FALSE(shop.InventoryCardShopActivate());
  EXPECT_FALSE(shop.InventoryCardShopLevelUp());
  EXPECT_FALSE(shop.InventoryEmoteShop());
  EXPECT_FALSE(shop.CardShopResearchPacks());
  EXPECT_THAT(shop.GetCalculatedIdsFromCardCosmeticShop(), IsEmpty());
}

TEST(ShopShelf, HasNoEmptyPlaceWhileThereIsSomethingToWish) {
  std::vector<CardShopProduct> offers(3);
  for (int day = 0; day < 3; ++day) {
    // A cleared refresh time makes every place due again, as if a day had passed.
    for (CardShopProduct& offer : offers) offer.ShopSlot.RefreshTime = {};
    // Three places and three wanted cards: from the second day on, each wanted card already lies
    // on the shelf, and it must still be allowed to return.
    server::FillShelf(offers, &CardShopProduct::CardId, {.wanted = {4, 5, 6}}, server::kDay);
    // A set drops duplicates, so a card offered twice or a place left at 0 shows as a difference.
    std::set<int32_t> cards;
    for (const CardShopProduct& offer : offers) cards.insert(offer.CardId);
    EXPECT_THAT(cards, ElementsAre(4, 5, 6)) << "on day " << day;
  }
}

TEST(ShopInventory, KnowsWhichSkinsItsOffersGive) {
  // drawn gets no calculated packs, so it can't name a cosmetic. known names two, and the first,
  // 12, is the one it answers with.
  CardCosmeticPack drawn, known;
  known.Id = 7;
  known.CalculatedPacks = {{.CosmeticId = 12}, {.CosmeticId = 13}};
  CardCosmeticSkin skin;
  skin.CosmeticId = 21;
  drawn.ShopSlot.RefreshTime = DateTime::Max();
  known.ShopSlot.RefreshTime = DateTime::FromUnixSeconds(5);
  EXPECT_FALSE(drawn.HasCosmeticIds());
  EXPECT_EQ(drawn.GetCosmeticId(), std::nullopt);
  EXPECT_EQ(known.GetCosmeticId(), 12);
  EXPECT_TRUE(known.ContainsCosmeticId(13));
  EXPECT_FALSE(skin.ContainsCosmeticId(13));

  // The earliest time wins: 5 seconds after the epoch comes before Max. The skin has no time set
  // and must not pull the result down.
  const ShopInventoryCosmetics inventory({drawn, known}, {skin});
  EXPECT_EQ(inventory.GetClosestRefreshTimeUtc(), known.ShopSlot.RefreshTime) << "the skin stays";
  EXPECT_TRUE(inventory.IsProductIdPack(7));
  EXPECT_FALSE(inventory.IsProductIdPack(8));
  // With no offers at all nothing ever needs a refresh, and Max says so.
  EXPECT_EQ(ShopInventoryCosmetics({}, {}).GetClosestRefreshTimeUtc(), DateTime::Max());
}
}  // namespace

/*
 * Checks the card database on two levels. Offline, responses are dispatched by hand to see how
 * catalogue, player cards, level markers and class levels are put together. Online, cards are
 * bought and levelled on the test server, where the answers change cards and balances. In both the
 * service speaks through events, which the fixtures count or collect. Unloading ends one player's
 * data, so nothing of it may reach the next.
 */
#include "collection/pros/ScreenProLevelUp.h"
#include "core/state/AppState.h"
#include "core/state/NewContent.h"
#include "data/cards/CardBytesPurchased.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cards/CardEvents.h"
#include "data/currency/CurrencyService.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "engine/ui/UiRoot.h"
#include "menu/LevelUps.h"
#include "menu/MainMenu.h"
#include "tests/core/EmptyScenes.h"
#include "tests/net/OfflineTest.h"
#include "tests/net/OnlineTest.h"

namespace {
using testing::ElementsAre;

GetClientCardsResponse Catalogue(std::vector<CardDbRecord> records) {
  GetClientCardsResponse response{.Cards = std::move(records)};
  // The levels are out of order on purpose, as the service has to sort them. They need 0, 20, 40
  // and 60 bytes for levels 1 to 4, and since level is at least 1 the unsigned subtraction can't
  // wrap.
  for (uint32_t level : {3, 1, 2, 4}) {
    response.CardLevels.push_back({.Level = level, .BytesRequired = 20 * (level - 1)});
  }
  return response;
}

class CardDatabaseTest : public OfflineTest {
 protected:
  CardDatabaseTest() {
    Listen<PlayerCardsUpated>([this](const auto&) { ++updates; });
    Listen<NewContentUpdatedEvent>([this](const auto& event) {
      // Other types of new content are announced with the same event and must not be counted.
      if (event.ContentType == eNewContentType::CardLevel) ++newMarkers;
    });
  }
  /// The catalogue again, with this card at this level.
  void Tell(uint32_t level, uint32_t bytes) {
    auto response = Catalogue({{.card_template_id = 7}});
    // The flags stay false, so the card is neither researched nor activated. Markers and bytes
    // don't depend on that here.
    response.PlayerCards[7] = {.CardId = 7, .Bytes = bytes, .Level = level};
    view.DispatchEvent(response);
  }

  CardDatabaseService& cards = Service<CardDatabaseService>();
  int updates = 0;
  int newMarkers = 0;
};

TEST_F(CardDatabaseTest, KnowsTheCatalogueOnceBothAnswersAreThere) {
  bool told = false;
  cards.Request([&] { told = true; });
  // An unknown id gives an empty record with id 0 and not an error, here and after loading.
  EXPECT_EQ(cards.GetRecord(3).card_template_id, 0);
  EXPECT_TRUE(cards.FilterActive(std::vector{3}).empty());

  auto response =
      Catalogue({{.card_template_id = 5, .name = "Old", .card_class = CardClassDuvo},
                 {.card_template_id = 3, .name = "Spike", .card_class = CardClassEnergy},
                 {.card_template_id = 5, .name = "New", .card_class = CardClassDuvo}});
  response.PlayerCards[3] = {.CardId = 3, .Researched = true, .Activated = true};
  response.Keywords = {{"Draw", {CardAbilities::DrawCardAbility}}, {"Bloom", {}}};
  view.DispatchEvent(response);
  EXPECT_EQ(updates, 1);
  EXPECT_FALSE(cards.IsLoaded());
  // The card is marked as activated, but until the second answer has come it doesn't count as
  // purchased. That is why a second update has to follow.
  EXPECT_FALSE(cards.IsCardPurchased(3));
  view.DispatchEvent(PlayerCardListResponse{.PurchasedDateTimes = {{3, DateTime::Max()}}});
  EXPECT_TRUE(told);
  EXPECT_EQ(updates, 2) << "the player's cards were shown as locked";
  EXPECT_TRUE(cards.IsCardPurchased(3));
  EXPECT_EQ(cards.GetPurchasedDateTime(3), DateTime::Max());

  // What comes twice counts in its first place with its last content.
  const CardList found = cards.GetRecords(std::vector{3, 5, 3, 9});
  // The repeated 3 and the unknown 9 are left out. The result follows the catalogue and not the
  // question, so card 5 comes first.
  ASSERT_EQ(found.size(), 2u);
  EXPECT_EQ(found[0]->name, "New");
  EXPECT_EQ(cards.GetRecord("Spike").card_template_id, 3);
  EXPECT_EQ(cards.GetRecord("spike").card_template_id, 0);
  // The classes have an order of their own: Duvo is first in the catalogue but last here.
  EXPECT_THAT(cards.AvailableClasses(), ElementsAre(CardClassEnergy, CardClassDuvo));
  EXPECT_EQ(cards.GetCardLevel(2).BytesRequired, 20u);
  EXPECT_EQ(cards.CardLevels().front().Level, 1u);
  // Levels outside the table, below or above, give an empty entry with level 0.
  EXPECT_EQ(cards.GetCardLevel(-1).Level, 0u);
  EXPECT_EQ(cards.GetCardLevel(9).Level, 0u);
  EXPECT_EQ(cards.GetResearchRequirement(3), 0u);
  // Keywords are sorted by name, as Draw was sent first.
  EXPECT_EQ(cards.Keywords().front().Name, "Bloom");

  // An answer with an error is ignored as a whole. Its empty card list must not wipe the
  // catalogue, and no update is sent.
  view.DispatchEvent(GetClientCardsResponse{.Cards = std::vector<CardDbRecord>(), .Error = "no"});
  EXPECT_EQ(cards.Cards().size(), 2u);
  EXPECT_EQ(updates, 2);
  cards.Unload();
  EXPECT_FALSE(cards.IsLoaded());
  // Only what belongs to the player goes. The catalogue is the same for everyone and stays.
  EXPECT_TRUE(cards.PlayerCards().empty());
  EXPECT_EQ(cards.AvailableClasses().size(), 2u);
}

TEST_F(CardDatabaseTest, MarksACardOnceForEachLevelThatItIsReadyFor) {
  // Markers that can't be read count as none and must not stop the loading.
  Service<AppState>().SetStateVariable("CardLevelBreadcrumbs", "{broken");
  // A card is ready when its bytes reach what the next level needs. At level 2 that is 40, so 30
  // is too few and 50 enough. At level 3 it is 60, and exactly 60 will do.
  const struct {
    uint32_t level, bytes;
    bool isMarked, isNews;
  } steps[] = {
      {2, 30, false, false}, {2, 50, true, true},
      {2, 10, false, false}, {2, 50, false, false},   // it was seen when the bytes were spent
      {3, 60, true, true},   {4, 999, false, false},  // nothing comes after the last level
  };
  for (const auto& step : steps) {
    newMarkers = 0;
    Tell(step.level, step.bytes);
    EXPECT_EQ(cards.CardLevelUnseen(7), step.isMarked) << step.level << " " << step.bytes;
    EXPECT_EQ(newMarkers, int(step.isNews)) << step.level << " " << step.bytes;
    // The flag is used as the length: one 7 if the card is marked, otherwise an empty list.
    EXPECT_EQ(cards.GetCardIdsWithBreadcrumbs(), std::vector<uint32_t>(step.isMarked, 7));
  }
  // One crumb is left for the card. It holds the level at which the card was marked, not the one
  // it was ready for.
  EXPECT_EQ(Service<AppState>().GetStateVariable("CardLevelBreadcrumbs", ""),
            R"({"Crumbs":[{"CardId":7,"Level":3,"Seen":true}]})");
  // The crumb for level 3 has been seen, so the same state of the card doesn't mark it again.
  Tell(3, 60);
  EXPECT_EQ(cards.GetCardCountWithBreadcrumbs(), 0);
}

TEST_F(CardDatabaseTest, BytesBoughtGoToTheCardsThatThePlayerHas) {
  std::vector<uint32_t> totals;
  Listen<CardBytesUpdated>([&](const auto& event) { totals.push_back(event.TotalBytes); });
  Tell(1, 200);
  view.DispatchEvent(CardBytesPurchased{.CardId = 7, .Amount = 50});
  // The player doesn't have card 8, so there is no event for it and no entry is made.
  view.DispatchEvent(CardBytesPurchased{.CardId = 8, .Amount = 50});
  EXPECT_THAT(totals, ElementsAre(250u));
  EXPECT_EQ(cards.GetPlayerCardData(7).Bytes, 250u);
  EXPECT_FALSE(cards.FindPlayerCard(8));
}

struct Menu : MainMenu {
  // Left empty so that the menu's own start doesn't run. The test needs only its readiness.
  void Started() override {}
  bool IsReady() const override { return ready; }
  bool ready = false;
};

TEST_F(CardDatabaseTest, CelebratesTheFirstClassThatHasRisenOnceTheMenuIsThere) {
  const auto tell = [this](std::map<CardClass, uint32_t> levels) {
    auto response = Catalogue({});
    response.CardClassLevels = std::move(levels);
    view.DispatchEvent(response);
  };
  // The service has to exist before the next line, or nobody would hear the response.
  Service<ProfessionalDatabaseService>();
  view.DispatchEvent(GetProfessionalDatabaseResponse{
      .ProfessionalDb = {.professionals = {{{.id = 2, .CardClass = CardClassEnergy},
                                            {.id = 3, .CardClass = CardClassDuvo}}}},
      .ProfessionalLevels = {{2, {{.ClassLevelRequired = 6}}},
                             {3,
                              {{.ClassLevelRequired = 2},
                               {.ClassLevelRequired = 3},
                               {.ClassLevelRequired = 4},
                               {.ClassLevelRequired = 5}}}}});
  auto& menu = container.Add<Menu>();
  EmptyScenes content(view);
  const std::string key = "Screens/ScreenProLevelUp";
  Assets::Add<TemplateFile>(key, TemplateFile::Read(key, R"({
    "ScreenProLevelUp": { "dataSubject": "@", "animator": "@", "levelText": "@" },
    "DataSubject": {}, "Animator": { "Shown": {} }, "Text": "" })"));
  Object::Create("Scene", &container).Add<UiRoot>();
  Service<LevelUps>();
  // Each level has a screen of its own, one after the other.
  const auto celebrated = [this] {
    // Sixty frames leave time for screens that follow one another. The count covers all that are
    // in the container, so it grows over the test and is not a number for each call.
    for (int frame = 0; frame < 60; ++frame) Frame();
    return int(container.FindAll<ScreenProLevelUp>(Search::All).size());
  };
  // The first levels are only the base for comparison. With the second, Duvo rises from 2 to 4 and
  // passes two levels, while Energy reaches the 6 that its professional needs.
  tell({{CardClassDuvo, 2}, {CardClassEnergy, 5}});
  tell({{CardClassDuvo, 4}, {CardClassEnergy, 6}});
  Frame();
  // The rise is known by now but has to wait for the menu.
  EXPECT_EQ(celebrated(), 0);
  menu.ready = true;
  Frame();
  // These are Duvo's levels 3 and 4. A screen for Energy would be the third.
  EXPECT_EQ(celebrated(), 2);

  // Another player's levels are no rise.
  cards.Unload();
  tell({{CardClassDuvo, 9}});
  Frame();
  EXPECT_EQ(celebrated(), 2);
}

/// Cards with the server's real data.
class CardActionsTest : public OnlineTest {
 protected:
  CardActionsTest() {
    Listen<CardPurchased>([this](const auto& event) { activated.push_back(event.CardId); });
    Listen<CardPurchasedError>([this](const auto& event) { refused.push_back(event.CardId); });
    Listen<CardLeveled>([this](const auto& event) { levels.push_back(event.Level); });
    SignIn();
    EXPECT_TRUE(PlayUntilConnected());
    Load();
  }
  void Load() {
    // Both services are needed, since the tests compare prices with balances. This is called again
    // after a restart.
    cards.Load();
    balances.Load();
    EXPECT_TRUE(PlayUntil([this] { return cards.IsLoaded() && balances.IsLoaded(); }));
  }

  CardDatabaseService& cards = Service<CardDatabaseService>();
  CurrencyService& balances = Service<CurrencyService>();
  std::vector<uint32_t> activated, refused, levels;
};

constexpr uint32_t kSpike = 1;        // at level 5, with too few bytes
constexpr uint32_t kResearched = 10;  // not yet activated

TEST_F(CardActionsTest, WhatThePlayerPaysForIsHisAlsoAfterARestart) {
  ASSERT_FALSE(cards.IsCardPurchased(kResearched));
  const int32_t credits = balances.PremiumBalance();
  const auto price = int32_t(cards.GetRecord(kResearched).CreditCost);
  // The second tap comes before the answer.
  cards.PurchaseCard(kResearched, Currency::Premium);
  cards.PurchaseCard(kResearched, Currency::Premium);
  // The balance may fall by one price only, although the card was tapped twice.
  ASSERT_TRUE(PlayUntil([&] { return balances.PremiumBalance() == credits - price; }));
  EXPECT_THAT(activated, ElementsAre(kResearched));
  EXPECT_TRUE(refused.empty());
  EXPECT_EQ(cards.GetPlayerCardData(kResearched).Level, 1u);
  EXPECT_EQ(Received("ActivateCardRequest").size(), 1u);
  EXPECT_EQ(Logged(fmt::format("cards_owned_{}", cards.ActivatedCards().size())), 1);

  view.DispatchEvent(CardBytesPurchased{.CardId = kSpike, .Amount = 0});
  // The bytes are raised on the server only, and the client is not told. The answer to the
  // level-up brings its count up to date.
  auto data = server->LatestPlayer()->Get<GetClientCardsResponse>();
  data.PlayerCards[kSpike].Bytes = 45;
  server->LatestPlayer()->Set(data);
  const int32_t juice = balances.TavoBalance();
  const uint32_t classLevel = cards.GetCardClassLevel(CardClassEnergy);
  cards.LevelUpCard(kSpike);
  cards.LevelUpCard(kSpike);
  // Waits for both effects, the juice paid and the class level gained, so that neither is checked
  // too early.
  ASSERT_TRUE(PlayUntil([&] {
    return balances.TavoBalance() == juice - int32_t(cards.GetCardLevel(6).JuiceRequired) &&
           cards.GetCardClassLevel(CardClassEnergy) == classLevel + 1;
  }));
  EXPECT_THAT(levels, ElementsAre(6u));
  // Of the 45 bytes on the server level 6 took 40.
  EXPECT_EQ(cards.GetPlayerCardData(kSpike).Bytes, 5u);
  EXPECT_EQ(Logged("cards_leveled_1"), 1);
  EXPECT_TRUE(around.popups.empty());

  StartServer();
  cards.Unload();
  // The old connection has to be gone first, or the next wait would be over at once and the cards
  // would be asked for too early.
  ASSERT_TRUE(PlayUntil([this] { return !Connection().IsConnected(); }));
  ASSERT_TRUE(PlayUntilConnected());
  Load();
  EXPECT_TRUE(cards.IsCardPurchased(kResearched));
  EXPECT_EQ(cards.GetPlayerCardData(kSpike).Level, 6u);
}

TEST_F(CardActionsTest, WhoeverIsRefusedACardLearnsThatHeHasIt) {
  auto data = server->LatestPlayer()->Get<GetClientCardsResponse>();
  // The client still believes that the card is not activated, so it sends the request and the
  // server refuses it. The refusal is reported, and the client's own data is put right as well.
  data.PlayerCards[kResearched].Activated = true;  // on another device
  server->LatestPlayer()->Set(data);
  cards.PurchaseCard(kResearched, Currency::Premium);
  EXPECT_TRUE(PlayUntil([this] { return cards.IsCardPurchased(kResearched); }));
  EXPECT_THAT(refused, ElementsAre(kResearched));
}

TEST_F(CardActionsTest, EachFailureIsToldOnce) {
  using Reply = server::GameServer::Reply;
  // Normal is a failure too, since the server turns down both requests for the reasons given
  // below.
  for (const Reply reply : {Reply::Normal, Reply::Error, Reply::Failure, Reply::None}) {
    SCOPED_TRACE(int(reply));
    server->replies["ActivateCardRequest"] = server->replies["IncrementCardLevelRequest"] = reply;
    refused.clear();
    around.popups.clear();
    cards.PurchaseCard(kSpike, Currency::Premium);  // he has it
    cards.LevelUpCard(kResearched);                 // he hasn't
    // Without an answer only the timeout tells of the failure, so time is moved beyond it.
    if (reply == Reply::None) Skip(10.5);
    ASSERT_TRUE(PlayUntil([this] { return around.popups.size() >= 2; }));
    // A popup too many could come a little later, so some time passes before the exact count is
    // checked.
    Play(0.1);
    EXPECT_THAT(refused, ElementsAre(kSpike));
    ASSERT_EQ(around.popups.size(), 2u);
  }
  // The next player hears nothing of what the last one waited for.
  around.popups.clear();
  // The server still doesn't answer, as the loop ended with Reply::None. Both requests are pending
  // at the log-out, and their timeouts must pass in silence.
  cards.PurchaseCard(kSpike, Currency::Premium);
  cards.LevelUpCard(kSpike);
  view.DispatchEvent(PlayerLogOut{});
  cards.Unload();
  Skip(10.5);
  EXPECT_TRUE(around.popups.empty());

  device.assumedReachability = Reachability::None;
  Connection().Debug_CloseSocketAndDisable();
  refused.clear();
  cards.PurchaseCard(kSpike, Currency::Premium);
  // Without a connection the refusal comes within the call, with no frame in between.
  EXPECT_THAT(refused, ElementsAre(kSpike));
  // These were never cleared, so they speak for the whole test: no failed request was taken for a
  // success.
  EXPECT_TRUE(activated.empty());
  EXPECT_TRUE(levels.empty());
}
}  // namespace

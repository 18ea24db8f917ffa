/*
 * Tests a card tile, which swaps and marks the card view inside it, and the view itself, which
 * keeps up with what the player owns. The fixture loads three cards by dispatching server
 * responses, and the tests then call the objects directly or send more events. Some effects are
 * checked at once and others only after Frame, so the order of frames and checks matters.
 */
#include "cards/card/DynamicCardContainer.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cards/CardEvents.h"
#include "data/currency/CurrencyService.h"
#include "tests/net/OfflineTest.h"
#include "ui/binding/PriceElements.h"
#include "ui/binding/ValueElements.h"
#include "ui/kit/scrolling/SmartRenderer.h"

namespace {
using testing::ElementsAre;

constexpr int32_t kSpike = 1, kNap = 2, kPunch = 3;

// Puts three cards in three states: Spike is researched, Nap is also activated, and Punch has no
// player entry. The expected tags and purchase states follow from these differences.
class CardTileTest : public OfflineTest {
 protected:
  CardTileTest() {
    auto& cards = Service<CardDatabaseService>();
    response = {.Cards = {{{.card_template_id = kSpike,
                            .name = "Spike",
                            .card_type = CardType::Friend,
                            .cost = 3,
                            .ActivationCost = 30},
                           {.card_template_id = kNap, .card_type = CardType::Power},
                           {.card_template_id = kPunch, .card_type = CardType::Power}}}};
    response.PlayerCards[kSpike] = {.CardId = kSpike, .Researched = true};
    response.PlayerCards[kNap] = {.CardId = kNap, .Researched = true, .Activated = true};
    view.DispatchEvent(response);
    view.DispatchEvent(PlayerCardListResponse{});
    EXPECT_TRUE(cards.IsLoaded());
  }
  CardData Card(int32_t id) {
    CardData card;
    card.card_db_record = Service<CardDatabaseService>().GetRecord(id);
    return card;
  }

  GetClientCardsResponse response;
};

TEST_F(CardTileTest, KeepsItsViewForCardsOfTheSameTypeAndMarksWhatIsNew) {
  auto& tile = Instantiate(TemplateFrom<DynamicCardContainer>(R"({ "DynamicCardContainer": {
      "friendTemplate": { "name": "Friend", "CardDataSubject": {} },
      "powerTemplate": { "name": "Power", "CardDataSubject": {} },
      "smartRenderer": "@" }, "SmartRenderer": {} })"),
                           container);
  std::vector<int32_t> shown;
  Listen<DynamicCardContainer::ShownEvent>(
      [&](const auto& event) { shown.push_back(event.CardTemplateId); });
  // Switches rendering off and on again, so that the tile comes into sight anew without a frame
  // passing.
  const auto appear = [&] {
    tile.Get<SmartRenderer>()->SetRenderEnabled(false);
    tile.Get<SmartRenderer>()->SetRenderEnabled(true);
  };
  const auto mark = [&](const char* tag) {
    return tile.CardSubject()->Get<BoolDataElement>(tag)->Value();
  };
  const auto newTag = [&] { return tile.CardSubject()->Get<StringDataElement>("NewTag")->Value(); };
  Frame();
  appear();
  EXPECT_TRUE(shown.empty());

  tile.SetSubjectData(Card(kNap), true, true);
  EXPECT_TRUE(mark("New") && mark("NewlyActivated") && mark("CardLevelUnseen"));
  EXPECT_EQ(newTag(), "Activated");
  const CardDataSubject* power = tile.CardSubject();
  // Punch is a Power like Nap, so the view is reused: the pointer is the same and the version
  // stays at 1.
  tile.SetSubjectData(Card(kPunch), false, true);
  EXPECT_EQ(tile.CardSubject(), power);
  EXPECT_EQ(tile.Version(), 1);
  EXPECT_TRUE(mark("CardLevelUnseen"));
  tile.SetIsNew(false);
  EXPECT_FALSE(mark("CardLevelUnseen"));
  // Nap was replaced before a frame could run, so Punch alone is reported.
  appear();
  EXPECT_THAT(shown, ElementsAre(kPunch));

  // Spike is a Friend and needs the other template, which raises the version to 2. It is
  // researched but not activated, hence the new tag.
  tile.SetSubjectData(Card(kSpike), true, false);
  EXPECT_EQ(tile.Version(), 2);
  EXPECT_EQ(newTag(), "Researched");
  EXPECT_FALSE(mark("NewlyActivated"));
  // There is no appear() here: the frames alone have to bring the report.
  Frame(0.6);
  Frame();
  EXPECT_THAT(shown, ElementsAre(kPunch, kSpike));  // it has come into a tile that was in sight
  EXPECT_EQ(tile.GetObject().FindAll<CardDataSubject>().size(), 1u);

  // Data without a record removes the view, so SetIsNew has to cope with a null CardSubject and no
  // third event may follow.
  tile.SetSubjectData(CardData(), true, true);
  tile.SetIsNew(true);
  EXPECT_FALSE(tile.CardSubject());
  appear();
  EXPECT_EQ(shown.size(), 2u);
}

TEST_F(CardTileTest, ACardFollowsWhatThePlayerHasOfIt) {
  auto& card = container.Add<CardDataSubject>();
  const auto state = [&] { return card.Get<ProductPriceDataElement>()->PurchaseParams().State; };
  const auto bytes = [&] { return card.Get<PlayerCardDataElement>()->PlayerCardData().Bytes; };
  view.DispatchEvent(response);  // there is no card yet
  card.ParseCardData(Card(kSpike));
  EXPECT_EQ(state(), PurchaseState::Purchasable);
  // Only an error for this very card ends the wait; the one for Nap must leave it alone.
  card.UpdatePurchasedState(PurchaseState::AwaitingServer);
  view.DispatchEvent(CardPurchasedError{.CardId = kNap});
  EXPECT_EQ(state(), PurchaseState::AwaitingServer);
  view.DispatchEvent(CardPurchasedError{.CardId = kSpike});
  EXPECT_EQ(state(), PurchaseState::Purchasable);
  response.PlayerCards[kSpike] = {.CardId = kSpike,
                                  .Researched = true,
                                  .Activated = true,
                                  .Bytes = 7,
                                  .Level = 2,
                                  .Unlocks = {.ShaderLevels = {1, 3}}};
  view.DispatchEvent(response);
  // After an error the state follows what the player has: the same event gave Purchasable before,
  // but now that Spike is activated it gives Owned.
  view.DispatchEvent(CardPurchasedError{.CardId = kSpike});  // refused, because he has it
  EXPECT_EQ(state(), PurchaseState::Owned);
  EXPECT_TRUE(card.Get<BoolDataElement>("Activated")->Value());
  EXPECT_EQ(bytes(), 7u);
  // The effect level comes from the unlocked shader levels 1 and 3, not from Level, which is 2.
  EXPECT_EQ(card.CardDataElement()->CardFXLevel(), 3);
  // TotalBytes replaces the count: 7 becomes 70, not 77.
  view.DispatchEvent(CardBytesUpdated{.CardId = kSpike, .TotalBytes = 70});
  EXPECT_EQ(bytes(), 70u);
  view.DispatchEvent(PlayerBalanceResponse{.Currency = "WildByte", .Balance = 5});
  EXPECT_EQ(card.Get<PlayerCardDataElement>()->WildByteBalance(), 5);

  const auto cost = [&] { return card.Get<StringDataElement>("Cost")->Value(); };
  EXPECT_EQ(cost(), "3");
  // The number changes at once, but the label keeps "3" until the animation has had its time, and
  // then shows "?" instead of 99.
  card.AnimateReduceCost(99);
  EXPECT_EQ(card.GetCoinCost(), 99);
  EXPECT_EQ(cost(), "3");
  Frame(0.75);
  EXPECT_EQ(cost(), "?");
}
}  // namespace

/*
 * Tests the deck editor, the deck banners and the deck preview against a game run by the test
 * harness. The fixture taps its way into the editor, so each test begins with deck 101 open there.
 * Changes are checked by reading the deck back after some play, and an open preview can turn a
 * cosmetic towards another deck.
 */
#include <gmock/gmock.h>

#include "cards/card/CardDataSubject.h"
#include "collection/CollectionsWrapper.h"
#include "collection/builder/DeckBuilder.h"
#include "collection/decks/Deck.h"
#include "collection/decks/DeckEditingEvents.h"
#include "collection/decks/ShowCardsScreen.h"
#include "core/scenes/ScreenManager.h"
#include "data/cards/CardDatabaseService.h"
#include "data/decks/DeckDatabaseService.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "engine/ui/Layout.h"
#include "server/Player.h"
#include "tests/harness/Game.h"

namespace {
using testing::ElementsAreArray;

struct DeckBuilderTest : testing::Test {
  static constexpr int32_t kFil = 179, kRatababy = 176, kVolt = 3, kGoodDeck = 101,
                           kOtherDeck = 102;

  DeckBuilderTest() {
    for (const char* target : {"CollectionTab", "DecksToggle", "EditDeckButton"}) phone.Tap(target);
    builder = phone.GetWorld().FindAll<DeckBuilder>().at(0);
  }

  // Play runs first, so that pending changes can reach the deck service. The deck comes back by
  // value, so a test can alter it and leave the stored one alone.
  DeckModel Saved(int id) {
    game.Play(1);
    return phone.Service<DeckDatabaseService>().GetDeck(DeckType::Default, id);
  }

  std::vector<int32_t> SuperpowersOn(const Component& view) {
    const auto& catalogue = phone.Service<CardDatabaseService>();
    std::vector<int32_t> ids;
    for (const CardDataSubject* card : view.GetObject().FindAll<CardDataSubject>()) {
      const CardDbRecord& record = catalogue.GetRecord(card->CardTemplateId());
      if (record.card_type == CardType::Superpower) ids.push_back(record.card_template_id);
    }
    return ids;
  }

  void Preview(DeckModel deck) {
    phone.Service<ScreenManager>().Get<ShowCardsScreen>(
        [deck](ShowCardsScreen& screen) { screen.Initialize(deck, true); });
    game.Play(1);
  }

  // Has to stand before phone, which is initialised from it.
  harness::Game game;
  harness::Phone& phone = game.Begin();
  DeckBuilder* builder;
};

TEST_F(DeckBuilderTest, ASwapWhoseNewCardCantComeInTakesNoCardOut) {
  game.AllowError("not valid in player's inventory");
  // Copied, since the swap works on the editor's own deck. Saving afterwards would bring a
  // half-done swap to light, with one card out and none in.
  const std::vector<int32_t> before = builder->getEditableDeck().CardIds;
  builder->OnSubmitTextFilter("Spike");
  builder->ReplaceCardInDeck(kRatababy, kFil);
  builder->SaveDeck();
  EXPECT_EQ(Saved(kGoodDeck).CardIds, before);
}

TEST_F(DeckBuilderTest, ALinkToAReadyMadeDeckTellsWhyItCantBeEdited) {
  builder->FindAbove<CollectionsWrapper>()->OpenDeckEditor(
      phone.Service<DeckDatabaseService>().GetDeck(DeckType::Pro, 1));
  phone.See("Cannot Edit");
  game.WaitFor("the list", [&] { return !builder->IsActiveAndEnabled(); });
}

TEST_F(DeckBuilderTest, InAColumnTheSelectedDecksBannerIsTheHigherOne) {
  phone.Tap("EditDeckButton");
  Deck& banner = *phone.See("DeckList").Find<Deck>();
  const auto& layout = banner.GetObject().GetOrAdd<LayoutElement>();
  // One banner is fed both decks in turn, so its height has to follow the injected deck: 125 for
  // the one in the editor, 85 for the other.
  for (const auto& [id, height] : {std::pair(kOtherDeck, 85.f), std::pair(kGoodDeck, 125.f)}) {
    banner.NetworkInjectData(Saved(id));
    game.Play(1);
    EXPECT_FLOAT_EQ(layout.PreferredHeight(), height);
  }
}

TEST_F(DeckBuilderTest, ADeckWithoutAListOfSuperpowersShowsThoseOfItsPro) {
  phone.Tap("EditDeckButton");
  Deck& banner = *phone.See("DeckList").Find<Deck>();
  DeckModel deck = Saved(kGoodDeck);
  deck.PlayerId = 102;  // of his own, the preview shows what the server has
  const auto& usual = phone.Service<ProfessionalDatabaseService>()
                          .GetRecord(deck.ProfessionalId)
                          .DefaultSuperpowers;
  // The first two defaults change places, so the order alone tells a chosen list from the usual
  // one.
  const std::vector<int32_t> chosen{usual[1], usual[0]}, none;
  // A missing list and an empty one differ: without a list both views show the defaults, while an
  // empty list leaves the banner bare and only the preview falls back.
  const struct {
    const char* what;
    std::optional<std::vector<int32_t>> ids;
    std::vector<int32_t> onBanner, inPreview;
  } cases[] = {{"chosen", chosen, chosen, chosen},
               {"no list", std::nullopt, usual, usual},
               {"an empty list", none, none, usual}};
  for (const auto& each : cases) {
    deck.SuperpowerIds = each.ids;
    banner.NetworkInjectData(deck);
    // The row stands from the last to the first.
    EXPECT_THAT(SuperpowersOn(banner),
                ElementsAreArray(each.onBanner.rbegin(), each.onBanner.rend()))
        << each.what;
    phone.Service<ScreenManager>().Get<ShowCardsScreen>([&](ShowCardsScreen& preview) {
      preview.Initialize(deck, true);
      EXPECT_EQ(SuperpowersOn(preview), each.inPreview) << each.what;
      preview.GetObject().Destroy();
    });
    game.Play(1);
  }
}

TEST_F(DeckBuilderTest, ASkinGoesToTheDeckThatThePlayerIsLookingAt) {
  // Id 0 is stored as a choice of the default look, so IsDefault holds after equipping.
  // Unequipping is something else: IsValid turns false.
  const EquipDeckCosmetic plainVolt{{.CosmeticId = 0, .CardId = kVolt}};
  DeckModel somebodyElses = Saved(kOtherDeck);
  somebodyElses.PlayerId = 102;
  // This deck belongs to player 102, so nothing may be stored under the player's own deck of the
  // same id.
  Preview(somebodyElses);
  builder->DispatchEvent(plainVolt);
  EXPECT_FALSE(Saved(kOtherDeck).GetDeckCosmetic(kVolt).IsValid());

  Preview(Saved(kOtherDeck));
  builder->DispatchEvent(plainVolt);
  EXPECT_TRUE(Saved(kOtherDeck).GetDeckCosmetic(kVolt).IsDefault());
  // The editor still has deck 101 open. This also covers the first event, which must not have
  // fallen through to that deck.
  EXPECT_FALSE(Saved(kGoodDeck).GetDeckCosmetic(kVolt).IsDefault());
  builder->DispatchEvent(UnequipDeckCosmetic{kVolt});
  EXPECT_FALSE(Saved(kOtherDeck).GetDeckCosmetic(kVolt).IsValid());

  // With the preview closed the same event goes to the deck in the editor, and it is stored
  // without a call to SaveDeck.
  phone.Tap("ButtonCancel");
  game.Play(1);
  builder->DispatchEvent(plainVolt);
  EXPECT_TRUE(Saved(kGoodDeck).GetDeckCosmetic(kVolt).IsDefault());
  builder->DispatchEvent(UnequipDeckCosmetic{kVolt});
  EXPECT_FALSE(Saved(kGoodDeck).GetDeckCosmetic(kVolt).IsValid());
}
}  // namespace

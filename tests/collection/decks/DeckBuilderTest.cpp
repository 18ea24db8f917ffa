#include <gtest/gtest.h>

#include "collection/CollectionsWrapper.h"
#include "collection/builder/DeckBuilder.h"
#include "collection/decks/Deck.h"
#include "collection/decks/DeckEditingEvents.h"
#include "collection/decks/ShowCardsScreen.h"
#include "core/scenes/ScreenManager.h"
#include "data/decks/DeckDatabaseService.h"
#include "engine/ui/Layout.h"
#include "server/Player.h"
#include "tests/harness/Game.h"

namespace {
struct DeckBuilderTest : testing::Test {
  static constexpr int32_t kFil = 179, kRatababy = 176, kVolt = 3, kGoodDeck = 101,
                           kOtherDeck = 102;

  DeckBuilderTest() {
    for (const char* target : {"CollectionTab", "DecksToggle", "EditDeckButton"}) phone.Tap(target);
    builder = phone.GetWorld().FindAll<DeckBuilder>().at(0);
  }

  DeckModel Saved(int id) {
    game.Play(1);
    return phone.Service<DeckDatabaseService>().GetDeck(DeckType::Default, id);
  }

  void Preview(int id, bool onlyToLookAt) {
    phone.Service<ScreenManager>().Get<ShowCardsScreen>(
        [deck = Saved(id), onlyToLookAt](auto& screen) { screen.Initialize(deck, onlyToLookAt); });
    game.Play(1);
  }

  harness::Game game;
  harness::Phone& phone = game.Begin();
  DeckBuilder* builder;
};

TEST_F(DeckBuilderTest, ASwapWhoseNewCardCantComeInTakesNoCardOut) {
  game.AllowError("not valid in player's inventory");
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
  EXPECT_FALSE(builder->IsActiveAndEnabled());
}

TEST_F(DeckBuilderTest, InAColumnTheSelectedDecksBannerIsTheHigherOne) {
  phone.Tap("EditDeckButton");
  Deck& banner = *phone.See("DeckList").Find<Deck>();
  const auto& layout = banner.GetObject().GetOrAdd<LayoutElement>();
  for (const auto& [id, height] : {std::pair(kOtherDeck, 85.f), std::pair(kGoodDeck, 125.f)}) {
    banner.NetworkInjectData(Saved(id));
    game.Play(1);
    EXPECT_FLOAT_EQ(layout.PreferredHeight(), height);
  }
}

TEST_F(DeckBuilderTest, ASkinGoesToTheDeckThatThePlayerIsLookingAt) {
  const EquipDeckCosmetic plainVolt{{.CosmeticId = 0, .CardId = kVolt}};
  Preview(kOtherDeck, true);
  builder->DispatchEvent(plainVolt);
  EXPECT_FALSE(Saved(kOtherDeck).GetDeckCosmetic(kVolt).IsValid());

  Preview(kOtherDeck, false);
  builder->DispatchEvent(plainVolt);
  EXPECT_TRUE(Saved(kOtherDeck).GetDeckCosmetic(kVolt).IsDefault());
  EXPECT_FALSE(Saved(kGoodDeck).GetDeckCosmetic(kVolt).IsDefault());
  builder->DispatchEvent(UnequipDeckCosmetic{kVolt});
  EXPECT_FALSE(Saved(kOtherDeck).GetDeckCosmetic(kVolt).IsValid());

  phone.Tap("ButtonCancel");
  game.Play(1);
  builder->DispatchEvent(plainVolt);
  EXPECT_TRUE(Saved(kGoodDeck).GetDeckCosmetic(kVolt).IsDefault());
  builder->DispatchEvent(UnequipDeckCosmetic{kVolt});
  EXPECT_FALSE(Saved(kGoodDeck).GetDeckCosmetic(kVolt).IsValid());
}
}  // namespace

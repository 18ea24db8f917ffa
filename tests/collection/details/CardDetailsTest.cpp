/*
 * Plays a game through the harness and checks what a player sees of card details, skins, level-ups
 * and pros. The fixture starts the game, takes one phone from it and finds the card service on
 * that phone. Most tests open a screen by a direct call or set something off with an event, let
 * game time pass, and then look at the phone's objects or at what a listener has gathered. The two
 * tests ahead of the fixture need no game, because they put tables of cases through free
 * functions.
 */
#include "cards/card/CardDataSubject.h"
#include "cards/character/SpineCharacter.h"
#include "cards/skins/CardCosmeticDataSubject.h"
#include "collection/decks/DeckEditingEvents.h"
#include "collection/details/CardDetailsLevel.h"
#include "collection/details/CardLevelUpScreens.h"
#include "collection/details/LevelUpButtons.h"
#include "collection/pros/CardSubjectGroup.h"
#include "collection/pros/ProDetailsScreen.h"
#include "collection/pros/ProLevelTrack.h"
#include "collection/skins/SkinSections.h"
#include "core/GameEventDispatcher.h"
#include "core/scenes/ScreenManager.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "data/rewards/RewardService.h"
#include "shop/cards/CardButtons.h"
#include "tests/harness/Board.h"
#include "tests/harness/Game.h"
#include "ui/binding/ValueElements.h"
#include "ui/kit/effects/CardDetailsClosed.h"

namespace {
using testing::ElementsAre;

// The first is the id of a card, the other two are ids of skins for it: the deck below pairs 262
// with card 26.
constexpr int32_t kBossyBun = 26, kJamFilling = 262, kGoldButtons = 263;

TEST(LevelUpState, GoesByLevelThenOwnBytesThenWildOnes) {
  using enum LevelUpState;
  // A default CardLevelData stands for there being no further level.
  const CardLevelData next{.Level = 3, .BytesRequired = 10}, none;
  // Each case pins one step of the order. Level 0 is locked even with 99 bytes of both kinds, and
  // a missing next level wins over any bytes. For a price of 10, 10 own bytes are enough, 9 own
  // and 1 wild need the wild one, and 8 and 1 make only 9.
  const struct {
    uint32_t level, bytes;
    // Signed, so that the last case can have -1: compared as unsigned with the one missing byte,
    // it would be a huge number and look like enough.
    int32_t wild;
    const CardLevelData& next;
    LevelUpState state;
  } cases[] = {{0, 99, 99, next, Locked},
               {2, 99, 0, none, MaxLevel},
               {2, 10, 0, next, HasEnoughCardBytes},
               {2, 9, 1, next, HasEnoughWildBytes},
               {2, 8, 1, next, NotEnoughBytes},
               {2, 9, -1, next, NotEnoughBytes}};
  for (const auto& each : cases) {
    EXPECT_EQ(LevelUpStateOf({.Bytes = each.bytes, .Level = each.level}, each.wild, each.next),
              each.state)
        << each.level << " " << each.bytes << " " << each.wild;
  }
}

// The expected counts fit rows in which one more place is taken besides these skins. With 3 owned
// and 4 columns, 3 + 1 fill a row, so 3 stay. With 3 owned and 3 columns, 4 places need two rows,
// so 6 - 1 = 5 stay. A set that has fewer than that is left whole, as with 5 of 5.
TEST(SkinSets, KeepAllOwnedSkinsAndFillTheirRowWithOthers) {
  const struct {
    int all, owned, columns, left;
  } cases[] = {{10, 3, 4, 3}, {5, 4, 4, 5}, {16, 2, 3, 2},
               {16, 3, 3, 5}, {6, 6, 3, 6}, {2, 0, 3, 2}};
  for (const auto& each : cases) {
    // The owned skins come first; the resize then appends default entries, which count as locked.
    std::vector<CosmeticPlayerInfo> set(size_t(each.owned), {.IsUnlocked = true});
    set.resize(size_t(each.all));
    TrimLockedSkins(set, each.columns);
    EXPECT_EQ(int(set.size()), each.left) << each.owned << " of " << each.all;
  }
}

class CardDetailsTest : public testing::Test {
 protected:
  /// The skins in the row that are marked as worn.
  std::vector<std::string> Worn() {
    // Time has to pass before the tiles are read, so that the row can follow a tap.
    game.Play(0.5);
    std::vector<std::string> names;
    // Every marked tile is gathered, so a list of exactly one name also proves that the former
    // skin was taken off.
    for (auto* tile : phone.See("CardDetails*").FindAll<CardCosmeticDataSubject>()) {
      if (tile->Equipped()) names.push_back(tile->Name());
    }
    return names;
  }
  // An empty deck makes a choice count for everywhere; a deck with cosmetics of its own makes it
  // count for that deck.
  void OpenBossyBun(const DeckModel& deck) {
    CardDetailsLevel::OpenDetails(cards, cards.GetRecord(kBossyBun), nullptr, nullptr, deck);
    phone.Swipe("Description", {0, -500});
  }
  // The caller has to name E, since it can't be deduced from a lambda. It also gives the
  // listeners' auto parameters their type.
  template <class E>
  void Hear(std::function<void(const E&)> listener) {
    phone.Service<GameEventDispatcher>().AddListener<E>(std::move(listener));
  }

  // The order of these three matters: members are initialised as declared, the phone comes from
  // the game and the cards from the phone.
  harness::Game game;
  harness::Phone& phone = game.Begin();
  CardDatabaseService& cards = phone.Service<CardDatabaseService>();
};

TEST_F(CardDetailsTest, ASkinIsPutOnForEverywhereAndIsWornOnTheBoard) {
  OpenBossyBun({});
  EXPECT_THAT(Worn(), ElementsAre("Gold Buttons"));
  phone.Tap("Jam Filling");
  EXPECT_THAT(Worn(), ElementsAre("Jam Filling"));
  phone.Tap("CardDetails* > Close");

  harness::Board(game, phone).From("L2 Bossy Bun");
  // The figure may not be on the board yet, so a null pointer means waiting on rather than
  // failing.
  game.WaitFor("the friend in its skin", [&] {
    const auto* friendOnBoard = phone.See("L2").Find<SpineCharacter>();
    return friendOnBoard && friendOnBoard->CosmeticSkinSuffix() == "_breakfast";
  });
}

TEST_F(CardDetailsTest, ADeckHasASkinOfItsOwnOrFollowsTheChoiceForEverywhere) {
  // Skins put on are noted by their own id and skins taken off by the negative card id, so one
  // list shows both kinds in order: -26 for the default skin, then 263.
  std::vector<int32_t> told;
  Hear<EquipDeckCosmetic>([&](const auto& event) { told.push_back(event.Cosmetic.CosmeticId); });
  Hear<UnequipDeckCosmetic>([&](const auto& event) { told.push_back(-event.CardId); });
  OpenBossyBun({.Id = 1, .Metadata = {.DeckCosmetics = {{kJamFilling, kBossyBun}}}});
  EXPECT_THAT(Worn(), ElementsAre("Jam Filling"));
  phone.Tap("Default Skin");
  EXPECT_THAT(Worn(), ElementsAre("Default Skin"));
  phone.Tap("Gold Buttons");
  EXPECT_THAT(Worn(), ElementsAre("Gold Buttons"));
  EXPECT_THAT(told, ElementsAre(-kBossyBun, kGoldButtons));
  // A choice made within a deck must not change the one for everywhere.
  EXPECT_TRUE(game.Received("EquipGlobalCosmeticRequest").empty());
}

TEST_F(CardDetailsTest, ChangesOfTheDeckCloseItOnce) {
  int closed = 0;
  // Adds 1 for this card and 0 for others.
  Hear<CardDetailsClosed>([&](const auto& event) { closed += event.templateID == kBossyBun; });
  OpenBossyBun({});
  // The second change comes just one frame after the first, when the details may still be on their
  // way out; it must not announce the closing again.
  cards.DispatchEvent(DeckCardsModified{});
  game.Frame();
  cards.DispatchEvent(DeckCardsModified{});
  game.Play(1);
  EXPECT_EQ(closed, 1);
  EXPECT_FALSE(phone.Sees("CardDetails*"));
}

TEST_F(CardDetailsTest, WhatHeHasIsNotForSaleEvenInTheFirstFrame) {
  CardDetailsLevel::OpenDetails(cards, cards.GetRecord(kBossyBun), nullptr, nullptr, {});
  // Stays empty until the screen has been looked at, so the comparison with false fails both when
  // a buy button is there and when the details never came.
  std::optional<bool> isForSale;
  const auto look = [&](const Component& details) {
    isForSale = details.Find<ActivateCardButton>() != nullptr;
  };
  phone.Service<ScreenManager>().Get<CardDetailsLevelFriend>(look, {.OnFailed = [] {}});
  game.Play(1);
  EXPECT_EQ(isForSale, false);
}

TEST_F(CardDetailsTest, ItShrinksBackAsACardOfTheRightShape) {
  CardDetailsLevel::OpenDetails(cards, cards.GetRecord(kBossyBun), &phone.See("Play").GetRect(),
                                nullptr, {});
  phone.Press(phone.Reach("CardDetails* > Close"));
  phone.Release();
  // The diagonal holds the scale across and down. Equal values mean that the card keeps its
  // proportions although the rect it returns to belongs to a button.
  const Matrix& card = phone.See("CardDetails* > AsCard").GetRect().ToWorld();
  EXPECT_NEAR(card.x.x, card.y.y, 0.001f);
}

TEST_F(CardDetailsTest, ACardThatHasLeftTheDeckMeanwhileShrinksToWhereItWas) {
  Rect& tapped = phone.See("Play").GetRect();
  // Copied before the rect is moved, because the reference would give the new place later on.
  const Vec3 place = tapped.WorldPosition();
  CardDetailsLevel::OpenDetails(cards, cards.GetRecord(kBossyBun), &tapped, nullptr, {});
  phone.See("CardDetails* > Close");
  game.Play(0.5);
  // Hidden and moved far off while the details are open: if the place were read only at closing,
  // the card would head for the wrong spot.
  tapped.GetObject().SetActive(false);
  tapped.SetAnchoredPosition({0, 5000});
  phone.Press(phone.Reach("CardDetails* > Close"));
  phone.Release();
  game.Play(0.04);
  const Vec3 card = phone.See("CardDetails* > AsCard").GetRect().WorldPosition();
  EXPECT_LT((card - place).Length(), 300);
}

TEST_F(CardDetailsTest, AConfirmationThatIsStillOpeningGoesWithTheLevelUpToo) {
  // The screen arrives through a callback, so the test must wait for it before the level-up.
  bool wasShown = false;
  phone.Service<ScreenManager>().Get<CardLevelUpConfirmation>([&](auto& screen) {
    screen.dataSubject().Set(PlayerCardDataElement(cards.GetPlayerCardData(kBossyBun), 0, false));
    screen.GetObject().SetActive(true);
    wasShown = true;
  });
  game.WaitFor("the confirmation", [&] { return wasShown; });
  cards.SimulateCardLevelUp(kBossyBun, 2);
  game.Play(2);
  EXPECT_FALSE(phone.Service<ScreenManager>().TryGet<CardLevelUpConfirmation>());
}

TEST_F(CardDetailsTest, TheBytesDialogCountsToTheNextLevelAndGoesWithALevelUp) {
  constexpr uint32_t kZip = 2;  // 27 of 30 bytes
  phone.Service<ScreenManager>().Get<CardLevelUpBuyBytes>([&](auto& dialog) {
    dialog.ParseData(PlayerCardDataElement(cards.GetPlayerCardData(kZip), 0, false));
    dialog.GetObject().SetActive(true);
  });
  // The dialog asks for what is missing, 30 - 27 = 3.
  phone.See("Add 3*Wild Bytes to this card?");
  cards.SimulateCardLevelUp(kZip, 5);
  game.Play(1);
  EXPECT_FALSE(phone.Service<ScreenManager>().TryGet<CardLevelUpBuyBytes>());
}

TEST_F(CardDetailsTest, LevelUpsAreCelebratedOneAfterTheOtherWhereCardsAreLookedAfter) {
  std::vector<int32_t> levels;
  Hear<CardRewardsCollectedComplete>([&](const auto& event) { levels.push_back(event.Level); });
  // Sent before the collection tab is opened, so it gets no celebration: the list at the end has
  // two entries, not three.
  cards.DispatchEvent(CardLeveled{.CardId = 3, .Level = 2});  // not on this page
  phone.Tap("CollectionTab");
  cards.DispatchEvent(CardLeveled{.CardId = 1, .Level = 2});
  // Follows at once, yet has to wait until the first celebration has been tapped away; the x10 of
  // the first is gone by then.
  cards.DispatchEvent(CardLeveled{.CardId = 2, .Level = 3});
  phone.See("x10");
  phone.Tap("Tap to continue");
  phone.See("First field note");
  EXPECT_FALSE(phone.Sees("x10"));
  phone.Tap("Tap to continue");
  phone.DontSee("ScreenRewardsCollectedCard");
  game.Play(0.5);
  EXPECT_THAT(levels, ElementsAre(2, 3));
}

TEST_F(CardDetailsTest, AProsRewardHasAPanelOfItsOwn) {
  auto& rewards = phone.Service<RewardService>();
  rewards.ShowRewardAnimation(
      {{.Type = "Tavos", .Amount = 7}, {.Type = "Emote"}},
      {{.ProfessionalId = 0, .Level = 2}, {.ProfessionalId = 3, .Level = 4}});
  phone.See("ProLevelRewardCollected > x7");
  // A call without rewards leaves the first panel standing, whose title names the level 2 of the
  // earlier call.
  rewards.ShowRewardAnimation({}, {{.ProfessionalId = 3}});
  game.Play(1);
  EXPECT_TRUE(phone.Sees("Level 2 Rewards"));
  EXPECT_FALSE(phone.Sees("ScreenRewardsCollected"));
}

TEST_F(CardDetailsTest, EquippedSuperpowersStandFirstAndTheLegendaryOneInFront) {
  ProDetailsScreen::Show(cards, 3);
  auto& group = *phone.See("ProDetailsScreen").Find<CardSubjectGroup>();
  const auto sorted = [&](std::set<int32_t> equipped) {
    for (auto* card : group.GetCards()) {
      card->Set(BoolDataElement(equipped.contains(card->CardTemplateId())), "Equipped");
    }
    group.ReSort();
    std::vector<int32_t> ids;
    // Read from the object tree rather than from the group's list, to check the order in which the
    // cards really stand.
    for (auto* card : group.GetObject().FindAll<CardDataSubject>()) {
      ids.push_back(card->CardTemplateId());
    }
    return ids;
  };
  // 202 is the legendary one, and 203 comes with a level.
  EXPECT_THAT(sorted({75, 202, 203}), ElementsAre(202, 203, 75, 201));
  // Among cards that aren't equipped the order is the reverse of the one above: 75, 203, and 202
  // at the end.
  EXPECT_THAT(sorted({201}), ElementsAre(201, 75, 203, 202));
}

TEST_F(CardDetailsTest, AProsLevelsStandSortedOnBarsOfFive) {
  ProDetailsScreen::Show(cards, 3);
  Object& track = phone.See("Track");
  std::vector<ProfessionalLevel> levels;  // without rewards; the last bar has no length
  // Sorted these are 5, 10, 25, 40, 50 and 50. The first five share a bar that ends at 50, which
  // gives 5/50 = 0.1, 0.2, 0.5, 0.8 and 1. The sixth is alone on a bar from 50 to 50 and is put at
  // its end, with no division by zero.
  for (const uint32_t required : {50u, 10u, 50u, 5u, 25u, 40u}) {
    levels.push_back({.ClassLevelRequired = required});
  }
  track.Get<ProLevelTrackGroup>()->Initialize(3, levels, 5);
  game.Frame();
  std::vector<float> places;
  for (auto* marker : track.FindAll<ProLevelWidget>()) {
    // A share of the bar's width, so the result doesn't depend on the size of the screen.
    places.push_back(marker->GetRect().AnchoredPosition().x /
                     marker->GetObject().Parent()->GetRect().Width());
  }
  EXPECT_THAT(places,
              testing::Pointwise(testing::FloatNear(0.001f), {0.1, 0.2, 0.5, 0.8, 1.0, 1.0}));
}

TEST_F(CardDetailsTest, SkinsAreGroupedRarestFirstAndPlainOnesHaveNoRaritySection) {
  const auto skin = [](int32_t id, int32_t card, int32_t rarity) {
    return CosmeticPlayerInfo{.Record = {.CosmeticId = id, .CardId = card, .Rarity = rarity}};
  };
  const auto grouped = [&](WardrobeSorts sort) {
    std::string text;
    for (const SkinSection& section : GetCosmeticGroups(
             {skin(1, kBossyBun, 1), skin(2, 3, 1), skin(3, 3, 3), skin(4, 1, 0), skin(5, 1, 1)},
             sort, cards, phone.Service<CosmeticDatabaseService>().Cosmetics())) {
      text += "|" + section.Label;
      for (const auto& each : section.Skins) text += fmt::format(" {}", each.Record.CosmeticId);
    }
    return text;
  };
  // Skin 4 has rarity 0 and is missing here, but it appears under the other sorts. Within a
  // section the higher id comes first.
  EXPECT_EQ(grouped(WardrobeSorts::Rarity), "|Fancy 5 2 1|Ridiculous 3");
  EXPECT_EQ(grouped(WardrobeSorts::Class), "|Energy 5 4 3 2|Duvo 1");
  EXPECT_EQ(grouped(WardrobeSorts::Friend), "|Bossy Bun 1|Spike 5 4|Volt 3 2");
  // None of these records names a set, so there is no section at all.
  EXPECT_EQ(grouped(WardrobeSorts::Set), "");
}
}  // namespace

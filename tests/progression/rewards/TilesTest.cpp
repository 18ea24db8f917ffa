/*
 * Runs reward tiles, mission rows and reveal screens inside a started game and checks what they
 * show after being filled again, skipped, destroyed or closed. The fixture begins the game before
 * a test body runs; Place hangs a single widget under the menu's canvas, while Screen fetches a
 * whole screen from the ScreenManager. A test then hands over data, lets game time pass with Play,
 * Frame or a wait, and looks at pictures, texts and flags. Where no time passes between a call and
 * its check, the effect has to be immediate, so adding a wait there would weaken the test.
 */
#include "cards/missions/MissionWidgets.h"
#include "cards/rewards/RewardWidget.h"
#include "cards/skins/CosmeticRevealWidget.h"
#include "cards/skins/WidgetCosmetic.h"
#include "core/scenes/SceneContainer.h"
#include "core/scenes/ScreenManager.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "engine/assets/Assets.h"
#include "engine/draw/Material.h"
#include "engine/motion/Animator.h"
#include "engine/scene/World.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiRoot.h"
#include "progression/rewards/RevealWidgets.h"
#include "progression/rewards/RewardRevealScreen.h"
#include "progression/rewards/ScreenRewardsCollected.h"
#include "shop/currency/CurrencyPicture.h"
#include "tests/harness/Game.h"

namespace {
class TilesTest : public testing::Test {
 protected:
  /// Over the menu.
  template <class T>
  T& Place(const char* key) {
    // The handle stays in the fixture until the test is over, and the wait below looks at
    // loads.back(), so the new handle must be pushed first.
    loads.push_back(Assets::Load<TemplateFile>(key));
    game.WaitFor(key, [this] { return loads.back().Done(); });
    const UiRoot* canvas = phone.GetWorld().Find<SceneContainer>()->Find<UiRoot>();
    return Instantiate(Template<T>(key), *canvas, [](T& made) {
      // T is a template parameter, so the word template is needed for GetOrAdd to be parsed as a
      // call with type arguments.
      auto& root = made.GetObject().template GetOrAdd<UiRoot>();
      root.SetOverrideSorting(true);
      root.SetLayer("PopUp");
    });
  }
  template <class S>
  S& Screen() {
    S* screen = nullptr;
    // The callback writes into a local variable, so this function may not return before it has
    // run; the wait below sees to that.
    phone.Service<ScreenManager>().Get<S>([&](S& it) { screen = &it; });
    game.WaitFor("the screen", [&] { return screen != nullptr; });
    return *screen;
  }
  static Reward BytesOf(int32_t card) { return {.Type = "Bytes", .Amount = 9, .Data = {{card}}}; }

  // The order of these members matters: phone is initialized from game, and since members are
  // destroyed in reverse, the asset handles go before the game does.
  harness::Game game;
  harness::Phone& phone = game.Begin();
  std::vector<AnyAssetHandle> loads;
};

TEST_F(TilesTest, ATileShowsOnlyTheRewardThatItWasGivenLast) {
  auto& tile = Place<RewardWidget>("Progression/RewardTile");
  const Image& picture = *tile.GetObject().FindByName("Prize")->Get<Image>();
  const auto dyeOf = [&](int32_t card) {
    return ByteBag::Of(Currency::CardByte, card, tile)->Color;
  };
  const int32_t first = 4, second = 67;
  // If both cards had the same dye, the colour check in the loop couldn't tell a fresh picture
  // from a stale one.
  ASSERT_NE(dyeOf(first), dyeOf(second));

  // The same currency, but another card; and back to a picture that was shown before.
  for (const int32_t card : {first, second, first}) {
    tile.Initialize(Reward{.Type = "Credits", .Amount = 5});
    game.Play(0.2);
    EXPECT_EQ(picture.GetMaterial()->ShaderName(), "Grayscale");
    // The other card gets a single frame before the right one replaces it, so its picture may
    // still be on its way. The tile is given Credits, 67, 4 in the first round, then Credits, 4,
    // 67, then Credits, 67, 4 again.
    tile.Initialize(BytesOf(card == first ? second : first));
    game.Frame();
    tile.Initialize(BytesOf(card));
    game.Play(0.2);
    EXPECT_TRUE(picture.IsEnabled());
    EXPECT_EQ(picture.GetMaterial()->GetColor("_Color"), dyeOf(card));
  }

  // The error has to be allowed before the tile looks the card up. With no record for it, the tile
  // must hide its picture and not keep the dye of the card before.
  game.AllowError("Could not find valid record for card : CardId 9999");
  tile.Initialize(BytesOf(9999));
  game.Frame();
  EXPECT_FALSE(picture.IsEnabled());
}

TEST_F(TilesTest, ARowThatIsGivenAnotherMissionKeepsNothingOfTheLast) {
  auto& row = Place<MissionWidget>("Progression/MissionRow");
  const Reward tokens{.Type = "Tokens", .Amount = 6}, juice{.Type = "Tavos", .Amount = 70};
  Mission mission{.GameDataId = 301, .Rewards = {tokens, juice}, .Goal = 2, .PlayerDataId = 1};
  // Captures the mission by reference, so changes made between two calls reach the row with the
  // next one.
  const auto show = [&] {
    row.ParseData(mission, false);
    game.Play(0.5);
    return row.Get<Animator>()->State();
  };
  mission.Progress = 2;
  EXPECT_EQ(show(), "Granted");
  EXPECT_EQ(phone.TextOf("MissionRow > Items"), "6 70");
  mission.Claimed = true;
  EXPECT_EQ(show(), "Claimed");

  row.GetObject().SetActive(false);
  row.GetObject().SetActive(true);
  game.Play(0.2);
  EXPECT_TRUE(phone.Sees("MissionRow > Tick"));

  // Assigning a whole new value also puts Progress and Claimed back to their defaults. GameDataId
  // stays 301 while PlayerDataId goes from 1 to 2, so a row that told missions apart by GameDataId
  // alone would keep the tick.
  mission = {
      .GameDataId = 301, .Group = "Card_x", .Rewards = {juice}, .Goal = 2, .PlayerDataId = 2};
  show();
  EXPECT_FALSE(phone.Sees("MissionRow > Tick"));
  EXPECT_EQ(phone.TextOf("MissionRow > Items"), "70");
}

TEST_F(TilesTest, PrizesStartAnewOnAScreenThatWasLeftOverAndComeFromTheLowestRow) {
  auto& screen = Screen<VendingMachineRewardRevealScreen>();
  screen.Initialize({{.Type = "Tavos", .Amount = 1}}, {});
  std::vector<Reward> prizes;
  // Credits come twice, so six prizes have to make five tiles, and the two amounts of 25 join into
  // the +50 that is looked for at the end.
  for (const char* type : {"Credits", "Tokens", "Credits", "WildBytes", "Tavos", "XP"}) {
    prizes.push_back({.Type = type, .Amount = 25});
  }
  screen.Initialize(prizes, {});
  screen.StartSequence();

  const auto tiles = screen.GetObject().FindAll<RevealWidget>();
  std::vector<size_t> order;
  game.WaitFor("all tiles", [&] {
    for (size_t i = 0; i < tiles.size(); ++i) {
      // Notes a tile the first time it is seen moving. Tiles that start between the same two polls
      // are noted by rising index, so 3 before 4 doesn't prove that 3 began earlier.
      if (tiles[i]->IsAnimating() && !std::ranges::count(order, i)) order.push_back(i);
    }
    return order.size() == tiles.size();
  });
  EXPECT_THAT(order, testing::ElementsAre(3, 4, 0, 1, 2));
  phone.See("+50");
}

TEST_F(TilesTest, HoweverManyPrizesThereAreAllStandAboveTheWayBack) {
  std::vector<Reward> prizes;
  for (const CardDbRecord* card : phone.Service<CardDatabaseService>().ActivatedCards()) {
    if (prizes.size() == 10) break;
    prizes.push_back({.Id = uint32_t(card->card_template_id), .Type = "Bytes", .Amount = 5});
  }
  auto& screen = Screen<VendingMachineRewardRevealScreen>();
  screen.Initialize(prizes, {});
  screen.StartSequence();
  const float back = phone.See("Back").GetRect().WorldCorners()[2].y;
  for (auto* tile : screen.GetObject().FindAll<RevealWidget>()) {
    EXPECT_GT(tile->GetRect().WorldCorners()[0].y, back);
  }
}

TEST_F(TilesTest, PrizesLowerTheirCountersAlsoWhenTheirOwnerTakesThemAlong) {
  auto& screen = Screen<VendingMachineRewardRevealScreen>();
  screen.Initialize({{.Type = "Tavos", .Amount = 1}}, {});
  screen.StartSequence();
  phone.See("Counters > Juice");
  screen.GetObject().Destroy();
  phone.DontSee("Counters > Juice", 4);
}

TEST_F(TilesTest, BytesThatTheirCardNeedsNoMoreBecomeOmnibytes) {
  auto& tile = Place<WildByteRevealWidget>("Progression/WildByteReveal");
  tile.Initialize(4, 14);
  tile.OnMoveToSummary();
  // The tile was sent to the summary before its reveal began, so the reveal must be over by the
  // time the amount can be seen.
  const TaskHandle reveal = tile.Run(tile.Reveal());
  phone.See("+14");
  EXPECT_FALSE(reveal.Running());
}

TEST_F(TilesTest, ASkippedSkinEndsAtOnceAndCanStillLeave) {
  auto& tile = Place<CosmeticRevealWidget>("Progression/SkinReveal");
  tile.Initialize(phone.Service<CosmeticDatabaseService>().GetCosmeticById(222));
  tile.Reveal(true);
  tile.RequestSkip();
  // No time passes after the skip, so it has to take effect within the call itself.
  EXPECT_FALSE(tile.IsAnimating());
  phone.See("NEW!", 0.2);
  const Object& burst = *tile.GetObject().FindByName("BurstRoot");
  ASSERT_EQ(burst.ChildCount(), 1);
  EXPECT_FALSE(burst.Child(0)->IsActive());

  game.Play(0.2);
  tile.Exit();
  game.Play(0.2);
  // Leaving must take more than 0.2 and at most 0.5 of game time. An exit that kept a hurried pace
  // from the skip would be over too early here.
  EXPECT_TRUE(tile.IsAnimating()) << "at its usual speed";
  game.Play(0.3);
  EXPECT_FALSE(tile.IsAnimating());
}

TEST_F(TilesTest, AllWhoWaitForCollectedRewardsAreToldWhenTheScreenHasClosed) {
  auto& screen = Screen<ScreenRewardsCollected>();
  int told = 0;
  screen.Present({{.Type = "Tokens", .Amount = 5}}, false, false, [&] { ++told; });
  game.Play(1);
  // Arrives while the first presentation is still open and brings no rewards. Its callback must
  // join the first one; replacing it would leave told at 1.
  screen.Present({}, false, false, [&] { ++told; });
  phone.Tap("Tap to continue");
  phone.DontSee("Rewards collected");
  game.Play(3);
  EXPECT_EQ(told, 2);
  EXPECT_FALSE(phone.See("Counters > Tokens").Get<UiRoot>()->OverridesSorting());
}
}  // namespace

/*
 * Walks the research road through its real screens, then tries single cells and the shape of the
 * path by themselves. In the long test a newcomer receives 16000 points at once, and RoadWalker
 * goes on from each presentation it finds until the checkpoint for finished rewards is reported.
 * The walker does nothing by itself: the conditions of the waits call Look again and again, and
 * its counts are compared at the end. Balances are then held against the server's own, so client
 * and server must agree without the test fixing the amounts.
 */
#include <gmock/gmock.h>

#include "cards/rewards/WidgetItemUnlocked.h"
#include "collection/decks/ProDeckScreens.h"
#include "core/GameEventDispatcher.h"
#include "data/cards/CardDatabaseService.h"
#include "data/currency/CurrencyService.h"
#include "data/decks/DeckDatabaseService.h"
#include "data/progression/JourneyService.h"
#include "data/progression/MilestoneService.h"
#include "engine/scene/World.h"
#include "engine/ui/Shapes.h"
#include "progression/packs/ResearcherRewards.h"
#include "progression/packs/ScreenBackgroundReward.h"
#include "progression/rewards/ScreenRewardsCollected.h"
#include "progression/road/DiscoveryRoadLine.h"
#include "progression/road/DiscoveryRoadSmartScrollRect.h"
#include "progression/road/RewardGroups.h"
#include "progression/road/ScreenDiscoveryRoad.h"
#include "progression/unlocks/WidgetNewGameMode.h"
#include "progression/unlocks/WidgetNewProfessional.h"
#include "server/Balances.h"
#include "server/Rewards.h"
#include "shop/currency/CurrencyObservers.h"
#include "shop/packs/ScreenRewardCardPack.h"
#include "tests/harness/Flow.h"
#include "tests/harness/Pupil.h"
#include "tutorial/CharacterDialogScreen.h"
#include "ui/kit/effects/Iris.h"
#include "ui/ways/TutorialEvents.h"

using testing::ElementsAre;
using testing::Pair;

namespace {
/// A player who goes on from every presentation, and counts them.
class RoadWalker {
 public:
  explicit RoadWalker(Object& game) : _game(game) {}

  // Meant to be called on each poll. It looks for every kind of presentation in turn, so several
  // that are up together are all served in one call.
  void Look() {
    Meet<ScreenBackgroundReward>("background", &ScreenBackgroundReward::OnClick);
    Meet<WidgetNewProfessional>("pro", &WidgetNewProfessional::OnClickContinue);
    Meet<WidgetNewGameMode>("mode", &WidgetNewGameMode::OnClickContinue);
    Meet<ScreenRewardCardPack>("pack", [](ScreenRewardCardPack& pack) {
      pack.OnRewardDisplayed();
      pack.OnTap();
    });
    Meet<WidgetItemUnlocked>("item", &WidgetItemUnlocked::Close);
    Meet<ProDeckUnlockedScreen>("deck", &ProDeckUnlockedScreen::OnClose);
    Meet<ScreenRewardsCollected>("currencies", &ScreenRewardsCollected::Close);
    Meet<ScreenRandomResearcherReward>("gift", [](ScreenRandomResearcherReward& gift) {
      // The screen is still found after its pack has been opened, and Look comes by again, so the
      // button's state decides whether there is anything to open.
      if (gift.GetObject().FindByName("OpenButton")->IsActive()) gift.OnOpenPack();
    });
  }

  // A map sorted by kind, which the long test relies on when it lists the counts in alphabetical
  // order. A kind that was not met has no entry.
  std::map<std::string, int> seen;

 private:
  template <class Screen, class GoOn>
  void Meet(const std::string& kind, GoOn goOn) {
    Screen* screen = _game.Find<Screen>();
    const Entity::Id id = screen ? screen->GetId() : 0;
    // Counts a screen when its id differs from the one seen on the last poll. Ids 0, 7, 7, 0, 9 on
    // successive polls give two: 7 once and 9 once. The id 0 means that no screen is there; it is
    // stored too, but the check on screen keeps a disappearance from counting.
    if (std::exchange(_shown[kind], id) != id && screen) ++seen[kind];
    // Runs on every poll while the screen is there, also after it was counted. The action may be a
    // member function or a lambda, and std::invoke takes both.
    if (screen) std::invoke(goOn, *screen);
  }

  Object& _game;
  std::map<std::string, Entity::Id> _shown;
};

TEST(GiftsInARow, TheRoadIsNotSeenBetweenThem) {
  harness::Flow flow{harness::Game::Options{}};
  flow.Play(R"(data CheckPlayerMilestonesResponse/AllMilestones/12/Rewards
  {"ResearcherRewards": [{"Type": "Credits", "Amount": 20}, {"Type": "Tokens", "Amount": 5}]}
begin
research 60
tap "Open"
tap "Tap to continue")");
  Object& root = flow.GetPhone().Service<MilestoneService>().GetObject();
  // Remembers this gift, because Find may still return it while the next one is being waited for.
  const Ref first(*root.Find<ScreenRandomResearcherReward>());
  const Ref last(*root.Find<ScreenRewardsCollected>());
  flow.GetGame().WaitFor("the next gift", [&] {
    const auto* next = root.Find<ScreenRandomResearcherReward>();
    if (next && next != first.Get() && next->Get<Iris>()->IsWhole()) return true;
    // Checked on every poll before the next gift is whole: the last screen must still exist, and
    // its iris must have no graphic. One poll that finds otherwise fails the test, even if the
    // next gift comes up in time.
    EXPECT_TRUE(last && !last->Get<Iris>()->GetGraphic()) << "it is whole until then";
    return false;
  });
}

TEST(WholeRoad, EveryRewardIsPresentedOnceAndThePlayerOwnsWhatTheServerGave) {
  harness::Game game({.newcomers = true});
  harness::SkipTutorial(game.InHand());
  harness::Phone& phone = game.Begin();
  auto& road = phone.Service<MilestoneService>();
  Object& root = road.GetObject();
  ASSERT_EQ(road.CurrentResearchLevel(), 1u);
  int sequences = 0;
  phone.Service<GameEventDispatcher>().AddListener<TutorialCheckpoint>(
      [&](const TutorialCheckpoint& reached) {
        // Adds one for the key that is looked for and nothing for other checkpoints.
        sequences += reached.Key == "MilestoneRewardsComplete";
      });

  server::GiveResearchPoints(phone.OnServer(), 16000);
  road.Request();
  root.GetWorld().SetTimeScale(8);
  RoadWalker walker(root);
  // Two cutscenes interrupt the rewards. The walker has no answer to a dialog, so each wait ends
  // when one appears, and the test skips it by hand and confirms in the popup.
  for (int story = 0; story < 2; ++story) {
    game.WaitFor(
        "a cutscene",
        [&] {
          walker.Look();
          return root.Find<CharacterDialogScreen>() != nullptr;
        },
        200);
    const Ref dialog(*root.Find<CharacterDialogScreen>());
    phone.Tap("Skip");
    phone.Tap("PopUp > Skip");
    game.WaitFor("its end", [&] { return !dialog; });
  }
  game.WaitFor(
      "the last reward",
      [&] {
        // Looks before testing the count, so a presentation that is still up on the final poll
        // gets counted too.
        walker.Look();
        return sequences > 0;
      },
      400);

  EXPECT_THAT(walker.seen, ElementsAre(Pair("background", 6), Pair("currencies", 4),
                                       Pair("deck", 4), Pair("gift", 6), Pair("item", 5),
                                       Pair("mode", 4), Pair("pack", 2), Pair("pro", 7)));
  EXPECT_EQ(road.CurrentResearchLevel(), 48u);
  for (Currency each : {Currency::Tavo, Currency::Premium, Currency::Token, Currency::WildByte}) {
    EXPECT_EQ(phone.Service<CurrencyService>().GetCurrencyBalance(each),
              server::Balance(phone.OnServer(), each));
  }
  EXPECT_TRUE(phone.Service<DeckDatabaseService>().GetDeck(DeckType::Pro, 5).Unlocked);
  EXPECT_TRUE(phone.Service<JourneyService>().IsLocationUnlocked(52));
  EXPECT_TRUE(phone.Service<CardDatabaseService>().IsCardPurchased(110));
  // No line has turned back on its way up.
  for (const PolylineShape* line :
       root.Find<DiscoveryRoadLine>()->GetObject().FindAll<PolylineShape>()) {
    const auto& points = line->Points();
    // Starts at the second point, since each is compared with the one before it. The comparison is
    // strict, so a level stretch fails as well as a falling one.
    for (size_t i = 1; i < points.size(); ++i) {
      EXPECT_GT(points[i].position.y, points[i - 1].position.y);
    }
  }
  phone.Tap("ScreenDiscoveryRoad > Close");
  game.WaitFor("the dashboard", [&] { return !root.Find<ScreenDiscoveryRoad>(); });
}

class RoadCell : public testing::Test {
 protected:
  RoadCell() {
    Object& root = game.Begin().Service<MilestoneService>().GetObject();
    game.InHand().Tap("Road");
    game.WaitFor("the road", [&] { return root.Find<DiscoveryRoadDynamicContainer>() != nullptr; });
    // Borrowed from the scene, which keeps the cell; the pointer holds as long as the road screen
    // stays open.
    cell = root.Find<DiscoveryRoadDynamicContainer>();
  }

  harness::Game game;
  DiscoveryRoadDynamicContainer* cell;
};

TEST_F(RoadCell, FilledAgainKeepsItsGroupAndHasEachTileOnce) {
  const PlayerMilestone stop{.Rewards = {.GrantCurrencies = {{"Tavo", 5}}}};
  cell->SetSubjectData(stop);
  const int version = cell->Version();
  cell->UpdateSubject(stop);
  // The same stop again must not count as a change. Building the group anew would raise the
  // version or leave a second group beside the first.
  EXPECT_EQ(cell->Version(), version);
  EXPECT_EQ(cell->GetObject().FindAll<DiscoveryRoadMilestoneCurrencyGroup>().size(), 1u);
}

TEST_F(RoadCell, IsTickedOffOnceTheLineHasComeThere) {
  cell->SetSubjectData({.Rewards = {.GrantCurrencies = {{"Tavo", 5}}}, .Achieved = true});
  auto& group = *cell->MilestoneSubject();
  const auto isTickedOff = [&] {
    // Time has to pass before the tick is read, so every call to this helper also moves the game
    // on.
    game.Play(0.1);
    return group.Find<CurrencyDataObserver>()->GetObject().FindByName("Tick")->IsActive();
  };
  // The data says that the stop is achieved, but the tick is held back until Celebrate is called.
  group.SetAchieved(false);
  EXPECT_FALSE(isTickedOff());
  group.Celebrate();
  EXPECT_TRUE(isTickedOff());
}

TEST(RoadPath, RisesCrossesAndRisesAsFarAsItsShare) {
  // The path leaves out its starting point. With a bend of 0.25 the way to (150, 400) rises a
  // quarter of 400 to (0, 100), crosses to (150, 300) and rises the rest. Half of it ends in the
  // middle of the crossing, at (75, 200). A target straight above needs no corners, and a share of
  // 0 gives no points.
  const struct {
    Vec2 to;
    float share;
    std::vector<Vec2> path;
  } cases[] = {
      {{0, 400}, 1, {{0, 400}}},
      {{0, 400}, 0.5f, {{0, 200}}},
      {{150, 400}, 1, {{0, 100}, {150, 300}, {150, 400}}},
      {{150, 400}, 0.5f, {{0, 100}, {75, 200}}},
      {{150, 400}, 0, {}},
  };
  for (const auto& [to, share, path] : cases) {
    EXPECT_EQ(RoadPath({0, 0}, to, 0.25f, share), path) << to.x << " at " << share;
  }
}
}  // namespace

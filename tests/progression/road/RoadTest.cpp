/*
 * Checks how the server's answers become levels, rewards waiting to be shown, markers for new
 * content and steps between ranks. The data takes two ways: Reach and DispatchEvent put a
 * hand-made answer straight into the view, so its effects can be checked on the next line, while
 * GiveResearchPoints changes the server, and road.Request must then fetch the result and PlayUntil
 * wait for it. The fixture's listener writes the old and new points of each update into points,
 * which several tests use as the sign that an answer has come. The Milestones test needs none of
 * this and calls plain functions on a list.
 */
#include "core/scenes/SceneContainer.h"
#include "core/state/NewContent.h"
#include "data/cards/CardDatabaseService.h"
#include "data/progression/MilestoneService.h"
#include "data/progression/RankService.h"
#include "server/Rewards.h"
#include "tests/core/EmptyScenes.h"
#include "tests/progression/ProgressTest.h"

namespace {
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

// Stands in for a menu that isn't ready until the test sets the flag, which lets the test decide
// when the road may open.
struct MenuBehindRoad : Component, ISceneController {
  bool IsReady() const override { return isReady; }
  bool isReady = false;
};

class RoadTest : public ProgressTest {
 protected:
  RoadTest() {
    Listen<PlayerMilestonesUpdated>(
        [this](const auto& event) { points.emplace_back(event.PreviousXp, event.CurrentXp); });
  }
  static PlayerMilestone At(uint32_t id, uint32_t quota, MilestoneRewards rewards = {}) {
    return {.Id = id, .Quotas = {.ResearchPoints = quota}, .Rewards = std::move(rewards)};
  }
  /// The server says that these were reached, with what they give.
  void Reach(std::vector<PlayerMilestone> reached, uint32_t total = 100) {
    CheckPlayerMilestonesResponse response;
    // The list passed in serves both as the whole road and as the part just reached, so a second
    // call must repeat earlier stops if they are to stay on the road.
    response.AllMilestones = response.Achieved = reached;
    response.CurrentResearchPoints = total;
    // Every stop gets an entry, even one with empty rewards. That differs from an answer without
    // entries, for which the service falls back on the rewards written in the stop itself.
    for (const PlayerMilestone& each : reached) {
      response.RewardsByMilestone[each.Id] = each.Rewards;
    }
    view.DispatchEvent(response);
  }

  MilestoneService& road = Service<MilestoneService>();
  NewContentPlayerPreference& markers = Service<NewContentPlayerPreference>();
  std::vector<std::pair<uint32_t, uint32_t>> points;
};

TEST_F(RoadTest, ANewLevelGivesItsRewardsAndOpensTheRoadOnceTheMenuStands) {
  EmptyScenes scenes(view);
  scenes.Enter(SceneLoader::kMenuSceneName);
  int openings = 0;
  Service<GameEventDispatcher>().AddListener<ScreenLoadBegan>(
      [&](const ScreenLoadBegan& load) { openings += load.Name.ends_with("ScreenDiscoveryRoad"); });
  auto& menu = container.Add<MenuBehindRoad>();
  EXPECT_EQ(road.CurrentResearchLevel(), 12u);
  EXPECT_EQ(road.GetLevelForProUnlock(4), 13);
  server::GiveResearchPoints(OnServer(), 100);
  road.Request();
  ASSERT_TRUE(PlayUntil([this] { return !points.empty(); }));
  // Level 13, where pro 4 unlocks, lies between 1165 and 1265 points, so these 100 points raise
  // the level from 12 by one.
  EXPECT_THAT(points, ElementsAre(Pair(1165, 1265)));
  EXPECT_THAT(road.NewRewards().NewPros, ElementsAre(4));
  EXPECT_EQ(Logged("research_road_level_13"), 1);
  Play(0.1);
  EXPECT_EQ(openings, 0);

  // Given once.
  road.Request();
  // Waiting for points not to be empty would succeed at once here, as the first answer is still in
  // the list; the count tells the second one apart.
  ASSERT_TRUE(PlayUntil([this] { return points.size() == 2; }));
  EXPECT_THAT(points[1], Pair(1265, 1265));
  Play(0.1);
  EXPECT_THAT(road.NewRewards().NewPros, ElementsAre(4));
  menu.isReady = true;
  Play(0.5);
  EXPECT_EQ(openings, 0) << "while rewards are still shown";
  // A ready menu isn't enough as long as a screen with rewards is up. Unloading that screen is the
  // last condition, and the road then opens exactly once.
  Service<ScreenManager>().Unload();
  EXPECT_TRUE(PlayUntil([&] { return openings == 1; }));
}

TEST_F(RoadTest, AStopThatActivatesACardBringsPointsItself) {
  constexpr uint32_t kCard = 110;  // lies in the pack at 5450 points
  // Asks for just the missing difference, so the grant itself ends at 5450. The cast keeps the
  // subtraction signed.
  server::GiveResearchPoints(OnServer(), 5450 - int(road.CurrentResearchPoints()));
  road.Request();
  ASSERT_TRUE(PlayUntil([this] { return !points.empty(); }));
  // Strictly more than 5450, because the card that this stop activates adds points of its own to
  // those granted.
  EXPECT_GT(points.back().second, 5450u);
  EXPECT_TRUE(PlayUntil([this] { return Service<CardDatabaseService>().IsCardPurchased(kCard); }));
}

TEST_F(RoadTest, ANewcomerReachesEveryStopHimself) {
  auto data = OnServer().Get<CheckPlayerMilestonesResponse>();
  data.CurrentResearchPoints = 0;
  // Taken by reference, so the flags change in data itself before it goes back to the server.
  // Points and flags are reset together, for otherwise the stops would still count as reached.
  for (PlayerMilestone& stop : data.AllMilestones) stop.Achieved = false;
  OnServer().Set(data);
  road.Request();
  ASSERT_TRUE(PlayUntil([this] { return road.CurrentResearchLevel() == 1; }));
  EXPECT_FALSE(road.GetMilestone(2).Achieved);
  // Read after the first answer, so that what the first level may have given doesn't mix with the
  // 10 tokens of the second.
  const int tokens = Balance(Currency::Token);
  server::GiveResearchPoints(OnServer(), 10);
  road.Request();
  ASSERT_TRUE(PlayUntil([this] { return road.CurrentResearchLevel() == 2; }));
  EXPECT_EQ(Balance(Currency::Token), tokens + 10);
  EXPECT_TRUE(markers.HasRecord({eNewContentType::JourneyLocation, 21}));
}

TEST_F(RoadTest, KeepsWhatItGivesUntilItIsShown) {
  Reach({At(
      1, 10,
      {.GrantCurrencies = {{"Tavo", 5}, {"Juice", 5}, {"5", 1}}, .GrantCardBytes = {{7, 20}}})});
  // Names stop 1 again, now without rewards. What it gave before is still waiting to be shown and
  // must be added to, not replaced.
  Reach({At(1, 10), At(2, 20, {.GrantCurrencies = {{"WildByte", 3}}})});
  std::vector<std::string> given;
  for (const Reward& reward : road.NewRewards().CurrencyRewards) {
    given.push_back(fmt::format("{} {}", reward.Amount, reward.Type));
  }
  // Currencies come out under their reward names: Tavo as Tavos and the number 5 as Tokens. Juice
  // is unknown, so it is left out and logged once. The card's 20 bytes follow the currencies of
  // their stop, and the second stop comes last.
  EXPECT_THAT(given, ElementsAre("5 Tavos", "1 Tokens", "20 Bytes", "3 WildBytes"));
  EXPECT_EQ(Logged("currency=Juice"), 1);
}

TEST_F(RoadTest, AStopGivesWhatItPromisesWhenNothingElseIsSaid) {
  const PlayerMilestone stop =
      At(1, 10, {.GrantPros = {4}, .ResearchPacks = {{.Id = 7, .Contents = {{1, 2}}}}});
  // Emptied first, so that the check for a request below can't be met by one that the fixture's
  // start has sent.
  server->received.clear();
  view.DispatchEvent(CheckPlayerMilestonesResponse{
      .AllMilestones = {stop}, .Achieved = {stop}, .CurrentResearchPoints = 10});
  EXPECT_THAT(road.NewRewards().NewPros, ElementsAre(4));
  EXPECT_THAT(road.NewRewards().CardPacks, IsEmpty()) << "nobody knows what was in it";
  EXPECT_TRUE(Asks("GetClientCardsRequest"));
}

TEST_F(RoadTest, MarksWhatIsNew) {
  const MilestoneRewards rewards{
      .JourneyLocations = {21},
      .ResearchPacks = {{.Id = 1, .Contents = {{33}}, .Result = {.CardId = 33}}, {.Id = 2}}};
  // What one begins with is no news.
  Reach({At(1, 0, {.ResearchPacks = rewards.ResearchPacks})});
  EXPECT_FALSE(markers.HasAny());
  PlayerMilestone hidden = At(2, 1, rewards);
  // A hidden stop still sets its markers but puts nothing aside for a presentation, which is why
  // ActivatedCards must stay empty below.
  hidden.HideRevealSequence = true;
  road.ClearRewards();
  server->received.clear();
  Reach({hidden});
  EXPECT_TRUE(markers.HasRecord({eNewContentType::Card, 33}));
  EXPECT_TRUE(markers.HasRecord({eNewContentType::JourneyLocation, 21}));
  EXPECT_TRUE(markers.HasRecord({eNewContentType::LocationResearchPack, 21}));
  // Two packs were given, but just the first has a result; the one without a card adds no marker.
  EXPECT_EQ(markers.CountRecords(eNewContentType::Card), 1);
  EXPECT_THAT(road.NewRewards().ActivatedCards, IsEmpty());
  EXPECT_TRUE(Asks("GetJourneyDataRequest"));
}

TEST_F(RoadTest, SaysAtWhichLevelThingsOpen) {
  // The stops come unsorted on purpose. Ordered by points they are 1, 3, 4, 5 and take levels 1 to
  // 4; 4 and 5 both lie at 100 and keep the order they were given in. With a total of 100 the
  // player is therefore at level 4.
  Reach({At(1, 0), At(4, 100, {.GrantGameTypes = {GameType::Ranked}, .JourneyLocations = {21}}),
         At(5, 100, {.ProDeckIds = {3}, .ResearchPacks = {{.Id = 8, .Cost = 4}}}),
         At(3, 50, {.GrantPros = {4}, .JourneyLocations = {22}})},
        100);
  EXPECT_EQ(road.CurrentResearchLevel(), 4u);
  EXPECT_EQ(road.GetLevelForGameTypeUnlock(GameType::Ranked), 3);
  EXPECT_EQ(road.GetLevelForGameTypeUnlock(GameType::Journey), -1);
  EXPECT_EQ(road.GetLevelForProUnlock(4), 2);
  EXPECT_EQ(road.GetLevelForProDeckUnlock(3), 4);
  EXPECT_EQ(road.GetLevelForJourneyLocationUnlock(21), 3);
  // The district of both places opens with the first.
  EXPECT_EQ(road.GetLevelForJourneyDistrictUnlock(2), 2);
  EXPECT_EQ(road.GetLevelForJourneyDistrictUnlock(1), -1);
  EXPECT_EQ(road.GetLocationNumber(22), 1);
  EXPECT_EQ(road.GetLocationNumber(21), 2);
  // Place 22 comes first on the road and 21 second. A place that lies on no stop gets 2 as well,
  // the number of places there are; once the player has logged out, even 21 gets 0.
  EXPECT_EQ(road.GetLocationNumber(99), 2);
  EXPECT_EQ(road.GetMilestoneLevel(road.GetMilestone(5)), 4);
  EXPECT_EQ(road.GetMilestoneLevel(road.GetMilestone(99)), 0);
  EXPECT_EQ(road.GetResearchPackFromMilestone(8).Cost, 4u);
  EXPECT_EQ(road.GetResearchPackFromMilestone(9).Id, 0u);

  // A failed answer carries no stops, and the road must not be emptied by it; logging out does
  // empty it, along with the rewards still waiting.
  view.DispatchEvent(CheckPlayerMilestonesResponse{
      .Result = {.Result = OperationResultType(1), .Error = "No road today."}});
  EXPECT_EQ(road.CurrentResearchLevel(), 4u);
  view.DispatchEvent(PlayerLogOut{});
  EXPECT_FALSE(road.IsLoaded());
  EXPECT_EQ(road.GetLocationNumber(21), 0);
  EXPECT_THAT(road.NewRewards().NewPros, IsEmpty());
}

TEST(Milestones, LieAroundThePoints) {
  using namespace MilestoneExtensionMethods;
  std::vector<PlayerMilestone> road(3);
  for (uint32_t i = 0; i < 3; ++i)
    road[i] = {.Id = i + 1, .Quotas = {.ResearchPoints = 10 + i * 10}};
  const auto idOf = [](const PlayerMilestone* each) { return each ? int(each->Id) : 0; };
  // The stops lie at 10, 20 and 30 points, and 0 stands for no stop. With 0 points the level is
  // already 1 and the next milestone is 2, yet the bound ahead is stop 1, which hasn't been
  // passed. At 30 the last stop is reached, so nothing follows.
  const struct {
    uint32_t points;
    int level, next, previousBound, nextBound;
  } cases[] = {
      {0, 1, 2, 0, 1}, {10, 1, 2, 1, 2}, {29, 2, 3, 2, 3}, {30, 3, 0, 3, 0}, {99, 3, 0, 3, 0}};
  for (const auto& each : cases) {
    SCOPED_TRACE(each.points);
    EXPECT_EQ(GetLevel(road, each.points), each.level);
    EXPECT_EQ(idOf(GetNextMilestone(road, each.points)), each.next);
    EXPECT_EQ(idOf(GetBounds(road, each.points).Previous), each.previousBound);
    EXPECT_EQ(idOf(GetBounds(road, each.points).Next), each.nextBound);
  }
  EXPECT_EQ(GetLevel({}, 5), 1);
  EXPECT_EQ(GetNextMilestone({}, 5), nullptr);
  EXPECT_EQ(GetBounds({}, 5).Next, nullptr);
}

TEST_F(RoadTest, RatingsLieOnTheStepsBetweenRanks) {
  auto& ranks = Service<RankService>();
  EXPECT_EQ(ranks.Ranks().size(), 7u);
  const auto receive = [this](std::optional<std::vector<ClientRank>> list, const char* error = "") {
    view.DispatchEvent(GetClientRanksResponse{.Error = error, .Ranks = std::move(list)});
  };
  receive(std::vector<ClientRank>{{0, 0, {}}, {100, 1, {}}, {250, 2, {}}});
  // An error without a list must leave the three ranks from the line before in place, as the cases
  // below depend on them.
  receive({}, "No ranks today.");
  const RankStep first(0, 0, 0, 100), second(1, 0, 100, 250), top(2, 99, 100, 250);
  const struct {
    int rating;
    RankStep step;
    float progress;
  } cases[] = {{-5, {}, 0},
               {0, first, 0},
               {50, first, 0.5f},
               {100, second, 0},
               {249, second, 149 / 150.f},
               {250, top, -1},
               {1000, top, -1}};
  for (const auto& each : cases) {
    EXPECT_EQ(ranks.GetStepForValue(each.rating).Step, each.step) << each.rating;
    EXPECT_FLOAT_EQ(ranks.GetStepForValue(each.rating).Progress, each.progress) << each.rating;
  }
  EXPECT_EQ(ranks.GetRank(2)->Rating, 250u);
  EXPECT_EQ(ranks.GetRank(3), nullptr);
  // A single rank has no neighbour to span a step with, so even a rating above it gets the empty
  // step.
  receive(std::vector<ClientRank>{{100, 0, {}}});
  EXPECT_EQ(ranks.GetStepForValue(200).Step, RankStep());
}
}  // namespace

/*
 * Covers the missions' whole life: claiming, progress, buying new ones, expiry, sorting, and the
 * updates that a match brings, for ordinary and event missions. The tests either go through the
 * server, waiting with Hears() for an event in `told`, or hand lists straight to the service with
 * Receive() and look at the outcome at once. `told` keeps events in the order of their dispatch,
 * so both their number and their sequence can be checked.
 */
#include <boost/json/value.hpp>

#include "data/cards/CardDatabaseService.h"
#include "data/cards/CardEvents.h"
#include "data/currency/CurrencyService.h"
#include "data/decks/DeckDatabaseService.h"
#include "data/missions/EventMissionService.h"
#include "data/missions/MissionsService.h"
#include "data/rewards/RewardService.h"
#include "net/playback/Player.h"
#include "protocol/match/GameOver.h"
#include "server/Rewards.h"
#include "tests/progression/ProgressTest.h"

namespace {
using testing::ElementsAre;
using Reply = server::GameServer::Reply;

class MissionsTest : public ProgressTest {
 protected:
  MissionsTest() {
    Listen<MissionClaimed>([this](const auto&) { told.push_back("claimed"); });
    Listen<MissionsReceived>([this](const auto&) { told.push_back("received"); });
    Listen<RewardsClaimed>([this](const auto&) { told.push_back("rewards"); });
    Listen<CardBytesUpdated>([this](const auto& event) {
      told.push_back(fmt::format("card {} has {}", event.CardId, event.TotalBytes));
    });
    Listen<ToggleClickShield>(
        [this](const auto& event) { told.push_back(event.Active ? "shield" : "no shield"); });
  }
  // Looks at the last entry alone, so one left from an earlier step would satisfy it. Tests that
  // wait for the same word twice clear `told` in between.
  bool Hears(const std::string& last) {
    return PlayUntil([&] { return !told.empty() && told.back() == last; });
  }
  // Acts as an answer that nobody asked for. The service has taken it in when this returns, so no
  // frame needs playing.
  void Receive(MissionLists lists) {
    view.DispatchEvent(GetActiveMissionsResponse{.Missions = std::move(lists)});
  }

  MissionsService& missions = Service<MissionsService>();
  std::vector<std::string> told;
};

TEST_F(MissionsTest, AFinishedMissionPaysOnce) {
  const int tavos = Balance(Currency::Tavo);
  // The second call comes before the first is answered. It must neither pay nor be told a second
  // time.
  missions.ClaimMission(1);
  missions.ClaimMission(1);
  ASSERT_TRUE(Hears("rewards"));
  EXPECT_THAT(told, ElementsAre("claimed", "received", "rewards"));
  EXPECT_EQ(Logged("missions_completed_1"), 1);
  EXPECT_EQ(Balance(Currency::Tavo), tavos + 100);
  EXPECT_THAT(Collected(), ElementsAre("100 Tavos", "6 Tokens"));

  // One mission has been claimed and the other isn't finished. Each is turned down with a line in
  // the log, and the balance stays.
  missions.ClaimMission(1);
  missions.ClaimMission(2);  // not finished
  ASSERT_TRUE(PlayUntil([this] { return Logged("There is nothing to claim.") == 2; }));
  EXPECT_EQ(std::ranges::count(told, "claimed"), 1);
  EXPECT_EQ(Balance(Currency::Tavo), tavos + 100);
}

TEST_F(MissionsTest, ACardsMissionAddsToItsBytes) {
  const uint32_t bytes = Service<CardDatabaseService>().GetPlayerCardData(85).Bytes;
  missions.ClaimMission(7);
  ASSERT_TRUE(Hears(fmt::format("card 85 has {}", bytes + 10)));
  EXPECT_TRUE(PlayUntil(
      [&] { return Service<CardDatabaseService>().GetPlayerCardData(85).Bytes == bytes + 10; }));
}

TEST_F(MissionsTest, ACardsLevelCounts) {
  // Searches anew on each call, as the lists may have been replaced since.
  const auto progress = [this] {
    const auto& weekly = missions.Missions().at("Weekly");
    return std::ranges::find(weekly, 961, &Mission::GameDataId)->Progress;
  };
  EXPECT_EQ(progress(), 2);
  // Gives card 1 the bytes that its next level costs.
  server::GiveBytes(OnServer(), 1, 1000);
  Service<CardDatabaseService>().LevelUpCard(1);
  EXPECT_TRUE(PlayUntil([&] { return progress() == 3; }));
}

TEST_F(MissionsTest, NobodyIsAskedForALevelWhoseCardsHaveThemAll) {
  server::Player& player = OnServer();
  // With all cards at level 10 the third daily mission is 202; at level 9, with a level still to
  // gain, it is 911.
  for (const auto& [level, kind] : {std::pair(10u, 202), std::pair(9u, 911)}) {
    auto cards = player.Get<GetClientCardsResponse>();
    for (auto& [id, card] : cards.PlayerCards) card.Level = level;
    player.Set(cards);
    // Both rounds start from the same turn, which leaves the level of the cards as the difference
    // between them.
    player.Set("RefreshDailyMissionsResponse turns", 1);
    told.clear();
    missions.RefreshDailyMissions();
    ASSERT_TRUE(Hears("received"));
    EXPECT_EQ(missions.Missions().at("Daily")[2].GameDataId, kind);
  }
}

// Two calls in a row cost 100 once and raise one shield. Only the daily list is exchanged; the
// cards' missions stay.
TEST_F(MissionsTest, NewMissionsAreBoughtOnceAndTheShieldAlwaysLifts) {
  const int tavos = Balance(Currency::Tavo);
  missions.RefreshDailyMissions();
  missions.RefreshDailyMissions();
  ASSERT_TRUE(Hears("received"));
  EXPECT_THAT(told, ElementsAre("shield", "no shield", "received"));
  EXPECT_EQ(Balance(Currency::Tavo), tavos - 100);
  EXPECT_EQ(missions.Missions().at("Daily")[0].GameDataId, 102);
  EXPECT_FALSE(missions.Missions().at("Card").empty());

  // An error, a failure and silence must each lift the shield. It goes up within the call, so a
  // "no shield" at the end of `told` can't be left from the attempt before.
  server->replies["RefreshWeeklyMissionsRequest"] = Reply::Error;
  missions.RefreshWeeklyMissions();
  EXPECT_TRUE(Hears("no shield"));
  server->replies["RefreshWeeklyMissionsRequest"] = Reply::Failure;
  missions.RefreshWeeklyMissions();
  EXPECT_TRUE(Hears("no shield"));
  server->replies["RefreshWeeklyMissionsRequest"] = Reply::None;
  missions.RefreshWeeklyMissions();
  EXPECT_EQ(told.back(), "shield");
  Play(0.1);  // what the last failure asked for has come
  told.clear();
  EXPECT_TRUE(PlayUntil([this] { return std::ranges::count(told, "no shield") == 1; }));
  EXPECT_EQ(missions.Missions().at("Daily")[0].GameDataId, 102);
}

// The service asks once the earliest end has passed, and waits longer each time the answer brings
// nothing newer: roughly 30 seconds, then 60. The server keeps silent, so lists come from
// Receive() alone and the log counts the questions.
TEST_F(MissionsTest, ExpiredMissionsAreAskedForWithGrowingPauses) {
  server->replies["GetActiveMissionsRequest"] = Reply::None;
  DateTime now = DateTime::From({2026, 12, 24, 9, 0, 0});
  DateTime::SetClock([&now] { return now; });
  // Moves the clock, plays a few frames in which the service can notice it, and returns the total
  // of requests so far, not those of this step.
  const auto requestsAfter = [&](double seconds) {
    now = now + TimeSpan::FromSeconds(seconds);
    for (int i = 0; i < 3; ++i) Frame();
    return Logged("SND: GetActiveMissionsRequest");
  };
  // The weekly end is the nearer one, at 1800 seconds. The daily mission without an expiration
  // doesn't bring the question forward.
  const MissionLists lists = {{"Daily", {{.Expiration = now + TimeSpan::FromHours(1)}, {}}},
                              {"Weekly", {{.Expiration = now + TimeSpan::FromMinutes(30)}}}};
  Receive(lists);
  // At the very second of the end nothing is asked yet; one second later it is.
  EXPECT_EQ(requestsAfter(1800), 0);
  EXPECT_EQ(requestsAfter(1), 1);
  // The server, whose clock is behind, gives the same again.
  Receive(lists);
  EXPECT_EQ(requestsAfter(29), 1);
  EXPECT_EQ(requestsAfter(2), 2);
  Receive(lists);
  EXPECT_EQ(requestsAfter(58), 2);
  EXPECT_EQ(requestsAfter(3), 3);
  // However rarely it is asked by then, the next end is heard of in time.
  EXPECT_EQ(requestsAfter(1700), 4);
  // The steps so far add up to 3593 seconds. Seven more reach the daily end at exactly 3600
  // without a question, and two more pass it.
  Receive(lists);
  EXPECT_EQ(requestsAfter(7), 4);
  EXPECT_EQ(requestsAfter(2), 5);
  // Nobody is there any more.
  Receive(lists);
  view.DispatchEvent(PlayerLogOut{});
  EXPECT_EQ(requestsAfter(86400), 5);
  EXPECT_FALSE(missions.IsLoaded());
  // Without missions there is no end to wait for, which Max() stands for.
  EXPECT_EQ(missions.GetExpiration("Daily"), DateTime::Max());
}

TEST_F(MissionsTest, TellsWhereRewardsWait) {
  using Notifications = MissionsService::Notifications;
  const std::string inDeck =
      fmt::format("Card_{}", Service<DeckDatabaseService>().SelectedDeck().CardIds.at(0));
  // More progress than the goal still counts as finished, and so does a mission with neither. A
  // claimed or unfinished one gives no notice. A card's mission counts for the deck if the
  // selected deck holds that card; a group that can't be read as a card, such as "Card_?", falls
  // to Other.
  const struct {
    Mission mission;
    Notifications expected;
  } cases[] = {
      {{.Group = "Daily", .Goal = 3, .Progress = 3}, {.Timed = true}},
      {{.Group = "Weekly", .Goal = 3, .Progress = 4}, {.Timed = true}},
      {{.Group = "Daily", .Goal = 3, .Progress = 2}, {}},
      {{.Group = "Daily", .Goal = 3, .Progress = 3, .Claimed = true}, {}},
      {{.Group = inDeck}, {.Deck = true}},
      {{.Group = "Card_99999"}, {.Other = true}},
      {{.Group = "Card_?"}, {.Other = true}},
      {{.Group = "Monthly"}, {.Other = true}},
  };
  for (const auto& each : cases) {
    // The list is called "Any" on purpose: the mission's own Group decides, not the name it is
    // listed under.
    Receive({{"Any", {each.mission}}});
    EXPECT_EQ(missions.CheckNotifications(), each.expected) << each.mission.Group;
  }
  // Empty lists are still an answer, so the service counts as loaded.
  Receive({});
  EXPECT_EQ(missions.CheckNotifications(), Notifications());
  EXPECT_TRUE(missions.IsLoaded());
}

TEST_F(MissionsTest, FinishedOnesLeadThenWhatIsNearlyDone) {
  // Finished ones lead. Then the daily one comes before the weekly ones, though nothing of it is
  // done. Of those, 7 of 10 beats a half, and of the two halves 1 of 2 comes before 2 of 4, having
  // less left to do. The claimed one is left out.
  Receive({{"Card",
            {{.Name = "no goal", .Group = "Card_12"},
             {.Name = "claimed", .Group = "Card_1", .Claimed = true}}},
           {"Daily", {{.Name = "daily", .Group = "Daily", .Goal = 5}}},
           {"Weekly",
            {{.Name = "half", .Group = "Weekly", .Goal = 4, .Progress = 2},
             {.Name = "3 of 10", .Group = "Weekly", .Goal = 10, .Progress = 7},
             {.Name = "done", .Group = "Weekly", .Goal = 1, .Progress = 1},
             {.Name = "half of less", .Group = "Weekly", .Goal = 2, .Progress = 1}}}});
  std::vector<std::string> names;
  for (const Mission& each : missions.GetMissionsSortedByCompletion()) names.push_back(each.Name);
  EXPECT_THAT(names, ElementsAre("no goal", "done", "daily", "3 of 10", "half of less", "half"));
  EXPECT_EQ(missions.GetNumUnclaimedMissions(), 2);
  EXPECT_EQ(missions.GetCardMissions(12).size(), 1u);
  // The whole number must match: "Card_12" isn't a mission of card 2.
  EXPECT_TRUE(missions.GetCardMissions(2).empty());
}

TEST_F(MissionsTest, AMatchTellsHowFarTheyHaveGot) {
  auto& events = Service<EventMissionService>();
  // The player's id picks his result out of the two. He is the loser here, so what the winner's
  // result holds must be passed over.
  Service<Player>().currentId = PlayerId::P1;
  GameOverCommandV2 over;
  over.LoserResult.Id = PlayerId::P1;
  view.DispatchEvent(over);
  EXPECT_EQ(missions.Missions().size(), 3u);
  EXPECT_EQ(events.EventMissions().size(), 6u);

  over.WinnerResult.Missions["Weekly"];
  over.LoserResult.Missions["Daily"] = {{.Name = "mine"}};
  // Replaces the event mission with the same id where it stands, at index 1, so the count stays at
  // six.
  over.LoserResult.EventMissions = {{.GameDataId = 2002, .Name = "mine"}};
  view.DispatchEvent(over);
  // What it doesn't name stays.
  EXPECT_EQ(missions.Missions().at("Daily")[0].Name, "mine");
  EXPECT_EQ(missions.Missions().size(), 3u);
  EXPECT_EQ(events.EventMissions()[1].Name, "mine");
  EXPECT_EQ(events.EventMissions().size(), 6u);
  EXPECT_EQ(events.Texts().Title, "The Long Lunch");
}

TEST_F(MissionsTest, EventMissionsPayToo) {
  auto& events = Service<EventMissionService>();
  EXPECT_TRUE(events.CheckNotifications());
  const int tokens = Balance(Currency::Token);
  events.ClaimEventMission(2001);
  ASSERT_TRUE(Hears("rewards"));
  EXPECT_EQ(Balance(Currency::Token), tokens + 15);
  EXPECT_EQ(Logged("event_missions_completed_1"), 1);
  EXPECT_FALSE(events.CheckNotifications());

  told.clear();
  const uint32_t bytes = Service<CardDatabaseService>().GetPlayerCardData(1).Bytes;
  ClaimEventMissionResponse claimed;
  // Of several ids the first gets the bytes: card 1 has 5 more and card 12 isn't mentioned. The
  // second reward names no card, so no card event follows from it.
  claimed.EventMission.Rewards = {{.Type = "Bytes", .Amount = 5, .Data = {.Ids = {1, 12}}},
                                  {.Type = "Bytes", .Amount = 5}};
  view.DispatchEvent(claimed);
  EXPECT_THAT(told, ElementsAre("rewards", fmt::format("card 1 has {}", bytes + 5)));
  EXPECT_EQ(events.EventMissions().size(), 6u);
}
}  // namespace

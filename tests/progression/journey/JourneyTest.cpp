/*
 * Checks what JourneyService makes of the player's journey: which places are open or complete,
 * what follows when a challenge is completed, and when everything is read again. ProgressTest has
 * signed the player in and loaded the databases before a test begins. From then on the tests call
 * the service, change the player's data on the server, or dispatch events through `view` as if
 * they had arrived.
 */
#include "core/state/NewContent.h"
#include "data/progression/JourneyService.h"
#include "protocol/match/GameOver.h"
#include "tests/progression/ProgressTest.h"

namespace {
using testing::ElementsAre;

class JourneyTest : public ProgressTest {
 protected:
  // The databases are loaded by now, so `updates` counts what comes afterwards.
  JourneyTest() {
    Listen<JourneyNodesUpdated>([this](const auto&) { ++updates; });
  }
  JourneyService& journey = Service<JourneyService>();
  NewContentPlayerPreference& markers = Service<NewContentPlayerPreference>();
  int updates = 0;
};

TEST_F(JourneyTest, OpensPlaceByPlace) {
  EXPECT_EQ(journey.GetLocationStatus(91).Completed, 4);
  EXPECT_TRUE(journey.GetLocationStatus(91).IsComplete());
  EXPECT_EQ(journey.GetLocationStatus(41).Completed, 2);
  EXPECT_FALSE(journey.GetLocationStatus(41).IsComplete());
  // An unknown id is answered, not refused: the place counts as incomplete, and the node below
  // comes back with Id 0.
  EXPECT_FALSE(journey.GetLocationStatus(12345).IsComplete());
  EXPECT_EQ(journey.CompleteLocations(), 3);
  EXPECT_TRUE(journey.IsLocationUnlocked(41));
  EXPECT_FALSE(journey.IsLocationUnlocked(42));
  EXPECT_TRUE(journey.IsDistrictUnlocked(JourneyService::EventDistrictID));
  EXPECT_FALSE(journey.IsDistrictUnlocked(6));
  EXPECT_EQ(journey.GetEventDistrictLocations().size(), 2u);
  EXPECT_EQ(journey.GetJourneyDistrict(CardClassFloral).Id, 4);
  EXPECT_EQ(journey.GetNode(12345).Id, 0);
  // What was complete before the first load isn't marked as new.
  EXPECT_FALSE(markers.HasAny());
  EXPECT_EQ(Logged("journey_challenges_completed_13"), 1);

  view.DispatchEvent(PlayerLogOut{});
  EXPECT_FALSE(journey.IsLoaded());
  EXPECT_FALSE(journey.IsLocationUnlocked(41));
  EXPECT_FALSE(journey.IsDistrictUnlocked(4));
}

TEST_F(JourneyTest, ACutsceneCompletesItsChallenge) {
  // Get() gives a copy, so it has to be set again for the server to know node 54 as one of the
  // player's.
  auto data = OnServer().Get<GetJourneyDataResponse>();
  data.PlayerNodes->push_back({.Id = 54});
  OnServer().Set(data);
  journey.MarkNodeComplete(19);  // a match: the server doesn't take the client's word
  journey.MarkNodeComplete(54);
  // Drops whatever the two calls have marked themselves, so the record found below must have come
  // later, with the completion.
  markers.RemoveAllRecordsOfType(eNewContentType::JourneyNodeCompleted);
  ASSERT_TRUE(PlayUntil([this] { return journey.IsNodeComplete(54); }));
  EXPECT_FALSE(journey.IsNodeComplete(19));
  EXPECT_TRUE(journey.IsNodeUnlocked(55));
  EXPECT_THAT(markers.GetRecordsOfType(eNewContentType::JourneyNodeCompleted),
              ElementsAre(NewContentRecord{eNewContentType::JourneyNodeCompleted, 54}));

  // There are no results where he could claim its reward.
  EXPECT_TRUE(PlayUntil([this] { return !Collected().empty(); }));
  EXPECT_THAT(Collected(), ElementsAre("10 Tokens"));
  EXPECT_TRUE(PlayUntil([this] { return journey.GetPlayerNode(54).RewardEntries.at(0).Claimed; }));
}

TEST_F(JourneyTest, IsReadAgainAfterEachMatchAndKeepsWhatHasNotChanged) {
  view.DispatchEvent(GameOverCommandV2{});
  ASSERT_TRUE(PlayUntil([this] { return updates == 1; }));
  // This answer names only a player's node. The 58 nodes of the journey stay, while his own
  // progress is replaced, which locks place 91. No second count of challenges is logged.
  view.DispatchEvent(
      GetJourneyDataResponse{.PlayerNodes = std::vector<PlayerJourneyNode>{{.Id = 777}}});
  EXPECT_EQ(journey.JourneyNodes().size(), 58u);
  EXPECT_FALSE(journey.IsLocationUnlocked(91));
  EXPECT_EQ(Logged("journey_challenges_completed_"), 1);
}
}  // namespace

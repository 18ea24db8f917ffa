/*
 * Checks who hears the answer to a typed request and how a request ends, then what the client
 * measures and reports. Ask sends a request with a filter and three callbacks, which each write a
 * line into heard, so a test can compare that list with the order in which things happened. The
 * server is steered through server->replies, while SendAnswer pushes an answer without being
 * asked. The later tests read the metric requests as the server received them.
 */
#include "net/ClientMetricService.h"
#include "net/RPCService.h"
#include "protocol/lobby/TrainingConfig.h"
#include "protocol/menu/Carousel.h"
#include "tests/net/OnlineTest.h"

namespace {
using server::GameServer;
using testing::ElementsAre;
using testing::HasSubstr;

class RPCServiceTest : public OnlineTest {
 protected:
  RPCServiceTest() {
    SignIn();
    EXPECT_TRUE(PlayUntilConnected());
  }

  // A null answer, one without a Config and one with an empty list all count as 0, so the filter
  // in Ask lets them through unless fewestPros is higher.
  static size_t ProsIn(const void* answer) {
    const auto* config = static_cast<const GetTrainingConfigResponse*>(answer);
    return config && config->Config ? config->Config->DefaultUnlockedProfessionals.size() : 0;
  }
  void Ask(const std::string& name, size_t fewestPros = 0) {
    Service<RPCService>().Request(
        GetTrainingConfigRequest{}, typeid(GetTrainingConfigResponse),
        [this, name](const void* answer) {
          // Written before the throw below, so that a callback that fails still leaves its line.
          heard.push_back(fmt::format("{}: {} pros", name, ProsIn(answer)));
          if (fails) throw std::runtime_error("no place for them");
        },
        view, [fewestPros](const void* answer) { return ProsIn(answer) >= fewestPros; },
        [this, name] { heard.push_back(name + ": not sent"); },
        [this, name] { heard.push_back(name + ": no answer"); });
  }
  void SendAnswer() { server->LatestPlayer()->Send(GetTrainingConfigResponse{}); }
  bool Hear(size_t count) {
    return PlayUntil([&] { return heard.size() >= count; });
  }

  std::vector<std::string> heard;
  bool fails = false;
};

TEST_F(RPCServiceTest, AnAnswerIsForAllWhoWaitForItsType) {
  server->replies["GetTrainingConfigRequest"] = GameServer::Reply::None;
  Ask("anna");
  Ask("bert");
  // The empty answers from SendAnswer don't pass Carl's filter, so he keeps waiting while the
  // others are served.
  Ask("carl", 1);
  fails = true;  // and yet it was answered
  SendAnswer();
  ASSERT_TRUE(Hear(2));
  EXPECT_THAT(heard, ElementsAre("anna: 0 pros", "bert: 0 pros"));
  SendAnswer();
  server->replies.clear();
  // The second empty answer hasn't been played yet, so Dora hears it as 0 pros. The server's own
  // answer to her request then has 1 pro, which ends Carl's wait.
  Ask("dora");
  ASSERT_TRUE(Hear(4));
  EXPECT_THAT(heard, ElementsAre("anna: 0 pros", "bert: 0 pros", "dora: 0 pros", "carl: 1 pros"));
}

TEST_F(RPCServiceTest, EveryRequestEndsOnce) {
  server->replies["GetTrainingConfigRequest"] = GameServer::Reply::Failure;
  // A refusal comes through the answer callback, not through the one for no answer.
  Ask("refused");
  ASSERT_TRUE(Hear(1));
  server->replies["GetTrainingConfigRequest"] = GameServer::Reply::None;
  Ask("unheard");
  // The wait for an answer runs on scaled time: 30 seconds at scale 0 end nothing, 10.5 seconds at
  // scale 1 do.
  world.SetTimeScale(0);
  Skip(30);
  EXPECT_EQ(heard.size(), 1u);
  world.SetTimeScale(1);
  Skip(10.5);
  EXPECT_EQ(heard.size(), 2u);
  device.assumedReachability = Reachability::None;
  Ask("offline");
  // Without a network the callback runs inside Request, before another frame is played.
  EXPECT_EQ(heard.size(), 3u);
  device.assumedReachability = Reachability::LocalNetwork;
  // A late answer must not wake requests that have already ended.
  SendAnswer();
  Play(0.1);
  EXPECT_THAT(heard, ElementsAre("refused: 0 pros", "unheard: no answer", "offline: not sent"));
}

TEST_F(RPCServiceTest, NothingIsCalledForAScreenThatHasClosed) {
  server->replies["GetTrainingConfigRequest"] = GameServer::Reply::None;
  Component& screen = Object::Create("screen", &container).Add<Component>();
  const auto fail = [] { ADD_FAILURE(); };
  // The comma expression returns true, so one lambda serves both as answer callback and as filter.
  const auto failToHear = [](const void*) { return ADD_FAILURE(), true; };
  Service<RPCService>().Request(GetTrainingConfigRequest{}, typeid(GetTrainingConfigResponse),
                                failToHear, screen, failToHear, fail, fail);
  screen.GetObject().Destroy();
  Skip(1);
  SendAnswer();
  Play(0.1);
  // Long enough for the wait to run out, which must stay silent too once the screen is gone.
  Skip(15);
}

TEST_F(RPCServiceTest, TheNextPlayerHearsNothingOfWhatTheLastOneAsked) {
  server->replies["GetTrainingConfigRequest"] = GameServer::Reply::None;
  Ask("anna");
  // Logging out drops the waiting request without a word: neither the answer nor the end of the
  // wait reaches Anna.
  view.DispatchEvent(PlayerLogOut{});
  SendAnswer();
  Play(0.1);
  Skip(10.5);
  EXPECT_THAT(heard, testing::IsEmpty());
}

TEST_F(RPCServiceTest, LoadsAreMeasuredUnlessTheGameWasAway) {
  auto& metrics = Service<ClientMetricService>();
  DateTime now = DateTime::UtcNow();
  // The clock reads now by reference, so each load moves the time on after its start.
  DateTime::SetClock([&] { return now; });
  const auto load = [&](const char* scene, double seconds) {
    metrics.StartLoadTracking(ClientMetricService::LoadTypeScene, scene, "Boot");
    now = now + TimeSpan::FromSeconds(seconds);
  };
  load("Menu", 5);
  load("Menu", 1.5);
  load("Match", 2);
  // The second start of a scene replaces the first. Menu starts at 0 and again at 5 and ends at
  // 8.5, which gives the 3.5 seconds expected below.
  metrics.EndLoadTracking(ClientMetricService::LoadTypeScene, "Menu");
  world.Pause(true);
  world.Pause(false);
  metrics.EndLoadTracking(ClientMetricService::LoadTypeScene, "Match");
  metrics.LogMetricGauge("last", 1, {{"device_model", "mine"}});
  ASSERT_TRUE(PlayUntil([this] { return Received("LogMetricGaugeRequest").size() == 2; }));
  const std::string report = Received("LogMetricGaugeRequest")[0].text;
  EXPECT_THAT(report, HasSubstr(R"("Name":"client/load/duration_seconds","Value":3.5)"));
  EXPECT_THAT(report, HasSubstr(R"("from":"Boot")"));
  EXPECT_THAT(report, HasSubstr(R"("to":"Menu","type":"scene")"));
  // The device_model that the caller passed doesn't get through.
  EXPECT_THAT(Received("LogMetricGaugeRequest")[1].text, testing::Not(HasSubstr("mine")));
}

class FrameCounter : public Component, public IFrameCounter {
 public:
  float FramesPerSecond() const override { return 60; }
};

TEST_F(RPCServiceTest, ReportsTheFrameRateEveryHalfMinute) {
  container.Add<FrameCounter>();
  for (int i = 0; i < 3; ++i) Service<ClientMetricService>().StartTrackingFPS();
  // Up to here there are as many gauges as starts. Once half a minute is over just one more comes,
  // not three, so repeated starts don't multiply the regular report.
  Skip(28);
  ASSERT_TRUE(PlayUntil([this] { return Received("LogMetricGaugeRequest").size() == 3; }));
  Skip(3);
  ASSERT_TRUE(PlayUntil([this] { return Received("LogMetricGaugeRequest").size() > 3; }));
  Play(0.1);
  EXPECT_EQ(Received("LogMetricGaugeRequest").size(), 4u);
}
}  // namespace

/*
 * Checks that the record of received commands can be logged, read back and played again, and that
 * its times are shifted to start at zero. Receive sends a command through the converter and the
 * scheduler, FromLog turns the logged text into a CommandSession, and Times lists its scheduled
 * times, one client's buffer after the other. The record is reached through static functions of
 * CommandScheduler, so each test clears it first.
 */
#include "net/ClientMetricService.h"
#include "net/playback/CommandScheduler.h"
#include "net/playback/CommandSession.h"
#include "net/playback/Player.h"
#include "protocol/CommandConverter.h"
#include "protocol/match/Turns.h"
#include "tests/net/OfflineTest.h"

namespace {
using testing::ElementsAre;

class CommandSessionTest : public OfflineTest {
 protected:
  CommandSessionTest() { CommandScheduler::ClearCommandSession(); }

  /// What a developer copies out of the log.
  CommandSession FromLog() {
    CommandScheduler::LogCommandHistory();
    // The record has to be the last thing that was logged, as one entry with a tag on its first
    // and last line.
    const std::string& entry = log.back();
    const size_t begin = entry.find('\n'), end = entry.rfind('\n');
    EXPECT_EQ(entry.substr(0, begin), "<CommandSessionData>");
    EXPECT_EQ(entry.substr(end + 1), "</CommandSessionData>");
    // The text begins with the line break after the tag, which JSON takes as white space.
    return CommandSession::CreateFromJson(entry.substr(begin, end - begin));
  }
  void Receive(const AnyCommand& command, int duration = 0) {
    // The command is turned into text and parsed again, so the scheduler gets it together with the
    // very text it came from.
    std::string json = CommandConverter::MarshalCommand(command);
    if (duration) {
      json = fmt::format(
          R"({{"command_type":"SequencedCommand","command_data":{{"command_sequence_data":)"
          R"({{"duration":{}}},"command_header":{}}}}})",
          duration, json);
    }
    ServerOriginatingHeader header;
    Service<CommandScheduler>().EnqueueCommand(
        {CommandConverter::UnmarshalCommand(json, header), json, ""});
  }
  static std::vector<float> Times(const CommandSession& session) {
    std::vector<float> times;
    for (const auto& buffer : session.Buffers()) {
      for (const auto& each : buffer.ReceivedCommands) times.push_back(each.ScheduledTime);
    }
    return times;
  }
};

TEST_F(CommandSessionTest, AMatchCanBePlayedAgainFromTheLog) {
  Service<Player>();
  Frame(5);
  Receive(SetRoundNumCommand{.value = 1}, 2000);
  Receive(LogMetricGaugeRequest{});
  Receive(SetRoundNumCommand{.value = 2});
  const CommandSession session = FromLog();
  // The rounds were scheduled at 5 and 7, and the first becomes 0. The metric request between them
  // isn't part of the record.
  EXPECT_THAT(Times(session), ElementsAre(0, 2));

  Frame(10);
  std::vector<std::pair<int, Seconds>> shown;
  Listen<SetRoundNumCommand>(
      [&](const auto& round) { shown.emplace_back(round.value, world.Time().now); });
  session.Play();
  Frame(2);
  EXPECT_THAT(shown, ElementsAre(std::pair(1, 15.0), std::pair(2, 17.0)));
  // Logging has already moved the first run to 0 and 2. The smallest time is now 0, so the 15 and
  // 17 of the second run stay as they are.
  EXPECT_THAT(Times(FromLog()), ElementsAre(0, 2, 15, 17)) << "it can be logged once more";
}

TEST_F(CommandSessionTest, OneClientOutOfOrderLeavesAllTimesAlone) {
  CommandSession session;
  // An empty session has no earliest time and must bear this too.
  session.NormalizeScheduledTimes();
  session.AddReceivedCommand("anna", "", 7, 0, 0);
  session.AddReceivedCommand("bert", "", 5, 0, 0);
  session.AddReceivedCommand("anna", "", 8, 0, 1);
  EXPECT_EQ(session.Buffers().size(), 2u);
  // Copied before the times are shifted, so it still has 7, 8 and 5.
  CommandSession late = session;
  session.NormalizeScheduledTimes();
  // The earliest time of both clients is 5, and it is taken from each: 7, 8 and 5 become 2, 3 and
  // 0.
  EXPECT_THAT(Times(session), ElementsAre(2, 3, 0));

  // Bert's 4 comes after his 5. One such step back is enough to leave Anna's times unshifted as
  // well.
  late.AddReceivedCommand("bert", "", 4, 0, 1);
  late.NormalizeScheduledTimes();
  EXPECT_THAT(Times(late), ElementsAre(7, 8, 5, 4));
  EXPECT_EQ(Logged("Found command scheduled for earlier in the session"), 1);
}
}  // namespace

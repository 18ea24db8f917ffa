/*
 * Sends command text through CommandConverter in both directions and checks the command, the
 * header values and the log lines that come out. The fixture catches log lines in a list that Read
 * empties before each parse, so a test sees what its latest message caused. The two records
 * declared here, one plain and one holding another command, are registered so that the converter
 * finds them by command_type. Later tests feed it mistyped, cut off and very deep text and expect
 * a few log lines instead of a crash.
 */
#include "core/GameEventDispatcher.h"
#include "engine/Log.h"
#include "engine/reflect/Register.h"
#include "protocol/CommandConverter.h"

struct TestHello : IImmediateCommand {
  std::string Name = "nobody";
  int Times = 1;
};
struct TestParcel : ICommand {
  AnyCommand command_header;
};
// The names listed here are the JSON keys, and the test below expects them written in this order.
BOOST_DESCRIBE_STRUCT(TestHello, (IImmediateCommand), (Name, Times))
BOOST_DESCRIBE_STRUCT(TestParcel, (ICommand), (command_header))
REGISTER_RECORD(TestHello, DoNotLog);
REGISTER_RECORD(TestParcel);

namespace {
using testing::ElementsAre;
using testing::HasSubstr;
using testing::StartsWith;

class CommandConverterTest : public testing::Test {
 protected:
  void SetUp() override {
    // The sink holds this, so TearDown has to take it away before the fixture and its lines are
    // gone.
    SetLogSink([this](LogLevel, std::string_view line) { lines.emplace_back(line); });
  }
  void TearDown() override { SetLogSink({}); }
  AnyCommand Read(std::string_view text) {
    // Only the log lines start afresh; header isn't reset here between reads.
    lines.clear();
    return CommandConverter::UnmarshalCommand(text, header);
  }

  ServerOriginatingHeader header;
  std::vector<std::string> lines;
};

TEST_F(CommandConverterTest, WritesAndReadsEnvelopes) {
  const std::string text = CommandConverter::MarshalCommand(TestHello{.Name = "Momo"});
  EXPECT_EQ(text, R"({"command_type":"TestHello","command_data":{"Name":"Momo","Times":1}})");
  // Cuts off the closing brace to add two header fields behind command_data, then closes the
  // envelope again.
  const AnyCommand read = Read(text.substr(0, text.size() - 1) + R"(,"SessionId":3,"syncId":17})");
  ASSERT_TRUE(read.As<TestHello>());
  EXPECT_EQ(read.As<TestHello>()->Name, "Momo");
  EXPECT_EQ(read.As<TestParcel>(), nullptr);
  // The registration of TestHello names DoNotLog but not IsImmediate.
  EXPECT_TRUE(read.Has(IsImmediate) && read.Has(DoNotLog) && !read.Has(PreloadMatchScene));
  EXPECT_EQ(header.syncId, 17);
  EXPECT_THAT(lines, ElementsAre());

  World world;
  auto* bus = Object::Create("game").Add<Component>().GetService<GameEventDispatcher>();
  std::string greeted;
  bus->AddListener<TestHello>([&](const TestHello& hello) { greeted = hello.Name; });
  EXPECT_TRUE(read.Dispatch(*bus));
  EXPECT_EQ(greeted, "Momo");
}

TEST_F(CommandConverterTest, CommandsInsideCommandsComeInEnvelopesAndGoBare) {
  const AnyCommand parcel = Read(
      R"({"command_type":"TestParcel","command_data":{"command_header":
          {"command_type":"TestHello","command_data":{"Times":4}}}})");
  ASSERT_TRUE(parcel.As<TestParcel>());
  EXPECT_EQ(parcel.As<TestParcel>()->command_header.As<TestHello>()->Times, 4);
  // The inner command is written without its command_type, so this text would not bring it back:
  // the next message shows that a command_header without a type stays empty while the parcel
  // itself is still made.
  EXPECT_EQ(parcel.ToJson(), R"({"command_header":{"Name":"nobody","Times":4}})");
  const AnyCommand empty =
      Read(R"({"command_type":"TestParcel","command_data":{"command_header":{"x":1}}})");
  EXPECT_FALSE(empty.As<TestParcel>()->command_header);
}

TEST_F(CommandConverterTest, WhatCannotBeReadIsSaidAndDropped) {
  const struct {
    const char* text;
    bool readable;
    // The beginnings of the expected log lines, in order.
    std::vector<const char*> lines;
  } cases[] = {
      {R"({"command_type":"TestHello"})",
       true,
       {"[CommandConverter] (CreateCommand) Caught exception"}},
      {R"({"command_type":"testhello","command_data":{}})",
       false,
       {"Found command_type header but did not find matching struct type with name: testhello",
        "invalid command is null:\n{"}},
      {R"({"command_type":"OperationResult","command_data":{}})",
       false,
       {"Found command_type header", "invalid command"}},
      {R"({"command_type":"ICommand","command_data":{}})",
       false,
       {"Found command_type header", "invalid command"}},
      {R"({"command_type":null,"command_data":{}})", false, {"invalid command is null:"}},
      {R"([1, 2])", false, {"invalid command is null:"}},
      {R"({"command_type":"TestHello","comm)", false, {"a message is no JSON", "invalid command"}},
  };
  for (const auto& each : cases) {
    EXPECT_EQ(bool(Read(each.text)), each.readable) << each.text;
    // Has to stop the test on a mismatch, since the loop below uses the same index for both lists.
    ASSERT_EQ(lines.size(), each.lines.size()) << each.text;
    for (size_t i = 0; i < lines.size(); ++i) EXPECT_THAT(lines[i], StartsWith(each.lines[i]));
  }
}

TEST_F(CommandConverterTest, HostileMessagesCostALogLine) {
  // Ten thousand levels would exhaust the stack of a reader that recursed without a limit.
  const std::string deep(10000, '['), deepObjects = [] {
    std::string text;
    for (int i = 0; i < 10000; ++i) text += R"({"command_header":)";
    return text;
  }();
  // Doubled braces are single ones to fmt, so match("17") ends in "command_data":17}.
  const auto match = [](std::string_view data) {
    return fmt::format(R"({{"command_type":"GameOverCommandV2","command_data":{}}})", data);
  };
  // A command still comes out where only a value inside command_data or syncId is of the wrong
  // type or size. Broken JSON, excessive depth, invalid UTF-8 or an unusable command_type yield
  // none.
  const struct {
    std::string text;
    bool readable;
  } cases[] = {
      {"", false},
      {std::string(1, '\0'), false},
      {deep, false},
      {deepObjects, false},
      {match(deep + std::string(10000, ']')), false},
      {R"({"command_type":{"command_type":"GameOverCommandV2"},"command_data":{}})", false},
      {R"({"command_type":"GameOverCommandV2; DROP TABLE","command_data":{}})", false},
      {match("{\"WinnerResult\":{\"PlayerName\":\"\xC3(\"}}"), false},
      {match("{\"WinnerResult\":{\"PlayerName\":\"\xED\xA0\x80\"}}"), false},
      {match("[]"), true},
      {match("17"), true},
      {match(R"({"WinnerResult":[],"LoserResult":"me"})"), true},
      {match(R"({"ChallengeId":-1})"), true},
      {match(R"({"ChallengeId":4294967296})"), true},
      {match(R"({"WinnerId":99999999999999999999999999})"), true},
      {match(R"({"JourneyNodeId":1e400})"), true},
      {match(R"({"WinnerResult":{"Tavos":1.5}})"), true},
      {match(R"({"WinnerResult":{"Missions":{"Daily":{"Goal":1}}}})"), true},
      {match(R"({"WinnerResult":{"EventMissions":[{"Start":"yesterday"}]}})"), true},
      {R"({"command_type":"GameOverCommandV2","command_data":{},"syncId":"all"})", true},
  };
  for (const auto& each : cases) {
    EXPECT_EQ(bool(Read(each.text)), each.readable) << each.text.substr(0, 200);
    EXPECT_THAT(lines, testing::Not(testing::IsEmpty())) << each.text.substr(0, 200);
    EXPECT_LT(lines.size(), 5u) << each.text.substr(0, 200);
  }

  const std::string whole = match(R"({"WinnerResult":{"PlayerName":"Ada \u00e9","Tavos":12}})");
  for (size_t size = 0; size < whole.size(); ++size) {
    EXPECT_FALSE(Read(whole.substr(0, size)));
    EXPECT_EQ(lines.size(), 2u);
  }
}
}  // namespace

/*
 * Turns commands into JSON envelopes and back and dispatches them to a listener, using two command
 * types registered for these tests alone. The fixture sends the log into `lines`, so a test can
 * check both the command that comes out and what was said on the way. `Read` empties that list
 * first, so the lines belong to the latest call.
 */
#include "net/CommandConverter.h"

#include "core/GameEventDispatcher.h"
#include "engine/Log.h"
#include "engine/reflect/Register.h"

struct TestHello : IImmediateCommand {
  std::string Name = "nobody";
  int Times = 1;
};
struct TestParcel : ICommand {
  AnyCommand command_header;
};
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
  // The sink holds a pointer to this fixture, so TearDown has to replace it; a later log line
  // would otherwise write into a dead vector.
  void SetUp() override {
    SetLogSink([this](LogLevel, std::string_view line) { lines.emplace_back(line); });
  }
  void TearDown() override { SetLogSink({}); }
  AnyCommand Read(std::string_view text) {
    lines.clear();
    return CommandConverter::UnmarshalCommand(text, header);
  }

  ServerOriginatingHeader header;
  std::vector<std::string> lines;
};

TEST_F(CommandConverterTest, WritesAndReadsEnvelopes) {
  const std::string text = CommandConverter::MarshalCommand(TestHello{.Name = "Momo"});
  EXPECT_EQ(text, R"({"command_type":"TestHello","command_data":{"Name":"Momo","Times":1}})");
  // Cuts off the closing brace and adds two fields beside the command's own; syncId 17 must end up
  // in `header`.
  const AnyCommand read = Read(text.substr(0, text.size() - 1) + R"(,"SessionId":3,"syncId":17})");
  ASSERT_TRUE(read.As<TestHello>());
  EXPECT_EQ(read.As<TestHello>()->Name, "Momo");
  EXPECT_EQ(read.As<TestParcel>(), nullptr);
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
  EXPECT_EQ(parcel.ToJson(), R"({"command_header":{"Name":"nobody","Times":4}})");
  // An object without a command_type leaves the inner command empty, while the parcel around it is
  // still read.
  const AnyCommand empty =
      Read(R"({"command_type":"TestParcel","command_data":{"command_header":{"x":1}}})");
  EXPECT_FALSE(empty.As<TestParcel>()->command_header);
}

TEST_F(CommandConverterTest, WhatCannotBeReadIsSaidAndDropped) {
  // A logged line is compared by its beginning only, but the number of lines must be exact. The
  // first case stays readable without its command_data: the exception is logged and a command
  // still comes out. "testhello" fails because names are matched by case.
  const struct {
    const char* text;
    bool readable;
    std::vector<const char*> lines;
  } cases[] = {
      {R"({"command_type":"TestHello"})", true, {"[CommandConverter] (CreateCommand) Caught exception"}},
      {R"({"command_type":"testhello","command_data":{}})", false,
       {"Found command_type header but did not find matching struct type with name: testhello",
        "invalid command is null:\n{"}},
      {R"({"command_type":"OperationResult","command_data":{}})", false,
       {"Found command_type header", "invalid command"}},
      {R"({"command_type":null,"command_data":{}})", false, {"invalid command is null:"}},
      {R"([1, 2])", false, {"invalid command is null:"}},
      {R"({"command_type":"TestHello","comm)", false, {"a message is no JSON", "invalid command"}},
  };
  for (const auto& each : cases) {
    EXPECT_EQ(bool(Read(each.text)), each.readable) << each.text;
    // Must be an ASSERT: the loop below uses one index for both lists.
    ASSERT_EQ(lines.size(), each.lines.size()) << each.text;
    for (size_t i = 0; i < lines.size(); ++i) EXPECT_THAT(lines[i], StartsWith(each.lines[i]));
  }
}
}  // namespace

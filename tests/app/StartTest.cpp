// The start as `./play` has it: a client with a window, and the server as a process of its own.
// What the player sees and does on the way is in the flows.

#include <fcntl.h>
#include <netinet/in.h>
#include <spawn.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <cstdlib>

#include "app/Client.h"
#include "core/scenes/TrailerPlaying.h"
#include "core/settings/Settings.h"
#include "core/state/AppState.h"
#include "core/state/StateKeys.h"
#include "engine/Log.h"
#include "engine/device/Files.h"
#include "tests/engine/Waiting.h"
#include "tests/engine/ui/Finger.h"
#include "tests/harness/Game.h"
#include "tests/harness/Sight.h"

// Passed on to posix_spawn, so the server inherits what the fixture has set. POSIX leaves this
// declaration to the program.
extern char** environ;

namespace {
namespace fs = std::filesystem;

// Binding to port 0 makes the system choose a free one, which getsockname then reads back. The
// socket is closed again so that the server can bind the number itself.
uint16_t FreePort() {
  const int socket = ::socket(AF_INET, SOCK_STREAM, 0);
  sockaddr_in address{
      .sin_family = AF_INET, .sin_port = 0, .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
  socklen_t size = sizeof(address);
  ::bind(socket, reinterpret_cast<sockaddr*>(&address), size);
  ::getsockname(socket, reinterpret_cast<sockaddr*>(&address), &size);
  ::close(socket);
  // The port is stored with its high byte first. Without the conversion, 8080 would read as 36895
  // on a little-endian machine.
  return ntohs(address.sin_port);
}

/// The server as `./play` starts it: it listens before the game opens.
class ServerProcess {
 public:
  ServerProcess(uint16_t port, const fs::path& log) {
    // The server's program is expected next to the test's own, wherever the test is started from.
    const std::string program = fs::read_symlink("/proc/self/exe").parent_path() / "server";
    std::string number = std::to_string(port);
    char* words[] = {const_cast<char*>(program.c_str()), const_cast<char*>("--port"), number.data(),
                     nullptr};
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_addopen(&actions, 1, log.c_str(), O_WRONLY | O_CREAT | O_APPEND, 0600);
    // Errors follow the output into the log. This has to come after the file is opened as 1, since
    // it copies what 1 is at that time.
    posix_spawn_file_actions_adddup2(&actions, 1, 2);
    EXPECT_EQ(posix_spawn(&_process, program.c_str(), &actions, nullptr, words, environ), 0)
        << program;
    posix_spawn_file_actions_destroy(&actions);
    // The log may not exist at first, which counts as empty. Returning before this line appears
    // would let a client knock too early.
    const auto listens = [&] {
      return ReadWholeFile(log).value_or("").find("clients can connect") != std::string::npos;
    };
    EXPECT_TRUE(WaitUntil(listens));
  }
  // Waiting after the kill removes the ended process from the system's table; otherwise it would
  // stay there until the test program ends.
  ~ServerProcess() {
    ::kill(_process, SIGKILL);
    ::waitpid(_process, nullptr, 0);
  }

 private:
  pid_t _process = 0;
};

class StartTest : public testing::Test {
 protected:
  // The environment and the address are set before a test makes a server or client. Preferences go
  // to a folder of the test's own, not to the user's.
  StartTest() {
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    setenv("ALSOFT_DRIVERS", "null", 1);
    setenv("XDG_DATA_HOME", folder.path.c_str(), 1);
    Settings::Current().ProdServerUrl = fmt::format("ws://localhost:{}", port);
    SetLogSink([this](LogLevel level, std::string_view line) {
      if (level == LogLevel::Error) faults.emplace_back(line);
      log += std::string(line) + "\n";
    });
  }
  // The sink writes to members of this object, so it is taken away before they are gone. The log
  // is printed only when a test has failed.
  ~StartTest() override {
    SetLogSink({});
    unsetenv("XDG_DATA_HOME");
    Settings::Current() = settings;
    if (HasFailure()) fmt::print("{}", log);
  }

  TestFolder folder;
  // Copied before the constructor's body changes the address, because members are initialized
  // first. The destructor puts it back, as the settings are shared by the whole process.
  const Settings settings = Settings::Current();
  const uint16_t port = FreePort();
  std::vector<std::string> faults;
  std::string log;
};

TEST_F(StartTest, ALaterStartGoesStraightToTheMainMenu) {
  {
    // Leaves the preferences as an earlier start would. The block ends this device before the
    // client opens its own.
    Device before;
    PrefsExtended::SetBool(StateKeys::kHasSeenTrailer, true);
    before.preferences.Flush();
  }
  const ServerProcess server(port, folder.path / "server.log");
  EXPECT_EQ(Client({.size = {360, 720}, .times = true}).Run(), 0) << "it ends at the main menu";
  EXPECT_FALSE(TrailerPlaying);
  EXPECT_THAT(faults, testing::IsEmpty());
}

// The line of all other stories lies within the process: it doesn't compress, nor break by itself.
TEST_F(StartTest, TheLineHoldsWhileAPlayerLooksAround) {
  const ServerProcess server(port, folder.path / "server.log");
  Client client({.seasoned = true, .windowless = true});
  World& world = client.GetWorld();
  Finger finger(world);
  for (const char* target :
       {"Contacts", "PendingTab", "Marmalade", "ScreenPlayerStatsInspector > Close",
        "ScreenContactsList > Close", "ShopTab", "CollectionTab", "HomeTab"}) {
    std::optional<Vec2> place, before;
    const bool isReached = WaitUntil([&] {
      std::this_thread::sleep_for(std::chrono::milliseconds(16));  // as the server's time passes
      client.Frame(Finger::frame);
      // Holds still means the same place in two frames running: after nothing, (5,9), (5,7), (5,7)
      // the fourth frame counts. A tap on something still sliding could miss it.
      before = std::exchange(place, harness::Sight(world).Reach(target).pixel);
      return place && place == before;
    });
    ASSERT_TRUE(isReached) << target;
    finger.Press(*place);
    finger.Release();
  }
  EXPECT_THAT(log, testing::Not(testing::HasSubstr("Socket error")));
}

TEST(FirstStart, ShowsTheTrailerOnce) {
  harness::Game game;
  harness::Phone& phone = game.InHand();
  phone.Wipe();
  phone.Start();
  phone.See("Skip");
  EXPECT_TRUE(TrailerPlaying);
  EXPECT_THAT(ReadWholeFile(phone.GetDevice().folder / "preferences").value_or(""),
              testing::HasSubstr("HasSeenTrailer"))
      << "a start that is broken off shows the trailer again";
  game.Play(0.3);
  EXPECT_FALSE(phone.Sees("Logo")) << "the name comes last";
  phone.See("Logo");
  phone.Tap("Skip");
  EXPECT_FALSE(TrailerPlaying);
  phone.ArriveIn("MainMenuMapScene");

  phone.Start();
  // The second start has the preference of the first, so two seconds pass without a trailer.
  EXPECT_FALSE(game.PlayUntil([] { return TrailerPlaying; }, 2));
}

TEST_F(StartTest, WithoutItsContentTheGameSaysSoAndEnds) {
  fs::create_directories(folder.path / "empty");
  EXPECT_EQ(Client({.content = folder.path / "empty", .size = {270, 540}}).Run(), 1);
  EXPECT_THAT(faults, testing::Contains(testing::HasSubstr("missing or damaged")));
}
}  // namespace

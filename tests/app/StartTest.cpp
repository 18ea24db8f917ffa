// The whole game as a player starts it: a client on a screen that nobody sees, fingers on it, and
// the game server of this machine.

#include <fcntl.h>
#include <netinet/in.h>
#include <spawn.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <cstdlib>

#include "app/Client.h"
#include "core/scenes/SceneLoader.h"
#include "core/scenes/TrailerPlaying.h"
#include "core/settings/Settings.h"
#include "engine/Log.h"
#include "engine/device/Files.h"
#include "engine/draw/Renderer.h"
#include "server/GameServer.h"
#include "tests/engine/Waiting.h"
#include "tests/engine/ui/Finger.h"
#include "tests/engine/ui/Seen.h"
#include "ui/loading/LoadingScreen.h"

extern char** environ;

namespace {
namespace fs = std::filesystem;

uint16_t FreePort() {
  const int socket = ::socket(AF_INET, SOCK_STREAM, 0);
  sockaddr_in address{
      .sin_family = AF_INET, .sin_port = 0, .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
  socklen_t size = sizeof(address);
  ::bind(socket, reinterpret_cast<sockaddr*>(&address), size);
  ::getsockname(socket, reinterpret_cast<sockaddr*>(&address), &size);
  ::close(socket);
  return ntohs(address.sin_port);
}

/// The server as `./play` starts it.
class ServerProcess {
 public:
  ServerProcess(uint16_t port, const fs::path& log) {
    const std::string program = fs::read_symlink("/proc/self/exe").parent_path() / "server";
    std::string number = std::to_string(port);
    char* words[] = {const_cast<char*>(program.c_str()), const_cast<char*>("--port"), number.data(),
                     nullptr};
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_addopen(&actions, 1, log.c_str(), O_WRONLY | O_CREAT | O_APPEND, 0600);
    posix_spawn_file_actions_adddup2(&actions, 1, 2);
    EXPECT_EQ(posix_spawn(&_process, program.c_str(), &actions, nullptr, words, environ), 0)
        << program;
    posix_spawn_file_actions_destroy(&actions);
  }
  ~ServerProcess() {
    ::kill(_process, SIGKILL);
    ::waitpid(_process, nullptr, 0);
  }

 private:
  pid_t _process = 0;
};

class StartTest : public testing::Test {
 protected:
  StartTest() {
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    setenv("ALSOFT_DRIVERS", "null", 1);
    setenv("XDG_DATA_HOME", folder.path.c_str(), 1);
    Settings::Current().DevServerUrl = fmt::format("ws://localhost:{}", port);
    SetLogSink([this](LogLevel level, std::string_view line) {
      if (level == LogLevel::Error) faults.emplace_back(line);
      log += std::string(line) + "\n";
    });
  }
  ~StartTest() override {
    Quit();
    TrailerPlaying = false;
    SetLogSink({});
    unsetenv("XDG_DATA_HOME");
    Settings::Current() = settings;
    if (HasFailure()) fmt::print("{}", log);
  }

  void Start() {
    client = std::make_unique<Client>(Options{.size = {360, 720}, .development = true});
    last = Clock::now();
    ASSERT_TRUE(Until([this] { return client->IsOpen(); }));
  }
  void Quit() {
    if (client) client->GetWorld().Quit();
    client = nullptr;
  }

  bool Until(const std::function<bool()>& happened, Seconds longest = 60) {
    for (const auto end = Clock::now() + std::chrono::duration<double>(longest); !happened();) {
      if (Clock::now() > end) return false;
      Frame();
    }
    return true;
  }
  void Play(Seconds length) {
    const Seconds end = client->GetWorld().Time().realNow + length;
    Until([&] { return client->GetWorld().Time().realNow >= end; });
  }
  void Frame() {
    const Clock::time_point now = Clock::now();
    client->Frame(
        std::min(std::chrono::duration<double>(now - std::exchange(last, now)).count(), 0.25));
  }

  Object* Seen(std::string_view name) {
    for (Object* root : client->GetWorld().Roots()) {
      if (Object* found = FindSeen(*root, name)) return found;
    }
    return nullptr;
  }
  std::string TextOf(std::string_view name) { return ReadText(Seen(name)); }
  bool SeeNotice(const std::string& title) {
    const bool seen = Until([&] { return TextOf("HeaderText") == title; });
    Play(0.5);
    return seen;
  }
  bool ArriveAt(const char* screen) {
    const bool arrived = Until([&] { return Seen(screen) && !LoadingScreen::IsActive(); });
    Play(0.5);
    return arrived;
  }
  void Tap(std::string_view name) {
    Finger finger(client->GetWorld());
    finger.Tap(name);
    Play(0.5);
  }
  /// Into build/pictures, for people to look at.
  void Save(const std::string& name) {
    fs::create_directories("build/pictures");
    const std::vector<uint8_t> png = EncodePng(client->GetRenderer().ReadPixels());
    std::string error;
    EXPECT_TRUE(ReplaceFile("build/pictures/" + name + ".png",
                            {reinterpret_cast<const char*>(png.data()), png.size()}, error))
        << error;
  }

  using Clock = std::chrono::steady_clock;
  TestFolder folder;
  const Settings settings = Settings::Current();
  const uint16_t port = FreePort();
  std::vector<std::string> faults;
  std::string log;
  std::unique_ptr<Client> client;
  Clock::time_point last;
};

TEST_F(StartTest, FromTheFirstFrameToTheMainMenuAndBack) {
  const ServerProcess server(port, folder.path / "server.log");
  Start();
  ASSERT_TRUE(Until([this] { return Seen("Skip") != nullptr; }));
  EXPECT_TRUE(TrailerPlaying);
  Play(0.3);
  EXPECT_EQ(Seen("Logo")->GetRect().Scale().x, 0) << "the name comes last";
  Play(4.3);
  Save("1 trailer");
  Tap("Skip");
  EXPECT_FALSE(TrailerPlaying);
  if (LoadingScreen::IsActive()) Save("2 loading");
  ASSERT_TRUE(ArriveAt("Home"));
  Save("3 main menu");

  for (const char* page : {"Shop", "Collection", "Events", "Ranks"}) {
    Tap(std::string(page) + "Tab");
    EXPECT_TRUE(Seen(page));
    Save(fmt::format("4 {}", page));
  }
  Tap("HomeTab");

  Tap("Settings");
  ASSERT_TRUE(Until([this] { return Seen("LinkGoogle") != nullptr; }));
  Play(0.5);
  Save("5 account of a guest");
  Tap("LinkGoogle");
  ASSERT_TRUE(Until([this] { return Seen("First") != nullptr; }));
  Play(0.5);
  Save("6 choice of an account");
  Tap("First");
  ASSERT_TRUE(SeeNotice("Linking Successful"));
  Save("7 notice");
  Tap("Great!");
  Play(0.5);

  Tap("Settings");
  ASSERT_TRUE(Until([this] { return Seen("LogOut") != nullptr; }));
  Play(0.5);
  Save("8 linked account");
  Tap("LogOut");
  ASSERT_TRUE(SeeNotice("Log Out?"));
  Tap("Log Out");
  ASSERT_TRUE(ArriveAt("PlayAsGuest"));
  Save("9 login");
  Tap("Options");
  Save("10 server selection");
  Tap("Options");
  Tap("PlayAsGuest");
  ASSERT_TRUE(ArriveAt("Home"));
  Quit();

  // The second start has nothing to tell.
  EXPECT_EQ(Client({.size = {360, 720}, .times = true, .development = true}).Run(), 0)
      << "it ends at the main menu";
  EXPECT_FALSE(TrailerPlaying);
  EXPECT_THAT(faults, testing::IsEmpty());
}

TEST_F(StartTest, WhateverGoesWrongThePlayerIsToldAndGetsThere) {
  Start();
  ASSERT_TRUE(Until([] { return TrailerPlaying; }));
  EXPECT_THAT(ReadWholeFile(Device::Current().folder / "preferences").value_or(""),
              testing::HasSubstr("HasSeenTrailer"))
      << "a start that is broken off shows the trailer again";
  Tap("Skip");

  Device::Current().assumedReachability = Reachability::None;
  ASSERT_TRUE(SeeNotice("No Internet Connection!"));
  Save("11 no internet");
  Tap("OK");
  Device::Current().assumedReachability = Reachability::LocalNetwork;

  ASSERT_TRUE(Until([this] { return Seen("Retry") != nullptr; })) << "there is no server";
  Play(0.5);
  Save("12 no server");
  Tap("Retry");

  server::GameServer server({.port = port});
  server.refusal = "The city is closed for cleaning.";
  ASSERT_TRUE(Until([this] { return log.find("closed for cleaning") != std::string::npos; }));
  ASSERT_TRUE(Until([this] { return Seen("Retry") != nullptr; })) << "the server refuses";
  Play(0.5);
  server.refusal.clear();
  Tap("Retry");
  ASSERT_TRUE(ArriveAt("Home"));
}

TEST_F(StartTest, WithoutItsContentTheGameSaysSoAndEnds) {
  fs::create_directories(folder.path / "empty");
  EXPECT_EQ(Client({.content = folder.path / "empty", .size = {270, 540}}).Run(), 1);
  EXPECT_THAT(faults, testing::Contains(testing::HasSubstr("missing or damaged")));
}
}  // namespace

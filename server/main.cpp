/*
 * Starts the game server with the options of the command line and runs it until an exception ends
 * it. main reads the options, opens the device, logs the faults in the data and builds the server;
 * after that its loop waits for the main thread's work and does it. Wrong options print the help,
 * an exception is logged, and both end with 1.
 */
#include <cstring>

#include "engine/Log.h"
#include "engine/device/Device.h"
#include "server/DataCheck.h"
#include "server/GameServer.h"

namespace {
constexpr const char* kHelp = R"(The game server of this machine. Run it in the repository's folder.

  --port N         instead of 9001
  --keep FILE      keeps the players there, over restarts
  --newcomers      players start with the tutorial
  --development    cheats, impersonation and the editors are honoured
  --data FOLDER    instead of server/data
  --content FOLDER instead of build/content
)";

bool ReadOptions(int count, char** words, server::GameServer::Options& options) {
  for (int i = 1; i < count; ++i) {
    const std::string_view word = words[i];
    // These two stand alone. Any other word takes the next one as its value, so an unknown word,
    // or one with nothing after it, fails.
    if (word == "--newcomers" || word == "--development") {
      (word == "--newcomers" ? options.newcomers : options.development) = true;
      continue;
    }
    const char* value = i + 1 < count ? words[++i] : nullptr;
    if (!value) return false;
    if (word == "--port") {
      options.port = uint16_t(std::atoi(value));
    } else if (word == "--keep") {
      options.state = value;
    } else if (word == "--data") {
      options.data = value;
    } else if (word == "--content") {
      options.content = value;
    } else {
      return false;
    }
  }
  return true;
}
}  // namespace

int main(int count, char** words) {
  server::GameServer::Options options{.port = 9001, .keepsMessages = false};
  if (!ReadOptions(count, words, options)) {
    fmt::print(stderr, "{}", kHelp);
    return 1;
  }
  try {
    // Sign-in tokens are checked with the key in the client's folder: this opens the same device.
    Device device;
    // Faults don't stop the start: each is logged, and the server is built all the same.
    for (const std::string& fault : server::FaultsInData(options.data)) LogError("{}", fault);
    server::GameServer server(options);
    LogInfo("server: clients can connect to {}", server.Url());
    while (true) {
      MainThread::Wait();
      MainThread::Run();
    }
  } catch (const std::exception& error) {
    LogError("server: {}", error.what());
    return 1;
  }
}

#include <benchmark/benchmark.h>
#include <malloc.h>

#include <thread>

#include "core/settings/Settings.h"
#include "data/DatabaseLoader.h"
#include "engine/ThreadTime.h"
#include "engine/device/Device.h"
#include "net/Ask.h"
#include "net/NetworkedConnection.h"
#include "net/playback/CommandScheduler.h"
#include "protocol/lobby/TrainingConfig.h"
#include "protocol/match/Turns.h"
#include "server/GameServer.h"

namespace {
/// A client that is connected to a server of its own.
class Online {
 public:
  Online() {
    MainThread::Claim();
    device.assumedReachability = Reachability::LocalNetwork;
    device.identity->SignInAnonymously();
    Settings::Current().DevServerUrl = server.Url();
    while (!connection.IsConnected()) world.Step(0.001);
  }

  std::filesystem::path folder =
      std::filesystem::temp_directory_path() / fmt::format("bench-{}", getpid());
  Device device{{.folder = folder}};
  World world;
  Component& view = Object::Create("game").Add<Component>();
  server::GameServer server{{}};
  NetworkedConnection& connection = *view.GetService<NetworkedConnection>();
  ~Online() { std::filesystem::remove_all(folder); }
};

/// The server plays a match as fast as it can: socket, codec, command queue, event bus.
void PlayMatchCommands(benchmark::State& state) {
  SetLogSink([](LogLevel, std::string_view) {});
  {
    Online game;
    constexpr int kCommands = 10'000;
    int heard = 0, wrong = 0;
    game.view.GetService<GameEventDispatcher>()->AddListener<SetRoundNumCommand>(
        [&](const SetRoundNumCommand& command) { wrong += command.value != heard++; });
    std::vector<size_t> memory;
    for (auto _ : state) {
      heard = 0;
      for (int i = 0; i < kCommands; ++i)
        game.server.LatestPlayer()->Play(SetRoundNumCommand{.value = i});
      while (heard < kCommands) game.world.Step(0.001);
      state.PauseTiming();
      game.server.LatestPlayer()->EndMatch();
      CommandScheduler::ClearCommandSession();
      memory.push_back(mallinfo2().uordblks);
      state.ResumeTiming();
    }
    if (wrong) state.SkipWithError("out of order");
    state.SetItemsProcessed(state.iterations() * kCommands);
    state.counters["grownKB"] =
        double(int64_t(memory.back()) - int64_t(memory[memory.size() / 2])) / 1024;
  }
  SetLogSink({});
}
BENCHMARK(PlayMatchCommands)->Unit(benchmark::kMillisecond)->MinTime(2)->UseRealTime();

/// Frames at 60 a second from a request to its answer's handler.
void AskTheServer(benchmark::State& state) {
  SetLogSink([](LogLevel, std::string_view) {});
  {
    Online game;
    int64_t frames = 0;
    for (auto _ : state) {
      const auto answer = Ask<GetTrainingConfigResponse>(game.view, GetTrainingConfigRequest{});
      while (!answer.Ended()) {
        std::this_thread::sleep_for(std::chrono::microseconds(16'667));
        game.world.Step(1 / 60.0);
        ++frames;
      }
    }
    state.counters["frames"] = double(frames) / double(state.iterations());
  }
  SetLogSink({});
}
/// All that the data services ask for at the start: the server's answers, their way, and what the
/// services make of them. `longest` is the longest frame, in ms, with the server's work in it.
void LoadAllData(benchmark::State& state) {
  SetLogSink([](LogLevel, std::string_view) {});
  {
    Online game;
    auto* loader = game.view.GetService<DatabaseLoader>();
    Seconds longest = 0;
    for (auto _ : state) {
      loader->RequestDatabases();
      while (loader->DatabasesLoading()) {
        const Seconds begin = ThreadTime();
        game.world.Step(0.001);
        longest = std::max(longest, ThreadTime() - begin);
      }
    }
    state.counters["longest"] = longest * 1000;
  }
  SetLogSink({});
}
BENCHMARK(LoadAllData)->Unit(benchmark::kMillisecond)->MinTime(1);

BENCHMARK(AskTheServer)->Unit(benchmark::kMillisecond)->Iterations(60)->UseRealTime();
}  // namespace

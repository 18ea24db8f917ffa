#include "tests/harness/Meter.h"

#include <GLES3/gl3.h>
#include <unistd.h>

#include <ctime>
#include <fstream>

#include "tests/harness/Game.h"
#include "tests/harness/Photographer.h"

namespace harness {
namespace {
double ResidentMegabytes() {
  double all = 0, resident = 0;
  std::ifstream("/proc/self/statm") >> all >> resident;
  return resident * double(sysconf(_SC_PAGESIZE)) / 1e6;
}
}  // namespace

Meter::Meter(Game& game) : _game(game) {
  game.Watch([this, frame = 0]() mutable {
    if (frame++ % _game.options.drawsEvery == 0 && _game.InHand().IsRunning()) {
      _longest = std::max(_longest, DrawFrame().waited);
    }
    return true;
  });
  fmt::print("{:32} {:>9} {:>10} {:>15} {:>9}\n", "screen", "frame", "computed", "longest before",
             "memory");
}

Meter::Cost Meter::DrawFrame() {
  const auto begin = std::chrono::steady_clock::now();
  const std::clock_t computed = std::clock();
  if (_game.GetPhotographer().Draw()) glFinish();
  const std::chrono::duration<double> waited = std::chrono::steady_clock::now() - begin;
  const Seconds work = _game.InHand().FrameWork();
  return {work + waited.count(), work + double(std::clock() - computed) / CLOCKS_PER_SEC};
}

void Meter::Tell(const std::string& screen) {
  std::array<Cost, 5> costs;
  for (Cost& cost : costs) cost = DrawFrame();
  std::ranges::sort(costs, {}, &Cost::waited);
  const Cost usual = costs[costs.size() / 2];
  if (usual.waited > _worst.waited) {
    _worst = usual;
    _worstScreen = screen;
  }
  const double memory = ResidentMegabytes();
  _mostMemory = std::max(_mostMemory, memory);
  fmt::print("{:32} {:6.1f} ms {:7.1f} ms {:12.1f} ms {:6.0f} MB\n", screen, usual.waited * 1000,
             usual.computed * 1000, std::exchange(_longest, 0) * 1000, memory);
}

void Meter::Sum() {
  const double memory = ResidentMegabytes();
  const double before = std::exchange(_memoryAtSum, memory);
  _mostMemory = std::max(_mostMemory, memory);
  fmt::print("costliest screen: {}, {:.1f} ms ({:.1f} ms computed)\n", _worstScreen,
             _worst.waited * 1000, _worst.computed * 1000);
  fmt::print("memory: {:.0f} MB now{}, {:.0f} MB at most\n", memory,
             before > 0 ? fmt::format(" ({:+.1f} %)", (memory / before - 1) * 100) : "",
             _mostMemory);
}

}  // namespace harness

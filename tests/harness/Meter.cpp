/*
 * Measures what frames cost in time and memory, and prints it as a table. A watcher draws now and
 * then while the game plays and keeps the longest times; `Tell` prints them in the row of a
 * screen, beside a fresh measurement, and starts them anew. `Sum` closes with the extremes of all
 * rows. The watcher holds `this` and never ends by itself, so the meter must live as long as the
 * game calls it.
 */
#include "tests/harness/Meter.h"

#include <GLES3/gl3.h>
#include <malloc.h>
#include <unistd.h>

#include <ctime>
#include <fstream>

#include "engine/ThreadTime.h"
#include "tests/harness/Game.h"
#include "tests/harness/Photographer.h"

namespace harness {
namespace {
double ResidentMegabytes() {
  double all = 0, resident = 0;
  // The file counts in pages, and its second number is the resident part: 10,000 pages of 4,096
  // bytes are 41 MB.
  std::ifstream("/proc/self/statm") >> all >> resident;
  return resident * double(sysconf(_SC_PAGESIZE)) / 1e6;
}
}  // namespace

Meter::Meter(Game& game) : _game(game) {
  game.Watch([this, frame = 0]() mutable {
    _longestWork = std::max(_longestWork, _game.InHand().FrameWork());
    // `drawsEvery` must not be 0 here; the game starts the meter only if it is more.
    if (frame++ % _game.options.drawsEvery == 0 && _game.InHand().IsRunning()) {
      _longest = std::max(_longest, DrawFrame().waited);
    }
    return true;
  });
  fmt::print("{:28} {:>9} {:>10} {:>12} {:>15} {:>12} {:>9}\n", "screen", "frame", "computed",
             "main thread", "longest before", "longest work", "memory");
}

Meter::Cost Meter::DrawFrame() {
  const auto begin = std::chrono::steady_clock::now();
  const std::clock_t computed = std::clock();
  const Seconds alone = ThreadTime();
  // Drawing only hands commands over; `glFinish` waits until they are carried out, so that their
  // time is counted.
  if (_game.GetPhotographer().Draw()) glFinish();
  const std::chrono::duration<double> waited = std::chrono::steady_clock::now() - begin;
  const Seconds work = _game.InHand().FrameWork();
  // The three are time that passed, processor time of all threads, and that of this thread. Two
  // threads busy for 5 ms side by side add 10 ms to `computed` but only 5 to `waited`.
  return {work + waited.count(), work + double(std::clock() - computed) / CLOCKS_PER_SEC,
          work + ThreadTime() - alone};
}

void Meter::Tell(const std::string& screen) {
  // This first drawing isn't timed, so what only it has to do doesn't count.
  _game.GetPhotographer().Draw(true);
  std::array<Cost, 5> costs;
  for (Cost& cost : costs) cost = DrawFrame();
  Cost usual;
  for (Seconds Cost::*each : {&Cost::waited, &Cost::computed, &Cost::alone}) {
    // Sorted anew for each measure, so the middle one of five is its median: 4, 4, 5, 5 and 30 ms
    // give 5. The three values may come from different frames.
    std::ranges::sort(costs, {}, each);
    usual.*each = costs[costs.size() / 2].*each;
  }
  if (usual.computed > _worst.computed) {
    _worst = usual;
    _worstScreen = screen;
  }
  _slowest = std::max(_slowest, usual.waited);
  const double memory = ResidentMegabytes();
  _mostMemory = std::max(_mostMemory, memory);
  fmt::print("{:28} {:6.1f} ms {:7.1f} ms {:9.1f} ms {:12.1f} ms {:9.1f} ms {:6.0f} MB\n", screen,
             usual.waited * 1000, usual.computed * 1000, usual.alone * 1000,
             std::exchange(_longest, 0) * 1000, std::exchange(_longestWork, 0) * 1000, memory);
  std::fflush(stdout);
}

void Meter::Sum() {
  // The last frame that was drawn may be of a scene that has gone, and keeps its pictures.
  for (int i = 0; i < 3; ++i) {
    _game.Play(0.5);
    if (_game.GetPhotographer().Draw(true)) glFinish();
  }
  const double memory = ResidentMegabytes();
  // A later sum tells the change since the one before: 110 MB after 100 MB is +10.0 %.
  const double before = std::exchange(_memoryAtSum, memory);
  _mostMemory = std::max(_mostMemory, memory);
  fmt::print("slowest frame at a picture: {:.1f} ms; most computed: {:.1f} ms, for {}\n",
             _slowest * 1000, _worst.computed * 1000, _worstScreen);
  fmt::print("memory: {:.0f} MB now{}, {:.0f} MB at most\n", memory,
             before > 0 ? fmt::format(" ({:+.1f} %)", (memory / before - 1) * 100) : "",
             _mostMemory);
  const struct mallinfo2 heap = mallinfo2();
  fmt::print("allocated: {:.1f} MB in the heap, {:.1f} MB in large blocks\n",
             double(heap.uordblks) / 1e6, double(heap.hblkhd) / 1e6);
}

}  // namespace harness

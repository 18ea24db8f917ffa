// No frame of a fling through the skins may cost more than 8 ms of own work, and ten times the
// skins must take neither more cells nor more time.
#include <benchmark/benchmark.h>

#include "bench/EmptyCells.h"
#include "collection/skins/CosmeticsCollectionScreen.h"
#include "core/GameEventDispatcher.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "protocol/collection/CosmeticCommands.h"
#include "tests/harness/Game.h"
#include "ui/kit/scrolling/SmartScrollRect.h"

namespace {
/// The player owns every skin, this many times.
void OwnAllSkins(harness::Phone& phone, int times) {
  auto& skins = phone.Service<CosmeticDatabaseService>();
  GetAllCardCosmeticsResponse all;
  all.Cosmetics = skins.Cosmetics();
  for (auto& [card, ofCard] : all.Cosmetics->PlayerCardCosmetics) {
    // The list is emptied and its old content walked through as a separate value, since adding to
    // the list that is being walked through would invalidate the loop.
    for (CosmeticPlayerInfo skin : std::exchange(ofCard, {})) {
      skin.IsUnlocked = true;
      // Each copy gets an id of its own: with three copies, skin 7 becomes 7, 100007 and 200007.
      // The check for empty cells below tells them apart by it.
      for (int copy = 0; copy < times; ++copy, skin.Record.CosmeticId += 100000) {
        ofCard.push_back(skin);
      }
    }
  }
  skins.DispatchEvent(all);
}

void FlingThroughSkins(benchmark::State& state) {
  harness::Game game;
  harness::Phone& phone = game.Begin();
  OwnAllSkins(phone, int(state.range(0)));
  phone.Tap("CollectionTab");
  phone.Tap("SkinsToggle");
  game.Play(1);
  auto& grid = *phone.See("WardrobeLayer > Skins").Get<SmartScrollRect>();
  float speed = 6000;
  Seconds slowest = 0;
  int empty = 0;
  const auto& entries = grid.FindAbove<CosmeticsCollectionScreen>()->Entries();
  for (auto _ : state) {
    const float place = grid.NormalizedPosition().y;
    // Turns round at either end: at 0 the speed becomes -6000, at 1 it becomes 6000. The sign
    // comes from the place and isn't just flipped, so a second frame at the same end doesn't turn
    // it back.
    if (place <= 0 || place >= 1) speed = std::copysign(speed, place - 0.5f);
    // Set anew before each frame, so that the fling doesn't die down during the run.
    grid.SetVelocity({0, speed});
    game.Frame();
    slowest = std::max(slowest, phone.FrameWork());
    // Looking through the cells is the benchmark's work, not the game's.
    state.PauseTiming();
    empty += EmptyCells<WardrobeCell>(grid, int(entries.size()), [&](auto& cell, int index) {
      return cell.Shown().Skin.Record.CosmeticId == entries[size_t(index)].Skin.Record.CosmeticId;
    });
    state.ResumeTiming();
  }
  state.counters["slowest ms"] = slowest * 1000;
  state.counters["empty cells"] = empty;
  // Counted at the end, to compare the run with one copy of each skin against the run with ten.
  state.counters["cells"] = double(grid.GetObject().FindAll<WardrobeCell>().size());
}
BENCHMARK(FlingThroughSkins)->Arg(1)->Arg(10)->Iterations(600)->Unit(benchmark::kMillisecond);
}  // namespace

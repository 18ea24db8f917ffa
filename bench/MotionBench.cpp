#include <benchmark/benchmark.h>

#include "engine/motion/Tween.h"
#include "engine/scene/World.h"

/// A frame in which many things move at once: what the tweens alone cost, layout and drawing aside.
static void RunningTweens(benchmark::State& state) {
  World world;
  Object& screen = Object::Create("screen");
  for (int i = 0; i < state.range(0); ++i) {
    Rect& rect = Object::Create("coin", &screen).GetRect();
    switch (i % 4) {
      case 0: MoveTo(rect, {100, 50}, 2).Loops(Forever, Loop::Yoyo); break;
      case 1: ScaleTo(rect, 1.2f, 1).Ease(Ease::OutBack).Loops(Forever, Loop::Yoyo); break;
      case 2: SpinTo(rect, -360, 1).Loops(Forever); break;
      default:
        Sequence(&rect).Append(MoveTo(rect, {9, 9}, 1)).Join(ScaleTo(rect, 2, 1)).Loops(Forever);
    }
  }
  world.Step(0.016);
  for (auto _ : state) world.Step(0.016);
}
BENCHMARK(RunningTweens)->Arg(1000)->Unit(benchmark::kMicrosecond);

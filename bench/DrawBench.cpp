/*
 * Measures how long a frame's drawing takes, and how much memory it asks for, in three cases:
 * everything has moved, the same things are recorded again, or the last recording is simply drawn
 * once more. Record fills the canvas and Draw passes it to a null renderer. Each benchmark records
 * and draws once before it counts, so that what only the first frame allocates is left out.
 */
#include <benchmark/benchmark.h>

#include "bench/Allocations.h"
#include "engine/draw/Renderer.h"

namespace {
/// A full screen: 400 pictures from 6 atlases and 150 texts of 12 glyphs, one on top of the other
/// in mixed order. Measured up to where the graphics driver takes over.
struct Screen {
  Screen() {
    std::vector<std::shared_ptr<Texture>> atlases;
    for (int i = 0; i < 6; ++i) atlases.push_back(Texture::Create(Pixels(4, 4), "atlas"));
    const auto glyphs = Texture::Create(Pixels(4, 4, Pixels::Kind::Distance), "glyphs");
    for (int i = 0; i < 550; ++i) {
      auto mesh = std::make_shared<Mesh>();
      // Three of every 11 are texts: 550 / 11 * 3 = 150 texts, which leaves 400 pictures.
      const bool text = i % 11 < 3;
      for (int quad = 0; quad < (text ? 12 : 1); ++quad)
        mesh->AddPicture(text ? glyphs : atlases[size_t(i) % 6], {quad * 10.f, 0, 10, 10},
                         {0, 0, 1, 1});
      graphics.push_back(std::move(mesh));
    }
  }

  // `time` only shifts the graphics sideways, so the same value records the same picture again.
  void Record(float time) {
    canvas.Begin();
    for (size_t i = 0; i < graphics.size(); ++i)
      canvas.Add(graphics[i], Affine::Move({float(i) + time, float(i)}), Color{}.WithAlpha(0.9f));
    canvas.End();
  }

  void Draw() {
    renderer->BeginFrame({1080, 2160}, {});
    renderer->Draw(canvas, {});
    renderer->EndFrame();
  }

  std::unique_ptr<Renderer> renderer = Renderer::CreateNull();
  std::vector<std::shared_ptr<Mesh>> graphics;
  Canvas canvas;
};

// The runs are those of the renderer's latest statistics, the allocations an average per frame.
// The caller takes the difference before this adds its counters, so their own memory isn't
// counted.
void Report(benchmark::State& state, const Screen& screen, size_t allocations) {
  state.counters["runs"] = screen.renderer->Stats().runs;
  state.counters["allocations"] = double(allocations) / double(state.iterations());
}

void DrawEverythingMoves(benchmark::State& state) {
  Screen screen;
  float time = 0;
  screen.Record(time);
  screen.Draw();
  const size_t before = Allocations();
  for (auto _ : state) {
    screen.Record(time += 0.01f);
    screen.Draw();
  }
  Report(state, screen, Allocations() - before);
}

void DrawRecordedAgainUnchanged(benchmark::State& state) {
  Screen screen;
  screen.Record(0);
  screen.Draw();
  const size_t before = Allocations();
  for (auto _ : state) {
    screen.Record(0);
    screen.Draw();
  }
  Report(state, screen, Allocations() - before);
}

void DrawNothingChanged(benchmark::State& state) {
  Screen screen;
  screen.Record(0);
  screen.Draw();
  const size_t before = Allocations();
  for (auto _ : state) screen.Draw();
  Report(state, screen, Allocations() - before);
}

BENCHMARK(DrawEverythingMoves)->Unit(benchmark::kMicrosecond);
BENCHMARK(DrawRecordedAgainUnchanged)->Unit(benchmark::kMicrosecond);
BENCHMARK(DrawNothingChanged)->Unit(benchmark::kMicrosecond);
}  // namespace

/*
 * Measures what text costs, first for a single TextLayout whose text or box changes between
 * rounds, then for 150 labels that are drawn and presented in an offscreen window. The layout
 * benchmarks ask for the quads in each round, so that work put off until then is counted too. The
 * last one moves all labels together and also reports page faults per frame.
 */
#include <benchmark/benchmark.h>
#include <sys/resource.h>

#include "app/Heap.h"
#include "engine/device/Window.h"
#include "engine/draw/Renderer.h"
#include "engine/draw/text/Look.h"
#include "engine/draw/text/TextLayout.h"
#include "engine/ui/Camera.h"
#include "engine/ui/Painter.h"
#include "engine/ui/Screen.h"
#include "engine/ui/Text.h"
#include "engine/ui/UiRoot.h"

namespace {
// Sets the two texts in turn, beginning with the first. Given the same text twice, it shows what
// setting an unchanged text costs.
void Show(benchmark::State& state, std::string_view one, std::string_view other, Vec2 box,
          std::string_view style) {
  TextLayout layout;
  layout.SetStyle(FindTextStyle(style));
  layout.SetBox(box);
  bool second = false;
  for (auto _ : state) {
    layout.SetText(second ? other : one);
    second = !second;
    benchmark::DoNotOptimize(layout.Quads().data());
  }
}

void TextLabelChanges(benchmark::State& state) {
  Show(state, "Coins: 12345", "Coins: 12346", {400, 60}, "label");
}
BENCHMARK(TextLabelChanges);

void TextLabelUnchanged(benchmark::State& state) {
  Show(state, "Coins: 12345", "Coins: 12345", {400, 60}, "label");
}
BENCHMARK(TextLabelUnchanged);

void TextLabelIsMoved(benchmark::State& state) {
  TextLayout layout;
  layout.SetText("Coins: 12345");
  float width = 400;
  for (auto _ : state) {
    // The width goes 401, 400, 401 and so on, so no round sets the box that the layout already
    // has.
    layout.SetBox({width = 801 - width, 60});
    benchmark::DoNotOptimize(layout.Quads().data());
  }
}
BENCHMARK(TextLabelIsMoved);

void TextParagraphChanges(benchmark::State& state) {
  Show(state,
       "<b>When Played:</b> Give 2 <style=Health></style> to each ally in this column, then draw a "
       "card "
       "and <style=HackedIcon><style=Jargon>Hack</style> the Friend that stands across.",
       "<b>When Played:</b> Give 3 <style=Health></style> to each ally in this column, then draw a "
       "card "
       "and <style=HackedIcon><style=Jargon>Hack</style> the Friend that stands across.",
       {900, 300}, "card");
}
BENCHMARK(TextParagraphChanges);

/// 150 texts on a small screen, drawn to the last pixel with the client's heap. The driver takes
/// memory for each frame. Where that goes back to the system every time, each frame has page
/// faults.
void TextsMoveOnTheScreen(benchmark::State& state) {
  // Declared first and so destroyed last, after the world, the renderer and the window.
  const Heap heap;
  const auto window = Window::Open({.offscreen = true});
  if (!window) return state.SkipWithError("nothing can draw here");
  window->SetFrameRate(0);
  const auto renderer = Renderer::Create();
  World world;
  ::Screen::Of(world).Attach(window.get());
  Painter::Of(world).Attach(renderer.get());
  Object::Create("Camera").Add<Camera>();
  Object& root = Object::Create("Root");
  root.Add<UiRoot>();
  Object& page = Object::Create("Page", &root);
  for (int i = 0; i < 150; ++i) {
    Object& each = Object::Create("Text", &page);
    // Three columns at -170, 0 and 170, and fifty rows from -500 to 480, around the middle of the
    // page.
    each.GetRect().SetAnchoredPosition({float(i % 3 - 1) * 170, float(i / 3 - 25) * 20});
    each.Add<Text>().SetText(fmt::format("Coins: {}, and a friend in every lit room", i));
  }
  float x = 0;
  const auto draw = [&] {
    // Goes between 1 and 0, so that the page has moved in every frame without ever drifting off
    // the screen.
    page.GetRect().SetAnchoredPosition({x = 1 - x, 0});
    world.Step(1.0 / 60);
    window->Present();
  };
  for (int i = 0; i < 30; ++i) draw();  // until the letters are on the graphics card
  // Minor faults, those served without reading from a disk, counted for the whole process with all
  // its threads.
  const auto pageFaults = [] {
    rusage usage;
    getrusage(RUSAGE_SELF, &usage);
    return double(usage.ru_minflt);
  };
  // Taken after the first thirty frames, so that the memory they touch for the first time doesn't
  // count.
  const double before = pageFaults();
  for (auto _ : state) draw();
  state.counters["page_faults"] = (pageFaults() - before) / double(state.iterations());
  // Painter and screen hold bare pointers to what this function owns. Both are taken back before
  // the locals are destroyed, the world first, then the renderer and the window.
  Painter::Of(world).Attach(nullptr);
  ::Screen::Of(world).Attach(nullptr);
}
// By the wall clock, since time spent waiting for the graphics driver wouldn't show in the
// thread's CPU time.
BENCHMARK(TextsMoveOnTheScreen)->Unit(benchmark::kMillisecond)->UseRealTime();
}  // namespace

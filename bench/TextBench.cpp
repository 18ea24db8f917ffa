#include <benchmark/benchmark.h>

#include "engine/draw/text/Look.h"
#include "engine/draw/text/TextLayout.h"

namespace {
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
}  // namespace

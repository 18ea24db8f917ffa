// The UI's own share of a frame. The whole frame of a full screen, drawing included, may take 0.7
// ms when all of it moves and 0.02 ms when nothing does; 5,000 updated components 0.15 ms.
#include <benchmark/benchmark.h>

#include "engine/scene/Event.h"
#include "engine/scene/World.h"
#include "engine/ui/DrawOrder.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Layout.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/UiRoot.h"
#include "engine/ui/touch/Pointers.h"

namespace {
// Has no mesh to build, so that the figures hold layout, order and places, but not the making of
// pictures.
class Picture : public Graphic {
  void BuildMesh(Mesh&) override {}
};

// Takes the place of a text in the layout: a fixed wish of 200 in width and a height that the
// benchmarks change.
class Words : public Graphic, public LayoutItem {
 public:
  void SetHeight(float height) {
    _height = height;
    // The height is a plain field that the layout can't watch, so the change has to be reported
    // here.
    GetRect().LayoutChanged();
  }
  SizeWish Wish(Axis axis) const override {
    return {.preferred = axis == Axis::Horizontal ? 200 : _height};
  }

 private:
  void BuildMesh(Mesh&) override {}
  float _height = 40;
};

// Does next to nothing in its frame, so that what is measured is the cost of reaching it.
class Counting : public Component {
 public:
  void EachFrame() override { ++count; }
  int count = 0;
};

/// 50 rows in a column, each with 8 pictures and 3 texts.
struct FullScreen {
  // Must stay the first member: Object::Create is given no world, and members are initialized in
  // the order of their declaration. For the same reason root stands before page, which takes it as
  // its parent.
  World world;
  Object& root = Object::Create("Root");
  Object& page = Object::Create("Page", &root);
  std::vector<Object*> rows;
  std::vector<Words*> texts;

  FullScreen() {
    root.Add<UiRoot>();
    page.GetRect().FillParent();
    auto& column = page.Add<Column>();
    column.SetFitHeight(true);
    column.SetSpacing(4);
    for (int i = 0; i < 50; ++i) {
      Object& row = Object::Create("Row", &page);
      row.GetRect().SetSize({1000, 40});
      auto& group = row.Add<Row>();
      group.SetFitHeight(true);
      rows.push_back(&row);
      for (int j = 0; j < 11; ++j) {
        Object& cell = Object::Create("Cell", &row);
        cell.GetRect().SetSize({60, 40});
        // Cells 0 to 7 are pictures and 8 to 10 texts, which makes 150 texts in all, three to a
        // row.
        if (j < 8) {
          cell.Add<Picture>();
        } else {
          texts.push_back(&cell.Add<Words>());
        }
      }
    }
    // Lays out the screen once, so that the benchmarks start from a finished one.
    world.Step(1.0 / 60);
  }

  /// As the painter does: every graphic's place.
  void Look() {
    for (const DrawOrder::Item& item : DrawOrder::Now(world).Items()) {
      benchmark::DoNotOptimize(item.graphic->GetRect().ToWorld());
    }
  }
};

void ScreenThatMoves(benchmark::State& state) {
  FullScreen screen;
  float x = 0;
  for (auto _ : state) {
    // Only the page's own position changes; the rows and cells keep theirs within it, but the
    // places in the world that Look asks for all change.
    screen.page.GetRect().SetAnchoredPosition({x += 1, 0});
    screen.world.Step(1.0 / 60);
    screen.Look();
  }
}
BENCHMARK(ScreenThatMoves)->Unit(benchmark::kMicrosecond);

void ScreenLaidOutWhole(benchmark::State& state) {
  FullScreen screen;
  float height = 40;
  for (auto _ : state) {
    // Goes from 40 to 60 and back, so that every round brings a real change, the first one too.
    height = 100 - height;
    for (Words* text : screen.texts) text->SetHeight(height);
    screen.world.Step(1.0 / 60);
    screen.Look();
  }
}
BENCHMARK(ScreenLaidOutWhole)->Unit(benchmark::kMicrosecond);

void OneTextOfTheScreenGrows(benchmark::State& state) {
  FullScreen screen;
  float height = 40;
  for (auto _ : state) {
    height = 100 - height;
    // Text 70 is the middle one of row 23, counted from 0. Row and column fit their height, so its
    // growth concerns the 26 rows after it as well.
    screen.texts[70]->SetHeight(height);
    screen.world.Step(1.0 / 60);
    screen.Look();
  }
}
BENCHMARK(OneTextOfTheScreenGrows)->Unit(benchmark::kMicrosecond);

void ScreenAtRest(benchmark::State& state) {
  FullScreen screen;
  // Without Look, as nothing has changed: this is what a step costs by itself.
  for (auto _ : state) screen.world.Step(1.0 / 60);
}
BENCHMARK(ScreenAtRest)->Unit(benchmark::kMicrosecond);

void ScreenThatIsRenewed(benchmark::State& state) {
  FullScreen screen;
  for (auto _ : state) {
    // Declares the order outdated, so that the next question has to renew it. No step is taken,
    // which keeps layout out of the figure.
    screen.world.OrderChanged();
    benchmark::DoNotOptimize(DrawOrder::Now(screen.world).Items().size());
  }
}
BENCHMARK(ScreenThatIsRenewed)->Unit(benchmark::kMicrosecond);

void FindingWhatIsTouched(benchmark::State& state) {
  FullScreen screen;
  for (auto _ : state) {
    // Nothing changes between the rounds, so this is the search at one point of a screen that
    // stands still.
    benchmark::DoNotOptimize(Pointers::Of(screen.world).ObjectsAt(screen.world, {500, 5}));
  }
}
BENCHMARK(FindingWhatIsTouched)->Unit(benchmark::kMicrosecond);

void FiveThousandComponents(benchmark::State& state) {
  World world;
  // Objects without parent or graphic, so that neither layout nor draw order has anything to do
  // with them.
  for (int i = 0; i < 5000; ++i) Object::Create("Object").Add<Counting>();
  for (auto _ : state) world.Step(1.0 / 60);
}
BENCHMARK(FiveThousandComponents)->Unit(benchmark::kMicrosecond);
}  // namespace

// A grid of 2,000 cells with pictures and texts may cost 1 ms a frame while it is flung, drawing
// aside, and keeps a screenful of them with two spare lines.
#include <benchmark/benchmark.h>

#include "engine/draw/Mesh.h"
#include "engine/scene/World.h"
#include "engine/ui/DrawOrder.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/ui/UiRoot.h"
#include "engine/ui/controls/Scrollbar.h"
#include "ui/kit/scrolling/SmartScrollRect.h"

namespace {
constexpr int cellCount = 2000;

/// A tile as the collection has them: two pictures, a name and a number.
class Tile : public Component {
 public:
  void Created() override {
    GetObject().Add<Image>();
    _name = Label("Name", {0, -60}, {220, 50});
    _number = Label("Number", {-70, 90}, {80, 60});
  }
  void Show(int index) {
    Get<Image>()->SetColor(Color::Hex(uint32_t(index) * 2654435761u >> 8));
    _name->SetText(names[size_t(index) % std::size(names)]);
    _number->SetText(std::to_string(index % 12));
  }

 private:
  static constexpr std::string_view names[] = {"Volt", "Juice Maker", "Lady Luck",  "The Plumber",
                                               "Neon", "Captain",     "Sir Wobble", "Old Friend"};
  Text& Label(std::string name, Vec2 place, Vec2 size) {
    Object& object = Object::Create(std::move(name), &GetObject());
    object.GetRect().SetAnchoredPosition(place);
    object.GetRect().SetSizeDelta(size);
    return object.Add<Text>();
  }
  Ref<Text> _name, _number;
};

void Fling(benchmark::State& state) {
  World world;
  Object& root = Object::Create("Root");
  root.Add<UiRoot>();
  Object& list = Object::Create("List", &root);
  list.GetRect().FillParent();
  Object& content = Object::Create("Content", &list);
  content.GetRect().FillParent();
  auto& grid = list.Add<SmartScrollRect>();
  grid.SetContent(content.GetRect());
  grid.SetCellSize({250, 330});
  grid.RepositionAction = [](int index, Rect& cell) { cell.Get<Tile>()->Show(index); };
  grid.Show(cellCount, [](Rect& parent) -> Component& {
    return Object::Create("Cell", &parent.GetObject()).Add<Tile>();
  });
  world.Step(1.0 / 60);

  // Units a frame: a quick fling, and the whole list within a second.
  const float speed = float(state.range(0));
  float place = 0, way = speed;
  for (auto _ : state) {
    place += way;
    if (place < 0 || place > content.GetRect().Height() - 2160) way = -way;
    content.GetRect().SetAnchoredPosition({0, place});
    world.Step(1.0 / 60);
    // What the painter asks of those that can be seen.
    for (const DrawOrder::Item& item : DrawOrder::Now(world).Items()) {
      benchmark::DoNotOptimize(item.graphic->GetRect().ToWorld());
      benchmark::DoNotOptimize(item.graphic->GetMesh());
    }
  }
  state.counters["cells"] = double(content.ChildCount());
  state.counters["screenful"] = 4 * (6 + 2);
}
BENCHMARK(Fling)->Name("GridOf2000IsFlung")->Arg(100)->Arg(2700)->Unit(benchmark::kMicrosecond);
}  // namespace

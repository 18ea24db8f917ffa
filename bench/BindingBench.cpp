// Bound data: publishing to a subject with 20 observers may take 2 microseconds, notification and
// redraw included. A screen of 300 observers costs nothing while nothing is published.
#include <benchmark/benchmark.h>

#include "engine/scene/World.h"
#include "ui/binding/DataObserver.h"
#include "ui/binding/ValueElements.h"

namespace {
class Drawing : public DataObserver<IntDataElement> {
 public:
  void Observe(DataSubject& subject, std::string tag) {
    _dataTag = std::move(tag);
    SetDataSubjectOverride(&subject);
  }
  int drawn = 0;

 private:
  void UpdateState() override { drawn += TypedData()->Value(); }
};

struct BoundScreen {
  World world;
  DataSubject& subject = Object::Create("Screen").Add<DataSubject>();

  explicit BoundScreen(int observers) {
    for (int i = 0; i < observers; ++i) {
      const std::string tag = "Number" + std::to_string(i);
      subject.Set(IntDataElement(i), tag);
      Object::Create("Part", &subject.GetObject()).Add<Drawing>().Observe(subject, tag);
    }
    world.Step(0.1);
  }
};

void PublishToTwentyObservers(benchmark::State& state) {
  BoundScreen screen(20);
  int value = 0;
  for (auto _ : state) {
    screen.subject.Set(IntDataElement(++value), "Number13");
    screen.subject.AfterFrame();
  }
}
BENCHMARK(PublishToTwentyObservers);

/// All of them redraw.
void PublishToAllOfTwentyObservers(benchmark::State& state) {
  BoundScreen screen(20);
  std::vector<std::string> tags;
  for (int i = 0; i < 20; ++i) tags.push_back("Number" + std::to_string(i));
  int value = 0;
  for (auto _ : state) {
    ++value;
    for (const std::string& tag : tags) screen.subject.Set(IntDataElement(value), tag);
    screen.subject.AfterFrame();
  }
}
BENCHMARK(PublishToAllOfTwentyObservers);

/// To be compared with the same frame without any observer.
void QuietFrame(benchmark::State& state) {
  BoundScreen screen(int(state.range(0)));
  for (auto _ : state) screen.world.Step(0.01);
}
BENCHMARK(QuietFrame)->Arg(0)->Arg(300);
}  // namespace

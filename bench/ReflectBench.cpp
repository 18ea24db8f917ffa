/*
 * Times how long a JSON template takes to become live objects and to be destroyed again. Two small
 * components, registered so that the template can name them, give it properties to set, references
 * to resolve and an event wired to a method. The text is read and prepared once, and each round
 * then instantiates the same template.
 */
#include <benchmark/benchmark.h>

#include "engine/reflect/Json.h"
#include "engine/reflect/Register.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"

class BenchLabel : public Component {
 public:
  void SetText(std::string text) { _text = std::move(text); }
  std::string _text, _style;
  Color _color;
  float _size = 0;
  BOOST_DESCRIBE_CLASS(BenchLabel, (Component), (SetText), (), (_text, _style, _color, _size))
};
class BenchButton : public Component {
 public:
  void Press() {}
  Event<> clicked;
  Ref<BenchLabel> label;
  BOOST_DESCRIBE_CLASS(BenchButton, (Component), (Press, clicked, label), (), ())
};
REGISTER_COMPONENT(BenchLabel);
REGISTER_COMPONENT(BenchButton);

namespace {
/// 100 nodes with 140 components, references and wired calls.
void InstantiateHundredNodes(benchmark::State& state) {
  World world;
  std::string text = R"({ "rect": "fill", "BenchButton": { "label": "@L0" }, "children": [)";
  for (int i = 0; i < 33; ++i) {
    text += fmt::format(R"({{ "name": "B{0}", "rect": [0, {0}, 100, 20],
      "BenchButton": {{ "clicked": "BenchButton.Press", "label": "@L{0}" }}, "children": [
        {{ "name": "L{0}", "rect": "fill", "BenchLabel": {{ "text": "Number {0}", "color": "#14213D" }} }},
        {{ "name": "I{0}", "rect": [0, 0, 20, 20], "BenchLabel": "x" }}] }},)",
                        i);
  }
  // Every child ends with a comma, the last one too, so the reader has to accept one before the
  // closing bracket.
  const Template<> source = TemplateFrom(text + "]}");
  // Done ahead of the loop, or the first round would pay for it.
  source.file->Prepare();
  for (auto _ : state) {
    Instantiate(source, nullptr).Destroy();
    // The world's step after each Destroy runs with the clock paused, so only building and the
    // call to Destroy count.
    state.PauseTiming();
    world.Step(0.01);
    state.ResumeTiming();
  }
}
BENCHMARK(InstantiateHundredNodes)->Unit(benchmark::kMicrosecond);
}  // namespace

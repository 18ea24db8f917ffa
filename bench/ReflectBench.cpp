#include <benchmark/benchmark.h>

#include "engine/reflect/Json.h"
#include "engine/reflect/Register.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"

// As large as the cards that come when the game starts.
struct BenchTrigger {
  int trigger = 0;
  bool once_a_day = false;
};
struct BenchAbility {
  std::string Name;
  std::string Description;
  std::vector<BenchTrigger> Triggers;
};
struct BenchCard {
  int card_template_id = 0;
  bool active = false;
  std::string name, canonical_name;
  int card_type = 0, card_class = 0;
  bool is_legendary = false, is_discoverable = false;
  int rating_collection = 0, rating_damage = 0, rating_draw = 0, rating_wtf = 0, cost = 0, health = 0;
  std::string description;
  std::vector<int> PlayableTrackLevels;
  std::vector<BenchAbility> AbilityData;
  uint32_t ActivationCost = 0, CreditCost = 0;
  std::string Tagline, FlavorText1, FlavorText2;
};
struct BenchCards {
  std::vector<BenchCard> Cards;
};
BOOST_DESCRIBE_STRUCT(BenchTrigger, (), (trigger, once_a_day))
BOOST_DESCRIBE_STRUCT(BenchAbility, (), (Name, Description, Triggers))
BOOST_DESCRIBE_STRUCT(BenchCard, (),
                      (card_template_id, active, name, canonical_name, card_type, card_class, is_legendary,
                       is_discoverable, rating_collection, rating_damage, rating_draw, rating_wtf, cost,
                       health, description, PlayableTrackLevels, AbilityData, ActivationCost, CreditCost,
                       Tagline, FlavorText1, FlavorText2))
BOOST_DESCRIBE_STRUCT(BenchCards, (), (Cards))
REGISTER_RECORD(BenchTrigger);
REGISTER_RECORD(BenchAbility);
REGISTER_RECORD(BenchCard);
REGISTER_RECORD(BenchCards);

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
std::string TwoThousandCards() {
  BenchCards all;
  for (int i = 0; i < 2000; ++i) {
    BenchCard card;
    card.card_template_id = 1000 + i;
    card.active = true;
    card.name = fmt::format("Friendly Neighbour {}", i);
    card.canonical_name = fmt::format("friendly_neighbour_{}", i);
    card.cost = i % 12;
    card.health = i % 100;
    card.description = "When played: <style=Coin>2</style> for each friend in the same row.";
    card.PlayableTrackLevels = {0, 1, 2};
    card.AbilityData = {{"AddHealth", "Adds health to all friends", {{3, false}, {5, true}}}};
    card.ActivationCost = 150;
    card.Tagline = "Always there with a cup of sugar";
    card.FlavorText1 = "Nobody has ever seen the inside of the house.";
    card.FlavorText2 = "The sugar isn't always sugar.";
    all.Cards.push_back(std::move(card));
  }
  return ToJson(all);
}

void DecodeCards(benchmark::State& state) {
  const std::string text = TwoThousandCards();
  for (auto _ : state) {
    BenchCards cards;
    FromJson(text, cards);
    benchmark::DoNotOptimize(cards);
  }
  state.SetBytesProcessed(int64_t(text.size()) * int64_t(state.iterations()));
}
BENCHMARK(DecodeCards)->Unit(benchmark::kMillisecond);

void EncodeCards(benchmark::State& state) {
  BenchCards cards;
  FromJson(TwoThousandCards(), cards);
  size_t size = 0;
  for (auto _ : state) size = ToJson(cards).size();
  state.SetBytesProcessed(int64_t(size) * int64_t(state.iterations()));
}
BENCHMARK(EncodeCards)->Unit(benchmark::kMillisecond);

/// 100 nodes with 140 components, references and wired calls.
void InstantiateHundredNodes(benchmark::State& state) {
  World world;
  std::string text = R"({ "rect": "fill", "BenchButton": { "label": "@L0" }, "children": [)";
  for (int i = 0; i < 33; ++i) {
    text += fmt::format(R"({{ "name": "B{0}", "rect": [0, {0}, 100, 20],
      "BenchButton": {{ "clicked": "BenchButton.Press", "label": "@L{0}" }}, "children": [
        {{ "name": "L{0}", "rect": "fill", "BenchLabel": {{ "text": "Number {0}", "color": "#14213D" }} }},
        {{ "name": "I{0}", "rect": [0, 0, 20, 20], "BenchLabel": "x" }}] }},)", i);
  }
  const Template<> source = TemplateFrom(text + "]}");
  source.file->Prepare();
  for (auto _ : state) {
    Instantiate(source, nullptr).Destroy();
    state.PauseTiming();
    world.Step(0.01);
    state.ResumeTiming();
  }
}
BENCHMARK(InstantiateHundredNodes)->Unit(benchmark::kMicrosecond);
}  // namespace

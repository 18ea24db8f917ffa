// Views of cards, with the real content: giving a view another card may take 0.2 ms, its redraw and
// the layout of its texts included; 24 living characters may take 1 ms a frame.
#include <benchmark/benchmark.h>

#include "cards/card/CardDataSubject.h"
#include "cards/character/SpineCharacter.h"
#include "data/cards/CardDatabaseService.h"
#include "engine/scene/Template.h"
#include "engine/ui/Graphic.h"
#include "tests/harness/Game.h"
#include "ui/kit/layout/SafeArea.h"

namespace {
struct CardStage {
  harness::Game game;
  harness::Phone& phone = game.Begin();
  const std::vector<CardDbRecord>& cards = phone.Service<CardDatabaseService>().Cards();
  Object& screen = phone.GetWorld().FindAll<SafeArea>().back()->GetObject();
};

void BindAnotherCard(benchmark::State& state) {
  CardStage stage;
  // Pictures are read on other threads.
  std::vector<AnyAssetHandle> loads;
  for (const CardDbRecord& card : stage.cards) {
    loads.push_back(Assets::Load<Sprite>(card.GetSpriteAssetPath()));
  }
  const auto source = Assets::Load<TemplateFile>("Cards/CollectionCard");
  stage.game.Play(1);
  auto& view = Instantiate(Template<CardDataSubject>(source.Result()), stage.screen);
  size_t next = 0;
  for (auto _ : state) {
    view.ParseCardData({.card_db_record = stage.cards[next++ % stage.cards.size()]});
    view.AfterFrame();
    for (Graphic* part : view.GetObject().FindAll<Graphic>()) part->GetMesh();
    if (next % 64 != 0) continue;
    state.PauseTiming();
    stage.game.Frame();  // clears away the effects that were replaced
    state.ResumeTiming();
  }
}
BENCHMARK(BindAnotherCard)->Unit(benchmark::kMicrosecond);

void TwentyFourLivingCharacters(benchmark::State& state) {
  CardStage stage;
  const auto source = TemplateFrom<SpineCharacter>(R"({ "SpineCharacter": {}, "Skeleton": {} })");
  std::vector<Skeleton*> friends;
  for (const CardDbRecord& card : stage.cards) {
    if (card.card_type != CardType::Friend || friends.size() == 24) continue;
    SpineCharacter& character = Instantiate(source, stage.screen);
    character.Load("CardCharacters", card.canonical_name, "", {}, {});
    friends.push_back(character.SkeletonGraphic());
  }
  stage.game.Play(1);
  for (auto _ : state) {
    for (Skeleton* each : friends) {
      each->MotionFrame();
      benchmark::DoNotOptimize(each->GetMesh());
    }
  }
}
BENCHMARK(TwentyFourLivingCharacters)->Unit(benchmark::kMicrosecond);
}  // namespace

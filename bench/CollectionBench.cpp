// The collection's cards, with the catalogue as it is and ten times as large. The page's first
// picture may take 100 ms, a filter or a sort one frame, and a frame of a fling 8 ms; the number of
// cells doesn't grow with the catalogue.
#include <benchmark/benchmark.h>

#include "bench/EmptyCells.h"
#include "cards/card/CardDataSubject.h"
#include "collection/CollectionsWrapper.h"
#include "collection/grid/CardsCollectionScreen.h"
#include "core/GameEventDispatcher.h"
#include "menu/navigation/MainMenuNavigation.h"
#include "protocol/collection/CardCommands.h"
#include "server/Player.h"
#include "tests/harness/Game.h"

namespace {
// A running game whose client has been given a catalogue `times` as large as the server's. The
// enlarged answer is dispatched on the client's own event bus, so the server still knows just the
// original cards.
struct CollectionStage {
  explicit CollectionStage(int64_t times) {
    auto catalogue = phone.OnServer().Get<GetClientCardsResponse>();
    // A copy, since the loop below appends to the vector it was taken from.
    const std::vector<CardDbRecord> cards = *catalogue.Cards;
    for (int copy = 1; copy < times; ++copy) {
      for (CardDbRecord card : cards) {
        // Keeps ids apart as long as the original ones are below 1000: with `times` 10, card 49
        // returns as 1049, 2049 and so on up to 9049. With `times` 1 nothing is added.
        card.card_template_id += copy * 1000;
        catalogue.Cards->push_back(card);
      }
    }
    phone.Service<GameEventDispatcher>().Dispatch(catalogue);
  }

  void OpenCards() {
    phone.GetWorld().FindAll<MainMenuNavigation>().at(0)->OpenCollection(
        CollectionsWrapper::Tab::Cards, {}, {});
    // Being initialized isn't yet being seen; the frame after it belongs to the first picture.
    game.WaitFor("the cards", [this] { return Cards().IsInitialized(); });
    game.Frame();
  }

  // Works only after OpenCollection, as it takes for granted that the wrapper and its cards screen
  // exist.
  CardsCollectionScreen& Cards() {
    return *phone.GetWorld().FindAll<CollectionsWrapper>().at(0)->Find<CardsCollectionScreen>();
  }

  harness::Game game;
  harness::Phone& phone = game.Begin();
};

void CollectionFirstPicture(benchmark::State& state) {
  // The first one in a process also pays for what the next ones find ready.
  CollectionStage(1).OpenCards();
  // Starting the game and enlarging the catalogue stay outside the timed loop. A stage can open
  // the page for the first time just once, hence the single iteration.
  CollectionStage stage(state.range(0));
  for (auto _ : state) stage.OpenCards();
}
BENCHMARK(CollectionFirstPicture)->Arg(1)->Arg(10)->Iterations(1)->Unit(benchmark::kMillisecond);

void CollectionSortOrFilter(benchmark::State& state) {
  CollectionStage stage(state.range(0));
  stage.OpenCards();
  stage.game.Play(1);
  CardsCollectionScreen& cards = stage.Cards();
  int turn = 0;
  for (auto _ : state) {
    // Odd turns submit a text, even turns sort: "when", sort 1, the other text, sort 2, up to sort
    // 6 and then sort 0 at turn 14. As 7 is odd, each sort meets both texts within 28 turns.
    if (++turn % 2 == 0) {
      cards.OnSortChanged(turn / 2 % 7);
    } else {
      cards.OnSubmitTextFilter(turn % 4 == 1 ? "when" : "");
    }
    stage.game.Frame();
  }
}
BENCHMARK(CollectionSortOrFilter)->Arg(1)->Arg(10)->Unit(benchmark::kMillisecond);

void CollectionFling(benchmark::State& state) {
  CollectionStage stage(state.range(0));
  stage.OpenCards();
  stage.game.Play(1);
  SmartScrollRect& list = stage.Cards().InventoryScrollRect();
  float speed = 8000;
  double worst = 0;
  int empty = 0;
  const std::vector<int32_t>& cards = stage.Cards().ShownCards();
  for (auto _ : state) {
    // The sign is set by the end that was reached, not flipped, so several frames beyond an end
    // can't turn the fling back and forth.
    if (list.NormalizedPosition().y <= 0) speed = -std::abs(speed);
    if (list.NormalizedPosition().y >= 1) speed = std::abs(speed);
    // Set again in each frame, so that the fling never slows down.
    list.SetVelocity({0, speed});
    stage.game.Frame();
    worst = std::max(worst, double(stage.phone.FrameWork()) * 1000);
    state.PauseTiming();
    // Counted with the clock stopped, and summed over the frames: an entry that stays empty for
    // three frames counts three times.
    empty += EmptyCells<DynamicCardContainer>(list, int(cards.size()), [&](auto& cell, int index) {
      return cell.CardSubject() && cell.CardSubject()->CardTemplateId() == cards[size_t(index)];
    });
    state.ResumeTiming();
  }
  state.counters["worst ms"] = worst;
  state.counters["empty cells"] = empty;
  state.counters["cells"] = double(stage.Cards().GetWidgets<DynamicCardContainer>().size());
}
BENCHMARK(CollectionFling)->Arg(1)->Arg(10)->Iterations(300)->Unit(benchmark::kMillisecond);
}  // namespace

/*
 * Plays whole matches between two computer players and reports their speed along with statistics
 * on balance. Each iteration draws decks and a map, then lets ChooseMove and Apply take turns
 * until the state has a winner. Sums over all matches become averages at the end, while the
 * longest thought stays a single maximum.
 */
#include <benchmark/benchmark.h>

#include <chrono>

#include "tests/server/match/RealCards.h"

namespace server::match {
namespace {

/// Whole matches by the rules alone, between two difficulties. The counters are for whoever changes
/// cards or the computer: how long matches are, who wins them, and the longest thought.
void MatchesBetweenComputers(benchmark::State& run) {
  using Stopwatch = std::chrono::steady_clock;
  const Catalogue& catalogue = RealCatalogue();
  const std::array players = {Difficulty(run.range(0)), Difficulty(run.range(1))};
  std::vector<DeckModel> decks;
  for (const ProfessionalDbRecord& pro : catalogue.pros) decks.push_back(catalogue.DeckOf(pro.id));
  std::map<int, std::array<double, 2>> winsAndMatches;
  double days = 0, moves = 0, winsOfSide0 = 0, winsOfFirst = 0;
  Stopwatch::duration longest{};
  Dice dice;
  for (auto _ : run) {
    // Difficulties are compared with equal decks, pros with equal difficulties.
    std::array pair = {dice.OneOf(decks), dice.OneOf(decks)};
    if (players[0] != players[1]) pair[1] = pair[0];
    State state = BeginBetween(dice.Next(), dice.OneOf(catalogue.CommonMaps()), pair);
    const Side first = state.first;
    // Asks whether there is a winner, not which: side 0 can win too.
    while (!state.winner) {
      const auto began = Stopwatch::now();
      Apply(state, ChooseMove(state, players[state.current], dice));
      longest = std::max(longest, Stopwatch::now() - began);
    }
    days += state.day;
    moves += state.turn;
    winsOfSide0 += state.winner == 0;
    winsOfFirst += state.winner == first;
    for (Side side : kSides) {
      winsAndMatches[pair[side].ProfessionalId][0] += state.winner == side;
      // A pro who meets itself adds one win and two matches, which pulls its share towards one
      // half.
      ++winsAndMatches[pair[side].ProfessionalId][1];
    }
  }
  // Divides by the number of matches when reported: 520 wins in 1000 become 0.52.
  const auto mean = [](double sum) {
    return benchmark::Counter(sum, benchmark::Counter::kAvgIterations);
  };
  run.SetItemsProcessed(run.iterations());
  run.counters["days"] = mean(days);
  run.counters["moves"] = mean(moves);
  run.counters["side0"] = mean(winsOfSide0);
  run.counters["begins"] = mean(winsOfFirst);
  run.counters["longest_ms"] = std::chrono::duration<double, std::milli>(longest).count();
  // With unequal difficulties both sides had the same deck, so each match gave its pro one win in
  // two and the shares would tell nothing.
  if (players[0] != players[1]) return;
  for (const auto& [pro, count] : winsAndMatches) {
    run.counters[catalogue.Pro(pro).Name] = count[0] / count[1];
  }
}
BENCHMARK(MatchesBetweenComputers)
    ->Args({0, 0})
    ->Args({1, 1})
    ->Args({1, 0})
    ->Args({2, 0})
    ->Args({2, 1})
    ->Iterations(1000)
    ->Unit(benchmark::kMillisecond);
}  // namespace
}  // namespace server::match

/*
 * Measures the client's work on a catalogue of 2,000 cards: reading it from JSON, writing it back,
 * searching it and grouping it. CatalogueText repeats the three samples into one array, Catalogue
 * decodes that and gives each card its own id and name, and AllCards lists pointers to those
 * records. Text and records are built on first use and then shared by the benchmarks. The search
 * and the grouping also need a player, for which Everything stands in.
 */
#include <benchmark/benchmark.h>

#include "data/filters/CardCollection.h"
#include "data/filters/CardGroupingControl.h"
#include "data/filters/Filter.h"
#include "engine/reflect/Json.h"

namespace {
// Cards as long as most are.
constexpr const char* samples[] = {
    R"({"card_template_id":4,"active":true,"name":"Fuse","canonical_name":"Generator","card_type":1,"card_class":2,"is_legendary":false,"is_discoverable":true,"rating_collection":300,"rating_damage":0,"rating_draw":100,"rating_wtf":0,"cost":3,"health":3,"description":"<b>When Energized:</b> Draw a card.","PlayableTrackLevels":[0,2],"AbilityData":[{"Name":"DrawCardAbility","Triggers":[{"trigger":6,"card_class_filter":0,"card_owner_filter":0,"card_type_filter":[]}]}],"ActivationCost":50,"CreditCost":250,"Tagline":"Short, in every sense","FlavorText1":"Blew at 9:04, at 9:06 and, for a visitor, at 9:07.","FlavorText2":"Counts to ten when angry. Has never seen four.","card_level_metadata":null})",
    R"({"card_template_id":49,"active":true,"name":"Surprise Pot","canonical_name":"SeedPacket","card_type":2,"card_class":4,"is_legendary":false,"is_discoverable":true,"rating_collection":200,"rating_damage":0,"rating_draw":100,"rating_wtf":200,"cost":2,"health":0,"description":"+1 Bloom to the Friend here. Add Bloom Kitten to your hand.","PlayableTrackLevels":[0,2,3,4],"AbilityData":[{"Name":"AddBloomAbility","Triggers":[{"trigger":2,"card_class_filter":0,"card_owner_filter":0,"card_type_filter":[]}]},{"Name":"ReceiveCardAbility","Triggers":[{"trigger":2,"card_class_filter":0,"card_owner_filter":0,"card_type_filter":[]}]}],"ActivationCost":40,"CreditCost":200,"Tagline":"It's probably a plant","FlavorText1":"It meowed. We checked the label. The label said \"meow\".","FlavorText2":"Do not shake the pot. The pot shakes back.","card_level_metadata":null})",
    R"({"card_template_id":103,"active":true,"name":"Cookie","canonical_name":"Cookie","card_type":1,"card_class":5,"is_legendary":false,"is_discoverable":true,"rating_collection":200,"rating_damage":0,"rating_draw":0,"rating_wtf":100,"cost":1,"health":1,"description":"<b>When you play another Cyber Friend:</b> Gain 1 Coin.","PlayableTrackLevels":[0,2],"AbilityData":[{"Name":"AdjustCoinsAbility","Triggers":[{"trigger":4,"card_class_filter":5,"card_owner_filter":1,"card_type_filter":[1]}]}],"ActivationCost":30,"CreditCost":150,"Tagline":"Accept all?","FlavorText1":"Remembers our names, our birthdays and those shoes in March.","FlavorText2":"Crumbles under questioning.","card_level_metadata":null})",
};

const std::string& CatalogueText() {
  static const std::string text = [] {
    std::string all;
    for (size_t i = 0; i < 2000; ++i) {
      // The first card opens the array and each later one follows a comma, so the names run Fuse,
      // Surprise Pot, Cookie, Fuse and so on. The closing bracket is added after the loop.
      all.append(i == 0 ? "[" : ",").append(samples[i % std::size(samples)]);
    }
    return all + "]";
  }();
  return text;
}

const std::vector<CardDbRecord>& Catalogue() {
  static const std::vector<CardDbRecord> cards = [] {
    std::vector<CardDbRecord> cards;
    FromJson(CatalogueText(), cards);
    for (size_t i = 0; i < cards.size(); ++i) {
      // The samples repeat, so their ids do too; the position, 0 to 1999, makes them unique.
      cards[i].card_template_id = int32_t(i);
      // 7919 shares no factor with 2000, so the numbers are all different and out of order: card 1
      // becomes Surprise Pot1919 and card 2 Cookie1838. Sorting by name thus has real work to do.
      cards[i].name += std::to_string(i * 7919 % 2000);
    }
    return cards;
  }();
  return cards;
}

// The list holds addresses into the static catalogue. They stay valid because nothing changes that
// vector once it is built.
CardList AllCards() {
  CardList all;
  for (const CardDbRecord& card : Catalogue()) all.push_back(&card);
  return all;
}

// A player who has found and bought each card, with one default date for all and no player data
// for any. The levels are a member because GetCardLevels returns a reference to them; they stay
// empty here.
struct Everything : CardCollection {
  bool IsCardDiscovered(uint32_t) const override { return true; }
  bool IsCardPurchased(uint32_t) const override { return true; }
  DateTime GetPurchasedDateTime(uint32_t) const override { return {}; }
  const PlayerCardData* FindPlayerCard(uint32_t) const override { return nullptr; }
  const std::vector<CardLevelData>& GetCardLevels() const override { return levels; }
  std::vector<CardLevelData> levels;
};

void DecodeCards(benchmark::State& state) {
  // Fetched before the loop, so that building the text isn't timed.
  const std::string& text = CatalogueText();
  for (auto _ : state) {
    // A new vector each time, so allocating the records and destroying them is part of the
    // measured cost.
    std::vector<CardDbRecord> cards;
    FromJson(text, cards);
    benchmark::DoNotOptimize(cards);
  }
  state.SetBytesProcessed(int64_t(text.size()) * int64_t(state.iterations()));
}
BENCHMARK(DecodeCards)->Unit(benchmark::kMillisecond);

void EncodeCards(benchmark::State& state) {
  // Taken from the output and not from CatalogueText, whose length need not match once ids and
  // names have been replaced.
  size_t size = 0;
  for (auto _ : state) size = ToJson(Catalogue()).size();
  state.SetBytesProcessed(int64_t(size) * int64_t(state.iterations()));
}
BENCHMARK(EncodeCards)->Unit(benchmark::kMillisecond);

/// What a letter typed into the search field costs.
void SearchCards(benchmark::State& state) {
  const Everything player;
  const CardList all = AllCards();
  for (auto _ : state) {
    // Built inside the loop, because a changed search text costs a new filter as well as the pass
    // over the cards.
    Filter filter;
    filter.AddFilter(FilterType::Text, "pot").AddFilter(FilterType::PlayBoundary, TrackLevelLobby);
    benchmark::DoNotOptimize(filter.PassThrough(all, FilterMode::All, true, player));
  }
}
BENCHMARK(SearchCards)->Unit(benchmark::kMillisecond);

void SortCards(benchmark::State& state) {
  const Everything player;
  const CardList all = AllCards();
  // Benchmark arguments are integers, so the registration below casts the grouping to int and this
  // casts it back.
  const auto type = CardGroupingControl::GroupingType(state.range(0));
  for (auto _ : state) {
    benchmark::DoNotOptimize(CardGroupingControl::GetCardGroups(player, type, all, false, false));
  }
}
BENCHMARK(SortCards)
    ->Arg(int(CardGroupingControl::GroupingType::Class))
    ->Arg(int(CardGroupingControl::GroupingType::Name))
    ->Unit(benchmark::kMillisecond);
}  // namespace

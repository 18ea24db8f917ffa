/*
 * Checks how a Filter judges cards and decks. Most tests add and remove values, hand PassThrough a
 * map of answers by FilterType and compare the verdict. Values of one type gather in a stage with
 * a mode of its own, and the mode given to PassThrough joins the stages. The last test starts from
 * real records, from which the answers are first drawn.
 */
#include "TestCollection.h"
#include "data/decks/DeckDatabaseService.h"
#include "data/filters/Filter.h"
#include "protocol/collection/CardDbRecord.h"
#include "protocol/collection/DeckModel.h"

namespace {
using testing::ElementsAre;
using Material = std::map<FilterType, FilterValue>;

// The third argument of PassThrough is what a filter without values answers. It is fixed to true
// here, so a false comes from the filter's own values.
bool Passes(const Filter& filter, const Material& material, FilterMode mode = FilterMode::All) {
  return filter.PassThrough(material, mode, true);
}

TEST(Filter, StagesDecideTogether) {
  Filter filter;
  EXPECT_TRUE(filter.PassThrough(Material(), FilterMode::All, true));
  EXPECT_FALSE(filter.PassThrough(Material(), FilterMode::All, false));

  filter.AddFilter(FilterType::Class, CardClassDuvo).AddFilter(FilterType::Cost, 3);
  // A second cost joins the stage of the first, and either will do. A Duvo card of cost 5 then
  // matches the class alone, which fails All but satisfies Any.
  filter.AddFilter(FilterType::Cost, 4);
  const struct {
    CardClass cardClass;
    int cost;
    bool all, any;
  } cases[] = {{CardClassDuvo, 4, true, true},
               {CardClassDuvo, 5, false, true},
               {CardClassEnergy, 3, false, true},
               {CardClassEnergy, 5, false, false}};
  for (const auto& each : cases) {
    const Material card = {{FilterType::Class, each.cardClass}, {FilterType::Cost, each.cost}};
    EXPECT_EQ(Passes(filter, card, FilterMode::All), each.all) << each.cost;
    EXPECT_EQ(Passes(filter, card, FilterMode::Any), each.any) << each.cost;
    // Even the Energy card of cost 5, which matches neither stage, doesn't pass under None.
    EXPECT_FALSE(Passes(filter, card, FilterMode::None));
  }
  // What has no answer fails.
  EXPECT_FALSE(Passes(filter, {{FilterType::Cost, 3}}));
}

TEST(Filter, ModesOfAStageOfGroups) {
  const auto rows = [](std::vector<TrackLevelType> levels) {
    return Material{{FilterType::PlayBoundary, ComparableList<TrackLevelType>{levels, ""}}};
  };
  const Material low = rows({TrackLevelBasement}),
                 both = rows({TrackLevelBasement, TrackLevelLobby}),
                 all = rows({TrackLevelBasement, TrackLevelLobby, TrackLevelPenthouse});
  Filter filter;
  filter.AddFilter(FilterType::PlayBoundary, TrackLevelBasement)
      .AddFilter(FilterType::PlayBoundary, TrackLevelLobby)
      .AddFilter(FilterType::PlayBoundary, TrackLevelPenthouse);
  // By default one shared value is enough: Basement alone meets a stage that wants three levels.
  EXPECT_TRUE(Passes(filter, low));
  filter.SetStageMode(FilterType::PlayBoundary, FilterMode::All);
  EXPECT_FALSE(Passes(filter, both));
  EXPECT_TRUE(Passes(filter, all));
  // What is taken back from an exact choice is ruled out.
  filter.SetStageMode(FilterType::PlayBoundary, FilterMode::Exact);
  filter.RemoveFilter(FilterType::PlayBoundary, TrackLevelPenthouse);
  EXPECT_TRUE(Passes(filter, both));
  EXPECT_FALSE(Passes(filter, all));

  // A keyword as players know it stands for several abilities.
  const ComparableList<CardAbilities> bloom{
      {CardAbilities::AddBloomAbility, CardAbilities::BloomAbility}, "Bloom"};
  Filter keywords;
  // The whole list is added as one value. A card that shares one of its abilities matches, and
  // ToString gives the list's own text.
  keywords.AddFilter(FilterType::Keyword, bloom);
  const auto cardThat = [](CardAbilities ability) {
    return Material{{FilterType::Keyword, ComparableList<CardAbilities>{{ability}, ""}}};
  };
  EXPECT_TRUE(Passes(keywords, cardThat(CardAbilities::BloomAbility)));
  EXPECT_FALSE(Passes(keywords, cardThat(CardAbilities::HackAbility)));
  EXPECT_EQ(keywords.TryGetStage(FilterType::Keyword)->Values[0].ToString(), "Bloom");
}

TEST(Filter, WildcardsMatchAllButWhatIsInNoSet) {
  Filter filter;
  filter.AddFilter(FilterType::Set, Filter::WILDCARD);
  EXPECT_TRUE(Passes(filter, {{FilterType::Set, 5}}));
  EXPECT_FALSE(Passes(filter, {{FilterType::Set, -1}}));
}

TEST(Filter, TypedTextIsAPatternOrItself) {
  const std::string name = "x-ray bot (new) energy +1 ";
  // The repeats multiply to 100 * 100 * 100 * 100 = 100,000,000 letters, though the pattern is
  // short.
  const std::string greedy = "(((a{100}){100}){100}){100}";
  // Text is tried as a pattern, with case counting, and as plain letters. "(new" is no valid
  // pattern, and "bot (new)" as a pattern would look for "bot new", yet both stand in the name as
  // typed. Broken or huge patterns must end in a plain false.
  const struct {
    std::string typed;
    bool found;
  } cases[] = {{"ray", true},       {"Ray", false},
               {"^x", true},        {"^ray", false},
               {"bot|cat", true},   {"(new", true},
               {"bot (new)", true}, {"(old", false},
               {"+1", true},        {"*", false},
               {"\xff", false},     {greedy, false},
               {"(.*)*$", true},    {std::string(300000, '('), false}};
  for (const auto& each : cases) {
    Filter filter;
    filter.AddFilter(FilterType::Text, each.typed);
    EXPECT_EQ(Passes(filter, {{FilterType::Text, name}}), each.found) << each.typed.substr(0, 40);
  }
}

TEST(Filter, ValuesComeAndGo) {
  Filter filter;
  // The last argument puts the value among those ruled out. HasFilters counts wanted values alone,
  // so it stays false.
  filter.AddFilter(FilterType::Class, CardClassDuvo, true);
  EXPECT_FALSE(filter.HasFilters());
  EXPECT_FALSE(Passes(filter, {{FilterType::Class, CardClassDuvo}}));
  filter.AddFilter(FilterType::Class, CardClassDuvo);  // moves it over
  EXPECT_TRUE(filter.HasFiltersForStage(FilterType::Class));
  EXPECT_TRUE(filter.TryGetStage(FilterType::Class)->NotValues.empty());

  // With the last wanted value go the excluded ones, whatever the mode.
  filter.SetStageMode(FilterType::Class, FilterMode::Exact);
  filter.AddFilter(FilterType::Class, CardClassMagic, true);
  // Exact would move Duvo to the excluded values, but it is the last wanted one, so the whole
  // stage goes and Magic with it.
  filter.RemoveFilter(FilterType::Class, CardClassDuvo);
  EXPECT_EQ(filter.TryGetStage(FilterType::Class), nullptr);

  // A range goes whole.
  for (int cost : {2, 3, 4}) filter.AddFilter(FilterType::Cost, cost);
  // Marks the three costs as one range, so that removing 3 takes 2 and 4 along.
  filter.TryGetStage(FilterType::Cost)->GroupStage = true;
  filter.SetStageMode(FilterType::Keyword, FilterMode::All);
  const Filter copy = filter.Copy();
  filter.RemoveFilter(FilterType::Cost, 3);
  EXPECT_EQ(filter.TryGetStage(FilterType::Cost), nullptr);
  EXPECT_TRUE(copy.TryGetStage(FilterType::Cost)->GroupStage);
  EXPECT_THAT(*copy.TryGetStageValues(FilterType::Cost), ElementsAre(2, 3, 4));
  EXPECT_EQ(copy.TryGetStage(FilterType::Keyword), nullptr);  // stages without values aren't copied

  // Callers hand in the stage's own values.
  Filter walked = copy;
  FilterStage& stage = *walked.TryGetStage(FilterType::Cost);
  stage.Mode = FilterMode::Exact;
  // front() refers into the vector that is about to shrink. Read after the erase it would show 3,
  // but it is 2 that has to arrive in NotValues.
  stage.RemoveValue(stage.Values.front());
  EXPECT_THAT(stage.Values, ElementsAre(3, 4));
  EXPECT_THAT(stage.NotValues, ElementsAre(2));
}

TEST(Filter, CardsAndDecksAnswer) {
  CardDbRecord ray{.card_template_id = 1, .name = "X-Ray Böt", .card_type = CardType::Power};
  ray.card_class = CardClassMagic;
  ray.description = "<b>Zap</b> ÄLL.";
  ray.AbilityData = {
      {"HackAbility",
       {{.trigger = AbilityTrigger::OnPlay}, {.trigger = AbilityTrigger::OnRoundStart}}},
      {"hackability", {}}};
  const CardDbRecord other{.card_template_id = 2, .cost = 3};
  TestCollection player;
  player.cards[1] = {.CardId = 1, .Activated = true};

  // Name, class and description are joined in lower case, umlauts included, and without tags.
  // Typed text is compared with case, so this form matters.
  EXPECT_EQ(FilterValueOf(ray, FilterType::Text, player), "x-ray böt magic zap äll.");
  EXPECT_EQ(FilterValueOf(ray, FilterType::Keyword, player),
            (ComparableList<CardAbilities>{
                {CardAbilities::HackAbility, CardAbilities::UnknownAbility}, ""}));
  EXPECT_EQ(
      FilterValueOf(ray, FilterType::Trigger, player),
      (ComparableList<AbilityTrigger>{{AbilityTrigger::OnPlay, AbilityTrigger::OnRoundStart}, ""}));
  EXPECT_FALSE(FilterValueOf(ray, FilterType::Rarity, player).IsAnswer());

  Filter owned;
  owned.AddFilter(FilterType::CardOwnership, true);
  EXPECT_THAT(owned.PassThrough(CardList{&other, &ray}, FilterMode::All, true, player),
              ElementsAre(&ray));
  EXPECT_EQ(owned.PassThrough(std::vector{other, ray, other}, FilterMode::All, true, player).size(),
            1u);

  DeckModel deck{.Name = "DO NOT LOSE"};
  deck.DeckType = DeckType::Pro;
  const DeckDatabaseService known;
  Filter decks;
  decks.AddFilter(FilterType::Text, "lose").AddFilter(FilterType::DeckType, 1u);
  // False is a value to match, not a missing filter: the deck must not be a favorite.
  decks.AddFilter(FilterType::Favorite, false);
  EXPECT_TRUE(decks.PassThrough(deck, FilterMode::All, true, known));
  // The deck doesn't answer to Duvo, so All now fails, while Any is content with the stages that
  // still match.
  decks.AddFilter(FilterType::Class, CardClassDuvo);
  EXPECT_FALSE(decks.PassThrough(deck, FilterMode::All, true, known));
  EXPECT_TRUE(decks.PassThrough(deck, FilterMode::Any, false, known, FilterMode::Any));
}
}  // namespace

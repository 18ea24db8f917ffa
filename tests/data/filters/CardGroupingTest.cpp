/*
 * Builds small card collections and checks into which sections they are grouped, with which labels
 * and in which order. Cards are added as activated and can be turned into merely discovered or
 * unknown ones; that state decides their section or their place. The result is written as lines of
 * text, so one comparison covers labels, sections and sorting. The remaining tests deal with
 * ratings, class names and the names under which an ability's effects are looked up.
 */
#include <deque>

#include "TestCollection.h"
#include "data/cards/AbilityFxFallbackSettings.h"
#include "data/cards/CardUtilities.h"
#include "data/decks/CardStatsCalculator.h"
#include "data/filters/CardGroupingControl.h"

using CardGroupingControl::GroupingType;

namespace {
using testing::ElementsAre;

class CardGroupingTest : public testing::Test {
 protected:
  /// A card that the player has activated.
  CardDbRecord& Add(std::string name, int cost = 1, int health = 1) {
    CardDbRecord& card = cards.emplace_back();
    // The id is the number of cards so far, so the first card gets 1 and ids are unique within a
    // test.
    card.card_template_id = int32_t(cards.size());
    card.name = std::move(name);
    card.cost = cost;
    card.health = health;
    card.card_type = CardType::Friend;
    Copy(card) = {
        .CardId = uint32_t(cards.size()), .Researched = true, .Activated = true, .Level = 1};
    return card;
  }
  // Creates the entry if there is none, which Add() relies on. Calling it after Unknown() would
  // therefore make the card known again.
  PlayerCardData& Copy(const CardDbRecord& card) {
    return player.cards[uint32_t(card.card_template_id)];
  }
  void Discovered(const CardDbRecord& card) { Copy(card).Activated = false; }
  // A card without an entry is one the player doesn't own, unlike a discovered one, which has an
  // entry that isn't activated.
  void Unknown(const CardDbRecord& card) { player.cards.erase(uint32_t(card.card_template_id)); }

  /// "Label: first second"
  std::vector<std::string> Sections(GroupingType type, bool reverse = false,
                                    bool ignoreClass = false) {
    CardList all;
    for (const CardDbRecord& card : cards) all.push_back(&card);
    std::vector<std::string> lines;
    // The order of the two flags differs: here reverse comes first, in the call ignoreClass does.
    // Both are bool, so the compiler wouldn't notice a mix-up.
    for (const CardSection& section :
         CardGroupingControl::GetCardGroups(player, type, all, ignoreClass, reverse)) {
      std::string& line = lines.emplace_back(section.Label + ":");
      for (const CardDbRecord* card : section.Cards) line += ' ' + card->name;
    }
    return lines;
  }

  // A deque, because Add() returns references and the tests keep them and pointers to the cards.
  // Adding at the end of a vector could move the cards and leave those dangling.
  std::deque<CardDbRecord> cards;
  TestCollection player;
};

TEST_F(CardGroupingTest, ClassesHaveAnOrderOfTheirOwn) {
  CardDbRecord& unknown = Add("Unknown");
  unknown.card_class = CardClassDuvo;
  Unknown(unknown);
  Add("Wand").card_class = CardClassMagic;
  Add("Spark").card_class = CardClassEnergy;
  Add("Duck").card_class = CardClassDuvo;
  // By name Duvo would come before Energy. The plain grouping moves unowned cards to a section at
  // the end, while the "All" variant leaves them in their class.
  EXPECT_THAT(Sections(GroupingType::Class),
              ElementsAre("Energy: Spark", "Duvo: Duck", "Magic: Wand", "Unowned: Unknown"));
  EXPECT_THAT(Sections(GroupingType::ClassAll),
              ElementsAre("Energy: Spark", "Duvo: Duck Unknown", "Magic: Wand"));
}

TEST_F(CardGroupingTest, ExpensiveCardsShareASectionThatIsReversedWithEachGroup) {
  Add("b1", 75);
  Add("b2", 75);
  Add("a1", 60);
  Add("a2", 60);
  Add("cheap", 3);
  EXPECT_THAT(Sections(GroupingType::Cost),
              ElementsAre("<style=CoinIconNoBr>3</style>: cheap", "N/A: a1 a2 b1 b2"));
  // The shared section is turned around after each cost is added. The cards for 60 give a2 a1;
  // with those for 75 it is a2 a1 b1 b2, and turned again b2 b1 a1 a2. Reversing once at the end
  // would give another order.
  EXPECT_THAT(Sections(GroupingType::Cost, true),
              ElementsAre("<style=CoinIconNoBr>3</style>: cheap", "N/A: b2 b1 a1 a2"));
  EXPECT_EQ(Sections(GroupingType::CostAll).back(), "<style=CoinIconNoBr>75</style>: b1 b2");
}

TEST_F(CardGroupingTest, HealthWithoutANumberComesLast) {
  Add("power", 1, 0);
  Add("strong", 1, 9);
  Unknown(Add("unknown", 1, 2));
  EXPECT_THAT(Sections(GroupingType::Health),
              ElementsAre("<style=Health>9</style>: strong", "N/A: power", "Unowned: unknown"));
  // Here the 0 behind "N/A" is sorted as a number and comes first, and the unowned card stands
  // under its own health.
  EXPECT_THAT(Sections(GroupingType::HealthAll),
              ElementsAre("N/A: power", "<style=Health>2</style>: unknown",
                          "<style=Health>9</style>: strong"));
}

TEST_F(CardGroupingTest, WithinASectionOneThingAfterTheOther) {
  // The first six are added in the opposite of the expected order, so a sort that does nothing
  // can't pass.
  Add("f power", 1).card_type = CardType::Power;
  Add("e dear", 2);
  Add("d healthy", 1, 2);
  Add("c magic").card_class = CardClassMagic;
  Add("b energy").card_class = CardClassEnergy;
  Add("Äsop").card_class = CardClassEnergy;
  CardDbRecord& dear = Add("dear to activate");
  dear.ActivationCost = 50;
  Discovered(dear);
  Discovered(Add("free to activate"));
  Unknown(Add("unknown"));
  // The type decides first, which puts the power behind even the unknown friend. Next comes what
  // the player has: activated, discovered, unknown. Of the discovered cards the free one precedes
  // the one for 50, although its name comes later.
  EXPECT_THAT(
      Sections(GroupingType::FriendPower),
      ElementsAre(": Äsop b energy c magic d healthy e dear free to activate dear to activate "
                  "unknown f power"));
  // By name alone, whatever the player owns. Ä is sorted like A; by its bytes it would come after
  // all the others.
  EXPECT_THAT(
      Sections(GroupingType::Name),
      ElementsAre(": Äsop b energy c magic d healthy dear to activate e dear f power free to "
                  "activate unknown"));
  // A grouping that doesn't exist still gives one section without a label. Here the state comes
  // before the type, so the activated power precedes the discovered friends.
  EXPECT_THAT(
      Sections(GroupingType(99), false, true),
      ElementsAre(": Äsop b energy c magic d healthy e dear f power free to activate dear to "
                  "activate unknown"));
}

TEST_F(CardGroupingTest, RecentlyUnlocked) {
  const CardDbRecord& old = Add("old");
  Add("undated");
  const CardDbRecord& recent = Add("recent");
  player.dates[uint32_t(old.card_template_id)] = {1000};
  player.dates[uint32_t(recent.card_template_id)] = {2000};
  Discovered(Add("found"));
  Unknown(Add("unknown"));
  // The newest date comes first, and a card without a date goes behind the dated ones instead of
  // being left out.
  EXPECT_THAT(
      Sections(GroupingType::RecentlyUnlocked),
      ElementsAre("Activated: recent old undated", "Researched: found", "Unowned: unknown"));
}

TEST_F(CardGroupingTest, LevelsAndWhatIsMissingForTheNext) {
  player.levels = {
      {.Level = 1}, {.Level = 2, .BytesRequired = 10}, {.Level = 3, .BytesRequired = 100}};
  // Returns a pointer so that the new card can be passed on to Discovered().
  const auto add = [&](const char* name, uint32_t level, uint32_t bytes) {
    const CardDbRecord& card = Add(name);
    Copy(card).Level = level;
    Copy(card).Bytes = bytes;
    return &card;
  };
  add("highest", 3, 999);
  add("none", 1, 0);
  add("tenth", 2, 10);
  add("half", 1, 5);
  add("ready", 2, 120);
  // Not activated yet, and still measured by what the second level takes.
  Discovered(*add("found", 0, 10));
  Unknown(Add("unknown"));
  // Sorted by the share of the bytes needed for the next level: ready has 120 of 100 and found 10
  // of 10. Below that, half has 5 of 10, tenth 10 of 100 and none 0 of 10. The highest level has
  // no next one, so it comes last in spite of its 999 bytes.
  EXPECT_THAT(Sections(GroupingType::Upgradeable),
              ElementsAre("Upgrade Ready: ready found",
                          "More Bytes Required: half tenth none highest", "Unowned: unknown"));
  // The same share sorts the cards within a level, so half comes before none and ready before
  // tenth.
  EXPECT_THAT(Sections(GroupingType::CardLevel),
              ElementsAre("1: half none", "2: ready tenth", "3: highest", "Researched: found",
                          "Unowned: unknown"));
}

TEST_F(CardGroupingTest, RatingsAreMeans) {
  Add("a").rating_damage = 50;
  Add("b").rating_damage = 150;
  const CardList both = {&cards[0], &cards[1]};
  EXPECT_FLOAT_EQ(CardStatsCalculator::GetDamageRating(both, 100), 1.6f);
  // No cards give 0; a mean would have to divide by their number.
  EXPECT_EQ(CardStatsCalculator::GetDrawRating({}, 100), 0);
}

TEST(CardUtilities, ClassNames) {
  EXPECT_EQ(CardUtilities::GetNameFromCardClass(CardClassDistortion), "Distortion");
  EXPECT_EQ(CardUtilities::GetNameFromCardClass(CardClass(42)), "42");  // a newer server's
  EXPECT_EQ(CardUtilities::GetCardClassFromShortClassName("Magic"), CardClassMagic);
  // Upper and lower case matter, and a name that isn't found gives Nil.
  EXPECT_EQ(CardUtilities::GetCardClassFromShortClassName("duvo"), CardClassNil);
  EXPECT_EQ(CardUtilities::GetCardClassFromShortClassName(""), CardClassNil);
}

TEST(CardUtilities, EffectsFromTheMostSpecialToWhatAllShare) {
  CardDbRecord card{.canonical_name = "Ray"};
  card.card_class = CardClassDuvo;
  AbilityFxFallbackSettings settings;
  const auto names = [&](const char* ability) {
    return CardUtilities::GetAbilityVFXFallbackList(card, ability, "OnPlay", "Gold", "Winter",
                                                    settings);
  };
  settings.ignoreCosmeticPaths = {"DrawCard"};
  // The ending "Ability" is dropped. The list goes from the card to its class to the bare ability,
  // and within a card or class from the name with the trigger to the one without any addition.
  // DrawCard is on the ignore list, so neither Gold nor Winter appears.
  EXPECT_THAT(names("DrawCardAbility"),
              ElementsAre("Ray_DrawCard_OnPlay", "Ray_DrawCard", "Ray", "Duvo_DrawCard_OnPlay",
                          "Duvo_DrawCard", "Duvo", "DrawCard"));
  settings.redirects = {{"Hack", "Glitch"}};
  // Hack isn't ignored, so the cosmetic names come before the card's own. The redirect adds Glitch
  // behind Hack as a further choice and doesn't replace it. Its places aren't regular: Duvo_Glitch
  // comes after the bare Hack, so the whole order has to be compared.
  EXPECT_THAT(
      names("HackAbility"),
      ElementsAre("Cosmetics/Gold_Hack_OnPlay", "Cosmetics/Gold_Hack", "Cosmetics/Gold_Glitch",
                  "Cosmetics/Gold", "Cosmetics/Winter_Duvo_Hack_OnPlay",
                  "Cosmetics/Winter_Duvo_Hack", "Cosmetics/Winter_Duvo_Glitch_OnPlay",
                  "Cosmetics/Winter_Duvo", "Cosmetics/Winter_Glitch", "Cosmetics/Winter",
                  "Ray_Hack_OnPlay", "Ray_Hack", "Ray_Glitch", "Ray", "Duvo_Hack_OnPlay",
                  "Duvo_Hack", "Duvo", "Hack", "Duvo_Glitch", "Glitch"));
}
}  // namespace

/*
 * Feeds database responses into the professionals' service through the event dispatcher and checks
 * what it derives from them: who is owned, which level unlocks a superpower, and how many rewards
 * wait to be claimed. The second test adds card data, which the sorting of superpowers depends on.
 * No server takes part, as the responses are built by hand.
 */
#include "data/cards/CardDatabaseService.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "tests/net/OfflineTest.h"

namespace {
using testing::ElementsAre;

class ProfessionalDatabaseTest : public OfflineTest {
 protected:
  ProfessionalDatabaseService& pros = Service<ProfessionalDatabaseService>();
};

Reward CardReward(int32_t id) {
  return {.Id = 1, .Type = "Card", .Data = {.Ids = {id}}};
}

TEST_F(ProfessionalDatabaseTest, TellsWhoIsThereAndWhatTheirLevelsBring) {
  // Before there is data, a professional counts as purchased and discovered. An empty response
  // doesn't change that and doesn't count as loaded.
  EXPECT_TRUE(pros.IsPurchased(3) && pros.IsDiscovered(3));
  view.DispatchEvent(GetProfessionalDatabaseResponse{});
  EXPECT_FALSE(pros.IsLoaded());

  // Professional 3 meets the awkward cases. Level 2 has a reward with the number 201 that isn't a
  // card, level 4 has one claimed and one open entry, and level 5 has an entry without any values.
  const GetProfessionalDatabaseResponse all{
      .ProfessionalDb = {.professionals = {{{.id = 3,
                                             .superpower_card_templates = {75, 201, 202},
                                             .CardClass = CardClassEnergy}}}},
      .ProfessionalLevels = {
          {3,
           {{.ClassLevelRequired = 2, .Rewards = {{.Type = "Tavos", .Data = {.Ids = {201}}}}},
            {.ClassLevelRequired = 4,
             .Rewards = {CardReward(75)},
             .RewardEntries = {{.Id = 1, .RewardId = 1, .Claimed = true},
                               {.Id = 2, .RewardId = 2}}},
            {.ClassLevelRequired = 5, .Rewards = {CardReward(201)}, .RewardEntries = {{}}}}},
          {4, {{.RewardEntries = {{.Id = 3, .RewardId = 3}}}}}}};
  view.DispatchEvent(all);
  EXPECT_TRUE(pros.IsLoaded());
  EXPECT_FALSE(pros.IsPurchased(3));
  // The unknown 99 is dropped, while the order and the duplicate stay.
  EXPECT_THAT(pros.FilterActive(std::vector{3, 99, 3}), ElementsAre(3, 3));
  EXPECT_EQ(pros.GetProForClass(CardClassEnergy).id, 3);
  // A class without a professional gives an empty record, whose id is 0.
  EXPECT_EQ(pros.GetProForClass(CardClassDuvo).id, 0);
  // Level 5 and not 2, because the 201 at level 2 is of the type Tavos. Card 202 belongs to the
  // professional but no level brings it, so it gives 0 like the unknown 999.
  EXPECT_EQ(pros.GetSuperPowerUnlockLevel(201), 5u);
  EXPECT_EQ(pros.GetSuperPowerUnlockLevel(202), 0u);
  EXPECT_EQ(pros.GetSuperPowerUnlockLevel(999), 0u);
  // Counted are entry 2 of professional 3 and entry 3 of professional 4. The claimed entry and the
  // blank one are left out.
  EXPECT_EQ(pros.GetUnclaimedLevelRewardsCount(), 2);
  EXPECT_EQ(pros.GetUnclaimedLevelRewardsCount(3), 1);
  EXPECT_EQ(pros.GetUnclaimedLevelRewardsCount(99), 0);

  // An error takes nothing away.
  view.DispatchEvent(GetProfessionalDatabaseResponse{.Error = "no"});
  EXPECT_TRUE(pros.HasRecord(3));
  pros.Unload();
  EXPECT_TRUE(pros.IsPurchased(3));
}

TEST_F(ProfessionalDatabaseTest, LegendarySuperpowersComeFirst) {
  // Asks for the card service first, so that it is there to hear the response.
  Service<CardDatabaseService>();
  view.DispatchEvent(GetClientCardsResponse{
      .Cards = {{{.card_template_id = 75}, {.card_template_id = 201, .is_legendary = true}}}});
  const ProfessionalDbRecord pro{.superpower_card_templates = {75, 201},
                                 .DefaultSuperpowers = {75}};
  // The record names 75 before 201, so the legendary 201 is in front through sorting and not by
  // its place in the list.
  EXPECT_EQ(
      Service<ProfessionalDatabaseService>().GetSortedSuperpowers(pro).front()->card_template_id,
      201);
  EXPECT_EQ(Service<ProfessionalDatabaseService>().GetDefaultSuperpowers(pro).size(), 1u);
}
}  // namespace

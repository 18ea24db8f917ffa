/*
 * Describes and registers the records of milestones and their rewards, and holds the logic on
 * them. Rewards of several milestones can be gathered into one with `AddRewards`, and a
 * researcher's reward can be turned into a plain `Reward` of a currency. The functions at the end
 * find a place on the road from a number of research points. They all rest on `CountReached`,
 * which needs the milestones in ascending order of their quotas.
 */
#include "protocol/progression/Milestone.h"

#include "engine/reflect/Register.h"
#include "protocol/progression/Reward.h"

BOOST_DESCRIBE_STRUCT(GrantCurrency, (), (CurrencyType, Amount))
BOOST_DESCRIBE_STRUCT(GrantCardByte, (), (CardId, Amount))
BOOST_DESCRIBE_STRUCT(BackgroundReward, (), (Name, Thumbnail))
BOOST_DESCRIBE_STRUCT(ArcadeReward, (), (Name, Thumbnail))
BOOST_DESCRIBE_STRUCT(ResearcherRewardRebate, (), (CurrencyType, Amount))
BOOST_DESCRIBE_STRUCT(ResearcherReward, (), (Type, Id, Amount, Rebate, Pool))
BOOST_DESCRIBE_STRUCT(RewardPackContents, (), (CardIds))
BOOST_DESCRIBE_STRUCT(ResearchPackResult, (), (CardId, RebateType))
BOOST_DESCRIBE_STRUCT(ResearchPack, (),
                      (Id, Name, JourneyLocationId, Contents, RebateAmount, Cost, SortOrder,
                       AllContentsOwned, Result))
BOOST_DESCRIBE_STRUCT(MilestoneRewards, (),
                      (GrantPros, GrantCurrencies, GrantCardBytes, GrantGameTypes, CutsceneRewards,
                       BackgroundRewards, ArcadeRewards, JourneyLocations, ProDeckIds,
                       PvpChallengeIds, ResearchPacks, RandomRewardPool, ResearcherRewards))
BOOST_DESCRIBE_STRUCT(PlayerMilestone, (),
                      (Id, Active, Name, Type, Quotas, Rewards, HideRevealSequence, Achieved))
BOOST_DESCRIBE_STRUCT(CheckPlayerMilestonesRequest, (ICommand), ())
BOOST_DESCRIBE_STRUCT(CheckPlayerMilestonesResponse, (IImmediateCommand),
                      (Result, AllMilestones, Achieved, RewardsByMilestone, CurrentResearchPoints))
BOOST_DESCRIBE_STRUCT(GetPlayerMilestonesRequest, (ICommand), (MilestoneTypes))
BOOST_DESCRIBE_STRUCT(GetPlayerMilestonesResponse, (IImmediateCommand), (Result, Milestones))
REGISTER_RECORD(GrantCurrency);
REGISTER_RECORD(GrantCardByte);
REGISTER_RECORD(BackgroundReward);
REGISTER_RECORD(ArcadeReward);
REGISTER_RECORD(ResearcherRewardRebate);
REGISTER_RECORD(ResearcherReward);
REGISTER_RECORD(RewardPackContents);
REGISTER_RECORD(ResearchPackResult);
REGISTER_RECORD(ResearchPack);
REGISTER_RECORD(MilestoneRewards);
REGISTER_RECORD(PlayerMilestone);
REGISTER_RECORD(CheckPlayerMilestonesRequest);
REGISTER_RECORD(CheckPlayerMilestonesResponse);
REGISTER_RECORD(GetPlayerMilestonesRequest);
REGISTER_RECORD(GetPlayerMilestonesResponse);

// For a card or skin the money is the rebate, not the reward's own `Amount`. Types that aren't
// handled here give an empty `Reward`, so callers should look at its type first.
Reward ResearcherReward::GetMoney() const {
  if (Type == "Card" || Type == "Skin") {
    const Currency currency = ParseCurrency(Rebate.CurrencyType);
    // `FromCurrency` gives an empty type for a currency outside its table, while the amount is
    // still filled in.
    return {.Type = RewardType::FromCurrency(currency), .Amount = Rebate.Amount};
  }
  // This type goes by another name among rewards, so it is translated; the two below are passed on
  // as they are.
  if (Type == "OmniBytes") return {.Type = std::string(RewardType::WildBytes), .Amount = Amount};
  if (Type == RewardType::Credits || Type == RewardType::Tokens) {
    return {.Type = Type, .Amount = Amount};
  }
  return {};
}

// Appends list by list and keeps duplicates. `other` must be another object, since a vector can't
// insert a range of its own. A new list in the struct needs its line here, or it is lost when
// rewards are gathered.
void MilestoneRewards::AddRewards(const MilestoneRewards& other) {
  const auto append = [](auto& to, const auto& from) {
    to.insert(to.end(), from.begin(), from.end());
  };
  append(GrantPros, other.GrantPros);
  append(GrantCurrencies, other.GrantCurrencies);
  append(GrantCardBytes, other.GrantCardBytes);
  append(GrantGameTypes, other.GrantGameTypes);
  append(CutsceneRewards, other.CutsceneRewards);
  append(BackgroundRewards, other.BackgroundRewards);
  append(ArcadeRewards, other.ArcadeRewards);
  append(JourneyLocations, other.JourneyLocations);
  append(ProDeckIds, other.ProDeckIds);
  append(PvpChallengeIds, other.PvpChallengeIds);
  append(ResearchPacks, other.ResearchPacks);
  append(ResearcherRewards, other.ResearcherRewards);
  // A single text can't be appended, so the pool added last wins, even when it is blank.
  RandomRewardPool = other.RandomRewardPool;
}

bool PlayerMilestone::HasRandomResearcherReward() const {
  // A pool of spaces or line breaks counts as none, just like an empty one.
  return Rewards.RandomRewardPool.find_first_not_of(" \t\r\n") != std::string::npos;
}

namespace MilestoneExtensionMethods {
namespace {
// Counts the milestones in front of the first whose quota is above the points. With quotas 0, 100
// and 250, 99 points give 1 and 100 points give 2.
size_t CountReached(Milestones milestones, uint32_t points) {
  const auto isAbove = [&](const PlayerMilestone& each) {
    return each.Quotas.ResearchPoints > points;
  };
  return size_t(std::ranges::find_if(milestones, isAbove) - milestones.begin());
}
}  // namespace

int GetIndex(Milestones milestones, uint32_t points) {
  // The count becomes an `int` before 1 is taken off, as an unsigned 0 would wrap round. An empty
  // list gives 0 too, so check the size before using this as an index.
  return std::max(int(CountReached(milestones, points)) - 1, 0);
}

const PlayerMilestone* GetNextMilestone(Milestones milestones, uint32_t points) {
  const size_t next = size_t(GetIndex(milestones, points)) + 1;
  // The pointer leads into the caller's list and holds only as long as that does. With quotas 0,
  // 100 and 250, 100 points give the third milestone and 250 points give null.
  return next < milestones.size() ? &milestones[next] : nullptr;
}

MilestoneBounds GetBounds(Milestones milestones, uint32_t points) {
  const size_t reached = CountReached(milestones, points);
  // The count is also the index of the first milestone not reached, so the two neighbours lie on
  // either side of it. An empty list gives null for both.
  return {reached == 0 ? nullptr : &milestones[reached - 1],
          reached == milestones.size() ? nullptr : &milestones[reached]};
}
}  // namespace MilestoneExtensionMethods

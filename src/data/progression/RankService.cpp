/*
 * Keeps the list of ranks and derives from it, anew on each call, the steps between neighbouring
 * ranks in which a rating is looked up.
 */
#include "data/progression/RankService.h"

#include "engine/Log.h"

REGISTER_DATABASE_SERVICE(RankService);

void RankService::Initialize() {
  Listen(&RankService::OnGetClientRanksResponse);
}

void RankService::Unload() {
  _ranks.reset();
  DatabaseService::Unload();
}

void RankService::OnGetClientRanksResponse(const GetClientRanksResponse& response) {
  if (!response.Error.empty()) {
    return LogError("[OnGetClientRanksResponse] error received {}", response.Error);
  }
  Receive(_ranks, response.Ranks);
  ExecuteLoad();
}

const std::vector<ClientRank>& RankService::Ranks() const {
  static const std::vector<ClientRank> none;
  return _ranks ? *_ranks : none;
}

const ClientRank* RankService::GetRank(uint32_t badgeIndex) const {
  const auto found = std::ranges::find(Ranks(), badgeIndex, &ClientRank::BadgeIndex);
  return found == Ranks().end() ? nullptr : &*found;
}

std::vector<RankStep> RankService::GetRankSteps() const {
  std::vector<RankStep> steps;
  const std::vector<ClientRank>& ranks = Ranks();
  // Ratings 0, 100 and 250 give two steps, 0 to 100 and 100 to 250. Fewer than two ranks give
  // none.
  for (size_t i = 1; i < ranks.size(); ++i) {
    steps.emplace_back(int32_t(i - 1), 0, int32_t(ranks[i - 1].Rating), int32_t(ranks[i].Rating));
  }
  return steps;
}

RankService::Standing RankService::GetStepForValue(int32_t rating) const {
  const std::vector<RankStep> steps = GetRankSteps();
  for (const RankStep& step : steps) {
    // The upper end belongs to the next step: with those ratings, 100 is at progress 0 of the
    // second one. A step without length never matches, so the division isn't by zero.
    if (rating < step.ThresholdLower || rating >= step.ThresholdUpper) continue;
    const float length = float(step.ThresholdUpper - step.ThresholdLower);
    return {step, float(rating - step.ThresholdLower) / length};
  }
  if (steps.empty() || rating < steps.back().ThresholdUpper) return {};
  // From 250 on, the last step is copied and its rank raised by one.
  RankStep top = steps.back();
  ++top.Rank;
  top.ShardIndex = RankStep::kTopShard;
  return {top, -1};
}

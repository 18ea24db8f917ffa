#pragma once

#include <optional>

#include "data/DatabaseService.h"
#include "protocol/progression/Rank.h"

/// The ranks that ratings lead to. `GetStepForValue` says in which one a rating is, and how far.
class RankService : public DatabaseService {
 public:
  /// How far a rating has got on its step, from 0 to 1; -1 in the highest rank, which has no end.
  struct Standing {
    RankStep Step;
    float Progress = 0;
  };
  Standing GetStepForValue(int32_t rating) const;
  /// From each rank to the next; the highest has none.
  std::vector<RankStep> GetRankSteps() const;
  /// Null when there is none. A step's `Rank` is the badge's index.
  const ClientRank* GetRank(uint32_t badgeIndex) const;

  bool IsTopRank(int32_t badgeIndex) const {
    return !Ranks().empty() && int32_t(Ranks().back().BadgeIndex) == badgeIndex;
  }
  /// From the lowest rating to the highest. Empty until they are loaded.
  const std::vector<ClientRank>& Ranks() const;

  void Initialize() override;
  std::vector<AnyCommand> GetStartupCommands() override { return {GetClientRanksRequest{}}; }
  bool IsLoaded() const override { return _ranks.has_value(); }
  void Unload() override;

 private:
  void OnGetClientRanksResponse(const GetClientRanksResponse& response);

  std::optional<std::vector<ClientRank>> _ranks;
};

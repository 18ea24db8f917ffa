#pragma once

#include <optional>

#include "data/DatabaseService.h"
#include "net/Ask.h"
#include "protocol/progression/RewardCommands.h"
#include "protocol/shop/Currency.h"

/// An entry has changed: whoever shows it draws it anew.
struct RewardEntryUpdated {
  ::RewardEntry RewardEntry;
};

/// The player has been given something.
struct RewardsClaimed {
  std::vector<RewardClaim> RewardClaims;

  /// Notes in his entry that it was among them. Otherwise he would be offered it once more until
  /// its owner has been read again. False: it wasn't.
  bool Settle(RewardEntry& entry) const;
};

/// Gives the player what he has earned. A view calls `ClaimReward` with the entry that it shows;
/// the server decides what comes of it; then whatever has changed is read again, `RewardsClaimed`
/// goes out, and the rewards are shown. Missions, codes and researchers bring claims of their own
/// and pass them to `ProcessRewardClaims`.
class RewardService : public DatabaseService {
 public:
  Asked<ClaimRewardsResponse> ClaimReward(const RewardEntry& entry, const ClaimInfo& info) {
    return ClaimRewards({entry}, {info});
  }
  Asked<ClaimRewardsResponse> ClaimRewards(std::vector<RewardEntry> entries,
                                           std::vector<ClaimInfo> infos);
  void ProcessRewardClaims(const std::vector<RewardClaim>& claims,
                           const std::vector<ClaimInfo>& claimInfos = {},
                           std::function<void()> onClose = {});
  /// Has all that these have changed read again. Part of processing claims; for code that shows the
  /// rewards itself.
  void RequestChanged(const std::vector<RewardClaim>& claims);
  /// `RewardEntryUpdated` tells how it stands.
  void RequestRewardEntry(uint32_t entryId);

  /// Null: there is none, or the rewards aren't loaded yet.
  const Reward* GetRewardFromCache(uint32_t id) const;
  /// Shows them as given. The call tells that the player has seen them; a pro's rewards come
  /// without.
  void ShowRewardAnimation(std::vector<Reward> rewards,
                           const std::vector<ClaimInfo>& claimInfos = {},
                           std::function<void()> onClose = {});
  /// Tells the player that he doesn't get what he has claimed, or that it isn't certain.
  void ShowClaimFailed(Ending how = Ending::Refused) const;

  static Currency RewardTypeToCurrency(std::string_view type) {
    return RewardType::ToCurrency(type);
  }
  static std::string CurrencyToRewardType(Currency currency) {
    return RewardType::FromCurrency(currency);
  }

  void Initialize() override;
  std::vector<AnyCommand> GetStartupCommands() override { return {GetRewardsRequest{}}; }
  bool IsLoaded() const override { return _rewardsCache.has_value(); }
  void Unload() override;

 private:
  void Present(const std::vector<Reward>& rewards, const std::vector<ClaimInfo>& claimInfos,
               const std::function<void()>& onClose);
  void OnGetRewardsResponse(const GetRewardsResponse& response);
  void OnGetRewardEntryResponse(const GetRewardEntryResponse& response);
  void OnGranted(const RewardsGranted& event) { ProcessRewardClaims(event.RewardClaims); }
  void OnClaimRewardsResponse(const ClaimRewardsResponse& response);

  std::optional<std::vector<Reward>> _rewardsCache;
};

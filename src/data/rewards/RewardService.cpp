/*
 * Claims rewards for the player and brings the services that they touch up to date. `ClaimRewards`
 * sends the request; its answer, like rewards granted unasked, goes to `ProcessRewardClaims`,
 * which has the entries and the changed data read again, sends out `RewardsClaimed` and shows what
 * was given. A failed claim is told to the player, and the same data is read again in case it went
 * through. The table `kChanges` decides which services a reward type concerns.
 */
#include "data/rewards/RewardService.h"

#include "core/ShowPopup.h"
#include "core/audio/AudioManagerService.h"
#include "core/scenes/ScreenManager.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "data/currency/CurrencyService.h"
#include "data/emotes/EmoteService.h"
#include "data/missions/MissionsService.h"
#include "data/player/PlayerInfoService.h"
#include "data/player/PlayerProfileCustomizationService.h"
#include "data/progression/JourneyService.h"
#include "data/progression/MilestoneService.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "data/rewards/Celebrate.h"
#include "data/rewards/RewardScreens.h"
#include "data/shop/ShopDatabaseService.h"

REGISTER_DATABASE_SERVICE(RewardService);

namespace {
void ReadOwnProfile(const Component& asker) {
  asker.GetService<PlayerInfoService>()->RequestLocalPlayerInfo();
}
void ReadCardLevelShop(const Component& asker) {
  asker.GetService<ShopDatabaseService>()->RefreshCardLevelShop();
}
void ReadCardShop(const Component& asker) {
  asker.GetService<ShopDatabaseService>()->RequestCardShop();
}

/// What is read again after which rewards, in this order.
struct Change {
  void (*readAgain)(const Component& asker);
  std::vector<std::string_view> types;
};
// One reward may match several rows: a `Card` has milestones, cards, the card level shop and the
// card shop read again, while `Xp` has milestones and the player's own profile. A new reward type
// that changes something kept by a service needs an entry here, or the old state stays on show.
const std::vector<Change> kChanges = {
    {ReadAgain<CurrencyService>,
     {RewardType::Credits, RewardType::Activation, RewardType::Tavos, RewardType::Tokens,
      RewardType::WildBytes}},
    // A new card's first level brings research points, too.
    {ReadAgain<MilestoneService>, {RewardType::Xp, RewardType::Card}},
    {ReadOwnProfile, {RewardType::Xp}},
    {ReadAgain<CardDatabaseService>,
     {RewardType::Card, RewardType::CardBytes, RewardType::CardLevelShader,
      RewardType::CardLevelFlavorText, RewardType::CardLevelTapEmote}},
    {ReadCardLevelShop, {RewardType::Card, RewardType::CardBytes}},
    {ReadCardShop, {RewardType::Card}},
    {ReadAgain<EmoteService>, {RewardType::Emote}},
    {ReadAgain<CosmeticDatabaseService>,
     {RewardType::CardCosmetic, RewardType::CardLevelCardCosmetic}},
    {ReadAgain<PlayerProfileCustomizationService>,
     {RewardType::ProfileTheme, RewardType::Title, RewardType::CardLevelProfileTheme}},
    {ReadAgain<MissionsService>, {RewardType::CardLevelMissions}},
};

/// What a pro's level brings has a screen of its own.
bool AreOfPro(const std::vector<ClaimInfo>& claims) {
  // One claim with a pro's id is enough. An empty list, as it comes from `OnGranted`, makes this
  // false and leads to the common screen.
  return std::ranges::any_of(claims,
                             [](const ClaimInfo& info) { return info.ProfessionalId != 0; });
}
}  // namespace

bool RewardsClaimed::Settle(RewardEntry& entry) const {
  // An entry that isn't granted, or whose id isn't among the claims, stays as it was.
  if (!entry.Granted() || !std::ranges::count(RewardClaims, entry.Id, &RewardClaim::RewardEntryId))
    return false;
  entry.Claimed = true;
  return true;
}

void RewardService::Initialize() {
  Listen(&RewardService::OnGetRewardsResponse);
  Listen(&RewardService::OnGetRewardEntryResponse);
  Listen(&RewardService::OnClaimRewardsResponse);
  Listen(&RewardService::OnGranted);
}

void RewardService::Unload() {
  _rewardsCache.reset();
  DatabaseService::Unload();
}

void RewardService::OnGetRewardsResponse(const GetRewardsResponse& response) {
  // Replaces the whole list, so a pointer that `GetRewardFromCache` gave out before must not be
  // used after this.
  _rewardsCache = response.Rewards;
  ExecuteLoad();
}

const Reward* RewardService::GetRewardFromCache(uint32_t id) const {
  if (!_rewardsCache) return nullptr;
  const auto found = std::ranges::find(*_rewardsCache, id, &Reward::Id);
  return found == _rewardsCache->end() ? nullptr : &*found;
}

Asked<ClaimRewardsResponse> RewardService::ClaimRewards(std::vector<RewardEntry> entries,
                                                        std::vector<ClaimInfo> infos) {
  // They may have been given all the same: now without an answer, or before.
  const auto fail = [this, entries](const Reply<ClaimRewardsResponse>& reply) {
    ShowClaimFailed(reply.How);
    std::vector<RewardClaim> claims;
    // Each entry is read again, but only a reward found in the cache can tell by its type what
    // else may have changed. With none found, `RequestChanged` still reads the pros and the
    // journey.
    for (const RewardEntry& entry : entries) {
      RequestRewardEntry(entry.Id);
      if (const Reward* reward = GetRewardFromCache(entry.RewardId))
        claims.push_back({.RewardResult = *reward});
    }
    RequestChanged(claims);
  };
  // A server may also tell unasked what a challenge without a match has brought.
  const auto isMine = [entries](const ClaimRewardsResponse& answer) {
    const auto isAsked = [&](const RewardClaim& claim) {
      return std::ranges::any_of(entries, [&](const RewardEntry& entry) {
        return IsAbout(claim.RewardEntryId, entry.Id);
      });
    };
    // An answer without claims names no entry to compare, so it counts as the answer to this
    // request; otherwise one matching entry is enough.
    return answer.RewardClaims.empty() || std::ranges::any_of(answer.RewardClaims, isAsked);
  };
  // Both lambdas hold copies of `entries`, since the request takes over the vector itself.
  return Ask<ClaimRewardsResponse>(
      *this,
      ClaimRewardsRequest{.RewardEntries = std::move(entries), .ClaimInfos = std::move(infos)},
      {.IsMine = isMine, .OnFailure = fail});
}

void RewardService::OnClaimRewardsResponse(const ClaimRewardsResponse& response) {
  if (!response.Error.empty()) return;  // whoever still waits for it is told
  ProcessRewardClaims(response.RewardClaims, response.ClaimInfos);
}

void RewardService::ShowClaimFailed(Ending how) const {
  // `NotSent` passes without a pop-up. Of the other endings only `Refused` is certain, so the rest
  // get the text that leaves the outcome open.
  if (how == Ending::NotSent) return;
  if (how != Ending::Refused) {
    return ShowFailure(*this, "Connection Lost",
                       "The line went dead before the answer came. If it went through, you have "
                       "it. If not, it still waits for you.",
                       "OK");
  }
  ShowFailure(*this, "Claim Failed", "An error occurred during the claim.", "Bummer!");
}

// All claims go through the same steps: entries first, then the changed data, then the event, then
// the show. The readings are only asked for here, so a listener of `RewardsClaimed` can't count on
// their answers; `Settle` helps it to mark its own entry meanwhile.
void RewardService::ProcessRewardClaims(const std::vector<RewardClaim>& claims,
                                        const std::vector<ClaimInfo>& claimInfos,
                                        std::function<void()> onClose) {
  std::vector<Reward> rewards;
  for (const RewardClaim& claim : claims) {
    // What was granted counts: instead of a card that the player has, there may be bytes.
    rewards.push_back(claim.RewardResult);
    // The skin's id comes from the claim, as the reward in it is asked only for its kind.
    if (claim.RewardResult.IsSkin()) GetService<CosmeticDatabaseService>()->Own(claim.ItemId);
    RequestRewardEntry(claim.RewardEntryId);
  }
  RequestChanged(claims);
  DispatchEvent(RewardsClaimed{claims});
  ShowRewardAnimation(std::move(rewards), claimInfos, std::move(onClose));
}

void RewardService::RequestChanged(const std::vector<RewardClaim>& claims) {
  // A row runs at most once, however many claims match it: three cards still lead to one reading
  // of the card shop.
  for (const auto& [readAgain, types] : kChanges) {
    const auto changesIt = [&types](const RewardClaim& claim) {
      return std::ranges::count(types, claim.RewardResult.Type) > 0;
    };
    if (std::ranges::any_of(claims, changesIt)) readAgain(*this);
  }
  // Anything may open a pro or a place of the journey.
  ReadAgain<ProfessionalDatabaseService, JourneyService>(*this);
}

void RewardService::RequestRewardEntry(uint32_t entryId) {
  // For these two ids nothing is sent, so no `RewardEntryUpdated` follows from this call.
  if (entryId == 0 || entryId == StaticRewardEntryIdCentralCircuit) return;
  Read(GetRewardEntryRequest{.RewardEntryId = entryId});
}
void RewardService::OnGetRewardEntryResponse(const GetRewardEntryResponse& response) {
  DispatchEvent(RewardEntryUpdated{response.RewardEntry});
}

// With `onClose` the rewards are presented at once, past the queue of `Celebrate`; without it they
// wait there until the player can see them.
void RewardService::ShowRewardAnimation(std::vector<Reward> rewards,
                                        const std::vector<ClaimInfo>& claimInfos,
                                        std::function<void()> onClose) {
  // Whoever waits for the end shows it over a screen of his own.
  if (onClose) return Present(rewards, claimInfos, onClose);
  // Asked again at each test of the waiting task, because the screen may open or close meanwhile.
  // If it isn't there, `takesMore` stays false. Rewards of a pro don't join, since they go to
  // another screen.
  const auto joins = [this, isPros = AreOfPro(claimInfos)] {
    bool takesMore = false;
    GetService<ScreenManager>()->TryGet<IRewardsCollected>(
        [&](const IRewardsCollected& screen) { takesMore = screen.TakesMore(); });
    return takesMore && !isPros;
  };
  // The lambda keeps copies of the rewards and claims, as it may run long after this call has
  // returned.
  Celebrate(
      *this, [=, this] { Present(rewards, claimInfos, {}); }, joins);
}

void RewardService::Present(const std::vector<Reward>& rewards,
                            const std::vector<ClaimInfo>& claimInfos,
                            const std::function<void()>& onClose) {
  if (!AreOfPro(claimInfos)) {
    // Whoever waits goes on even when there is nothing to be seen.
    return GetService<ScreenManager>()->Get<IRewardsCollected>(
        [rewards, onClose](IRewardsCollected& screen) {
          screen.Present(rewards, false, false, onClose);
        },
        {.OnFailed = [onClose] {
          if (onClose) onClose();
        }});
  }
  // `AreOfPro` has found a claim, so `claimInfos[0]` exists; `rewards` needs this test of its own.
  // The panel gets one reward, the first, with the pro and level of the first claim.
  if (rewards.empty()) return;
  GetService<ScreenManager>()->Get<IProRewardCollected>(
      [this, reward = rewards[0], info = claimInfos[0]](IProRewardCollected& panel) {
        panel.Celebrate(info.ProfessionalId, reward, info.Level);
        GetService<AudioManagerService>()->PlaySfxUI("Pro Reward Collection");
      });
}

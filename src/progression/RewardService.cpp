/*
 * Caches the rewards that the server sends, sends claims, and turns their answers into refreshed
 * data, events and a screen. A claim goes out through `ClaimRewards` and comes back in
 * `OnClaimRewardsResponse`. On success `ProcessRewardClaims` gathers which services are out of
 * date, refreshes them, asks for the claimed entries again, dispatches `RewardsClaimed` and shows
 * what was granted. The tables at the top tie reward types to currencies and to the services they
 * affect.
 */
#include "progression/RewardService.h"

#include <set>

#include "core/AudioManagerService.h"
#include "data/CosmeticDatabaseService.h"
#include "data/RefreshServices.h"
#include "data/ShowPopup.h"
#include "net/NetworkedConnection.h"
#include "progression/RewardScreens.h"

REGISTER_DATABASE_SERVICE(RewardService);

namespace {
struct RewardCurrency {
  std::string_view type;
  Currency currency;
};
// Searched in both directions, and the first match wins: a type or a currency may stand here only
// once if the two conversions are to agree.
constexpr RewardCurrency kCurrencies[] = {
    {RewardType::Tavos, Currency::Tavo},
    {RewardType::Credits, Currency::Premium},
    {RewardType::CardBytes, Currency::CardByte},
    {RewardType::Activation, Currency::Activation},
    {RewardType::Tokens, Currency::Token},
    {RewardType::WildBytes, Currency::WildByte},
};

/// Whose data change when something of this type is granted.
const std::map<std::string_view, std::set<std::string_view>> kChanged = {
    {RewardType::Credits, {"CurrencyService"}},
    {RewardType::Activation, {"CurrencyService"}},
    {RewardType::Tavos, {"CurrencyService"}},
    {RewardType::Tokens, {"CurrencyService"}},
    {RewardType::WildBytes, {"CurrencyService"}},
    {RewardType::Xp, {"MilestoneService", "PlayerInfoService"}},
    {RewardType::Card, {"CardDatabaseService", "ShopDatabaseService"}},
    {RewardType::CardBytes, {"CardDatabaseService", "ShopDatabaseService"}},
    {RewardType::CardLevelShader, {"CardDatabaseService"}},
    {RewardType::CardLevelFlavorText, {"CardDatabaseService"}},
    {RewardType::CardLevelTapEmote, {"CardDatabaseService"}},
    {RewardType::Emote, {"EmoteService"}},
    {RewardType::ProfileTheme, {"PlayerProfileCustomizationService"}},
    {RewardType::Title, {"PlayerProfileCustomizationService"}},
    {RewardType::CardLevelProfileTheme, {"PlayerProfileCustomizationService"}},
    {RewardType::CardLevelMissions, {"MissionsService"}},
};
// In the order in which they are asked. Any claim may open a pro or a place of the journey.
constexpr std::string_view kRefreshed[] = {
    "CurrencyService",     "MilestoneService", "PlayerInfoService",
    "CardDatabaseService", "ShopDatabaseService", "EmoteService",
    "PlayerProfileCustomizationService", "MissionsService", "ProfessionalDatabaseService",
    "JourneyService",
};
}  // namespace

void RewardService::Initialize() {
  Listen(&RewardService::OnGetRewardsResponse);
  Listen(&RewardService::OnGetRewardEntryResponse);
  Listen(&RewardService::OnClaimRewardsResponse);
}

void RewardService::Unload() {
  // From here until the next response, lookups give null.
  _rewardsCache.reset();
  DatabaseService::Unload();
}

void RewardService::OnGetRewardsResponse(const GetRewardsResponse& response) {
  // Filled before `ExecuteLoad`, so that whatever this sets off already finds the rewards.
  _rewardsCache = response.Rewards;
  ExecuteLoad();
}

// The pointer leads into the cached list. The next rewards response or `Unload` makes it invalid,
// so look the reward up again instead of keeping it. Null when nothing is cached or the id is
// unknown.
const Reward* RewardService::GetRewardFromCache(uint32_t id) const {
  if (!_rewardsCache) return nullptr;
  const auto found = std::ranges::find(*_rewardsCache, id, &Reward::Id);
  return found == _rewardsCache->end() ? nullptr : &*found;
}

void RewardService::ClaimRewards(std::vector<RewardEntry> entries, std::vector<ClaimInfo> infos) {
  GetService<NetworkedConnection>()->SendCommand(
      ClaimRewardsRequest{.RewardEntries = std::move(entries), .ClaimInfos = std::move(infos)});
}

void RewardService::OnClaimRewardsResponse(const ClaimRewardsResponse& response) {
  // An empty error means success. The claim infos come back with the response, so nothing about a
  // claim under way has to be kept here.
  if (response.Error.empty()) {
    return ProcessRewardClaims(response.RewardClaims, response.ClaimInfos);
  }
  ShowPopup(*this, "Claim Failed",
            {.BodyText = "An error occured during the claim.",
             .ButtonTexts = {"Bummer!"},
             .ColorScheme = PopupData::ColorSchemeOptions::Warning});
}

void RewardService::ProcessRewardClaims(const std::vector<RewardClaim>& claims,
                                        const std::vector<ClaimInfo>& claimInfos) {
  std::set<std::string_view> changed{"ProfessionalDatabaseService", "JourneyService"};
  std::vector<Reward> rewards;
  std::vector<int32_t> cosmetics;
  for (const RewardClaim& claim : claims) {
    // What was granted counts: in place of a card that the player has, there may be bytes.
    const std::string& type = claim.RewardResult.Type;
    // A type without a row, such as `CardCosmetic`, adds nothing to the two services that are in
    // the set from the start.
    if (const auto found = kChanged.find(type); found != kChanged.end()) {
      changed.insert(found->second.begin(), found->second.end());
    }
    // Here `ItemId` tells which one was drawn; the reward itself may only list the candidates.
    if (type == RewardType::CardCosmetic || type == RewardType::CardLevelCardCosmetic) {
      cosmetics.push_back(claim.ItemId);
    }
    rewards.push_back(claim.RewardResult);
    RequestRewardEntry(claim.RewardEntryId);
  }
  // Goes through `kRefreshed` and not through the set, which would give alphabetical order. Each
  // service is asked once, however many claims touch it. Tavos and a card together refresh the
  // currency, card, shop, professional and journey services, in that order. A service that is
  // named in `kChanged` but not in `kRefreshed` would be left out.
  for (std::string_view service : kRefreshed) {
    if (changed.contains(service)) RefreshServices(*this, {service});
  }
  if (!cosmetics.empty()) {
    GetService<CosmeticDatabaseService>()->Cosmetics().AddNewCosmetics(*this, cosmetics);
  }
  DispatchEvent(RewardsClaimed{claims});
  ShowRewardAnimation(std::move(rewards), claimInfos);
}

// An id of 0 stands for no entry, and the fixed Central Circuit id isn't asked for either. The
// answer arrives in `OnGetRewardEntryResponse`, which passes it on as an event.
void RewardService::RequestRewardEntry(uint32_t entryId) {
  if (entryId == 0 || entryId == StaticRewardEntryIdCentralCircuit) return;
  GetService<NetworkedConnection>()->SendCommand(GetRewardEntryRequest{.RewardEntryId = entryId});
}
void RewardService::OnGetRewardEntryResponse(const GetRewardEntryResponse& response) {
  DispatchEvent(RewardEntryUpdated{response.RewardEntry});
}

void RewardService::ShowRewardAnimation(std::vector<Reward> rewards,
                                        const std::vector<ClaimInfo>& claimInfos,
                                        std::function<void()> onClose) {
  const auto isPro = [](const ClaimInfo& info) { return info.ProfessionalId != 0; };
  // True for an empty list as well, so claims without infos get the general screen. A single info
  // with a professional is enough for the other panel.
  if (std::ranges::none_of(claimInfos, isPro)) {
    return OpenScreen<IRewardsCollected>(
        *this, "ScreenRewardsCollected",
        [rewards = std::move(rewards), onClose = std::move(onClose)](IRewardsCollected& screen) {
          screen.Present(rewards, false, false, onClose);
        });
  }
  // `claimInfos` has an element by now, since `none_of` was false, but `rewards` needs its own
  // check before its first element is taken.
  if (rewards.empty()) return;
  OpenScreen<IProLevelRewardCollected>(
      *this, "ProLevelRewardCollected",
      [this, reward = rewards[0], info = claimInfos[0]](IProLevelRewardCollected& panel) {
        panel.Show(info.ProfessionalId, reward, info.Level);
        GetService<AudioManagerService>()->PlaySfxUI("Pro Reward Collection");
      });
}

// `Unknown` for rewards that aren't a currency: `Card`, for one, has no row.
Currency RewardService::RewardTypeToCurrency(std::string_view type) {
  const auto* found = std::ranges::find(kCurrencies, type, &RewardCurrency::type);
  return found == std::end(kCurrencies) ? Currency::Unknown : found->currency;
}
// The way back; a currency without a row, such as `Unknown`, gives an empty string.
std::string RewardService::CurrencyToRewardType(Currency currency) {
  for (const auto& each : kCurrencies) {
    if (each.currency == currency) return std::string(each.type);
  }
  return "";
}

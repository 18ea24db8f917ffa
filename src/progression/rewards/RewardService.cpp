/*
 * Sends claims to the server and brings the client up to date with what was granted. A claim's
 * response either ends in a failure popup or is turned into refresh requests, a RewardsClaimed
 * event and a screen with the rewards, in that order. Which services read their data again follows
 * from the granted types, by a table. Apart from that, the list of known rewards is cached from
 * its own response for lookups by id, and single reward entries are passed on as events when they
 * arrive.
 */
#include "progression/rewards/RewardService.h"

#include "core/ShowPopup.h"
#include "core/audio/AudioManagerService.h"
#include "data/RefreshServices.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "data/currency/CurrencyService.h"
#include "data/player/PlayerInfoService.h"
#include "data/player/PlayerProfileCustomizationService.h"
#include "net/NetworkedConnection.h"
#include "net/RPCService.h"
#include "progression/missions/MissionsService.h"
#include "progression/rewards/RewardScreens.h"
#include "progression/road/MilestoneService.h"
#include "shop/ShopDatabaseService.h"
#include "shop/emotes/EmoteService.h"

REGISTER_DATABASE_SERVICE(RewardService);

namespace {
struct RewardCurrency {
  std::string_view type;
  Currency currency;
};
// Searched in both directions, by type and by currency, so a type or currency may stand here once:
// a second row with the same key would not be found.
constexpr RewardCurrency kCurrencies[] = {
    {RewardType::Tavos, Currency::Tavo},         {RewardType::Credits, Currency::Premium},
    {RewardType::CardBytes, Currency::CardByte}, {RewardType::Activation, Currency::Activation},
    {RewardType::Tokens, Currency::Token},       {RewardType::WildBytes, Currency::WildByte},
};

// Gives each service with a plain Request() a function of the one signature that the table below
// can point to. The three functions after it do the same for refreshes that have another name.
template <class S>
void ReadAgain(const Component& asker) {
  asker.GetService<S>()->Request();
}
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
// A row's refresh runs at most once for a response, however many of its types were granted. A
// granted Card, for example, reads the card database, the card level shop and the card shop again.
// CardBytes count as a currency above, yet it is the card database that is read for them, not the
// CurrencyService.
const std::vector<Change> kChanges = {
    {ReadAgain<CurrencyService>,
     {RewardType::Credits, RewardType::Activation, RewardType::Tavos, RewardType::Tokens,
      RewardType::WildBytes}},
    {ReadAgain<MilestoneService>, {RewardType::Xp}},
    {ReadOwnProfile, {RewardType::Xp}},
    {ReadAgain<CardDatabaseService>,
     {RewardType::Card, RewardType::CardBytes, RewardType::CardLevelShader,
      RewardType::CardLevelFlavorText, RewardType::CardLevelTapEmote}},
    {ReadCardLevelShop, {RewardType::Card, RewardType::CardBytes}},
    {ReadCardShop, {RewardType::Card}},
    {ReadAgain<EmoteService>, {RewardType::Emote}},
    {ReadAgain<PlayerProfileCustomizationService>,
     {RewardType::ProfileTheme, RewardType::Title, RewardType::CardLevelProfileTheme}},
    {ReadAgain<MissionsService>, {RewardType::CardLevelMissions}},
};
}  // namespace

void RewardService::Initialize() {
  Listen(&RewardService::OnGetRewardsResponse);
  Listen(&RewardService::OnGetRewardEntryResponse);
  Listen(&RewardService::OnClaimRewardsResponse);
}

void RewardService::Unload() {
  // Until the next response arrives, lookups by id find nothing and return null.
  _rewardsCache.reset();
  DatabaseService::Unload();
}

void RewardService::OnGetRewardsResponse(const GetRewardsResponse& response) {
  _rewardsCache = response.Rewards;
  ExecuteLoad();
}

// The pointer leads into the cache, so it must not be kept: the next response replaces the rewards
// and Unload drops them. Null means that the id is unknown or that nothing has been loaded.
const Reward* RewardService::GetRewardFromCache(uint32_t id) const {
  if (!_rewardsCache) return nullptr;
  const auto found = std::ranges::find(*_rewardsCache, id, &Reward::Id);
  return found == _rewardsCache->end() ? nullptr : &*found;
}

void RewardService::ClaimRewards(std::vector<RewardEntry> entries, std::vector<ClaimInfo> infos) {
  // The entries are copied into the request, not moved, because the callback needs their ids as
  // well.
  GetService<RPCService>()->RequestOnce<ClaimRewardsResponse>(
      ClaimRewardsRequest{.RewardEntries = entries, .ClaimInfos = std::move(infos)}, this,
      [this, entries] {
        for (const RewardEntry& entry : entries) RequestRewardEntry(entry.Id);
      });
}

void RewardService::OnClaimRewardsResponse(const ClaimRewardsResponse& response) {
  // After an error nothing is refreshed and no event goes out.
  if (!response.Error.empty()) return ShowClaimFailed();
  ProcessRewardClaims(response.RewardClaims, response.ClaimInfos);
}

void RewardService::ShowClaimFailed() const {
  ShowFailure(*this, "Claim Failed", "An error occured during the claim.", "Bummer!");
}

void RewardService::ProcessRewardClaims(const std::vector<RewardClaim>& claims,
                                        const std::vector<ClaimInfo>& claimInfos) {
  std::vector<Reward> rewards;
  for (const RewardClaim& claim : claims) {
    // What was granted counts: in place of a card that the player has, there may be bytes.
    rewards.push_back(claim.RewardResult);
    RequestRewardEntry(claim.RewardEntryId);
  }
  // The refreshes are asked for before the event and the screen. The screen comes last, as it
  // takes the rewards over.
  RequestChanged(claims);
  DispatchEvent(RewardsClaimed{claims});
  ShowRewardAnimation(std::move(rewards), claimInfos);
}

void RewardService::RequestChanged(const std::vector<RewardClaim>& claims) {
  for (const auto& [readAgain, types] : kChanges) {
    const auto changesIt = [&types = types](const RewardClaim& claim) {
      return std::ranges::count(types, claim.RewardResult.Type) > 0;
    };
    if (std::ranges::any_of(claims, changesIt)) readAgain(*this);
  }
  // Anything may open a pro or a place of the journey.
  RefreshServices(*this, {"ProfessionalDatabaseService", "JourneyService"});

  std::vector<int32_t> skins;
  for (const RewardClaim& claim : claims) {
    const std::string& type = claim.RewardResult.Type;
    const bool isSkin =
        type == RewardType::CardCosmetic || type == RewardType::CardLevelCardCosmetic;
    // An ItemId of 0 names no skin and is left out.
    if (isSkin && claim.ItemId != 0) skins.push_back(claim.ItemId);
  }
  if (!skins.empty()) {
    GetService<CosmeticDatabaseService>()->Cosmetics().AddNewCosmetics(*this, skins);
  }
}

void RewardService::RequestRewardEntry(uint32_t entryId) {
  // Neither of these ids is asked for, so callers may pass on whatever id a claim carries.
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
  // One claim info with a professional is enough for the pro panel. Without any claim infos this
  // test holds, too, and the rewards go to the general screen.
  if (std::ranges::none_of(claimInfos, isPro)) {
    return OpenScreen<IRewardsCollected>(
        *this, "ScreenRewardsCollected",
        [rewards = std::move(rewards), onClose = std::move(onClose)](IRewardsCollected& screen) {
          screen.Present(rewards, false, false, onClose);
        });
  }
  // The panel shows a single reward, so there has to be a first one.
  if (rewards.empty()) return;
  OpenScreen<IProLevelRewardCollected>(
      *this, "ProLevelRewardCollected",
      [this, reward = rewards[0], info = claimInfos[0]](IProLevelRewardCollected& panel) {
        panel.Show(info.ProfessionalId, reward, info.Level);
        GetService<AudioManagerService>()->PlaySfxUI("Pro Reward Collection");
      });
}

// A type without a row, such as a card, gives Currency::Unknown rather than an error, so any
// reward's type can be asked about.
Currency RewardService::RewardTypeToCurrency(std::string_view type) {
  const auto* found = std::ranges::find(kCurrencies, type, &RewardCurrency::type);
  return found == std::end(kCurrencies) ? Currency::Unknown : found->currency;
}
// The way back through the same table. A currency without a row gives an empty string.
std::string RewardService::CurrencyToRewardType(Currency currency) {
  for (const auto& each : kCurrencies) {
    if (each.currency == currency) return std::string(each.type);
  }
  return "";
}

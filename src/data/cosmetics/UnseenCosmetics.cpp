// The skins that the player hasn't looked at yet.

#include "core/IdentityClient.h"
#include "core/analytics/AnalyticsWrapper.h"
#include "core/state/AppState.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "data/player/PlayerInfoService.h"
#include "engine/reflect/Json.h"

namespace {
// The spelling is part of the stored key, so changing it would lose sight of the lists kept under
// it.
constexpr std::string_view UnseenCosmeticsPrefKey = "UnseenConmetics";
constexpr std::string_view kOwnedCosmetics = "OwnedCosmetics";

std::string UnseenKey(const Component& context) {
  return std::string(UnseenCosmeticsPrefKey) +
         context.GetService<IdentityClient>()->GetIdentityUserID();
}

void SaveUnseen(const Component& context, const std::vector<int32_t>& unseen) {
  context.GetService<AppState>()->SetStateVariable(UnseenKey(context), ToJson(unseen));
  context.DispatchEvent(UnseenCosmeticsUpdated{unseen});
}
}  // namespace

// Swaps the remembered ids for the current ones and hands back the old. The old text must be read
// before the new is written, or nothing would ever look new. If there is none, or it can't be
// read, the current ids stand in for it, so Update finds no difference. With 3 stored and 3 and 8
// owned, it returns 3 and stores both.
std::set<int32_t> CosmeticDatabaseService::RememberOwned(const CardCosmeticDatabase& now) const {
  std::vector<int32_t> owned, before;
  for (const auto& skin : now.GetOwnedCosmetics()) owned.push_back(skin.Record.CosmeticId);
  auto* state = GetService<AppState>();
  const std::string stored = state->GetStateVariable(kOwnedCosmetics, "");
  state->SetStateVariable(kOwnedCosmetics, ToJson(owned));
  if (stored.empty() || !FromJson(stored, before)) before = owned;
  return {before.begin(), before.end()};
}

std::vector<int32_t> CosmeticDatabaseService::LoadUnseenCosmetics() const {
  const std::string stored = GetService<AppState>()->GetStateVariable(UnseenKey(*this), "");
  std::vector<int32_t> unseen;
  // Unreadable text counts as no unseen skins, and half-read ids are dropped.
  if (!stored.empty() && !FromJson(stored, unseen)) return {};
  return unseen;
}

void CosmeticDatabaseService::AddNewCosmetics(const std::vector<int32_t>& cosmeticIds) {
  // Without the skins that the player had before, there is nothing to count from.
  if (IsLoaded()) {
    const size_t owned = Cosmetics().GetOwnedCosmetics().size();
    // Update calls this while the old skins are still in place. With 10 owned and 2 new, the
    // counts 12 and 11 are sent.
    for (size_t n = owned + cosmeticIds.size(); n > owned; --n) {
      AnalyticsWrapper::PublishAnalyticsEvent(*this,
                                              AnalyticsWrapper::SkinsOwned + std::to_string(n));
    }
  }
  std::vector<int32_t> unseen = LoadUnseenCosmetics();
  unseen.insert(unseen.end(), cosmeticIds.begin(), cosmeticIds.end());
  SaveUnseen(*this, unseen);
  GetService<PlayerInfoService>()->RequestLocalPlayerInfo();  // it counts his skins
}

void CosmeticDatabaseService::DismissUnseenCosmetics(const std::vector<int32_t>& cosmeticIds) {
  std::vector<int32_t> left;
  const auto contains = [](const std::vector<int32_t>& ids, int32_t id) {
    return std::ranges::find(ids, id) != ids.end();
  };
  for (int32_t id : LoadUnseenCosmetics()) {
    // Checking against what is kept so far removes ids that were added more than once.
    if (!contains(cosmeticIds, id) && !contains(left, id)) left.push_back(id);
  }
  // Stored and announced even when nothing was dismissed.
  SaveUnseen(*this, left);
}

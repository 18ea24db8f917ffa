/*
 * Answers questions about a set of card skins, their rarities and their sets, and keeps the list
 * of skins the player hasn't looked at. The lookups work on the records held here and return
 * copies, with a default record when nothing matches. The unseen list isn't held here but in
 * AppState, as JSON under a key for each user, which is why methods that change it can be const.
 * Each change loads the whole list, edits it and stores it through SaveUnseen, which also
 * announces it.
 */
#include "data/cosmetics/CardCosmeticDatabase.h"

#include "core/GameEventDispatcher.h"
#include "core/IdentityClient.h"
#include "core/analytics/AnalyticsWrapper.h"
#include "core/state/AppState.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "data/player/PlayerInfoService.h"
#include "engine/reflect/Json.h"

namespace {
// Stored lists are found by this exact spelling; with another one they would no longer be read.
constexpr std::string_view UnseenCosmeticsPrefKey = "UnseenConmetics";

// The user's id is part of the key, so accounts that share a device keep separate lists.
std::string UnseenKey(const Component& context) {
  return std::string(UnseenCosmeticsPrefKey) +
         context.GetService<IdentityClient>()->GetIdentityUserID();
}

// The event goes out after the list is stored, so a listener that loads it again gets the new one.
void SaveUnseen(const Component& context, const std::vector<int32_t>& unseen) {
  context.GetService<AppState>()->SetStateVariable(UnseenKey(context), ToJson(unseen));
  context.DispatchEvent(UnseenCosmeticsUpdated{unseen});
}

// The first match wins if several records share the value. The result is a copy, so it stays valid
// when the records change.
template <class T, class Value, class Member>
T First(const std::vector<T>& records, const Value& value, Member member) {
  const auto found = std::ranges::find(records, value, member);
  return found != records.end() ? *found : T();
}
}  // namespace

std::vector<CosmeticPlayerInfo> CardCosmeticDatabase::GetAllCosmetics() const {
  std::vector<CosmeticPlayerInfo> all;
  for (const auto& [card, skins] : PlayerCardCosmetics) {
    all.insert(all.end(), skins.begin(), skins.end());
  }
  return all;
}

// Filters a copy; the skins held here keep their locked entries.
std::vector<CosmeticPlayerInfo> CardCosmeticDatabase::GetOwnedCosmetics() const {
  std::vector<CosmeticPlayerInfo> owned = GetAllCosmetics();
  std::erase_if(owned, [](const CosmeticPlayerInfo& skin) { return !skin.IsUnlocked; });
  return owned;
}

std::string CardCosmeticDatabase::GetRarityName(int32_t rarityId) const {
  return First(CosmeticRarities, rarityId, &CosmeticRarity::Id).Name;
}
CosmeticRarity CardCosmeticDatabase::GetRarity(std::string_view rarityName) const {
  return First(CosmeticRarities, rarityName, &CosmeticRarity::Name);
}
CosmeticSet CardCosmeticDatabase::GetSet(int32_t setId) const {
  return First(CosmeticSets, setId, &CosmeticSet::Id);
}
CosmeticSet CardCosmeticDatabase::GetSet(std::string_view setName) const {
  return First(CosmeticSets, setName, &CosmeticSet::Name);
}

// Nothing stored and text that can't be read both give an empty list. What a failed read may have
// left in the vector is dropped.
std::vector<int32_t> CardCosmeticDatabase::LoadUnseenCosmetics(const Component& context) const {
  const std::string stored =
      context.GetService<AppState>()->GetStateVariable(UnseenKey(context), "");
  std::vector<int32_t> unseen;
  if (!stored.empty() && !FromJson(stored, unseen)) return {};
  return unseen;
}

void CardCosmeticDatabase::AddNewCosmetics(const Component& context,
                                           const std::vector<int32_t>& cosmeticIds) const {
  auto* service = context.GetService<CosmeticDatabaseService>();
  // Without the skins that the player had before, there is nothing to count from.
  if (service->IsLoaded()) {
    const size_t owned = GetOwnedCosmetics().size();
    // One event for each count reached, highest first: with 5 skins owned and 2 new ones it sends
    // skins_owned_7, then skins_owned_6.
    for (size_t n = owned + cosmeticIds.size(); n > owned; --n) {
      AnalyticsWrapper::PublishAnalyticsEvent(context, fmt::format("skins_owned_{}", n));
    }
  }
  std::vector<int32_t> unseen = LoadUnseenCosmetics(context);
  // Appended without a check for duplicates; DismissUnseenCosmetics drops them when it next runs.
  unseen.insert(unseen.end(), cosmeticIds.begin(), cosmeticIds.end());
  SaveUnseen(context, unseen);
  service->Request();
  context.GetService<PlayerInfoService>()->RequestLocalPlayerInfo();
}

void CardCosmeticDatabase::DismissUnseenCosmetics(const Component& context,
                                                  const std::vector<int32_t>& cosmeticIds) const {
  std::vector<int32_t> left;
  const auto contains = [](const std::vector<int32_t>& ids, int32_t id) {
    return std::ranges::find(ids, id) != ids.end();
  };
  for (int32_t id : LoadUnseenCosmetics(context)) {
    // Also removes repeats: from 4, 7, 4, 9 with 7 dismissed, 4 and 9 are left, in their old
    // order.
    if (!contains(cosmeticIds, id) && !contains(left, id)) left.push_back(id);
  }
  SaveUnseen(context, left);
}

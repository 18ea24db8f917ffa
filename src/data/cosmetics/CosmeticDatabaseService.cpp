/*
 * Keeps the player's skins as the server last told them, with the player's pending choices laid on
 * top. Full lists from the server and single skins from purchases both end in Update, which finds
 * what is new, marks it unseen, replaces the stored data and then announces purchases. What cards
 * wear is held twice: _toldWorn is the server's word, and the list in _cosmetics is rebuilt from
 * it by ShowWishes whenever either side changes. Queries go through Cosmetics, so before loading
 * they find nothing rather than fail.
 */
#include "data/cosmetics/CosmeticDatabaseService.h"

#include "core/analytics/AnalyticsWrapper.h"
#include "core/settings/ServerEnvironment.h"
#include "core/state/StateKeys.h"
#include "data/cards/CardDatabaseService.h"
#include "data/currency/CurrencyService.h"
#include "data/player/PlayerInfoService.h"
#include "data/shop/PurchaseService.h"
#include "data/shop/ShopDatabaseService.h"
#include "engine/Log.h"

REGISTER_DATABASE_SERVICE(CosmeticDatabaseService);

// Rarity 0 and any number not listed get the common picture.
std::string_view CosmeticDatabaseService::GetStyleByteBase(int32_t rarityId) {
  switch (rarityId) {
    case 1:
      return StyleByteBaseUncommon;
    case 2:
      return StyleByteBaseRare;
    case 3:
      return StyleByteBaseLegendary;
    default:
      return StyleByteBaseCommon;
  }
}

int CosmeticDatabaseService::RarityToSortValue(int32_t rarityId) {
  switch (rarityId) {
    case 0:
      return 1;
    case 1:
      return 2;
    case 3:
      return 3;
    default:
      return 0;
  }
}

void CosmeticDatabaseService::Initialize() {
  Listen(&CosmeticDatabaseService::OnCosmetics);
  Listen(&CosmeticDatabaseService::OnEquipped);
}

std::vector<AnyCommand> CosmeticDatabaseService::GetStartupCommands() {
  return {GetAllCardCosmeticsRequest{.IncludeInactive = IncludeInactive()}};
}

// IsLoaded looks at _cosmetics, so from this reset on the service counts as not loaded.
void CosmeticDatabaseService::Unload() {
  _cosmetics.reset();
  DatabaseService::Unload();
}

// The server is asked about at every call, so the flag may be set anywhere but has no effect on
// production.
bool CosmeticDatabaseService::IncludeInactive() const {
  return _includeInactive && !ServerEnvironment::IsServerRemoteProd();
}

void CosmeticDatabaseService::OnCosmetics(const GetAllCardCosmeticsResponse& response) {
  if (!response.Cosmetics) return;
  // Must be set before Update, because ShowWishes there overwrites the worn list with _toldWorn.
  _toldWorn = response.Cosmetics->GlobalCardCosmetics;
  Update(*response.Cosmetics);
}

// Edits a copy, because Update needs the old state to still be in place when it counts the skins
// owned before. Skins are only replaced, not added: one whose id isn't listed under its card
// changes nothing. Before the first full list has come, the copy is dropped.
void CosmeticDatabaseService::Receive(std::span<const CosmeticPlayerInfo> skins) {
  CardCosmeticDatabase now = Cosmetics();
  for (const CosmeticPlayerInfo& skin : skins) {
    std::ranges::replace_if(
        now.PlayerCardCosmetics[skin.Record.CardId],
        [&](const auto& each) { return each.Record.CosmeticId == skin.Record.CosmeticId; }, skin);
  }
  if (IsLoaded()) Update(now);
}

// Compares what is owned now with what this device remembers. If it knew 3 and 5 and the player
// now owns 3, 5 and 8, only 8 is new.
void CosmeticDatabaseService::Update(const CardCosmeticDatabase& now) {
  std::set<int32_t> known = RememberOwned(now);
  std::vector<CosmeticPlayerInfo> added;
  std::vector<int32_t> ids;
  for (const auto& skin : now.GetOwnedCosmetics()) {
    // Inserting also guards against an id that is listed twice: the second time it is known
    // already.
    if (!known.insert(skin.Record.CosmeticId).second) continue;
    // In the first list after loading, new skins become unseen but aren't announced as purchases.
    if (IsLoaded()) added.push_back(skin);
    ids.push_back(skin.Record.CosmeticId);
  }
  // Comes before _cosmetics is replaced, since AddNewCosmetics counts upwards from the number
  // owned until now.
  if (!ids.empty()) AddNewCosmetics(ids);
  _cosmetics = now;
  ShowWishes();
  // Sent last, so that listeners who ask this service find the skin unlocked.
  for (const CosmeticPlayerInfo& skin : added) DispatchEvent(CosmeticPurchased{skin});
}

// An error leaves the worn list as it was. On success the server's list replaces the old one, and
// everything in it counts as looked at.
void CosmeticDatabaseService::OnEquipped(const EquipGlobalCosmeticResponse& response) {
  if (!response.Error.empty()) return LogError("{}", response.Error);
  AnalyticsWrapper::PublishNextCount(*this, AnalyticsWrapper::CosmeticsEquipped,
                                     StateKeys::kCosmeticsEquipped);
  _toldWorn = response.EquippedCosmetics;
  ShowWishes();
  DismissUnseenCosmetics(response.EquippedCosmetics);
}

void CosmeticDatabaseService::ShowWishes() {
  if (!_cosmetics) return;
  // Starting again from the server's list means that a wish no longer among Wishes leaves no
  // trace. With skin 11 of a card told by the server and a wish for skin 12 of that card, the
  // result holds 12 only.
  _cosmetics->GlobalCardCosmetics = _toldWorn;
  for (const AnyCommand& wish : Wishes(*this)) {
    const auto* equip = wish.As<EquipGlobalCosmeticRequest>();
    if (equip) PutOn(equip->CardId, equip->CosmeticId);
  }
  ExecuteLoad();
}

// Takes off whatever the card wears before putting on the new skin, so that a card has one at
// most. Ids that Find doesn't know stay in the list. An id of 0 means the default look, which is
// stored as no entry at all. _cosmetics must be set, which ShowWishes has checked.
void CosmeticDatabaseService::PutOn(int32_t cardId, int32_t cosmeticId) {
  std::vector<int32_t>& worn = _cosmetics->GlobalCardCosmetics;
  std::erase_if(worn, [&](int32_t id) {
    const CosmeticPlayerInfo* skin = Find(id);
    return skin && skin->Record.CardId == cardId;
  });
  if (cosmeticId != 0) worn.push_back(cosmeticId);
}

// The shared empty database spares callers a check for loading. The reference may point into
// _cosmetics, so it must not be kept across Unload.
const CardCosmeticDatabase& CosmeticDatabaseService::Cosmetics() const {
  static const CardCosmeticDatabase none;
  return _cosmetics ? *_cosmetics : none;
}

std::vector<CosmeticPlayerInfo> CosmeticDatabaseService::GetCosmeticsForCard(int32_t cardId) const {
  const auto found = Cosmetics().PlayerCardCosmetics.find(cardId);
  return found != Cosmetics().PlayerCardCosmetics.end() ? found->second
                                                        : std::vector<CosmeticPlayerInfo>();
}

std::vector<CosmeticPlayerInfo> CosmeticDatabaseService::GetSetCosmetics(int32_t setId) const {
  std::vector<CosmeticPlayerInfo> skins = GetAllCosmetics();
  std::erase_if(skins, [&](const CosmeticPlayerInfo& skin) { return skin.Record.SetId != setId; });
  return skins;
}

// Skins are grouped by card, so finding one by its own id walks through them all. The pointer
// leads into the stored data and is good only until that is replaced or unloaded.
const CosmeticPlayerInfo* CosmeticDatabaseService::Find(int32_t cosmeticId) const {
  for (const auto& [card, skins] : Cosmetics().PlayerCardCosmetics) {
    for (const CosmeticPlayerInfo& skin : skins) {
      if (skin.Record.CosmeticId == cosmeticId) return &skin;
    }
  }
  return nullptr;
}

CosmeticPlayerInfo CosmeticDatabaseService::GetCosmeticById(int32_t cosmeticId) const {
  const CosmeticPlayerInfo* skin = Find(cosmeticId);
  return skin ? *skin : CosmeticPlayerInfo();
}

// Pieces and the unlocked skin itself both count: 4 pieces of a locked skin make 4, and the same
// pieces with the skin unlocked make 5. An id given twice still counts once, because the loop runs
// over skins and not over ids.
int64_t CosmeticDatabaseService::CountPieces(std::span<const int32_t> ids) const {
  int64_t pieces = 0;
  for (const CosmeticPlayerInfo& skin : GetAllCosmetics()) {
    if (ids.empty() || std::ranges::count(ids, skin.Record.CosmeticId) > 0)
      pieces += skin.NumFragments + skin.IsUnlocked;
  }
  return pieces;
}

CosmeticPlayerInfo CosmeticDatabaseService::GetGoldenSkin(int32_t cardId) const {
  constexpr int32_t kGoldenSet = 1;
  for (const CosmeticPlayerInfo& skin : GetCosmeticsForCard(cardId)) {
    if (skin.Record.SetId == kGoldenSet) return skin;
  }
  return {};
}

// Order and repeats are kept. Before loading no id is known, so the result is empty.
std::vector<int32_t> CosmeticDatabaseService::FilterToKnownCardCosmeticIds(
    std::span<const int32_t> ids) const {
  std::vector<int32_t> known;
  std::ranges::copy_if(ids, std::back_inserter(known),
                       [this](int32_t id) { return HasCosmeticWithId(id); });
  return known;
}

CosmeticPlayerInfo CosmeticDatabaseService::GetGloballyEquippedCosmeticForCard(
    int32_t cardId) const {
  const std::vector<int32_t>& worn = GetAllGlobalCosmetics();
  std::vector<CosmeticPlayerInfo> skins = GetCosmeticsForCard(cardId);
  std::erase_if(skins, [&](const CosmeticPlayerInfo& skin) {
    return std::ranges::find(worn, skin.Record.CosmeticId) == worn.end();
  });
  if (skins.size() == 1) return skins.front();
  // With more than one match there is no telling which is meant, so it is logged and the card
  // shows its default look.
  if (skins.size() > 1) {
    LogError("Found {} that appear to be equipped for card {}", skins.size(), cardId);
  }
  // A made-up record for the default look: it names the card and counts as unlocked, as there is
  // nothing to buy.
  return {.Record = {.CardId = cardId}, .IsUnlocked = true};
}

Asked<EquipGlobalCosmeticResponse> CosmeticDatabaseService::EquipGlobalCosmetic(
    int32_t cardId, int32_t cosmeticId) {
  AnalyticsWrapper::LogGlobalSkinChange(
      *this, GetService<CardDatabaseService>()->GetRecord(cardId).name,
      cosmeticId == 0 ? "default" : GetCosmeticById(cosmeticId).Record.Name);
  // The subject names the card and not the skin, so two changes for card 12 both have "skin of
  // 12".
  return Change<EquipGlobalCosmeticResponse>(
      EquipGlobalCosmeticRequest{.CardId = cardId, .CosmeticId = cosmeticId},
      {.Subject = fmt::format("skin of {}", cardId), .IsWish = true});
}

Asked<PurchaseCosmeticResponse> CosmeticDatabaseService::PurchaseCosmetic(
    int32_t cosmeticId, std::function<void()> failureCallback) {
  // A function and not a number, so that the price is worked out when a refusal is explained: by
  // then the skin may be unlocked and cost 0. The negative cost is cut to 0 before the cast, which
  // would turn -1 into over four billion.
  const auto price = [this, cosmeticId] {
    const CosmeticPlayerInfo skin = GetCosmeticById(cosmeticId);
    return skin.IsUnlocked ? 0 : uint32_t(std::max(skin.PremiumCurrencyCost, 0));
  };
  // Only a refusal leads to a new request and an explanation; for any other failure the caller's
  // callback is all that happens here. The callback may be empty.
  const auto fail = [this, price, failureCallback = std::move(failureCallback)](const auto& reply) {
    if (reply.How == Ending::Refused) {
      Request();  // he may have it already
      GetService<PurchaseService>()->ExplainRefusal(
          Currency::Premium, price,
          {"Cosmetic Purchase Error", "An error occurred during the purchase."});
    }
    if (failureCallback) failureCallback();
  };
  return Ask<PurchaseCosmeticResponse>(
      *this, PurchaseCosmeticRequest{.CosmeticId = cosmeticId},
      {.Pays =
           [this, cosmeticId] {
             // The number that rises once the purchase has gone through, counted for this skin
             // alone.
             return CountPieces({&cosmeticId, 1});
           },
       .IsMine =
           [cosmeticId](const auto& answer) { return IsAbout(answer.CosmeticId, cosmeticId); },
       .OnAnswer = [this, cosmeticId](const auto&) { OnPurchased(cosmeticId); },
       .OnFailure = fail});
}

void CosmeticDatabaseService::OnPurchased(int32_t cosmeticId) {
  GetService<CurrencyService>()->RefreshBalances({Currency::Premium});
  Own(cosmeticId);
}

// Changes a copy of the stored skin and sends it through Receive, so unseen marks and
// CosmeticPurchased follow as for any new skin. Unknown ids, or any id before loading, give the
// default record with id 0 and stop here. Calling it again for an owned skin announces nothing, as
// RememberOwned knows it by then.
void CosmeticDatabaseService::Own(int32_t cosmeticId) {
  CosmeticPlayerInfo skin = GetCosmeticById(cosmeticId);
  if (skin.Record.CosmeticId == 0) return;
  skin.IsUnlocked = true;
  Receive({&skin, 1});
  GetService<ShopDatabaseService>()->RequestCosmeticShop();  // a set with it costs less now
}

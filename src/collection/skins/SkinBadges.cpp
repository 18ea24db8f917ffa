/*
 * Switches two kinds of badge on and off by comparing skin ids with a list: those not yet seen, or
 * those that the shop offers. Each badge works out its state afresh when its list changes or its
 * tile receives another skin, and keeps no result of its own. The unseen badge also does so
 * whenever it is enabled, and can stand without a tile, where it speaks for all skins.
 */
#include "collection/skins/SkinBadges.h"

#include "cards/skins/WidgetCosmetic.h"
#include "core/ListenToAny.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "data/shop/ShopDatabaseService.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Text.h"

REGISTER_ENUM(WidgetUnseenWardrobeItems::UnseenItemsStyle, Count, Alert, Card, Cosmetic);
REGISTER_COMPONENT(WidgetUnseenWardrobeItems);
REGISTER_COMPONENT(WidgetAvailableInShop);

namespace {
bool IsAmong(const CosmeticPlayerInfo& skin, const std::vector<int32_t>& ids) {
  return std::ranges::find(ids, skin.Record.CosmeticId) != ids.end();
}
}  // namespace

void WidgetUnseenWardrobeItems::Created() {
  if (_explicitCosmetic)
    _explicitCosmetic->RegisterDataReceivedCallback(this, [this] { Update(); });
}

void WidgetUnseenWardrobeItems::Enabled() {
  ListenToAny<UnseenCosmeticsUpdated>(*this, &WidgetUnseenWardrobeItems::Update);
  Update();
}

void WidgetUnseenWardrobeItems::Update() {
  DatabaseSeviceMethods::WhenLoaded(
      *GetService<CosmeticDatabaseService>(), *this, [this](CosmeticDatabaseService& skins) {
        const std::vector<int32_t> unseen = skins.LoadUnseenCosmetics();
        // A number makes sense only without a tile; in all other cases the text is an exclamation
        // mark.
        const bool counts = !_explicitCosmetic && _style == UnseenItemsStyle::Count;
        _count->SetText(counts ? std::to_string(unseen.size()) : "!");
        _notificationObject->SetActive(_explicitCosmetic ? IsTileUnseen(unseen) : !unseen.empty());
      });
}

bool WidgetUnseenWardrobeItems::IsTileUnseen(const std::vector<int32_t>& unseen) const {
  const CosmeticPlayerInfo& skin = _explicitCosmetic->Cosmetic();
  if (_style == UnseenItemsStyle::Cosmetic) return IsAmong(skin, unseen);
  // The other two styles give false here, so a badge with a tile stays hidden under them. The test
  // for an empty list spares the search through the card's skins.
  return _style == UnseenItemsStyle::Card && !unseen.empty() &&
         std::ranges::any_of(
             GetService<CosmeticDatabaseService>()->GetCosmeticsForCard(skin.Record.CardId),
             [&](const CosmeticPlayerInfo& each) { return IsAmong(each, unseen); });
}

void WidgetAvailableInShop::Created() {
  _cosmetic->RegisterDataReceivedCallback(this, [this] { Update(); });
  ListenToAny<CosmeticShopInventoryUpdated>(*this, &WidgetAvailableInShop::Update);
  Update();  // the tile may have been filled before it was switched on
}

void WidgetAvailableInShop::Update() {
  _shopIconObject->SetActive(IsOnSale());
}

bool WidgetAvailableInShop::IsOnSale() const {
  const auto* shop = GetService<ShopDatabaseService>();
  if (!shop->InventoryCardCosmetics()) return false;
  const std::vector<int32_t> offered = shop->GetCalculatedIdsFromCardCosmeticShop();
  const CosmeticPlayerInfo& own = _cosmetic->Cosmetic();
  // Without _checkAllFriendSkins only the tile's own skin matters, and owning it hides the icon.
  if (!_checkAllFriendSkins) return IsAmong(own, offered) && !own.IsUnlocked;
  for (const CosmeticPlayerInfo& each :
       GetService<CosmeticDatabaseService>()->GetCosmeticsForCard(own.Record.CardId)) {
    // The search ends at the first skin on offer, whether owned or not. If skins 7 and 9 are
    // offered in this order and 7 is owned, the icon stays off although 9 is lacking.
    if (IsAmong(each, offered)) return !each.IsUnlocked;
  }
  return false;
}

#pragma once

#include <map>
#include <optional>

#include "data/DatabaseService.h"
#include "data/cards/CardEvents.h"
#include "net/Ask.h"
#include "protocol/shop/ShopInventory.h"

enum class ShopType : int32_t { CosmeticShop = 0, CardShop = 1, DivudaExchangeShop = 3 };

/// What a shop has room for.
struct ShopDescriptor {
  ShopType ShopKey;
  std::vector<std::string> Positions;
};

// The shelves have been filled anew.
struct CosmeticShopInventoryUpdated {};
struct CardShopInventoryUpdated {};
struct EmoteShopInventoryUpdated {};

// A purchase has ended. After a failure, the screen that asked for it lets the player try again.
struct CosmeticProductPurchased {
  uint32_t ProductId = 0;
  std::vector<ShopPurchaseResultCardCosmetics> Results;
};
struct CosmeticProductPurchaseFailed {
  uint32_t ProductId = 0;
};
struct EmoteProductPurchased {
  uint32_t ProductId = 0;
  uint32_t EmoteId = 0;
};
struct EmoteProductPurchaseFailed {
  uint32_t ProductId = 0;
};
struct CardLevelProductPurchased {
  uint32_t ProductId = 0;
  uint32_t CardId = 0;
};
struct CardLevelProductPurchaseFailed {
  uint32_t ProductId = 0;
};
struct CardPackProductPurchased {
  bool Success = false;  ///< false: the server has refused it
  ::ResearchPack ResearchPack;
};
struct CardPackProductPurchaseFailed {
  uint32_t PackId = 0;
};

/// Sells for the game's own currencies: cards and their levels, packs of cards, skins, emotes.
/// Views show its inventories, which the server fills, and buy what they show; whether the player
/// can pay is for them to ask first. Every purchase ends with an event, even when the server is
/// silent, and what it changes is read again. A second tap does nothing until then.
class ShopDatabaseService : public DatabaseService {
 public:
  static const std::map<ShopType, ShopDescriptor>& ShopDescriptors();

  // None until the server has sent them.
  const std::optional<ShopInventoryCosmetics>& InventoryCardCosmetics() const {
    return _inventoryCardCosmetics;
  }
  const std::optional<ShopInventoryCards>& InventoryCardShopActivate() const {
    return _inventoryCardShopActivate;
  }
  const std::optional<ShopInventoryCards>& InventoryCardShopLevelUp() const {
    return _inventoryCardShopLevelUp;
  }
  const std::optional<ShopInventoryEmotes>& InventoryEmoteShop() const {
    return _inventoryEmoteShop;
  }
  const std::optional<std::vector<ResearchPack>>& CardShopResearchPacks() const {
    return _cardShopResearchPacks;
  }
  /// The offer that has this skin: for itself rather than in a pack, and one that can be bought
  /// rather than another. Null: it isn't in the shop.
  std::shared_ptr<const CardCosmeticProduct> FindOffer(int32_t cosmeticId) const;
  // This very offer as it is now, maybe at another price. Null: it is gone.
  std::shared_ptr<const CardCosmeticProduct> Latest(const CardCosmeticProduct& offer) const;
  std::shared_ptr<const CardShopProduct> Latest(const CardShopProduct& offer) const;
  std::shared_ptr<const EmoteShopProduct> Latest(const EmoteShopProduct& offer) const;
  /// Null: it isn't sold. Some packs are only given, at a stop of the road.
  const ResearchPack* FindPack(uint32_t id) const;
  /// The skins on offer, those in packs first.
  std::vector<int32_t> GetCalculatedIdsFromCardCosmeticShop() const;

  Asked<PurchaseShopContentCardCosmeticsResponse> PurchaseCardCosmetic(
      const CardCosmeticProduct& packOrSkin);
  Asked<PurchaseShopContentEmotesResponse> PurchaseEmote(const EmoteShopProduct& emote);
  Asked<PurchaseShopContentCardLevelResponse> PurchaseCardLevel(const CardShopProduct& cardLevel);
  Asked<PurchaseShopContentCardPackResponse> PurchaseCardPack(const ResearchPack& pack);

  void RequestCardShop();
  void RequestCosmeticShop();
  void RequestEmoteShop();
  /// The player's cards have changed: other levels can be had.
  void RefreshCardLevelShop();

  void Initialize() override;
  std::vector<AnyCommand> GetStartupCommands() override;
  /// With the packs, which the server may leave out. A view that only shows what is there asks for
  /// the shelves.
  bool IsLoaded() const override { return HasShelves() && _cardShopResearchPacks; }
  bool HasShelves() const;
  std::string_view WhatExpires() const override { return "cosmetic shop"; }
  void Unload() override;

 private:
  std::vector<DateTime> Ends() const override;
  /// For one kind of product: how its inventory is read again, and which event tells of a failure.
  struct Counter {
    void (ShopDatabaseService::*requestInventory)();
    void (ShopDatabaseService::*tellFailure)(uint32_t id) const;
  };
  struct Price {
    ::Currency Currency;
    uint32_t Cost;
  };

  void OnCards(const GetShopInventoryCardsResponse& response);
  void OnCosmetics(const GetShopInventoryCosmeticsResponse& response);
  void OnEmotes(const GetShopInventoryEmotesResponse& response);
  void OnCardLevelsRefreshed(const RefreshCardLevelShopResponse& response);
  void OnCosmeticPurchased(const PurchaseShopContentCardCosmeticsResponse& response);
  void OnEmotePurchased(const PurchaseShopContentEmotesResponse& response);
  void OnCardLevelPurchased(const PurchaseShopContentCardLevelResponse& response);
  void OnCardPackPurchased(const PurchaseShopContentCardPackResponse& response);

  /// A refusal may not name the price: then the player has `seen` it.
  template <Command Answer, Command Request>
  Asked<Answer> Purchase(Counter& counter, uint32_t id, Price seen, const Request& request,
                         std::function<int64_t()> pays);
  template <Command Answer, Command Request>
  Asked<Answer> PurchaseOffer(Counter& counter, const ShopProduct& offer,
                              std::function<int64_t()> pays);
  /// Logs the answer to a purchase and, if it went through, reads balances and inventory again.
  /// Returns whether it did.
  template <Command Answer>
  bool Finish(Counter& counter, const Answer& answer);
  void Restock(const Counter& counter);
  template <class Event>
  void TellFailure(uint32_t id) const {
    DispatchEvent(Event{id});
  }

  std::optional<ShopInventoryCosmetics> _inventoryCardCosmetics;
  std::optional<ShopInventoryCards> _inventoryCardShopActivate;
  std::optional<ShopInventoryCards> _inventoryCardShopLevelUp;
  std::optional<ShopInventoryEmotes> _inventoryEmoteShop;
  std::optional<std::vector<ResearchPack>> _cardShopResearchPacks;

  using Me = ShopDatabaseService;
  Counter _cosmetics{&Me::RequestCosmeticShop, &Me::TellFailure<CosmeticProductPurchaseFailed>};
  Counter _emotes{&Me::RequestEmoteShop, &Me::TellFailure<EmoteProductPurchaseFailed>};
  Counter _cardLevels{&Me::RequestCardShop, &Me::TellFailure<CardLevelProductPurchaseFailed>};
  Counter _cardPacks{&Me::RequestCardShop, &Me::TellFailure<CardPackProductPurchaseFailed>};
};

/// Tells the analytics what was spent on an offer. `itemId` is that of the pack, skin or emote.
void ReportShopPurchase(const Component& screen, const ShopProduct& offer, int32_t itemId);

/*
 * Defines the messages for reading the shop's shelves and for buying from them. Inventory answers
 * share a base with Result and Error, and purchase answers share one that also tells the product,
 * its cost and the currency. The shop service handles whole families of answers through these
 * bases, so what is common belongs there. Cards, cosmetics and emotes are asked for separately,
 * and level-up offers can also be refreshed alone.
 */
#pragma once

#include <optional>

#include "protocol/Command.h"
#include "protocol/collection/CosmeticPlayerInfo.h"
#include "protocol/collection/PlayerCardData.h"
#include "protocol/progression/Milestone.h"
#include "protocol/shop/ShopProduct.h"

// What client and server say about the shop.

enum class GetShopInventoryResult : int32_t { GetShopInventorySuccess, GetShopInventoryError };

// The using declaration after the enum lets these values be written without a qualifier, so their
// names must not clash with others in the global namespace.
enum class PurchaseShopContentResult : int32_t {
  PurchaseShopContentResultSuccess,
  PurchaseShopContentResultInsufficientCurrency,
  PurchaseShopContentResultError,
  PurchaseShopContentResultInvalidPurchase,
  PurchaseShopContentResultOutOfStock,
  PurchaseShopContentResultSerializationError,
  PurchaseShopContentResultConfigurationError,
  PurchaseShopContentResultGrantError,
  PurchaseShopContentResultLedgerError,
};
using enum PurchaseShopContentResult;

struct GetShopInventoryResponse : IImmediateCommand {
  GetShopInventoryResult Result = GetShopInventoryResult::GetShopInventorySuccess;
  std::string Error;
};

struct GetShopInventoryCardsRequest : ICommand {};
// CardPacks is optional, so an answer without packs differs from one with an empty list.
struct GetShopInventoryCardsResponse : GetShopInventoryResponse {
  std::vector<CardShopProduct> FeaturedCardsLevelUp;
  std::vector<CardShopProduct> FeaturedCardsActivate;
  std::optional<std::vector<ResearchPack>> CardPacks;
};

struct GetShopInventoryCosmeticsRequest : ICommand {
  std::vector<std::string> Positions;  ///< that are wanted
};
struct GetShopInventoryCosmeticsResponse : GetShopInventoryResponse {
  std::vector<CardCosmeticPack> Packs;
  std::vector<CardCosmeticSkin> Skins;
};

struct GetShopInventoryEmotesRequest : ICommand {};
struct GetShopInventoryEmotesResponse : GetShopInventoryResponse {
  std::vector<EmoteShopProduct> Emotes;
};

/// The player's cards have changed, and with them the levels that can be had.
struct RefreshCardLevelShopRequest : ICommand {};
struct RefreshCardLevelShopResponse : IImmediateCommand {
  std::vector<CardShopProduct> RefreshedCardsLevelUp;
  std::string Error;
};

/// Which offer is bought.
struct PurchaseShopContentRequest : ICommand {
  // The shop service fills SlotId, ProductId and Uuid by position: keep this order, since swapped
  // ids would still compile.
  uint32_t SlotId = 0;
  uint32_t ProductId = 0;
  std::string Uuid;
};
struct PurchaseShopContentResponse : IImmediateCommand {
  uint32_t ProductId = 0;
  uint32_t Cost = 0;
  ::Currency Currency = ::Currency::Unknown;
  // Starts as success, so the shop service also wants an id other than 0 before it counts a
  // purchase as made.
  PurchaseShopContentResult Result = PurchaseShopContentResultSuccess;
  std::string Error;
};

/// One of the skins that a purchase gave.
struct ShopPurchaseResultCardCosmetics {
  CosmeticPlayerInfo Cosmetic;  ///< as it is now
  int32_t PreviousFragments = 0;
  int32_t NewFragments = 0;
  // At 0 the shop service adds the skin to the new cosmetics; otherwise it doesn't.
  int32_t PackOverflowCount = 0;  ///< pieces that the player has no use for
  int32_t PackOverflowExchangeRate = 0;
  int32_t PackOverflowCurrencyGained = 0;  ///< in their place
};
struct PurchaseShopContentCardCosmeticsRequest : PurchaseShopContentRequest {};
struct PurchaseShopContentCardCosmeticsResponse : PurchaseShopContentResponse {
  std::vector<ShopPurchaseResultCardCosmetics> PackPurchaseResults;
};

struct PurchaseShopContentEmotesRequest : PurchaseShopContentRequest {};
struct PurchaseShopContentEmotesResponse : PurchaseShopContentResponse {
  uint32_t EmoteId = 0;
};

struct PurchaseShopContentCardLevelRequest : PurchaseShopContentRequest {};
struct PurchaseShopContentCardLevelResponse : PurchaseShopContentResponse {
  uint32_t CardId = 0;
  uint32_t Level = 0;
  uint32_t Bytes = 0;  ///< of the card, that are left
  CardUnlocks Unlocks;
};

struct PurchaseShopContentCardPackRequest : ICommand {
  uint32_t PackId = 0;
};
// The shop service matches this answer to its purchase by ResearchPack.Id, which stands for the
// PackId that was asked for, and not by ProductId.
struct PurchaseShopContentCardPackResponse : PurchaseShopContentResponse {
  ::ResearchPack ResearchPack;  ///< with what was in it
};

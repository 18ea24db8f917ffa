/*
 * Describes the shop's messages to the reflection layer: the enum names, then the fields and bases
 * of the inventory messages, then those of the purchase messages. In both groups the descriptions
 * come first and the registrations follow. A description lists a struct's own fields and names its
 * bases for the rest, so a field added in ShopCommands.h has to be added here too before
 * reflection can see it.
 */
#include "protocol/shop/ShopCommands.h"

#include "engine/reflect/Register.h"

// The shop service writes results to its log through EnumName, so a value added to either enum
// belongs in these lists as well.
REGISTER_ENUM(GetShopInventoryResult, GetShopInventorySuccess, GetShopInventoryError);
REGISTER_ENUM(PurchaseShopContentResult, PurchaseShopContentResultSuccess,
              PurchaseShopContentResultInsufficientCurrency, PurchaseShopContentResultError,
              PurchaseShopContentResultInvalidPurchase, PurchaseShopContentResultOutOfStock,
              PurchaseShopContentResultSerializationError,
              PurchaseShopContentResultConfigurationError, PurchaseShopContentResultGrantError,
              PurchaseShopContentResultLedgerError);

// GetShopInventoryResponse carries Result and Error, and the three inventory answers name it as
// their base instead of listing those two again. RefreshCardLevelShopResponse stands apart: it has
// no Result and lists its own Error.
BOOST_DESCRIBE_STRUCT(GetShopInventoryResponse, (IImmediateCommand), (Result, Error))
BOOST_DESCRIBE_STRUCT(GetShopInventoryCardsRequest, (ICommand), ())
BOOST_DESCRIBE_STRUCT(GetShopInventoryCardsResponse, (GetShopInventoryResponse),
                      (FeaturedCardsLevelUp, FeaturedCardsActivate, CardPacks))
BOOST_DESCRIBE_STRUCT(GetShopInventoryCosmeticsRequest, (ICommand), (Positions))
BOOST_DESCRIBE_STRUCT(GetShopInventoryCosmeticsResponse, (GetShopInventoryResponse), (Packs, Skins))
BOOST_DESCRIBE_STRUCT(GetShopInventoryEmotesRequest, (ICommand), ())
BOOST_DESCRIBE_STRUCT(GetShopInventoryEmotesResponse, (GetShopInventoryResponse), (Emotes))
BOOST_DESCRIBE_STRUCT(RefreshCardLevelShopRequest, (ICommand), ())
BOOST_DESCRIBE_STRUCT(RefreshCardLevelShopResponse, (IImmediateCommand),
                      (RefreshedCardsLevelUp, Error))
REGISTER_RECORD(GetShopInventoryResponse);
REGISTER_RECORD(GetShopInventoryCardsRequest);
REGISTER_RECORD(GetShopInventoryCardsResponse);
REGISTER_RECORD(GetShopInventoryCosmeticsRequest);
REGISTER_RECORD(GetShopInventoryCosmeticsResponse);
REGISTER_RECORD(GetShopInventoryEmotesRequest);
REGISTER_RECORD(GetShopInventoryEmotesResponse);
REGISTER_RECORD(RefreshCardLevelShopRequest);
REGISTER_RECORD(RefreshCardLevelShopResponse);

// The requests for cosmetics, emotes and card levels add nothing to PurchaseShopContentRequest,
// hence their empty lists; SlotId, ProductId and Uuid come through the base. The card pack request
// derives from ICommand and has just PackId. Its answer still shares the base with the others, and
// with it Cost, Currency, Result and Error.
BOOST_DESCRIBE_STRUCT(PurchaseShopContentRequest, (ICommand), (SlotId, ProductId, Uuid))
BOOST_DESCRIBE_STRUCT(PurchaseShopContentResponse, (IImmediateCommand),
                      (ProductId, Cost, Currency, Result, Error))
BOOST_DESCRIBE_STRUCT(ShopPurchaseResultCardCosmetics, (),
                      (Cosmetic, PreviousFragments, NewFragments, PackOverflowCount,
                       PackOverflowExchangeRate, PackOverflowCurrencyGained))
BOOST_DESCRIBE_STRUCT(PurchaseShopContentCardCosmeticsRequest, (PurchaseShopContentRequest), ())
BOOST_DESCRIBE_STRUCT(PurchaseShopContentCardCosmeticsResponse, (PurchaseShopContentResponse),
                      (PackPurchaseResults))
BOOST_DESCRIBE_STRUCT(PurchaseShopContentEmotesRequest, (PurchaseShopContentRequest), ())
BOOST_DESCRIBE_STRUCT(PurchaseShopContentEmotesResponse, (PurchaseShopContentResponse), (EmoteId))
BOOST_DESCRIBE_STRUCT(PurchaseShopContentCardLevelRequest, (PurchaseShopContentRequest), ())
BOOST_DESCRIBE_STRUCT(PurchaseShopContentCardLevelResponse, (PurchaseShopContentResponse),
                      (CardId, Level, Bytes, Unlocks))
BOOST_DESCRIBE_STRUCT(PurchaseShopContentCardPackRequest, (ICommand), (PackId))
BOOST_DESCRIBE_STRUCT(PurchaseShopContentCardPackResponse, (PurchaseShopContentResponse),
                      (ResearchPack))
REGISTER_RECORD(PurchaseShopContentRequest);
REGISTER_RECORD(PurchaseShopContentResponse);
REGISTER_RECORD(ShopPurchaseResultCardCosmetics);
REGISTER_RECORD(PurchaseShopContentCardCosmeticsRequest);
REGISTER_RECORD(PurchaseShopContentCardCosmeticsResponse);
REGISTER_RECORD(PurchaseShopContentEmotesRequest);
REGISTER_RECORD(PurchaseShopContentEmotesResponse);
REGISTER_RECORD(PurchaseShopContentCardLevelRequest);
REGISTER_RECORD(PurchaseShopContentCardLevelResponse);
REGISTER_RECORD(PurchaseShopContentCardPackRequest);
REGISTER_RECORD(PurchaseShopContentCardPackResponse);

/*
 * Describes and registers the messages for listing, equipping and buying skins. The database that
 * the listing returns is described here too, together with the skins, rarities and sets it is made
 * of.
 */
#include "protocol/collection/CosmeticCommands.h"

#include "engine/reflect/Register.h"

// Record holds the skin as the catalogue has it; the fields after it add the player's fragments,
// whether it is unlocked, and its price.
BOOST_DESCRIBE_STRUCT(CosmeticPlayerInfo, (),
                      (Record, NumFragments, IsUnlocked, PremiumCurrencyCost, PremiumCurrencyValue))
BOOST_DESCRIBE_STRUCT(CosmeticRarity, (), (Id, Name))
BOOST_DESCRIBE_STRUCT(CosmeticSet, (), (Id, Name, TotalCount))
BOOST_DESCRIBE_STRUCT(CardCosmeticDatabase, (),
                      (PlayerCardCosmetics, GlobalCardCosmetics, CosmeticRarities, CosmeticSets))
BOOST_DESCRIBE_STRUCT(GetAllCardCosmeticsRequest, (ICommand), (IncludeInactive))
BOOST_DESCRIBE_STRUCT(GetAllCardCosmeticsResponse, (IImmediateCommand), (Cosmetics))
BOOST_DESCRIBE_STRUCT(EquipGlobalCosmeticRequest, (ICommand), (CardId, CosmeticId))
BOOST_DESCRIBE_STRUCT(EquipGlobalCosmeticResponse, (IImmediateCommand), (Error, EquippedCosmetics))
BOOST_DESCRIBE_STRUCT(PurchaseCosmeticRequest, (ICommand), (CosmeticId))
BOOST_DESCRIBE_STRUCT(PurchaseCosmeticResponse, (IImmediateCommand), (CosmeticId, Success))
REGISTER_RECORD(CosmeticPlayerInfo);
REGISTER_RECORD(CosmeticRarity);
REGISTER_RECORD(CosmeticSet);
REGISTER_RECORD(CardCosmeticDatabase);
// The matching response holds its database as an optional, so a missing database can be told from
// an empty one.
REGISTER_RECORD(GetAllCardCosmeticsRequest);
REGISTER_RECORD(GetAllCardCosmeticsResponse);
REGISTER_RECORD(EquipGlobalCosmeticRequest);
REGISTER_RECORD(EquipGlobalCosmeticResponse);
REGISTER_RECORD(PurchaseCosmeticRequest);
// Carries the CosmeticId next to Success, so a listener can tell which skin the outcome is about
// without remembering the request.
REGISTER_RECORD(PurchaseCosmeticResponse);

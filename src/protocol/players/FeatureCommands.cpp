/*
 * Describes and registers three queries without parameters: the feature levers, the unlocked
 * features, and the features that a currency amount unlocks.
 */
#include "protocol/players/FeatureCommands.h"

#include "engine/reflect/Register.h"

// The enumerators can stand here without their enum's name because the header brings them in with
// using enum.
REGISTER_ENUM(GetFeatureLeversResult, GetFeatureLeversResultSuccess, GetFeatureLeversResultError);
BOOST_DESCRIBE_STRUCT(GetFeatureLeversRequest, (ICommand), ())
BOOST_DESCRIBE_STRUCT(GetFeatureLeversResponse, (IImmediateCommand), (Result, Error, Levers))
REGISTER_RECORD(GetFeatureLeversRequest);
REGISTER_RECORD(GetFeatureLeversResponse);

// Currency is text in this record, not the Currency enum of the shop.
BOOST_DESCRIBE_STRUCT(CurrencyUnlock, (), (Currency, Amount))
BOOST_DESCRIBE_STRUCT(GetFeatureUnlocksRequest, (ICommand), ())
BOOST_DESCRIBE_STRUCT(GetFeatureUnlocksResponse, (IImmediateCommand), (Features))
BOOST_DESCRIBE_STRUCT(GetCurrencyUnlockFeaturesRequest, (ICommand), ())
BOOST_DESCRIBE_STRUCT(GetCurrencyUnlockFeaturesResponse, (IImmediateCommand), (CurrencyUnlocks))
REGISTER_RECORD(CurrencyUnlock);
REGISTER_RECORD(GetFeatureUnlocksRequest);
REGISTER_RECORD(GetFeatureUnlocksResponse);
REGISTER_RECORD(GetCurrencyUnlockFeaturesRequest);
REGISTER_RECORD(GetCurrencyUnlockFeaturesResponse);

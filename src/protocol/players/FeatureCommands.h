/*
 * Declares the queries for feature levers and unlocks, whose answers are keyed or listed by
 * feature name.
 */
#pragma once

#include <map>
#include <optional>
#include <vector>

#include "protocol/Command.h"

enum class GetFeatureLeversResult : int32_t {
  GetFeatureLeversResultSuccess,
  GetFeatureLeversResultError,
};
using enum GetFeatureLeversResult;

struct GetFeatureLeversRequest : ICommand {};
struct GetFeatureLeversResponse : IImmediateCommand {
  // Starts as success, the enumerator with value 0, so an answer that never sets it reads as a
  // success.
  GetFeatureLeversResult Result = GetFeatureLeversResultSuccess;
  std::string Error;
  // No map at all differs from an empty one; check it before looking up a lever.
  std::optional<std::map<std::string, bool>> Levers;
};

/// A feature that opens to whoever holds this much of a currency.
struct CurrencyUnlock {
  std::string Currency;  ///< "Token"
  int32_t Amount = 0;
};

struct GetFeatureUnlocksRequest : ICommand {};
struct GetFeatureUnlocksResponse : IImmediateCommand {
  std::vector<std::string> Features;
};

struct GetCurrencyUnlockFeaturesRequest : ICommand {};
struct GetCurrencyUnlockFeaturesResponse : IImmediateCommand {
  std::map<std::string, CurrencyUnlock> CurrencyUnlocks;
};

#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "protocol/Command.h"
#include "protocol/shop/Currency.h"

// What one currency costs in another, and what comes of buying it.

/// The exchanges. The token shop has products on its shelf; the others are rates, from which the
/// server calculates a product for any amount.
namespace ExchangeId {
inline constexpr const char* CreditsToJuice = "CreditsToJuice";
inline constexpr const char* CreditsToOmni = "CreditsToOmni";
inline constexpr const char* CreditsToActivation = "CreditsToActivation";
inline constexpr const char* OmniToBytes = "OmniToBytes";
inline constexpr const char* TokenShop = "TokenShop";
}  // namespace ExchangeId

struct CurrencyExchangeMetadata {
  std::string AssetKey;
  std::string BackgroundColor;
  std::string BackgroundColor2;
};

struct CurrencyExchangeProduct {
  std::string ExchangeId;
  std::string ProductId;
  std::string PriceType;  ///< what is paid: "Premium"
  uint32_t Price = 0;
  std::string CurrencyType;  ///< what it brings
  uint32_t CurrencyAmount = 0;
  CurrencyExchangeMetadata Metadata;

  bool IsValid() const { return !ExchangeId.empty() || !ProductId.empty(); }
};

/// Can be bought once.
struct ResourceOffer {
  ::CurrencyExchangeProduct CurrencyExchangeProduct;
  bool Claimed = false;
};

enum class ResultCode : int32_t {
  Success,
  InsufficientCurrency,
  InvalidProduct,
  CreditError,
  DebitError,
  RollbackError,
  BalanceError,
  TransactionInProgress,
};

/// Includes what the player has of both currencies afterwards.
struct PurchaseResult {
  Currency PriceType = Currency::Unknown;
  int32_t PriceBalance = 0;
  bool PriceBalanceUpdated = false;
  Currency CurrencyType = Currency::Unknown;
  int32_t CurrencyBalance = 0;
  bool CurrencyBalanceUpdated = false;
  std::string Error;
  ::ResultCode ResultCode = ::ResultCode::Success;

  /// The player has got it, even if for nothing because the price couldn't be taken.
  bool IsBought() const { return HasSucceeded() || ResultCode == ::ResultCode::RollbackError; }
  bool HasSucceeded() const { return Error.empty() && ResultCode == ::ResultCode::Success; }
};

/// The card whose bytes are bought.
struct PurchaseCurrencyInfo {
  uint32_t CardId = 0;
  uint32_t CurrentCardBytes = 0;
};

struct GetCurrencyExchangeRequest : ICommand {};
struct GetCurrencyExchangeResponse : IImmediateCommand {
  std::map<std::string, std::vector<CurrencyExchangeProduct>> Content;
};

struct GetCalculatedCurrencyExchangeRequest : ICommand {
  std::string ExchangeId;
  uint32_t CurrencyAmount = 0;
};
struct GetCalculatedCurrencyExchangeResponse : IImmediateCommand {
  CurrencyExchangeProduct Product;
  std::string Error;
};

struct PurchaseCurrencyExchangeRequest : ICommand {
  std::string ExchangeId;
  std::string ProductId;
  std::optional<PurchaseCurrencyInfo> Info;
};
struct PurchaseCurrencyExchangeResponse : IImmediateCommand {
  PurchaseResult Result;
};

struct PurchaseCalculatedCurrencyExchangeRequest : ICommand {
  CurrencyExchangeProduct Product;
  std::optional<PurchaseCurrencyInfo> Info;
};
struct PurchaseCalculatedCurrencyExchangeResponse : IImmediateCommand {
  PurchaseResult Result;
  std::string CurrencyType;
  uint32_t CurrencyAmount = 0;
  PurchaseCurrencyInfo Info;
};

struct GetResourceOffersRequest : ICommand {};
struct GetResourceOffersResponse : IImmediateCommand {
  std::vector<ResourceOffer> Offers;
  std::string Error;
};

struct PurchaseResourceOfferRequest : ICommand {
  std::string ExchangeId;
  std::string ProductId;
};
struct PurchaseResourceOfferResponse : IImmediateCommand {
  std::vector<ResourceOffer> Offers;
  PurchaseResult Result;
};

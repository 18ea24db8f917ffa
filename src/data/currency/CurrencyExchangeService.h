#pragma once

#include <optional>
#include <string>
#include <vector>

#include "data/DatabaseService.h"
#include "net/Ask.h"
#include "protocol/shop/CurrencyExchange.h"

/// Something went wrong; the texts are for the player.
struct CurrencyExchangeError {
  std::string TitleText;
  std::string BodyText;
};
/// A calculated product could not be had. Whoever has asked for it tells the player, unless the
/// text is empty: then he knows.
struct CurrencyExchangeGetProductError : CurrencyExchangeError {
  explicit CurrencyExchangeGetProductError(std::string body)
      : CurrencyExchangeError{"Error", std::move(body)} {}
};
/// A purchase has failed, and the player is being told.
struct CurrencyExchangePurchaseError : CurrencyExchangeError {
  explicit CurrencyExchangePurchaseError(std::string body)
      : CurrencyExchangeError{"Purchase Failed!", std::move(body)} {}
};

// The server has answered a purchase: look at the result.
struct CurrencyExchangePurchaseProduct {
  PurchaseResult Result;
};
struct CurrencyExchangePurchaseCalculatedProduct {
  PurchaseResult Result;
};

struct CurrencyExchangeReceiveCalculatedProduct {
  CurrencyExchangeProduct Product;
};
struct ResourceOffersUpdated {};

/// Sells one currency for another: products from the shelf, amounts that the server calculates, and
/// offers that can be had once. What was bought flies into its counter; what has failed is
/// explained in a pop-up. Every purchase ends with an event, even when the server is silent; until
/// then a second tap buys nothing.
class CurrencyExchangeService : public DatabaseService {
 public:
  void Initialize() override;

  void GetCurrencyExchangeContent();
  void GetResourceOffers();
  /// In the server's order; none of an exchange that isn't known.
  std::vector<CurrencyExchangeProduct> GetProducts(const std::string& exchangeId) const;
  /// Whether this very product or one-time offer can still be had, at the same price.
  bool IsOffered(const CurrencyExchangeProduct& product) const;
  /// None until the server has sent them.
  const std::optional<std::vector<ResourceOffer>>& ResourceOffers() const {
    return _resourceOffers;
  }

  Asked<PurchaseCurrencyExchangeResponse> PurchaseProduct(const CurrencyExchangeProduct& product);
  Asked<PurchaseResourceOfferResponse> PurchaseResourceOffer(const ResourceOffer& offer);

  /// What this much of the exchange's currency costs; answered by
  /// `CurrencyExchangeReceiveCalculatedProduct` or `CurrencyExchangeGetProductError`.
  Asked<GetCalculatedCurrencyExchangeResponse> RequestCalculatedProduct(
      const std::string& exchangeId, uint32_t amount);
  /// As it was received.
  Asked<PurchaseCalculatedCurrencyExchangeResponse> PurchaseCalculatedProduct(
      const CurrencyExchangeProduct& expected, const std::optional<PurchaseCurrencyInfo>& info);
  /// Both at once, whatever it costs.
  void GetAndPurchaseCalculatedProduct(const std::string& exchangeId, uint32_t amount,
                                       const PurchaseCurrencyInfo& info);

  void RecordExchangeAction(const std::string& action, const std::string& exchangeId,
                            const std::string& productId) const;
  void ShowError(const std::string& title, const std::string& body) const;

  std::vector<AnyCommand> GetStartupCommands() override;
  bool IsLoaded() const override { return _currencyExchanges && _resourceOffers; }
  void Unload() override;

 private:
  void OnProducts(const GetCurrencyExchangeResponse& response);
  void OnOffers(const GetResourceOffersResponse& response);
  void OnCalculatedProduct(const GetCalculatedCurrencyExchangeResponse& response);
  void OnPurchase(const PurchaseCurrencyExchangeResponse& response);
  void OnCalculatedPurchase(const PurchaseCalculatedCurrencyExchangeResponse& response);
  void OnOfferPurchase(const PurchaseResourceOfferResponse& response);

  template <Command Answer>
  Asked<Answer> Purchase(const AnyCommand& request, const CurrencyExchangeProduct& product);
  /// A one-time offer, which nobody can have twice.
  void TakeFromShelf(const CurrencyExchangeProduct& bought);
  /// Reports a success, or explains the failure and returns false.
  bool Finish(const PurchaseResult& result);
  void Fail(const std::string& body);
  void FailWithoutAnswer(Ending how);
  void FailToCalculate(Ending how) const;
  /// The player may pay with what he has bought at once.
  void TakeBalances(const PurchaseResult& result) const;
  void Fly(int32_t amount, Currency currency);

  std::optional<std::map<std::string, std::vector<CurrencyExchangeProduct>>> _currencyExchanges;
  std::optional<std::vector<ResourceOffer>> _resourceOffers;
};

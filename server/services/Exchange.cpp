/*
 * Swaps one of a player's currencies for another: at a calculated rate, as a fixed product, or as
 * an offer that is claimed once. All three purchases end in Trade, which finishes its checks
 * before it moves anything. Quote and purchase share Calculate, so the price is worked out again
 * when he buys.
 */
#include <boost/json/object.hpp>

#include "protocol/shop/Currency.h"
#include "protocol/shop/CurrencyExchange.h"
#include "server/Balances.h"
#include "server/Rewards.h"
#include "server/Service.h"

namespace json = boost::json;

namespace server {
namespace {

// The error text is never empty, and BuyOffer relies on that to tell a refusal from a trade.
PurchaseResult Refuse(ResultCode why, const CurrencyExchangeProduct& product) {
  return {.PriceType = ParseCurrency(product.PriceType),
          .CurrencyType = ParseCurrency(product.CurrencyType),
          .Error = why == ResultCode::InsufficientCurrency ? "Not enough." : "No such product.",
          .ResultCode = why};
}

// Looks into the stored JSON itself, where cards are keyed by their id as decimal text. A player
// without stored cards has none.
bool HasCard(const Player& player, uint32_t cardId) {
  const json::value* cards = player.Find("GetClientCardsResponse");
  return cards && cards->at("PlayerCards").as_object().contains(std::to_string(cardId));
}

// Only BuyCalculated names a card. For the others cardId is 0, which matters just when card bytes
// are bought.
PurchaseResult Trade(Player& player, const CurrencyExchangeProduct& product, uint32_t cardId = 0) {
  const Currency price = ParseCurrency(product.PriceType);
  const Currency gain = ParseCurrency(product.CurrencyType);
  if (Balance(player, price) < int64_t(product.Price)) {
    return Refuse(ResultCode::InsufficientCurrency, product);
  }
  if (gain == Currency::CardByte) {
    // Bytes belong to a card, so he must have it. This comes before Pay, so that a refusal costs
    // nothing.
    if (!HasCard(player, cardId)) return Refuse(ResultCode::InvalidProduct, product);
    GiveBytes(player, cardId, int32_t(product.CurrencyAmount));
  }
  Pay(player, price, int32_t(product.Price));
  Earn(player, gain, int32_t(product.CurrencyAmount));
  // The balances are read after the payment, so they are the new ones.
  return {.PriceType = price,
          .PriceBalance = Balance(player, price),
          .PriceBalanceUpdated = true,
          .CurrencyType = gain,
          .CurrencyBalance = Balance(player, gain),
          .CurrencyBalanceUpdated = gain != Currency::CardByte};
}

/// At the exchange's rate, rounded up. Not valid: there is none.
CurrencyExchangeProduct Calculate(const Player& player, const std::string& exchangeId,
                                  uint32_t amount) {
  const auto exchanges = player.Get<GetCurrencyExchangeResponse>().Content;
  const auto rates = exchanges.find(exchangeId);
  if (exchangeId == ExchangeId::TokenShop || rates == exchanges.end() || rates->second.empty() ||
      amount == 0) {
    return {};
  }
  // The first product of an exchange is its rate, and lends the result its ids and currencies.
  CurrencyExchangeProduct product = rates->second.front();
  // Adding the divisor less one rounds up: at 100 for 3, an amount of 4 costs (400 + 2) / 3 = 134.
  // The product is taken in 64 bits, as it can outgrow 32.
  const uint64_t price =
      (uint64_t(amount) * product.Price + product.CurrencyAmount - 1) / product.CurrencyAmount;
  // Trade casts both numbers to int32_t, so larger ones would turn negative there.
  if (price > INT32_MAX || amount > INT32_MAX) return {};
  product.Price = uint32_t(price);
  product.CurrencyAmount = amount;
  return product;
}

GetCalculatedCurrencyExchangeResponse GetCalculated(
    Player& player, const GetCalculatedCurrencyExchangeRequest& request) {
  const CurrencyExchangeProduct product =
      Calculate(player, request.ExchangeId, request.CurrencyAmount);
  return {.Product = product, .Error = product.IsValid() ? "" : "No such exchange."};
}

PurchaseCalculatedCurrencyExchangeResponse BuyCalculated(
    Player& player, const PurchaseCalculatedCurrencyExchangeRequest& request) {
  const CurrencyExchangeProduct product =
      Calculate(player, request.Product.ExchangeId, request.Product.CurrencyAmount);
  // Whoever has seen another price doesn't pay this one.
  const bool isKnown = product.IsValid() && product.Price == request.Product.Price;
  const PurchaseCurrencyInfo info = request.Info.value_or(PurchaseCurrencyInfo());
  return {.Result = isKnown ? Trade(player, product, info.CardId)
                            : Refuse(ResultCode::InvalidProduct, request.Product),
          .CurrencyType = request.Product.CurrencyType,
          .CurrencyAmount = request.Product.CurrencyAmount,
          .Info = info};
}

PurchaseCurrencyExchangeResponse BuyProduct(Player& player,
                                            const PurchaseCurrencyExchangeRequest& request) {
  auto exchanges = player.Get<GetCurrencyExchangeResponse>().Content;
  // An unknown exchange becomes an empty list in this copy, so the loop is skipped and the
  // purchase refused.
  for (const CurrencyExchangeProduct& product : exchanges[request.ExchangeId]) {
    if (product.ProductId == request.ProductId) return {.Result = Trade(player, product)};
  }
  return {.Result = Refuse(ResultCode::InvalidProduct, {})};
}

PurchaseResourceOfferResponse BuyOffer(Player& player,
                                       const PurchaseResourceOfferRequest& request) {
  auto known = player.Get<GetResourceOffersResponse>();
  PurchaseResult result = Refuse(ResultCode::InvalidProduct, {});
  for (ResourceOffer& offer : known.Offers) {
    const CurrencyExchangeProduct& product = offer.CurrencyExchangeProduct;
    if (offer.Claimed || product.ExchangeId != request.ExchangeId ||
        product.ProductId != request.ProductId) {
      continue;
    }
    result = Trade(player, product);
    // A failed trade leaves the offer unclaimed, so he can try again.
    offer.Claimed = result.Error.empty();
    if (offer.Claimed) player.Set(known);
  }
  return {.Offers = known.Offers, .Result = result};
}

const Service exchange{DataFile{"exchange.json"}, GetCalculated, BuyCalculated, BuyProduct,
                       BuyOffer};
}  // namespace
}  // namespace server

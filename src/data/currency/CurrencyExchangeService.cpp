/*
 * Sells currencies and resource offers, and reports how each purchase ended. Products and offers
 * are read at startup and kept until Unload. All purchases go through the Purchase template, but
 * their answers are handled by listeners, which take over the new balances, call Finish to log or
 * explain the result, and then let the gain fly or announce it. The handlers given to Ask deal
 * only with requests that got no answer, so a failure isn't reported twice. A calculated purchase
 * has two steps: the server first names a product for the amount, then that product is bought.
 */
#include "data/currency/CurrencyExchangeService.h"

#include "core/ShowPopup.h"
#include "core/analytics/AnalyticsWrapper.h"
#include "data/cards/CardBytesPurchased.h"
#include "data/cards/CardDatabaseService.h"
#include "data/currency/CurrencyService.h"
#include "engine/Log.h"
#include "engine/device/Texts.h"
#include "engine/reflect/EnumName.h"
#include "protocol/shop/CurrencyWidgets.h"

REGISTER_DATABASE_SERVICE(CurrencyExchangeService);

namespace {
constexpr const char* kAttempt = "attempt_exchange";
constexpr const char* kUnknownReason =
    "Purchase failed for an unknown reason. Try again or restart Tavo Divuda.";
/// This much flies when the server doesn't say what an offer brought.
constexpr int32_t kSomeCoins = 10;

// Turns a result code into a text for the player. Codes without a text of their own get the
// general one.
std::string WhyItFailed(const PurchaseResult& result) {
  switch (result.ResultCode) {
    case ResultCode::InsufficientCurrency:
      // Without a known currency there is no icon to put into the sentence, so a plain one is
      // used.
      if (result.PriceType == Currency::Unknown) {
        return "You don't have enough currency to complete this purchase.";
      }
      return Texts::Say("You don't have enough <style={0}></style> to complete this purchase.",
                        {CurrencyService::GetIconNameStyleFromCurrency(result.PriceType)});
    case ResultCode::InvalidProduct:
      return "The product is not available to purchase on the store.";
    case ResultCode::CreditError:
    case ResultCode::DebitError:
    case ResultCode::BalanceError:
      return "An error occurred during the transaction.";
    case ResultCode::RollbackError:
      return "We failed to debit the cost of the product from your account. The purchase is on us.";
    case ResultCode::TransactionInProgress:
      return "You already have a transaction in progress.";
    default:
      return kUnknownReason;
  }
}
}  // namespace

void CurrencyExchangeService::Initialize() {
  Listen(&CurrencyExchangeService::OnProducts);
  Listen(&CurrencyExchangeService::OnCalculatedProduct);
  Listen(&CurrencyExchangeService::OnPurchase);
  Listen(&CurrencyExchangeService::OnCalculatedPurchase);
  Listen(&CurrencyExchangeService::OnOffers);
  Listen(&CurrencyExchangeService::OnOfferPurchase);
}

std::vector<AnyCommand> CurrencyExchangeService::GetStartupCommands() {
  return {GetCurrencyExchangeRequest{}, GetResourceOffersRequest{}};
}

void CurrencyExchangeService::GetCurrencyExchangeContent() {
  Read(GetCurrencyExchangeRequest{});
}
void CurrencyExchangeService::GetResourceOffers() {
  Read(GetResourceOffersRequest{});
}

// Gives a copy, and an empty list both before loading and for an exchange that isn't known.
std::vector<CurrencyExchangeProduct> CurrencyExchangeService::GetProducts(
    const std::string& exchangeId) const {
  if (!_currencyExchanges) return {};
  const auto products = _currencyExchanges->find(exchangeId);
  return products == _currencyExchanges->end() ? std::vector<CurrencyExchangeProduct>()
                                               : products->second;
}

// Price and amount must match as well as the ids, so a product shown at 50 is no longer offered
// once the list has it at 60. Exchange products and resource offers are both searched.
bool CurrencyExchangeService::IsOffered(const CurrencyExchangeProduct& product) const {
  const auto isIt = [&product](const CurrencyExchangeProduct& each) {
    return each.ExchangeId == product.ExchangeId && each.ProductId == product.ProductId &&
           each.Price == product.Price && each.CurrencyAmount == product.CurrencyAmount;
  };
  return std::ranges::any_of(GetProducts(product.ExchangeId), isIt) ||
         (_resourceOffers && std::ranges::any_of(*_resourceOffers, [&](const ResourceOffer& offer) {
            // An offer that was claimed stays in the list but no longer counts as offered.
            return !offer.Claimed && isIt(offer.CurrencyExchangeProduct);
          }));
}

void CurrencyExchangeService::OnProducts(const GetCurrencyExchangeResponse& response) {
  _currencyExchanges = response.Content;
  ExecuteLoad();
}

// An error that brings no offers keeps those already held. If none are held yet, the empty list is
// stored, so that the load still comes to an end.
void CurrencyExchangeService::OnOffers(const GetResourceOffersResponse& response) {
  if (!response.Error.empty()) {
    LogError("{}", response.Error);
    if (response.Offers.empty() && _resourceOffers) return;
  }
  _resourceOffers = response.Offers;
  ExecuteLoad(ResourceOffersUpdated{});
}

Asked<GetCalculatedCurrencyExchangeResponse> CurrencyExchangeService::RequestCalculatedProduct(
    const std::string& exchangeId, uint32_t amount) {
  using Answer = GetCalculatedCurrencyExchangeResponse;
  // Not the late answer to a question that was given up. It may bring more than is missing.
  const auto isIt = [exchangeId, amount](const Answer& answer) {
    // Errors are accepted whatever product they carry. Otherwise the exchange must be the same and
    // the amount enough: for a question about 30, an answer of 50 fits and one of 20 doesn't.
    return !answer.Error.empty() ||
           (answer.Product.ExchangeId == exchangeId && answer.Product.CurrencyAmount >= amount);
  };
  return Ask<Answer>(
      *this,
      GetCalculatedCurrencyExchangeRequest{.ExchangeId = exchangeId, .CurrencyAmount = amount},
      {.IsMine = isIt, .OnFailure = [this](const auto& reply) {
         // An answer with an error goes to OnCalculatedProduct, which reports it; this covers the
         // rest.
         if (!reply.HasAnswer) FailToCalculate(reply.How);
       }});
}

// Hears every such answer, also one that no caller waits for any more. A refusal is logged and
// then reported in the same way as a missing answer.
void CurrencyExchangeService::OnCalculatedProduct(
    const GetCalculatedCurrencyExchangeResponse& response) {
  if (response.Error.empty()) {
    DispatchEvent(CurrencyExchangeReceiveCalculatedProduct{response.Product});
  } else {
    LogError("{}", response.Error);
    FailToCalculate(Ending::Refused);
  }
}

// The error event goes out in any case, but its text is empty when the question was never sent.
void CurrencyExchangeService::FailToCalculate(Ending how) const {
  DispatchEvent(CurrencyExchangeGetProductError(
      how == Ending::NotSent ? "" : "An error occurred while getting product data."));
}

template <Command Answer>
Asked<Answer> CurrencyExchangeService::Purchase(const AnyCommand& request,
                                                const CurrencyExchangeProduct& product) {
  // Checked before Ask, after which the request would already be under way. A repeated tap on the
  // same purchase thus isn't recorded as another attempt.
  if (!IsAsking(*this, request))
    RecordExchangeAction(kAttempt, product.ExchangeId, product.ProductId);
  // What is free shows only in what it brings.
  const std::string& changing = product.Price > 0 ? product.PriceType : product.CurrencyType;
  // An answer that refuses is explained by its listener.
  return Ask<Answer>(*this, request,
                     {.Pays = GetService<CurrencyService>()->PaysWith(ParseCurrency(changing)),
                      .IsRefusal = [](const Answer& answer) { return !answer.Result.IsBought(); },
                      .OnFailure =
                          [this](const auto& reply) {
                            // Refusals that come as an answer are left to the listener, which
                            // calls Finish.
                            if (!reply.HasAnswer) FailWithoutAnswer(reply.How);
                          }});
}

Asked<PurchaseCurrencyExchangeResponse> CurrencyExchangeService::PurchaseProduct(
    const CurrencyExchangeProduct& product) {
  return Purchase<PurchaseCurrencyExchangeResponse>(
      PurchaseCurrencyExchangeRequest{.ExchangeId = product.ExchangeId,
                                      .ProductId = product.ProductId},
      product);
}

// The whole expected product is sent, not only its ids, so the server gets the price and amount
// that the player was shown.
Asked<PurchaseCalculatedCurrencyExchangeResponse>
CurrencyExchangeService::PurchaseCalculatedProduct(
    const CurrencyExchangeProduct& expected, const std::optional<PurchaseCurrencyInfo>& info) {
  return Purchase<PurchaseCalculatedCurrencyExchangeResponse>(
      PurchaseCalculatedCurrencyExchangeRequest{.Product = expected, .Info = info}, expected);
}

Asked<PurchaseResourceOfferResponse> CurrencyExchangeService::PurchaseResourceOffer(
    const ResourceOffer& offer) {
  // A claimed offer is turned away here, before anything is recorded or sent.
  if (offer.Claimed) return NotAsked<PurchaseResourceOfferResponse>();
  const CurrencyExchangeProduct& product = offer.CurrencyExchangeProduct;
  return Purchase<PurchaseResourceOfferResponse>(
             PurchaseResourceOfferRequest{.ExchangeId = product.ExchangeId,
                                          .ProductId = product.ProductId},
             product)
      .ThenOnce(*this, [this, product](const auto& reply) {
        // The product was captured by value, since the caller's offer may be gone when the reply
        // comes. Only a successful reply marks it as claimed.
        if (reply) TakeFromShelf(product);
      });
}

// Marks every offer with the same two ids, without waiting for the new list that OnOfferPurchase
// asks for. An offer claimed earlier stays claimed.
void CurrencyExchangeService::TakeFromShelf(const CurrencyExchangeProduct& bought) {
  if (!_resourceOffers) return;
  for (ResourceOffer& offer : *_resourceOffers) {
    const CurrencyExchangeProduct& product = offer.CurrencyExchangeProduct;
    offer.Claimed |=
        product.ExchangeId == bought.ExchangeId && product.ProductId == bought.ProductId;
  }
  ExecuteLoad(ResourceOffersUpdated{});
}

// Asks for a product that covers the amount and buys it as soon as it is named. If a calculated
// purchase is already running, nothing happens.
void CurrencyExchangeService::GetAndPurchaseCalculatedProduct(const std::string& exchangeId,
                                                              uint32_t amount,
                                                              const PurchaseCurrencyInfo& info) {
  // A second tap may come while the first has its price already and is being paid.
  if (IsAsking(*this, typeid(PurchaseCalculatedCurrencyExchangeRequest))) return;
  // Taps that have joined get the same price, and so join the same purchase.
  RequestCalculatedProduct(exchangeId, amount).Then(*this, [this, info](const auto& reply) {
    // Without a valid product nothing is bought. The error has been reported by then through
    // FailToCalculate.
    if (reply && reply.Answer.Product.IsValid())
      PurchaseCalculatedProduct(reply.Answer.Product, info);
  });
}

void CurrencyExchangeService::OnPurchase(const PurchaseCurrencyExchangeResponse& response) {
  const PurchaseResult& result = response.Result;
  // Has to be read before TakeBalances overwrites it. The gain is the difference: 120 before and
  // 170 after lets 50 fly. When the old balance isn't known there is no difference to take, and
  // nothing flies.
  const int32_t before =
      CurrencyService::HasBalance(result.CurrencyType)
          ? GetService<CurrencyService>()->GetCurrencyBalance(result.CurrencyType)
          : CurrencyService::kNotKnown;
  TakeBalances(result);
  // Sent for failed purchases too; listeners must look at the result.
  DispatchEvent(CurrencyExchangePurchaseProduct{result});
  if (Finish(result) && before != CurrencyService::kNotKnown) {
    Fly(result.CurrencyBalance - before, result.CurrencyType);
  }
}

// Works as OnPurchase does, but no coins fly. Only when card bytes were bought does a second event
// name the card and the amount.
void CurrencyExchangeService::OnCalculatedPurchase(
    const PurchaseCalculatedCurrencyExchangeResponse& response) {
  TakeBalances(response.Result);
  DispatchEvent(CurrencyExchangePurchaseCalculatedProduct{response.Result});
  if (Finish(response.Result) &&
      CurrencyService::ParseCurrency(response.CurrencyType) == Currency::CardByte) {
    DispatchEvent(CardBytesPurchased{response.Info.CardId, response.CurrencyAmount});
  }
}

void CurrencyExchangeService::OnOfferPurchase(const PurchaseResourceOfferResponse& response) {
  TakeBalances(response.Result);
  // A failed purchase ends here, after Finish has logged and explained it.
  if (!Finish(response.Result)) return;
  GetResourceOffers();  // the answer may name only some of them
  const std::string currency = EnumName(response.Result.CurrencyType);
  // The answer's offers are searched by the name of the currency gained, and the first match gives
  // the amount. Without a match, kSomeCoins flies instead.
  const auto bought = std::ranges::find_if(response.Offers, [&](const ResourceOffer& offer) {
    return offer.CurrencyExchangeProduct.CurrencyType == currency;
  });
  Fly(bought == response.Offers.end() ? kSomeCoins
                                      : int32_t(bought->CurrencyExchangeProduct.CurrencyAmount),
      response.Result.CurrencyType);
}

// A balance is set only if the result says that it was updated; otherwise its field is no news.
// The request at the end fetches the balances again in either case, also after a failure.
void CurrencyExchangeService::TakeBalances(const PurchaseResult& result) const {
  auto* currencies = GetService<CurrencyService>();
  if (result.CurrencyBalanceUpdated) {
    currencies->SetBalance(result.CurrencyType, result.CurrencyBalance);
  }
  if (result.PriceBalanceUpdated) currencies->SetBalance(result.PriceType, result.PriceBalance);
  currencies->Request();
}

void CurrencyExchangeService::Fly(int32_t amount, Currency currency) {
  DispatchEvent(
      FlyCurrencyToBank{.AmountGained = amount, .CurrencyType = currency, .Context = this});
}

// Tells the caller whether to go on and celebrate. The server's own error text goes to the log
// only; the player reads the one from WhyItFailed.
bool CurrencyExchangeService::Finish(const PurchaseResult& result) {
  if (result.HasSucceeded()) {
    AnalyticsWrapper::PublishAnalyticsEvent(*this, AnalyticsWrapper::CurrencyExchangePurchase);
    return true;
  }
  LogError("{}", result.Error.empty() ? EnumName(result.ResultCode) : result.Error);
  // A result with the code Success that still hasn't succeeded is logged but not shown, since no
  // text would fit it.
  if (result.ResultCode != ResultCode::Success) Fail(WhyItFailed(result));
  return false;
}

void CurrencyExchangeService::Fail(const std::string& body) {
  // What he saw may have been out of date, or it may be his after all.
  ReadAgain<CurrencyExchangeService, CardDatabaseService>(*this);
  // The event and the popup take their words from the same object, so they can't differ.
  const CurrencyExchangePurchaseError error(body);
  DispatchEvent(error);
  ShowError(error.TitleText, error.BodyText);
}

// A refusal without an answer gets the full treatment of Fail: reading again, the event and the
// popup. Any other ending only sends the event, so listeners can stop waiting while no popup opens
// from here.
void CurrencyExchangeService::FailWithoutAnswer(Ending how) {
  if (how == Ending::Refused) return Fail(kUnknownReason);
  DispatchEvent(CurrencyExchangePurchaseError(kUnknownReason));
}

void CurrencyExchangeService::RecordExchangeAction(const std::string& action,
                                                   const std::string& exchangeId,
                                                   const std::string& productId) const {
  AnalyticsWrapper::PublishAnalyticsEvent(
      *this, "currency", {{"action", action}, {"exchange", exchangeId}, {"product", productId}});
}

void CurrencyExchangeService::ShowError(const std::string& title, const std::string& body) const {
  ShowFailure(*this, title, body, "OK");
}

// Once both lists are gone, GetProducts gives nothing and IsOffered is false for every product
// until they are read again.
void CurrencyExchangeService::Unload() {
  _currencyExchanges.reset();
  _resourceOffers.reset();
  DatabaseService::Unload();
}

#include "data/currency/CurrencyExchangeService.h"

#include "core/ShowPopup.h"
#include "core/analytics/AnalyticsWrapper.h"
#include "data/cards/CardBytesPurchased.h"
#include "data/currency/CurrencyService.h"
#include "engine/Log.h"
#include "engine/reflect/EnumName.h"
#include "net/NetworkedConnection.h"
#include "net/RPCService.h"
#include "protocol/session/Session.h"
#include "protocol/shop/CurrencyWidgets.h"

REGISTER_DATABASE_SERVICE(CurrencyExchangeService);

namespace {
constexpr const char* kAttempt = "attempt_exchange";
constexpr const char* kUnknownReason =
    "Purchase failed for an unknown reason. Try again or restart Tavo Divuda.";
/// Flies when the server doesn't say how much an offer was.
constexpr int32_t kSomeCoins = 10;

std::string WhyItFailed(const PurchaseResult& result) {
  switch (result.ResultCode) {
    case ResultCode::InsufficientCurrency:
      if (result.PriceType == Currency::Unknown) {
        return "You don't have enough currency to complete this purchase.";
      }
      return fmt::format("You don't have enough <style={}></style> to complete this purchase.",
                         CurrencyService::GetIconNameStyleFromCurrency(result.PriceType));
    case ResultCode::InvalidProduct:
      return "The product is not available to purchase on the store.";
    case ResultCode::CreditError:
    case ResultCode::DebitError:
    case ResultCode::BalanceError:
      return "An error occured during the transaction.";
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
  Listen(&CurrencyExchangeService::OnRequestFailed);
}

std::vector<AnyCommand> CurrencyExchangeService::GetStartupCommands() {
  return {GetCurrencyExchangeRequest{}, GetResourceOffersRequest{}};
}

void CurrencyExchangeService::GetCurrencyExchangeContent() {
  GetService<NetworkedConnection>()->SendCommand(GetCurrencyExchangeRequest{});
}
void CurrencyExchangeService::GetResourceOffers() {
  GetService<NetworkedConnection>()->SendCommand(GetResourceOffersRequest{});
}

std::vector<CurrencyExchangeProduct> CurrencyExchangeService::GetProducts(
    const std::string& exchangeId) const {
  if (!_currencyExchanges) return {};
  const auto products = _currencyExchanges->find(exchangeId);
  return products == _currencyExchanges->end() ? std::vector<CurrencyExchangeProduct>()
                                               : products->second;
}

void CurrencyExchangeService::OnProducts(const GetCurrencyExchangeResponse& response) {
  _currencyExchanges = response.Content;
  ExecuteLoad();
}

void CurrencyExchangeService::OnOffers(const GetResourceOffersResponse& response) {
  if (!response.Error.empty()) {
    LogError("{}", response.Error);
    if (response.Offers.empty() && _resourceOffers) return;
  }
  _resourceOffers = response.Offers;
  DispatchEvent(ResourceOffersUpdated{});
  ExecuteLoad();
}

void CurrencyExchangeService::RequestCalculatedProduct(const std::string& exchangeId,
                                                       uint32_t amount) {
  GetService<NetworkedConnection>()->SendCommand(
      GetCalculatedCurrencyExchangeRequest{.ExchangeId = exchangeId, .CurrencyAmount = amount});
}

void CurrencyExchangeService::OnCalculatedProduct(
    const GetCalculatedCurrencyExchangeResponse& response) {
  if (response.Error.empty()) {
    DispatchEvent(CurrencyExchangeReceiveCalculatedProduct{response.Product});
  } else {
    LogError("{}", response.Error);
    FailToCalculate();
  }
}

void CurrencyExchangeService::FailToCalculate() const {
  DispatchEvent(CurrencyExchangeGetProductError("An error occured while getting product data."));
}

template <Command Answer, Command Request>
void CurrencyExchangeService::Purchase(const Request& request,
                                       const CurrencyExchangeProduct& product) {
  auto* rpc = GetService<RPCService>();
  if (rpc->IsWaiting(request)) return;
  RecordExchangeAction(kAttempt, product.ExchangeId, product.ProductId);
  // The listeners take the answers.
  rpc->Request<Request, Answer>(
      request, [](const Answer&) {}, this, {}, [this] { Fail(kUnknownReason); },
      [this] { FailWithoutAnswer(); });
}

void CurrencyExchangeService::PurchaseProduct(const CurrencyExchangeProduct& product) {
  Purchase<PurchaseCurrencyExchangeResponse>(
      PurchaseCurrencyExchangeRequest{.ExchangeId = product.ExchangeId,
                                      .ProductId = product.ProductId},
      product);
}

void CurrencyExchangeService::PurchaseCalculatedProduct(const CurrencyExchangeProduct& expected,
                                                        const PurchaseCurrencyInfo& info) {
  Purchase<PurchaseCalculatedCurrencyExchangeResponse>(
      PurchaseCalculatedCurrencyExchangeRequest{.Product = expected, .Info = info}, expected);
}

void CurrencyExchangeService::PurchaseResourceOffer(const ResourceOffer& offer) {
  if (offer.Claimed) return;
  const CurrencyExchangeProduct& product = offer.CurrencyExchangeProduct;
  Purchase<PurchaseResourceOfferResponse>(
      PurchaseResourceOfferRequest{.ExchangeId = product.ExchangeId,
                                   .ProductId = product.ProductId},
      product);
}

void CurrencyExchangeService::GetAndPurchaseCalculatedProduct(const std::string& exchangeId,
                                                              uint32_t amount,
                                                              const PurchaseCurrencyInfo& info) {
  using Answer = GetCalculatedCurrencyExchangeResponse;
  auto* rpc = GetService<RPCService>();
  // A second tap may come while the first has its price already and is being paid.
  if (rpc->IsWaiting(typeid(GetCalculatedCurrencyExchangeRequest)) ||
      rpc->IsWaiting(typeid(PurchaseCalculatedCurrencyExchangeRequest))) {
    return;
  }
  // Others may have asked for a product at the same time: theirs isn't bought.
  const auto isIt = [exchangeId, amount](const Answer& answer) {
    return !answer.Error.empty() ||
           (answer.Product.ExchangeId == exchangeId && answer.Product.CurrencyAmount == amount);
  };
  rpc->Request<GetCalculatedCurrencyExchangeRequest, Answer>(
      {.ExchangeId = exchangeId, .CurrencyAmount = amount},
      [this, info](const Answer& answer) {
        if (answer.Error.empty() && answer.Product.IsValid()) {
          PurchaseCalculatedProduct(answer.Product, info);
        }
      },
      this, isIt, [this] { FailToCalculate(); }, [this] { FailToCalculate(); });
}

void CurrencyExchangeService::OnPurchase(const PurchaseCurrencyExchangeResponse& response) {
  const PurchaseResult& result = response.Result;
  auto* currencies = GetService<CurrencyService>();
  const int32_t before = CurrencyService::HasBalance(result.CurrencyType)
                             ? currencies->GetCurrencyBalance(result.CurrencyType)
                             : CurrencyService::kNotKnown;
  currencies->Request();
  DispatchEvent(CurrencyExchangePurchaseProduct{result});
  if (Finish(result) && before != CurrencyService::kNotKnown) {
    Fly(result.CurrencyBalance - before, result.CurrencyType);
  }
}

void CurrencyExchangeService::OnCalculatedPurchase(
    const PurchaseCalculatedCurrencyExchangeResponse& response) {
  GetService<CurrencyService>()->Request();
  DispatchEvent(CurrencyExchangePurchaseCalculatedProduct{response.Result});
  if (Finish(response.Result) &&
      CurrencyService::ParseCurrency(response.CurrencyType) == Currency::CardByte) {
    DispatchEvent(CardBytesPurchased{response.Info.CardId, response.CurrencyAmount});
  }
}

void CurrencyExchangeService::OnOfferPurchase(const PurchaseResourceOfferResponse& response) {
  GetService<CurrencyService>()->Request();
  if (!Finish(response.Result)) return;
  _resourceOffers = response.Offers;
  DispatchEvent(ResourceOffersUpdated{});
  const std::string currency = EnumName(response.Result.CurrencyType);
  const auto bought = std::ranges::find_if(response.Offers, [&](const ResourceOffer& offer) {
    return offer.CurrencyExchangeProduct.CurrencyType == currency;
  });
  Fly(bought == response.Offers.end() ? kSomeCoins
                                      : int32_t(bought->CurrencyExchangeProduct.CurrencyAmount),
      response.Result.CurrencyType);
}

void CurrencyExchangeService::Fly(int32_t amount, Currency currency) {
  DispatchEvent(
      FlyCurrencyToBank{.AmountGained = amount, .CurrencyType = currency, .Context = this});
}

bool CurrencyExchangeService::Finish(const PurchaseResult& result) const {
  if (result.Error.empty()) {
    AnalyticsWrapper::PublishAnalyticsEvent(*this, AnalyticsWrapper::CurrencyExchangePurchase);
    return true;
  }
  LogError("{}", result.Error);
  if (result.ResultCode != ResultCode::Success) Fail(WhyItFailed(result));
  return false;
}

void CurrencyExchangeService::Fail(const std::string& body) const {
  const CurrencyExchangePurchaseError error(body);
  DispatchEvent(error);
  ShowError(error.TitleText, error.BodyText);
}

void CurrencyExchangeService::FailWithoutAnswer() {
  // It may have gone through all the same.
  GetService<CurrencyService>()->Request();
  GetResourceOffers();
  Fail(kUnknownReason);
}

void CurrencyExchangeService::OnRequestFailed(const RequestFailedCommand& failure) {
  if (failure.CommandType == "GetCalculatedCurrencyExchangeRequest") return FailToCalculate();
  for (const char* purchase :
       {"PurchaseCurrencyExchangeRequest", "PurchaseCalculatedCurrencyExchangeRequest",
        "PurchaseResourceOfferRequest"}) {
    if (failure.CommandType == purchase) return FailWithoutAnswer();
  }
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

void CurrencyExchangeService::Unload() {
  _currencyExchanges.reset();
  _resourceOffers.reset();
  DatabaseService::Unload();
}

/*
 * Registers what it takes to buy one currency with another: products, offers, results, and the
 * requests and answers around them. A purchase takes one of three paths. A listed product is
 * bought by its exchange and product ids; a calculated one is first asked for by amount and then
 * sent back whole; a resource offer is bought by ids again, and its answer brings offers along
 * with the result.
 */
#include "protocol/shop/CurrencyExchange.h"

#include "engine/reflect/Register.h"

// `Success` comes first and so is 0, which is also the default in `PurchaseResult`: a result that
// nobody has filled in, with an empty `Error`, reads as bought.
REGISTER_ENUM(ResultCode, Success, InsufficientCurrency, InvalidProduct, CreditError, DebitError,
              RollbackError, BalanceError, TransactionInProgress);

// `PriceType` and `CurrencyType` are strings in a product but `Currency` values in a result.
// `IsBought` and `HasSucceeded` are worked out from `Error` and `ResultCode`, so they aren't
// fields to list.
BOOST_DESCRIBE_STRUCT(CurrencyExchangeMetadata, (), (AssetKey, BackgroundColor, BackgroundColor2))
BOOST_DESCRIBE_STRUCT(CurrencyExchangeProduct, (),
                      (ExchangeId, ProductId, PriceType, Price, CurrencyType, CurrencyAmount,
                       Metadata))
BOOST_DESCRIBE_STRUCT(ResourceOffer, (), (CurrencyExchangeProduct, Claimed))
BOOST_DESCRIBE_STRUCT(PurchaseResult, (),
                      (PriceType, PriceBalance, PriceBalanceUpdated, CurrencyType, CurrencyBalance,
                       CurrencyBalanceUpdated, Error, ResultCode))
BOOST_DESCRIBE_STRUCT(PurchaseCurrencyInfo, (), (CardId, CurrentCardBytes))
REGISTER_RECORD(CurrencyExchangeMetadata);
REGISTER_RECORD(CurrencyExchangeProduct);
REGISTER_RECORD(ResourceOffer);
REGISTER_RECORD(PurchaseResult);
REGISTER_RECORD(PurchaseCurrencyInfo);

// `Info` is optional in the two purchase requests that have it, but plain in the calculated
// purchase's answer, where `CardId` is 0 unless it was set.
BOOST_DESCRIBE_STRUCT(GetCurrencyExchangeRequest, (ICommand), ())
BOOST_DESCRIBE_STRUCT(GetCurrencyExchangeResponse, (IImmediateCommand), (Content))
BOOST_DESCRIBE_STRUCT(GetCalculatedCurrencyExchangeRequest, (ICommand),
                      (ExchangeId, CurrencyAmount))
BOOST_DESCRIBE_STRUCT(GetCalculatedCurrencyExchangeResponse, (IImmediateCommand), (Product, Error))
BOOST_DESCRIBE_STRUCT(PurchaseCurrencyExchangeRequest, (ICommand), (ExchangeId, ProductId, Info))
BOOST_DESCRIBE_STRUCT(PurchaseCurrencyExchangeResponse, (IImmediateCommand), (Result))
BOOST_DESCRIBE_STRUCT(PurchaseCalculatedCurrencyExchangeRequest, (ICommand), (Product, Info))
BOOST_DESCRIBE_STRUCT(PurchaseCalculatedCurrencyExchangeResponse, (IImmediateCommand),
                      (Result, CurrencyType, CurrencyAmount, Info))
BOOST_DESCRIBE_STRUCT(GetResourceOffersRequest, (ICommand), ())
BOOST_DESCRIBE_STRUCT(GetResourceOffersResponse, (IImmediateCommand), (Offers, Error))
BOOST_DESCRIBE_STRUCT(PurchaseResourceOfferRequest, (ICommand), (ExchangeId, ProductId))
BOOST_DESCRIBE_STRUCT(PurchaseResourceOfferResponse, (IImmediateCommand), (Offers, Result))
REGISTER_RECORD(GetCurrencyExchangeRequest);
REGISTER_RECORD(GetCurrencyExchangeResponse);
REGISTER_RECORD(GetCalculatedCurrencyExchangeRequest);
REGISTER_RECORD(GetCalculatedCurrencyExchangeResponse);
REGISTER_RECORD(PurchaseCurrencyExchangeRequest);
REGISTER_RECORD(PurchaseCurrencyExchangeResponse);
REGISTER_RECORD(PurchaseCalculatedCurrencyExchangeRequest);
REGISTER_RECORD(PurchaseCalculatedCurrencyExchangeResponse);
REGISTER_RECORD(GetResourceOffersRequest);
REGISTER_RECORD(GetResourceOffersResponse);
REGISTER_RECORD(PurchaseResourceOfferRequest);
REGISTER_RECORD(PurchaseResourceOfferResponse);

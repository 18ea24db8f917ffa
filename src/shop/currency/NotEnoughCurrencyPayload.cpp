#include "shop/currency/NotEnoughCurrencyPayload.h"

#include "cards/card/CardSubjectData.h"
#include "core/GameEventDispatcher.h"
#include "core/ShowPopup.h"
#include "data/cards/CardDatabaseService.h"
#include "data/currency/CurrencyService.h"
#include "data/shop/PurchaseService.h"
#include "engine/Log.h"
#include "engine/reflect/EnumName.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Control.h"
#include "shop/currency/RaisedCounters.h"
#include "ui/binding/CardElements.h"
#include "ui/binding/PriceElements.h"
#include "ui/screens/OverlayScreen.h"
#include "ui/text/TextAutoStyler.h"
#include "ui/ways/Explain.h"

REGISTER_COMPONENT(NotEnoughCurrencyPayload);

namespace {
/// Null: it can't be bought.
const char* ExchangeFor(Currency currency) {
  switch (currency) {
    case Currency::Tavo:
      return ExchangeId::CreditsToJuice;
    case Currency::CardByte:
      return ExchangeId::OmniToBytes;
    case Currency::Activation:
      return ExchangeId::CreditsToActivation;
    case Currency::WildByte:
      return ExchangeId::CreditsToOmni;
    default:
      return nullptr;
  }
}

std::string IconAndName(Currency currency) {
  return fmt::format("<style={}></style>", CurrencyService::GetIconNameStyleFromCurrency(currency));
}
}  // namespace

void NotEnoughCurrencyPayload::Enabled() {
  Listen(&NotEnoughCurrencyPayload::OnBalance);
  Listen(&NotEnoughCurrencyPayload::OnProductError);
  Listen(&NotEnoughCurrencyPayload::OnPurchased);
  Listen(&NotEnoughCurrencyPayload::OnPurchaseError);
  Follow<CardDatabaseService>(*this, &NotEnoughCurrencyPayload::CloseWhenCardHasMore);
}

void NotEnoughCurrencyPayload::Initialize(const CurrencyDetails& details, OnPurchase onPurchase,
                                          std::function<void()> onClose) {
  // Without a connection the question fails within this call, and that must be heard.
  GetObject().SetActive(true);
  _onPurchase = std::move(onPurchase);
  _onClose = std::move(onClose);
  _currencyInfo = details.Info.value_or(PurchaseCurrencyInfo());
  _lacking = details;
  if (CurrencyService::HasBalance(details.Type)) {
    const int32_t balance = GetService<CurrencyService>()->GetCurrencyBalance(details.Type);
    _neededBalance = int64_t(details.Amount) + std::max(balance, 0);
  }
  if (details.Type == Currency::CardByte) {
    _title->SetText("Not enough Bytes");
    _body->Say("Add {0} {1} to this card?", {details.Amount, IconAndName(Currency::WildByte)});
    const auto cardId = int32_t(_currencyInfo.CardId);
    DataSubjectExtensions::ParseCardDataToSubjectByCardId(*this, cardId, *this);
    Set(CurrencyDataElement(Currency::CardByte, int32_t(details.Amount), cardId));
  } else {
    _title->Say("Not enough {0}", {IconAndName(details.Type)});
    _body->Say("Buy missing {0}?", {IconAndName(details.Type)});
  }

  AskPrice();
}

void NotEnoughCurrencyPayload::AskPrice() {
  const char* exchangeId = ExchangeFor(_lacking.Type);
  if (!exchangeId) return LogInfo("Currency type {} not supported.", EnumName(_lacking.Type));
  _product = {};
  SetState(State::AwaitingServer);
  GetService<CurrencyExchangeService>()
      ->RequestCalculatedProduct(exchangeId, _lacking.Amount)
      .Then(*this, [this, amount = _lacking.Amount](const auto& reply) {
        if (!reply || amount != _lacking.Amount) return;
        _product = reply.Answer.Product;
        UpdateFromProduct();
      });
}

void NotEnoughCurrencyPayload::Open() {
  GetObject().SetActive(true);
  // While it opens it can't close.
  _screen->Open([this] {
    if (_hasFailed) Close();
  });
  CloseWhenCardHasMore();  // while it was loading
}

void NotEnoughCurrencyPayload::Close() {
  if (!_isBuying) Leave();
}

void NotEnoughCurrencyPayload::Leave() {
  _screen->Close([this] {
    if (_onClose) _onClose();
    GetObject().Destroy();
  });
}

void NotEnoughCurrencyPayload::CloseWhenCardHasMore() {
  const auto element = Get<PlayerCardDataElement>();
  if (!element) return;
  const PlayerCardData& counted = element->PlayerCardData();
  const auto* cards = GetService<CardDatabaseService>();
  if (cards->GetPlayerCardData(counted.CardId).Bytes <= counted.Bytes) return;
  _screen->OnceOpen([this] { Close(); });
}

void NotEnoughCurrencyPayload::SetState(State state) {
  _payloadState = state;
  const bool hasPrice = state == State::CantAfford || state == State::CanAfford;
  _buttonBuy->SetInteractable(hasPrice);
  _buttonBuyText->SetEnabled(hasPrice);
  _busy->SetActive(state == State::AwaitingServer);
  const bool canAfford = state == State::CanAfford;
  _buttonBuyText->SetFontMaterial(canAfford ? _canAffordMaterial : _cantAffordMaterial);
  _buttonBuyText->SetColor(canAfford ? _canAffordColor : _cantAffordColor);
}

void NotEnoughCurrencyPayload::CountAnew(int32_t balance) {
  if (_isBuying || _screen->IsClosing()) return;
  const int64_t missing = _neededBalance - balance;
  if (missing <= 0) return _screen->OnceOpen([this] { Close(); });
  if (missing == _lacking.Amount) return;
  _lacking.Amount = uint32_t(missing);
  AskPrice();
}

void NotEnoughCurrencyPayload::OnBalance(const PlayerBalanceUpdated& event) {
  if (event.Currency == _lacking.Type) CountAnew(event.Balance);
  if (_product.IsValid() && EnumName(event.Currency) == _product.PriceType) UpdateFromProduct();
}

void NotEnoughCurrencyPayload::UpdateFromProduct() {
  const Currency priceType = CurrencyService::ParseCurrency(_product.PriceType);
  if (priceType == Currency::Unknown || _isBuying || _screen->IsClosing()) return;
  SetState(Shortfall() > 0 ? State::CantAfford : State::CanAfford);
  _buttonBuyText->SetText(TextAutoStyler::FormatCost(_product.Price, priceType));

  const Currency bought = CurrencyService::ParseCurrency(_product.CurrencyType);
  if (bought != Currency::Unknown) {
    _cardByteUI->SetActive(bought == Currency::CardByte);
    _messageTextHolder->SetActive(bought != Currency::CardByte);
    _message->SetText(TextAutoStyler::FormatCost(_product.CurrencyAmount, bought));
  }
  if (bought == Currency::WildByte) Explain(*this, "FtueAddOmniBytes");

  GetObject().GetOrAdd<RaisedCounters>().Raise({priceType, bought});
}

int32_t NotEnoughCurrencyPayload::Shortfall() const {
  const Currency priceType = CurrencyService::ParseCurrency(_product.PriceType);
  const uint32_t onCard = priceType == Currency::CardByte ? _currencyInfo.CurrentCardBytes : 0;
  return GetService<PurchaseService>()->Shortfall(
      priceType, _product.Price - std::min(onCard, _product.Price));
}

void NotEnoughCurrencyPayload::OnClickBuy() {
  if (!_product.IsValid()) return;
  if (_payloadState == State::CantAfford) {
    GetService<PurchaseService>()->ShowDivudaExchange(
        {CurrencyService::ParseCurrency(_product.PriceType), Shortfall()});
  } else if (_payloadState == State::CanAfford) {
    _isBuying = true;
    SetState(State::AwaitingServer);
    GetService<CurrencyExchangeService>()
        ->PurchaseCalculatedProduct(_product, _currencyInfo)
        .Then(*this, [this](const auto& reply) {
          // Nothing lacks any more.
          if (reply.How == Ending::Unheard) Close();
        });
  }
}

void NotEnoughCurrencyPayload::OnPurchased(const CurrencyExchangePurchaseCalculatedProduct& event) {
  if (!_isBuying) return;  // another's
  const bool succeeded = event.Result.ResultCode == ResultCode::Success;
  const OnPurchase tell = succeeded ? std::exchange(_onPurchase, {}) : _onPurchase;
  if (tell) tell(event);
  if (!succeeded) {
    _isBuying = false;
    UpdateFromProduct();
  } else {
    _screen->OnceOpen([this] { Leave(); });
  }
}

void NotEnoughCurrencyPayload::OnPurchaseError(const CurrencyExchangePurchaseError&) {
  if (!std::exchange(_isBuying, false)) return;
  UpdateFromProduct();
  CloseWhenCardHasMore();  // the server may have sold them without a word
}

void NotEnoughCurrencyPayload::OnProductError(const CurrencyExchangeGetProductError& error) {
  _hasFailed = true;
  Close();
  if (!error.BodyText.empty()) ShowFailure(*this, error.TitleText, error.BodyText, "OK");
}

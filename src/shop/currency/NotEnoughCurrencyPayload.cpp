/*
 * Asks the player to buy what he is missing of one currency, at a price that the exchange service
 * names. Initialize fixes the balance he has to reach, so it must come before Open. AskPrice drops
 * the old product and requests one for the present shortage, and ShowPrice draws whatever product
 * is held. Changes of balance or card data lead to CountAnew, which closes the screen, asks for a
 * new price or just redraws. While _isBuying is set, Close and CountAnew do nothing; the reply to
 * the purchase then calls one of them.
 */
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
#include "ui/widgets/BusyGroup.h"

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
  Listen(&NotEnoughCurrencyPayload::OnProductError);
  Follow<CurrencyService, CardDatabaseService>(*this, &NotEnoughCurrencyPayload::CountAnew);
  Follow<CurrencyExchangeService>(*this, &NotEnoughCurrencyPayload::ReadPrice);
}

void NotEnoughCurrencyPayload::Initialize(const CurrencyDetails& details, OnPurchase onPurchase,
                                          std::function<void()> onClose) {
  _onPurchase = std::move(onPurchase);
  _onClose = std::move(onClose);
  _lacking = details;
  _card = details.Info.value_or(PurchaseCurrencyInfo());
  // The goal is kept as a balance, so that later gains shrink the shortage: with 150 owned and 350
  // missing it is 500, and once he owns 300, only 200 are asked for.
  _needed = Balance() + details.Amount;
  if (details.Type == Currency::CardByte)
    DataSubjectExtensions::ParseCardDataToSubjectByCardId(*this, int32_t(_card.CardId), *this);
  // Without a connection the question fails within this call, and that must be heard.
  GetObject().SetActive(true);
  AskPrice();
  if (details.IsCurrent) Run(CloseWhenOutdated());
}

Task NotEnoughCurrencyPayload::CloseWhenOutdated() {
  // Waits out a running purchase too, because Close would be turned away by _isBuying and nothing
  // would call it again from here.
  co_await Until([this] { return !_lacking.IsCurrent() && !_isBuying; });
  _screen->OnceOpen([this] { Close(); });
}

int64_t NotEnoughCurrencyPayload::Balance() const {
  // Counted as 0, both in _needed and later, so the shortage stays as it was given and a gain on
  // the card is what can end it.
  if (!CurrencyService::HasBalance(_lacking.Type)) return 0;
  return std::max(GetService<CurrencyService>()->GetCurrencyBalance(_lacking.Type), 0);
}

void NotEnoughCurrencyPayload::CountAnew() {
  if (_isBuying || _screen->IsClosing()) return;
  const int64_t missing = _needed - Balance();
  const uint32_t onCard = GetService<CardDatabaseService>()->GetPlayerCardData(_card.CardId).Bytes;
  // More bytes on the card than when the offer was made end it as well, even if the balance hasn't
  // moved.
  if (missing <= 0 || onCard > _card.CurrentCardBytes)
    return _screen->OnceOpen([this] { Close(); });
  // The product still fits the same shortage, so no new request is needed. The redraw matters
  // after a failed purchase: it turns the button on again.
  if (missing == _lacking.Amount) return ShowPrice();
  _lacking.Amount = uint32_t(missing);
  AskPrice();
}

void NotEnoughCurrencyPayload::AskPrice() {
  const Currency type = _lacking.Type;
  const uint32_t amount = _lacking.Amount;
  if (type == Currency::CardByte) {
    _title->SetText("Not enough Bytes");
    _body->Say("Add {0} {1} to this card?", {amount, IconAndName(Currency::WildByte)});
    Set(CurrencyDataElement(Currency::CardByte, int32_t(amount), int32_t(_card.CardId)));
  } else {
    _title->Say("Not enough {0}", {IconAndName(type)});
    _body->Say("Buy missing {0}?", {IconAndName(type)});
  }
  // The old product was priced for another amount. It is dropped before the request, since
  // OnClickBuy would still sell it while the new price is on its way.
  _product = {};
  ShowPrice();
  ReadPrice();
}

void NotEnoughCurrencyPayload::ReadPrice() {
  const Currency type = _lacking.Type;
  const uint32_t amount = _lacking.Amount;
  const char* exchangeId = ExchangeFor(type);
  if (!exchangeId) return LogInfo("Currency type {} not supported.", EnumName(type));
  GetService<CurrencyExchangeService>()
      ->RequestCalculatedProduct(exchangeId, amount)
      .Then(*this, [this, amount](const auto& reply) {
        // The shortage may have changed since the request. If 350 were asked for and only 200 are
        // missing now, the reply for 350 must not become the offer.
        if (!reply || amount != _lacking.Amount) return;
        _product = reply.Answer.Product;
        ShowPrice();
      });
}

void NotEnoughCurrencyPayload::Open() {
  _screen->Open();
  CountAnew();  // while it was loading
}

void NotEnoughCurrencyPayload::Close() {
  if (_isBuying) return;
  _screen->Close([this] {
    if (_onClose) _onClose();
    GetObject().Destroy();
  });
}

void NotEnoughCurrencyPayload::ShowPrice() {
  const Currency priceType = CurrencyService::ParseCurrency(_product.PriceType);
  const bool hasPrice = priceType != Currency::Unknown && !_isBuying;
  _buttonBuy->SetInteractable(hasPrice);
  _buttonBuyText->SetEnabled(hasPrice);
  // The busy sign stands for an answer that is still to come, be it a price or a purchase. A
  // currency that has no exchange gets none, so its button just stays off.
  _busy->SetActive(!hasPrice && ExchangeFor(_lacking.Type));
  if (!hasPrice) return;
  const bool canAfford = Shortfall() == 0;
  _buttonBuyText->SetFontMaterial(canAfford ? _canAffordMaterial : _cantAffordMaterial);
  _buttonBuyText->SetColor(canAfford ? _canAffordColor : _cantAffordColor);
  _buttonBuyText->SetText(TextAutoStyler::FormatCost(_product.Price, priceType));
  _buttonBuy->Get<BusyGroup>()->SetPrice(_product.Price, priceType);

  const Currency bought = CurrencyService::ParseCurrency(_product.CurrencyType);
  _cardByteUI->SetActive(bought == Currency::CardByte);
  _messageTextHolder->SetActive(bought != Currency::CardByte);
  _message->SetText(TextAutoStyler::FormatCost(_product.CurrencyAmount, bought));
  if (bought == Currency::WildByte) Explain(*this, "FtueAddOmniBytes");
  GetObject().GetOrAdd<RaisedCounters>().Raise({priceType, bought});
}

int32_t NotEnoughCurrencyPayload::Shortfall() const {
  return GetService<PurchaseService>()->Shortfall(
      CurrencyService::ParseCurrency(_product.PriceType), _product.Price);
}

void NotEnoughCurrencyPayload::OnClickBuy() {
  if (!_product.IsValid() || _isBuying) return;
  if (const int32_t lacking = Shortfall(); lacking > 0) {
    // What goes to the exchange is the currency of the price and how much of that he lacks, not
    // the currency that this screen was opened for.
    return GetService<PurchaseService>()->ShowDivudaExchange(
        {CurrencyService::ParseCurrency(_product.PriceType), lacking});
  }
  // Set before ShowPrice, which then blocks the button. It also keeps CountAnew from closing the
  // screen when the purchase itself changes the balance, before the reply has been handled.
  _isBuying = true;
  ShowPrice();
  const bool isForCard = _lacking.Type == Currency::CardByte;
  GetService<CurrencyExchangeService>()
      ->PurchaseCalculatedProduct(_product, isForCard ? std::optional(_card) : std::nullopt)
      .Then(*this, [this](const auto& reply) {
        // Must be cleared first, or the Close or CountAnew below would return without doing
        // anything.
        _isBuying = false;
        if (reply && _onPurchase) _onPurchase(reply.Answer.Result);
        reply.IsDone() ? Close() : CountAnew();
      });
}

void NotEnoughCurrencyPayload::OnProductError(const CurrencyExchangeGetProductError& error) {
  _screen->OnceOpen([this] { Close(); });
  if (!error.BodyText.empty()) ShowFailure(*this, error.TitleText, error.BodyText, "OK");
}

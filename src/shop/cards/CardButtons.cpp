/*
 * Runs two buy buttons off the purchase state that their subject carries. A tap is taken in the
 * Purchasable state alone, moves the state to AwaitingServer before the request goes out, and the
 * reply turns it into Owned or back into Purchasable. Each change is published on the subject
 * again, and `UpdateState` draws the button from what it finds there. Both also listen for balance
 * changes, since those decide whether the price looks affordable. They differ when money is
 * missing: after a top-up the first waits for another tap, while the second can go on to buy by
 * itself.
 */
#include "shop/cards/CardButtons.h"

#include "core/ListenToAny.h"
#include "core/audio/AudioManagerService.h"
#include "core/scenes/ScreenManager.h"
#include "data/cards/CardDatabaseService.h"
#include "data/currency/CurrencyService.h"
#include "data/shop/PurchaseService.h"
#include "data/shop/ShopDatabaseService.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Control.h"
#include "shop/currency/NotEnoughCurrencyPayload.h"
#include "ui/kit/controls/Stylers.h"
#include "ui/text/TextAutoStyler.h"
#include "ui/widgets/BusyGroup.h"

REGISTER_COMPONENT(PurchaseCardButtonV2);
REGISTER_COMPONENT(ActivateCardButton);

namespace {
constexpr const char* kBuySound = "Unlock Click";

// A negative cost is raised to 0 before the cast; otherwise -1 would wrap to 4294967295 and nobody
// could pay it.
uint32_t CostOf(const PurchaseParams& price) {
  return uint32_t(std::max(price.Cost(), 0));
}

bool CanPay(const Component& button, const PurchaseParams& price) {
  return button.GetService<PurchaseService>()->CanAffordPurchase(price.CurrencyType, CostOf(price));
}

NotEnoughCurrencyPayload::CurrencyDetails MissingFor(const Component& button,
                                                     const PurchaseParams& price) {
  const auto* purchases = button.GetService<PurchaseService>();
  // The amount is what the player lacks at the time of the call, not the full price. `IsCurrent`
  // holds a reference to the button, so the payload can ask later whether the button is still
  // there.
  return {.Type = price.CurrencyType,
          .Amount = uint32_t(purchases->Shortfall(price.CurrencyType, CostOf(price))),
          .IsCurrent = [offer = Ref(button)] { return bool(offer); }};
}

void ShowWaiting(Image& sun, Text& price, bool isWaiting) {
  price.SetEnabled(!isWaiting);
  sun.GetObject().SetActive(isWaiting);
  // Stopped in both cases: it ends the spin when the wait is over, and keeps a repeated call
  // during the wait from stacking a second spin on the first. The rotation is then reset so that
  // the full turn starts upright and each loop joins the next without a jump.
  StopTweens(sun);
  if (!isWaiting) return;
  sun.GetRect().SetRotation({});
  SpinTo(sun, -360, 1).Ease(Ease::Linear).Loops(Forever).Id(sun);
}
}  // namespace

void PurchaseCardButtonV2::ObserverAwake() {
  ListenToAny<PlayerBalanceUpdated>(*this, &PurchaseCardButtonV2::UpdateState);
}

void PurchaseCardButtonV2::UpdateState() {
  if (!TypedData()) return;
  const PurchaseParams& price = TypedData()->PurchaseParams();
  ShowWaiting(*_loadingIndicator, *_buttonText, price.State == PurchaseState::AwaitingServer);
  _button->GetObject().SetActive(price.State != PurchaseState::Owned);
  if (price.State == PurchaseState::Owned) return;

  const bool affordable = CanPay(*this, price);
  // Depends on the state and not on the balance. A player with too little must still be able to
  // tap, since the tap is what leads him to more currency.
  _button->SetInteractable(price.State == PurchaseState::Purchasable);
  _buttonText->SetFontMaterial(affordable ? _purchasableMaterial : _cantAffordMaterial);
  _buttonText->SetColor(affordable ? _purchasableColor : _cantAffordColor);
  _buttonText->SetText(TextAutoStyler::FormatCost(CostOf(price), price.CurrencyType, "FREE"));
}

void PurchaseCardButtonV2::OnClick() {
  if (!TypedData() || TypedData()->PurchaseParams().State != PurchaseState::Purchasable) return;
  const auto cardId = uint32_t(TypedData()->PurchaseParams().PurchaseId);
  // The same button serves two purchases: a card the player has activated gets its next level, one
  // he hasn't is bought itself.
  if (GetService<CardDatabaseService>()->GetPlayerCardData(cardId).Activated) return LevelUpCard();
  PurchaseCard();
}

void PurchaseCardButtonV2::LevelUpCard() {
  if (!BeginPurchase()) return;
  GetService<ShopDatabaseService>()
      ->PurchaseCardLevel(*TypedData()->Product())
      .Then(*this, [this](const auto& reply) { EndPurchase(reply.IsDone()); });
}

void PurchaseCardButtonV2::PurchaseCard() {
  if (!BeginPurchase()) return;
  const PurchaseParams price = TypedData()->PurchaseParams();
  GetService<CardDatabaseService>()
      ->PurchaseCard(uint32_t(price.PurchaseId), price.CurrencyType)
      .Then(*this, [this](const auto& reply) { EndPurchase(reply.IsDone()); });
}

bool PurchaseCardButtonV2::BeginPurchase() {
  if (!CanPay(*this, TypedData()->PurchaseParams())) {
    OfferMissingCurrency();
    return false;
  }
  // Set before the caller sends its request, so a second tap is turned away by the state check in
  // `OnClick`.
  SetState(PurchaseState::AwaitingServer);
  GetService<AudioManagerService>()->PlaySfxUI(kBuySound);
  return true;
}

void PurchaseCardButtonV2::OfferMissingCurrency() {
  const PurchaseParams& price = TypedData()->PurchaseParams();
  if (price.CurrencyType == Currency::Premium) {
    GetService<PurchaseService>()->ShowDefaultNotEnoughPopUp(Currency::Premium, price.Cost());
  } else if (price.CurrencyType == Currency::Tavo) {
    // The payload may outlive this button, so the callback checks its reference first. It just
    // makes the offer tappable again; the player has to tap once more to buy.
    const auto refresh = [self = Ref(this)] {
      if (self) self->Refresh();
    };
    GetService<ScreenManager>()->Get<NotEnoughCurrencyPayload>(
        [missing = MissingFor(*this, price), refresh](NotEnoughCurrencyPayload& payload) {
          payload.Initialize(missing, {}, refresh);
          payload.Open();
        });
  }
}

void PurchaseCardButtonV2::EndPurchase(bool isBought) {
  // A reply counts only while the offer still waits. If `Refresh` or new data has changed the
  // state in the meantime, the late reply must not mark that offer as owned.
  if (TypedData()->PurchaseParams().State != PurchaseState::AwaitingServer) return;
  SetState(isBought ? PurchaseState::Owned : PurchaseState::Purchasable);
}

void PurchaseCardButtonV2::Refresh() {
  if (!TypedData() || TypedData()->PurchaseParams().State == PurchaseState::Owned) return;
  SetState(PurchaseState::Purchasable);
}

// Publishes the price on its own as well as the whole product, so observers of either element see
// the new state.
void PurchaseCardButtonV2::SetState(PurchaseState state) {
  TypedData()->SetPurchaseState(state);
  GetDataSubject()->Set(ProductPriceDataElement(TypedData()->PurchaseParams()));
  GetDataSubject()->Set(*TypedData(), _dataTag);
}

void ActivateCardButton::ObserverAwake() {
  ListenToAny<PlayerBalanceUpdated>(*this, &ActivateCardButton::UpdateState);
}

void ActivateCardButton::UpdateState() {
  if (!TypedData()) return;
  const PurchaseParams& price = TypedData()->PurchaseParams();
  // Remembered once, before the first recolouring below. Read again later, it could be the colour
  // for a price he can't afford, and the true one would be lost.
  if (!_originalColor) _originalColor = _priceText->GetColor();
  ShowWaiting(*_loadingIndicator, *_priceText, price.State == PurchaseState::AwaitingServer);
  if (price.State == PurchaseState::Owned) return GetObject().Discard();
  // While the server is asked, the styles and the price stay as they were last set; just the sun
  // has taken the place of the text.
  if (price.State == PurchaseState::AwaitingServer) return;

  const bool isForSale = price.State == PurchaseState::Purchasable;
  const char* style = isForSale ? "Interactable" : "NotInteractable";
  if (auto* styler = Get<ButtonStyler>()) styler->SetStyleByName(style);
  if (auto* styler = Get<TagStyler>()) styler->SetStyleByName(style);
  Get<Button>()->SetInteractable(isForSale);

  _priceText->SetText(TextAutoStyler::FormatCostWithSuffix(CostOf(price), price.CurrencyType,
                                                           isForSale ? "" : "Disabled", "FREE"));
  if (!isForSale) return;
  const bool affordable = CanPay(*this, price);
  _priceText->SetColor(affordable ? *_originalColor : _cantAffordColor);
  _priceText->SetFontMaterial(affordable ? "" : _cantAffordMaterial);
  Get<BusyGroup>()->SetPrice(CostOf(price), price.CurrencyType);
}

void ActivateCardButton::OnClick() {
  if (TypedData() && TypedData()->PurchaseParams().State == PurchaseState::Purchasable) {
    PurchaseCard();
  }
}

void ActivateCardButton::PurchaseCard() {
  const PurchaseParams& price = TypedData()->PurchaseParams();
  if (CanPay(*this, price)) return FinishPurchase();
  if (price.CurrencyType == Currency::Premium) {
    return GetService<PurchaseService>()->ShowDivudaExchange({Currency::Premium, price.Cost()});
  }
  if (price.CurrencyType == Currency::Token) {
    // The server names no price for a few missing tokens: they are only on the exchange's shelf.
    return GetService<PurchaseService>()->ShowDefaultNotEnoughPopUp(Currency::Token, price.Cost());
  }
  // Unlike a mere refresh, this goes straight on with the purchase once the missing currency has
  // been bought, provided the button still exists.
  const auto onPurchase = [self = Ref(this)](const PurchaseResult&) {
    if (self) self->FinishPurchase();
  };
  GetService<ScreenManager>()->Get<NotEnoughCurrencyPayload>(
      [missing = MissingFor(*this, price), price, onPurchase](NotEnoughCurrencyPayload& payload) {
        payload.Initialize(missing, onPurchase);
        payload.Set(ProductPriceDataElement(price));
        payload.Open();
      });
}

// Expects that payment has been settled, by `CanPay` or by the top-up. On success the Owned state
// leads `UpdateState` to discard the button; on failure Purchasable brings the price back for
// another try.
void ActivateCardButton::FinishPurchase() {
  const auto publish = [this](PurchaseState state) {
    TypedData()->SetPurchaseState(state);
    GetDataSubject()->Set(*TypedData(), _dataTag);
  };
  publish(PurchaseState::AwaitingServer);
  GetService<AudioManagerService>()->PlaySfxUI(kBuySound);
  const PurchaseParams price = TypedData()->PurchaseParams();
  GetService<CardDatabaseService>()
      ->PurchaseCard(uint32_t(price.PurchaseId), price.CurrencyType)
      .Then(*this, [publish](const auto& reply) {
        publish(reply.IsDone() ? PurchaseState::Owned : PurchaseState::Purchasable);
      });
}

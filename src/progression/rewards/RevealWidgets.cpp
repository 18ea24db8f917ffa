/*
 * Plays the unwrapping of single prizes: currency, bytes for a card, and bytes that turn into
 * omnibytes. Reveal triggers the animation and sets the animating flag; steps called from outside
 * then move the amounts between subjects and clear the flag. The base Reveal waits for that, while
 * the card tile's ends at once. A card id of 0 marks a tile without a card, and the byte tiles
 * check for it before they touch card data.
 */
#include "progression/rewards/RevealWidgets.h"

#include "cards/card/CardDataSubject.h"
#include "cards/card/CardSubjectData.h"
#include "cards/card/CardTouchController.h"
#include "core/GameEventDispatcher.h"
#include "core/audio/AudioManagerService.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cards/CardEvents.h"
#include "data/currency/CurrencyService.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "protocol/shop/CurrencyWidgets.h"
#include "ui/binding/CardElements.h"
#include "ui/binding/PriceElements.h"
#include "ui/binding/ValueElements.h"

REGISTER_COMPONENT(CurrencyRevealWidget);
REGISTER_COMPONENT(CardByteRevealWidget);
REGISTER_COMPONENT(WildByteRevealWidget);

namespace {
/// So fast that an animation is over within a frame, with all its calls.
constexpr float kSkipSpeed = 10000;
}  // namespace

DataSubject& RevealWidget::Subject() const {
  return *_subject;
}

void RevealWidget::StartReveal() {
  GetObject().SetActive(true);
  _anim->Trigger("Reveal");
  _isAnimating = true;
  PlaySound("Vending Machine/Vending Machine Item Landing");
}

Task RevealWidget::Reveal() {
  StartReveal();
  // A tile whose subject holds a currency also announces it, so that the amount can fly to its
  // counter.
  if (const auto prize = _subject->Get<CurrencyDataElement>()) {
    DispatchEvent(FlyCurrencyToBank{
        .AmountGained = prize->Amount(), .CurrencyType = prize->Type(), .Context = this});
  }
  // OnReveal or OnRevealComplete of the derived tile clears the flag; without that call this task
  // does not end.
  co_await Until([this] { return !_isAnimating; });
}

void RevealWidget::OnOpen() {
  PlaySound("Vending Machine/Vending Machine Chip Bag Rip - Level 1");
}

// The animation is rushed, not cut off, so that its calls still come and clear the flag. The speed
// is not put back here, so later animations of this tile run as fast.
void RevealWidget::Skip() {
  _anim->SetSpeed(kSkipSpeed);
  CompleteTweens(GetObject());
}

void RevealWidget::PlaySound(const char* name) const {
  GetService<AudioManagerService>()->PlaySfxUI(name);
}

void CardByteRevealWidget::Created() {
  Listen(&CardByteRevealWidget::OnCardPurchased);
  Listen(&CardByteRevealWidget::OnCardLeveled);
}

void CardByteRevealWidget::Initialize(uint32_t cardId, int32_t amount,
                                      const PlayerCardData& playerCard, bool simulateTotal) {
  // An unknown card leaves a fresh tile with id 0, which the later steps take as having no card.
  if (!GetService<CardDatabaseService>()->TryGetRecord(cardId)) return;
  _cardId = cardId;
  _amount = amount;
  _simulateTotal = simulateTotal;
  _byteSubject->Set(CurrencyDataElement(Currency::CardByte, amount, int32_t(cardId)));
  _byteSubject->Set(IntDataElement(0), "Amount");
  _byteSubject->GetObject().SetActive(true);
  // Needs the id stored above, since Refresh ignores cards other than the tile's own.
  Refresh(cardId);
  ShowPlayerCard(playerCard);
  _cardDataSubject->GetObject().SetActive(true);
}

void CardByteRevealWidget::ShowPlayerCard(const PlayerCardData& playerCard) {
  _playerCard = playerCard;
  _cardDataSubject->Set(
      PlayerCardDataElement(playerCard, GetService<CurrencyService>()->WildByteBalance(), false));
}

void CardByteRevealWidget::ShowTotal() {
  if (_cardId == 0) return;
  PlayerCardData card = GetService<CardDatabaseService>()->GetPlayerCardData(_cardId);
  // The service already counts these bytes, but OnReveal has yet to add them. With 50 in the
  // service and 20 in the bag the card shows 30, and 50 after the reveal. The minimum keeps the
  // unsigned count from wrapping below 0 when fewer bytes are left than were won.
  if (_simulateTotal) card.Bytes -= std::min(card.Bytes, uint32_t(_amount));
  ShowPlayerCard(card);
}

void CardByteRevealWidget::OnCardPurchased(const CardPurchased& event) {
  Refresh(event.CardId);
}

void CardByteRevealWidget::OnCardLeveled(const CardLeveled& event) {
  Refresh(event.CardId);
}

void CardByteRevealWidget::Refresh(uint32_t cardId) {
  if (cardId != _cardId) return;
  DataSubjectExtensions::ParseCardDataToSubjectByCardId(*_cardDataSubject, int32_t(cardId), *this);
}

// Neither waits nor announces a currency, as these bytes go to a card. IsAnimating stays true
// until OnReveal.
Task CardByteRevealWidget::Reveal() {
  StartReveal();
  co_return;
}

void CardByteRevealWidget::OnPrepare() {
  _byteSubject->Set(IntDataElement(_amount), "Amount");
}

void CardByteRevealWidget::OnReveal() {
  PlaySound("Vending Machine/Chip Bag Data Flow");
  // Cleared before the check for a card, so that a tile without one finishes too.
  _isAnimating = false;
  if (_cardId == 0) return;
  // The exchange lets the bytes be added once, even if this step is called again. From here on
  // ShowTotal shows the service's count as it is.
  if (std::exchange(_simulateTotal, false)) {
    PlayerCardData richer = _playerCard;
    richer.Bytes += _amount;
    ShowPlayerCard(richer);
  }
  // The number changes places: OnPrepare put it on the bag, and now the card has it and the bag is
  // at 0.
  _cardDataSubject->Set(IntDataElement(_amount), "Amount");
  _byteSubject->Set(IntDataElement(0), "Amount");
}

void CardByteRevealWidget::OnRevealComplete() {
  _anim->Trigger("Summary");
}

void CardByteRevealWidget::OnMoveToSummary() {
  // Details can be opened when there is a card and its template has a touch controller.
  auto* touch = _cardId == 0 ? nullptr : _cardDataSubject->GetObject().Get<CardTouchController>();
  if (touch) touch->SetupDetailsViewable(*_cardDataSubject);
}

void WildByteRevealWidget::Initialize(uint32_t cardId, int32_t amount) {
  if (!GetService<CardDatabaseService>()->TryGetRecord(cardId)) return;
  _cardId = cardId;
  _bytesAmount = amount;
  _cardByteSubject->Set(CurrencyDataElement(Currency::CardByte, amount, int32_t(cardId)));
  _currencyDataSubject->Set(CurrencyDataElement(Currency::WildByte, amount, 0));
  _cardByteSubject->GetObject().SetActive(true);
  _currencyDataSubject->GetObject().SetActive(true);
}

void WildByteRevealWidget::OnReveal() {
  PlaySound("Vending Machine/Chip Bag Data Pour");
  _isAnimating = false;
  if (_cardId == 0) return;
  // The bag of card bytes is emptied as the omnibytes get the amount.
  _cardByteSubject->Set(CurrencyDataElement(Currency::CardByte, 0, int32_t(_cardId)));
  _currencyDataSubject->Set(IntDataElement(_bytesAmount), "Amount");
}

void WildByteRevealWidget::OnMoveToSummary() {
  _anim->Trigger("Summary");
}

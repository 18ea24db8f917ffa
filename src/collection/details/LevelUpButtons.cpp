/*
 * Drives the buttons that take a card to its next level, from the card's details to the paying
 * dialogs. LevelUpStateOf compares the card's bytes and the wild bytes with the next level's
 * record, and the details button uses the result for its look and its action. What is missing is
 * offered through OfferWhatLacks, whose callback continues the purchase only while the button
 * exists. The card buttons read their numbers from the observed element each time, so an update of
 * that element is enough to refresh them.
 */
#include "collection/details/LevelUpButtons.h"

#include "cards/card/CardSubjectData.h"
#include "collection/details/CardLevelUpScreens.h"
#include "core/ListenToAny.h"
#include "core/audio/AudioManagerService.h"
#include "core/scenes/ScreenManager.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cards/CardEvents.h"
#include "data/currency/CurrencyExchangeService.h"
#include "data/currency/CurrencyService.h"
#include "data/shop/PurchaseService.h"
#include "data/shop/ShopDatabaseService.h"
#include "engine/device/Texts.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Control.h"
#include "shop/currency/NotEnoughCurrencyPayload.h"
#include "shop/currency/Prices.h"
#include "ui/binding/ValueElements.h"
#include "ui/kit/controls/Stylers.h"
#include "ui/widgets/BusyGroup.h"

REGISTER_COMPONENT(LevelUpButton);
REGISTER_COMPONENT(LevelUpConfirmButton);
REGISTER_COMPONENT(LevelUpShopConfirmButton);
REGISTER_COMPONENT(LevelUpBuyBytesButton);
REGISTER_COMPONENT(CardLevelUpBuyBytes);

namespace {
uint32_t BytesLacking(const PlayerCardData& card, const CardLevelData& next) {
  // The minimum keeps the unsigned subtraction from wrapping: of 50 required, 30 held leaves 20,
  // and 70 held leaves 0.
  return next.BytesRequired - std::min(card.Bytes, next.BytesRequired);
}

std::string WithJuiceIcon(uint32_t amount) {
  return fmt::format(R"(<sprite name="JuiceIcon">{})", amount);
}

/// `onPurchase` isn't called once the button is gone.
void OfferWhatLacks(DataObserver<PlayerCardDataElement>& button,
                    const NotEnoughCurrencyPayload::CurrencyDetails& lack,
                    std::function<void(const PurchaseResult&)> onPurchase = {}) {
  // This guard is what lets callers capture a plain `this` in `onPurchase`.
  const auto goOn = [alive = Ref<Component>(button), onPurchase](const PurchaseResult& result) {
    if (alive && onPurchase) onPurchase(result);
  };
  button.GetService<ScreenManager>()->Get<NotEnoughCurrencyPayload>(
      [lack, goOn, card = *button.TypedData()](NotEnoughCurrencyPayload& payload) {
        payload.Initialize(lack, goOn);
        payload.Set(card);
        payload.Open();
      });
}
}  // namespace

LevelUpState LevelUpStateOf(const PlayerCardData& card, int32_t wildBytes,
                            const CardLevelData& next) {
  // Both special cases come first, so bytes are compared only when the player has the card and a
  // next level exists.
  if (card.Level == 0) return LevelUpState::Locked;
  if (next.Level == 0) return LevelUpState::MaxLevel;
  // Signed and wide, so that a negative wild balance compares as less, not as a huge unsigned
  // number. With 20 lacking, 20 wild bytes are enough and 19 are not.
  const int64_t lacking = BytesLacking(card, next);
  if (lacking == 0) return LevelUpState::HasEnoughCardBytes;
  return wildBytes >= lacking ? LevelUpState::HasEnoughWildBytes : LevelUpState::NotEnoughBytes;
}

const CardLevelData& NextLevelObserver::NextLevel() const {
  return GetService<CardDatabaseService>()->GetCardLevel(Card().Level + 1);
}

uint32_t NextLevelObserver::MissingBytes() const {
  return BytesLacking(Card(), NextLevel());
}

void NextLevelObserver::LevelUp(BusyGroup& buttons) {
  GetService<AudioManagerService>()->PlaySfxUI("Unlock Click");
  // Nothing is checked here; a caller that cares whether the player can pay must find out first.
  buttons.While(GetService<CardDatabaseService>()->LevelUpCard(Card().CardId));
}

void LevelUpButton::UpdateState() {
  // Comes first: the text, the particles and OnClick all go by this state.
  _state = LevelUpStateOf(Card(), TypedData()->WildByteBalance(), NextLevel());
  _button->SetInteractable(_state != LevelUpState::MaxLevel && _state != LevelUpState::Locked);
  SetButtonText();
  _particles->SetActive(_state == LevelUpState::HasEnoughCardBytes);
  // Last, because it acts on the new state. Once there are enough card bytes, opening the
  // confirmation clears the flag and ends the repetition.
  if (_proceedWhenEnoughBytes) OnClick();
}

void LevelUpButton::SetButtonText() {
  using enum LevelUpState;
  if (_state == HasEnoughWildBytes || _state == NotEnoughBytes) {
    // The number is what the card lacks, not what the player would still have to buy after using
    // his wild bytes.
    _buttonText->Say("Add {0}<sprite name=OmnibyteIcon>", {MissingBytes()});
    _buttonStyler->SetStyleByName("AddBytes");
  } else {
    _buttonText->SetText(_state == MaxLevel ? "MAX" : "Level Up");
    _buttonStyler->SetStyleByName(_state == HasEnoughCardBytes ? "LevelUp" : "Disabled");
  }
  if (_state != NotEnoughBytes) return;
  _buttonText->SetColor(_tooDearColor);
  _buttonText->SetFontMaterial(_tooDearMaterial);
}

void LevelUpButton::OnClick() {
  // MaxLevel and Locked match none of these, which matters because UpdateState can call this
  // without a press.
  if (_state == LevelUpState::HasEnoughCardBytes) OpenConfirmScreen();
  if (_state == LevelUpState::HasEnoughWildBytes) PurchaseCardBytes();
  if (_state == LevelUpState::NotEnoughBytes) PurchaseWildBytesAndSpend();
}

void LevelUpButton::OpenConfirmScreen() {
  _proceedWhenEnoughBytes = false;
  GetService<ScreenManager>()->Get<CardLevelUpConfirmation>(
      [card = *TypedData()](CardLevelUpConfirmation& screen) {
        // The card goes on the subject before activation, since the confirmation reads it from
        // there as it is created.
        screen.dataSubject().Set(card);
        screen.GetObject().SetActive(true);
      });
}

void LevelUpButton::PurchaseCardBytes() {
  // No callback is passed. If the button is to proceed by itself, it does so when the card's next
  // update reaches UpdateState.
  OfferWhatLacks(*this, {Currency::CardByte, MissingBytes(),
                         PurchaseCurrencyInfo{Card().CardId, Card().Bytes}});
}

void LevelUpButton::PurchaseWildBytesAndSpend() {
  const auto has = uint32_t(std::max(TypedData()->WildByteBalance(), 0));
  OfferWhatLacks(
      *this,
      {Currency::WildByte, MissingBytes() - has, PurchaseCurrencyInfo{Card().CardId, Card().Bytes}},
      [this](const PurchaseResult& result) { SpendWildBytesAndProceed(result); });
}

void LevelUpButton::SpendWildBytesAndProceed(const PurchaseResult& result) {
  // Spends no more than the card still lacks: with 20 missing, a balance of 25 spends 20 and a
  // balance of 8 spends 8. If either is 0, there is nothing to exchange.
  const uint32_t amount = std::min(uint32_t(std::max(result.CurrencyBalance, 0)), MissingBytes());
  if (amount == 0) return;
  GetService<CurrencyExchangeService>()->GetAndPurchaseCalculatedProduct(
      ExchangeId::OmniToBytes, amount, {Card().CardId, Card().Bytes});
}

void LevelUpConfirmButton::ObserverOnEnable() {
  Follow<CardDatabaseService>(*this, &LevelUpConfirmButton::UpdateState);
  // The balance can change while the card does not, and the price must then change its look.
  ListenToAny<PlayerBalanceUpdated>(*this, &LevelUpConfirmButton::UpdateState);
}

void LevelUpConfirmButton::UpdateState() {
  // The two subscriptions can call this while no card is set.
  if (!TypedData()) return;
  const uint32_t cost = NextLevel().JuiceRequired;
  // Remembered once, before the first change of colour; read later, it could be the too-dear
  // colour.
  if (!_originalTextColor) _originalTextColor = _juiceRequiredText->GetColor();
  const bool canPay = TypedData()->TutorialSimulation() ||
                      GetService<PurchaseService>()->CanAffordPurchase(Currency::Tavo, cost);
  _juiceRequiredText->SetColor(canPay ? *_originalTextColor : _tooDearColor);
  _juiceRequiredText->SetFontMaterial(canPay ? "" : _tooDearMaterial);
  _juiceRequiredText->SetText(WithJuiceIcon(cost));
  _buttons->SetPrice(cost, Currency::Tavo);
}

void LevelUpConfirmButton::OnClick() {
  // A simulated level-up returns before any price check, so it neither pays nor offers currency.
  if (TypedData()->TutorialSimulation())
    return GetService<CardDatabaseService>()->SimulateCardLevelUp(Card().CardId, Card().Level + 1);
  const uint32_t cost = NextLevel().JuiceRequired;
  const int32_t lacking = GetService<PurchaseService>()->Shortfall(Currency::Tavo, cost);
  if (lacking <= 0) return LevelUp(*_buttons);
  // Holds the price from the press. It fails once the button has gone or the next level costs
  // something else, for instance because the card has levelled up meanwhile.
  const auto isCurrent = [button = Ref(this), cost] {
    return button && button->NextLevel().JuiceRequired == cost;
  };
  OfferWhatLacks(*this,
                 {.Type = Currency::Tavo, .Amount = uint32_t(lacking), .IsCurrent = isCurrent},
                 [this, isCurrent](const PurchaseResult&) {
                   // Asked again after the purchase, so the player never pays a price other than
                   // the one he pressed: pressed at 100, a level that now costs 200 is not bought.
                   if (isCurrent()) LevelUp(*_buttons);
                 });
}

void LevelUpShopConfirmButton::ObserverOnEnable() {
  ListenToAny<PlayerBalanceUpdated>(*this, &LevelUpShopConfirmButton::UpdateState);
}

void LevelUpShopConfirmButton::UpdateState() {
  if (!TypedData()) return;
  const ShopProduct& offer = *TypedData()->Product();
  _price->SetCost(offer.Cost, offer.Currency);
}

void LevelUpShopConfirmButton::OnClick() {
  const CardShopProduct& offer = *TypedData()->Product();
  auto& purchases = *GetService<PurchaseService>();
  // The price is the shop offer's own, not the level record's. After the pop-up nothing here
  // resumes the purchase; the player has to press again.
  if (!purchases.CanAffordPurchase(offer.Currency, offer.Cost))
    return purchases.ShowDefaultNotEnoughPopUp(offer.Currency, int32_t(offer.Cost));
  GetService<AudioManagerService>()->PlaySfxUI("Unlock Click");
  _buttons->While(GetService<ShopDatabaseService>()->PurchaseCardLevel(offer));
}

void LevelUpBuyBytesButton::UpdateState() {
  _bytesRequiredText->SetText(WithJuiceIcon(MissingBytes()));
}

void LevelUpBuyBytesButton::OnClick() {
  LevelUp(*_buttons);
}

void CardLevelUpBuyBytes::Created() {
  ListenToAny<CardLeveled>(*this, &CardLevelUpBuyBytes::Close);
}

void CardLevelUpBuyBytes::ParseData(const PlayerCardDataElement& card) {
  const PlayerCardData& copy = card.PlayerCardData();
  // For a card at level 4 this is the record of level 5; if that requires 50 bytes and the card
  // has 30, the text asks for 20.
  const CardLevelData& next = GetService<CardDatabaseService>()->GetCardLevel(copy.Level + 1);
  Set(card);
  Set(StringDataElement(Texts::Say(R"(Add {0} <sprite name="JuiceIcon"> Wild Bytes to this card?)",
                                   {BytesLacking(copy, next)})),
      "AddBytesText");
}

/*
 * Shows a new card, a professional and a two-state shard from the ids and states given to them.
 * The card's calls have an order: Initialize keeps the id, PrepareRoutine reads the record and
 * shrinks the banner, and PresentRoutine takes the name from the card and lets both appear. The
 * shard notes its state at once, while its pictures change only at the height of the flash.
 */
#include "progression/unlocks/SmallUnlocks.h"

#include "cards/card/CardDataSubject.h"
#include "core/assets/AssetLoaderExtensionMethods.h"
#include "data/cards/CardDatabaseService.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "engine/Log.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

REGISTER_COMPONENT(WidgetNewCard);
REGISTER_COMPONENT(WidgetProCard);
REGISTER_COMPONENT(WidgetShard);

namespace {
constexpr float kNewCardWidthShare = 0.85f;
constexpr Seconds kShardFlash = 0.33;
}  // namespace

void WidgetNewCard::Initialize(int32_t cardId, Mode mode) {
  _cardId = cardId;
  _textName->SetAlpha(0);
  _textPrompt->SetText(
      mode == Mode::Purchased
          ? "New card Purchased!\n<size=50%>Equip it in the Deck Builder!</size>"
          : "New card Discovered!\n<size=50%>Purchase it in the Deck Builder!</size>");
}

Task WidgetNewCard::PrepareRoutine() {
  _rootNewBanner->SetScale(0);
  _card->ParseCardData({.card_db_record = GetService<CardDatabaseService>()->GetRecord(_cardId)});
  if (Object* parent = GetObject().Parent()) {
    // A parent 400 wide gives a width of 340.
    GetRect().SetSize(Axis::Horizontal, kNewCardWidthShare * parent->GetRect().Width());
  }
  co_return;
}

Task WidgetNewCard::PresentRoutine() {
  _textName->SetText(_card->GetCardDbRecord().name);
  FadeTo(*_textName, 1, 0.33);
  ScaleTo(*_rootNewBanner, 1, 0.3).Ease(Ease::OutBounce);
  co_await Pause(3);
}

void WidgetProCard::SetProfessional(int32_t proId) {
  const ProfessionalDbRecord& pro = GetService<ProfessionalDatabaseService>()->GetRecord(proId);
  // A record with id 0 means that none was found; the widget then keeps what it shows.
  if (pro.id == 0) {
    return LogWarning("[PRACTICE OPTIONS] Unable to find professional record with id: {}", proId);
  }
  _proName->SetText(pro.DisplayName);
  AssetLoaderExtensionMethods::ShowWhenLoaded(
      *_proPortrait, AssetLoaderExtensionMethods::GetDeckPortraitAssetKey(pro.Name));
}

void WidgetShard::ShowState() {
  _empty->SetEnabled(!_state);
  _filled->SetEnabled(_state);
}

void WidgetShard::ToggleImmediately(bool state) {
  _state = state;
  ShowState();
  _overlay->SetEnabled(false);
}

Sequence WidgetShard::ToggleWithAnimation(bool state) {
  // Nothing changes, so the caller gets an empty sequence without a flash.
  if (state == _state) return Sequence(this);
  _state = state;
  // Up and down take 0.33 seconds each. The overlay stays enabled at alpha 0 afterwards, whereas
  // ToggleImmediately switches it off.
  return ActivateOverlay().Call(&WidgetShard::ShowState).Append(FadeTo(*_overlay, 0, kShardFlash));
}

Sequence WidgetShard::ActivateOverlay() {
  _overlay->SetEnabled(true);
  return Sequence(this).Append(FadeTo(*_overlay, 1, kShardFlash).From(0.f));
}

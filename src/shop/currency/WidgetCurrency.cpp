/*
 * Shows the balance of whichever currency it is set to, together with the icon and text parts
 * below it that follow the same currency. `Initialize` is the centre: `Enabled` and
 * `SetCurrencyType` both lead there, and it reads the balance, hands the currency to the parts and
 * registers the listeners anew. Later balances come in through `OnPlayerBalanceUpdated`, and
 * `PresentRoutine` plays a change with sound, note and count. A toast is given its numbers through
 * `InitializeFromGameResult` instead.
 */
#include "shop/currency/WidgetCurrency.h"

#include <boost/algorithm/string/replace.hpp>

#include "core/GameEventDispatcher.h"
#include "core/audio/AudioManagerService.h"
#include "data/currency/CurrencyService.h"
#include "engine/Log.h"
#include "engine/reflect/EnumName.h"
#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "net/NetworkedConnection.h"
#include "protocol/match/GameOver.h"
#include "ui/ways/Explain.h"

REGISTER_COMPONENT(WidgetCurrency);
REGISTER_COMPONENT(WidgetCurrencyIcon);
REGISTER_COMPONENT(WidgetCurrencyText);

namespace {
constexpr float kNoteHeight = 17;

const char* SpriteText(Currency currency) {
  switch (currency) {
    case Currency::Premium:
      return "<style=CreditsCost>CREDITS</style>";
    case Currency::Tavo:
      return "<style=SoftCurrencyCost>TAVO JUICE</style>";
    case Currency::Activation:
      return "<style=SoftCurrencyCost>Activation</style>";
    default:
      return "";
  }
}
}  // namespace

void WidgetCurrency::Enabled() {
  if (_currencyType != Currency::Unknown) return Initialize();
  LogWarning("Currency widget has no currency set, will not function until this is set");
}

void WidgetCurrency::Disabled() {
  // Nothing is heard while it is switched off; `Enabled` reads the balance afresh, so no change is
  // missed.
  RemoveListeners();
  CleanUp();
}

void WidgetCurrency::SetCurrencyType(Currency currency) {
  if (currency == _currencyType) return;
  _currencyType = currency;
  Initialize();
}

void WidgetCurrency::Initialize() {
  CleanUp();
  const auto& currencies = *GetService<CurrencyService>();
  // What the player hasn't been shown yet is held back: with a balance of 120 of which 20 are
  // unseen, it starts at 100. `OnPlayerBalanceUpdated` subtracts in the same way, so the two
  // agree.
  InitializeCount(currencies.GetCurrencyBalance(_currencyType) - currencies.Unseen(_currencyType));
  UpdateWidgets();
  // This drops what `FollowTavium` has registered too, since that uses the same context. So it
  // must come before the registrations below, and a counter that changes to another currency stops
  // asking for the old one.
  RemoveListeners();
  Listen(&WidgetCurrency::OnPlayerBalanceUpdated);
  InitializeVisibilityListeners(_currencyType);
  // Only the top bar's: a toast is given its numbers, which an answer would overwrite.
  if (_currencyType == Currency::Activation && _canBeSortedAboveUI) FollowTavium();
}

void WidgetCurrency::FollowTavium() {
  const auto ask = [this] {
    GetService<CurrencyService>()->RefreshBalances({Currency::Activation});
  };
  // It looks at the currency alone, so a lowering asks for the balance just as a raise does.
  const auto askIfMeant = [ask](const auto& event) {
    if (event.CurrencyType == Currency::Activation) ask();
  };
  auto* bus = GetService<GameEventDispatcher>();
  bus->AddListener<FlyCurrencyToBank>(askIfMeant, this);
  bus->AddListener<ToggleCurrencyWidgetAboveUI>(askIfMeant, this);
  // Without a connection the first request is left out; the events above ask later without this
  // check.
  if (GetService<NetworkedConnection>()->IsConnected()) ask();
}

void WidgetCurrency::UpdateWidgets() {
  for (ICurrencyWidget* widget : GetObject().FindAll<ICurrencyWidget>(Search::All)) {
    widget->SetCurrencyType(_currencyType);
  }
}

void WidgetCurrency::InitializeFromGameResult(const PlayerGameResult& result) {
  if (_currencyType == Currency::Token) {
    SetCounts(result.TokenBalancePrev, result.TokenBalanceCurr);
  } else if (_currencyType == Currency::Activation) {
    SetCounts(result.ActivationBalancePrev, result.ActivationBalanceCurr);
  } else {
    LogError("WidgetCurrency.InitializeFromGameResult with unsupported currency type {}",
             EnumName(_currencyType));
    // For a currency that the result isn't read for, the counter keeps the numbers it had.
    SetCounts(_prevCount, _newCount);
  }
}

void WidgetCurrency::OnPlayerBalanceUpdated(const PlayerBalanceUpdated& event) {
  if (event.Currency != _currencyType) return;
  UpdateBalance(event.Balance - GetService<CurrencyService>()->Unseen(_currencyType));
}

void WidgetCurrency::Present(int32_t delta) {
  // With a balance of 150 and a delta of 50 it counts from 100 to 150. The balance itself isn't
  // touched.
  _prevCount = _newCount - delta;
  StartPresentation();
}

Task WidgetCurrency::PresentRoutine() {
  co_await PrepareRoutine();
  Ref<GroupFade> around;
  if (_hideAfterPresent && GetObject().Parent()) {
    // The fade is put on the parent, so whatever surrounds the counter there comes and goes with
    // it.
    around = GetObject().Parent()->GetOrAdd<GroupFade>();
    FadeTo(*around, 1, kFadeTime).From(0.f);
  }
  if (Delta() == 0) co_return;

  if (Delta() > 0) PlayGainSound();
  ShowNote(kNoteHeight);
  co_await Pause(0.5);
  co_await Count(2);
  co_await Pause(1);
  // The fade-out below waits for the explanation, so the counter is still there while it is read.
  if (Delta() > 0) co_await ExplainFirstGain();
  if (around) co_await FadeTo(*around, 0, kFadeTime);
}

// Tokens and credits have a sound of their own; a gain of any other currency is silent.
void WidgetCurrency::PlayGainSound() const {
  auto* audio = GetService<AudioManagerService>();
  if (_currencyType == Currency::Token) {
    audio->PlaySfxUI("Vending Machine/Gain Vending Machine Token");
  } else if (_currencyType == Currency::Premium) {
    audio->PlaySfxUI("Shop/Premium Currency Purchase");
  }
}

Task WidgetCurrency::ExplainFirstGain() {
  if (_currencyType != Currency::Premium && _currencyType != Currency::Activation) co_return;
  // He has gone on to a page without it: the next gain will do.
  if (_canBeSortedAboveUI && !IsSeen()) co_return;
  co_await Explained(*this,
                     _currencyType == Currency::Premium ? "FtueFirstCredits" : "FtueFirstTavium");
}

void WidgetCurrencyIcon::SetCurrencyType(Currency currency) {
  if (currency == _currencyType) return;
  _currencyType = currency;
  _picture.Show(*this, *Get<Image>(), CurrencyService::GetIconFromCurrency(currency));
}

void WidgetCurrencyText::SetCurrencyType(Currency currency) {
  if (currency == _currencyType) return;
  _currencyType = currency;
  // The template is kept apart from what is shown, because the placeholder is gone from the shown
  // text after the first replacement and the next currency needs it again.
  Get<Text>()->SetText(boost::replace_all_copy(_templateText, "{sprite}", SpriteText(currency)));
}

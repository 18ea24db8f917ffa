/*
 * Counters that are bound to one currency, either following the player's balance or counting
 * between two given numbers. The base class does the listening and the presentation, and asks
 * `GetManner` for the currency, timing and sound in which a subclass differs. `WidgetCurrencyTemp`
 * goes furthest from it: it ticks while it counts, and keeps its own record of who has raised it
 * instead of listening to the page.
 */
#include "shop/currency/SingleCurrencyCounters.h"

#include "core/GameEventDispatcher.h"
#include "core/audio/AudioManagerService.h"
#include "data/currency/CurrencyService.h"
#include "engine/reflect/Register.h"
#include "protocol/match/GameOver.h"

REGISTER_COMPONENT(WidgetHardCurrency);
REGISTER_COMPONENT(WidgetTokens);
REGISTER_COMPONENT(WidgetTavos);
REGISTER_COMPONENT(WidgetCurrencyTemp);

namespace {
constexpr float kNoteDepth = -25;
constexpr int32_t kHighestTick = 1000;
}  // namespace

void SingleCurrencyCounter::Created() {
  // Numbers may have been given before this runs, and `_initialized` keeps them from being
  // overwritten with unknown ones.
  if (!_initialized) SetCounts(CurrencyService::kNotKnown, CurrencyService::kNotKnown);
  if (_initializeWithListener) InitializeWithListener();
}

void SingleCurrencyCounter::InitializeWithListener() {
  InitializeFromValue(GetService<CurrencyService>()->GetCurrencyBalance(GetManner().currency));
  // Without this, a second call would leave the balance listener registered twice.
  RemoveListeners();
  Listen(&SingleCurrencyCounter::OnPlayerBalanceUpdated);
  ListenForVisibility();
}

void SingleCurrencyCounter::InitializeFromValues(int32_t previous, int32_t next) {
  SetCounts(previous, next);
  _initialized = true;
}

void SingleCurrencyCounter::OnPlayerBalanceUpdated(const PlayerBalanceUpdated& event) {
  if (event.Currency == GetManner().currency) OnCurrencyChanged(event.Balance);
}

Task SingleCurrencyCounter::PresentRoutine() {
  const Manner manner = GetManner();
  co_await PrepareRoutine();
  // With `presentsNoChange`, a count from 5 to 5 still shows its note and takes its full time.
  if (Delta() == 0 && !manner.presentsNoChange) co_return;

  if (Delta() > 0 && manner.soundsOnGain) {
    GetService<AudioManagerService>()->PlaySfxUI("Shop/Premium Currency Purchase");
  }
  ShowNote(_notificationAnimateDown ? kNoteDepth : manner.noteHeight);
  if (manner.wait > 0) co_await Pause(manner.wait);
  co_await Count(manner.countTime);
  OnCountEnded();
}

void WidgetHardCurrency::InitializeFromGameResult(const PlayerGameResult& result) {
  InitializeFromValues(result.PremiumBalancePrev, result.PremiumBalanceCurr);
}

void WidgetTokens::InitializeFromGameResult(const PlayerGameResult& result) {
  InitializeFromValues(result.TokenBalancePrev, result.TokenBalanceCurr);
}

void WidgetTavos::InitializeFromGameResult(const PlayerGameResult& result) {
  InitializeFromValues(result.TavoBalancePrev, result.TavoBalanceCurr);
}

void WidgetCurrencyTemp::ListenForVisibility() {
  Listen(&WidgetCurrencyTemp::OnRaise);
}

void WidgetCurrencyTemp::OnRaise(const ToggleWidgetAboveUI& event) {
  const bool isMeant = event.Target && *event.Target == typeid(WidgetCurrencyTemp);
  // Raises are taken back by context, so one without a context could not be undone and is ignored.
  if (!isMeant || !_canBeSortedAboveUI || !event.Context) return;
  if (event.IsEnabled) {
    _sortOverrideLens.Add({.Context = event.Context, .State = true});
  } else {
    _sortOverrideLens.RemoveWithContext(*event.Context);
  }
  // Another screen may still hold a raise after this one has gone, so the lens decides and not the
  // event.
  const bool isRaised = _sortOverrideLens.Value().has_value();
  (isRaised ? WidgetVisibilityStatus::Above(nullptr) : WidgetVisibilityStatus()).Sort(GetObject());
}

void WidgetCurrencyTemp::OnCounted(int32_t shown) {
  // On a gain the tick starts from nothing: from 100 to 150, a shown 120 gives 20. A gain of more
  // than 1000 stays at 1000 for the rest of the count.
  const int32_t start = Delta() < 0 ? _newCount : 0;
  GetService<AudioManagerService>()
      ->PlaySfxUI("Shop/Premium Currency Tick Up")
      .SetParameter("Premium currency Tick",
                    float(std::clamp(shown - _prevCount + start, 0, kHighestTick)));
}

void WidgetCurrencyTemp::OnCountEnded() {
  GetService<AudioManagerService>()->PlaySfxUI("Shop/Premium Currency Stop Tick Up");
}

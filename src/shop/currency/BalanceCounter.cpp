/*
 * Keeps a previous and a new balance and moves the shown number from one to the other. A balance
 * enters through ChangeTo, which shifts the pair and then either runs PresentRoutine or shows the
 * number at once. Count drives CountTo through a tween, and ShowNumber is the one place that
 * writes _shown, on which HasArrived relies.
 */
#include "shop/currency/BalanceCounter.h"

#include "core/ServiceLocator.h"
#include "data/currency/CurrencyService.h"
#include "data/shop/PurchaseService.h"
#include "engine/device/Format.h"
#include "engine/device/Texts.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Text.h"

namespace {
/// From this gain on, counting takes a whole second more.
constexpr double kLargeGain = 6000;
}  // namespace

void BalanceCounter::Started() {
  WidgetCurrencyVisibilityController::Started();
  // Each language groups digits in its own way.
  Texts::Changed().Add(this, [this] { ShowNumber(_shown); });
}

void BalanceCounter::OpenShop() {
  GetService<PurchaseService>()->ShowDivudaExchange({});
}

void BalanceCounter::SetCounts(int32_t previous, int32_t next) {
  _prevCount = previous;
  _newCount = next;
  ShowNumber(previous);
  HideNote();
  if (auto* group = Get<GroupFade>()) group->SetAlpha(1);
}

void BalanceCounter::ChangeTo(int32_t balance) {
  // After a purchase the same balance arrives twice, the second time while this still counts there.
  if (balance == _newCount) return;
  // The old target becomes the start: going from 100 to 250 leaves 100 and 250, so Delta is 150.
  _prevCount = std::exchange(_newCount, balance);
  CleanUp();
  // The first word of the server is no gain.
  if (_prevCount != CurrencyService::kNotKnown && GetObject().IsActiveInHierarchy()) {
    return StartPresentation();
  }
  // Without a presentation both counts become equal, so Delta is 0.
  _prevCount = balance;
  ShowNumber(balance);
}

void BalanceCounter::StartPresentation() {
  CleanUp();
  _presentation = Run(PresentRoutine());
}

void BalanceCounter::CleanUp() {
  _presentation.Stop();
  _counting.Stop();
}

Task BalanceCounter::PrepareRoutine() {
  ShowNumber(_prevCount);
  HideNote();
  co_return;
}

void BalanceCounter::ShowNumber(int32_t number) {
  _shown = number;
  _textCount->SetText(number == CurrencyService::kNotKnown ? "" : Format::Number(number, "N0"));
}

void BalanceCounter::HideNote() {
  // A fade still running would go on changing the alpha after it is set to 0.
  StopTweens(_textNotification->GetObject());
  _textNotification->SetAlpha(0);
}

void BalanceCounter::ShowNote(float height) {
  HideNote();
  const int32_t delta = Delta();
  _textNotification->SetText(delta == 0 ? ""
                                        : (delta > 0 ? "+" : "") + Format::Number(delta, "N0"));
  _textNotification->SetColor((delta < 0 ? _lossColor : _gainColor).WithAlpha(0));
  Rect& note = _textNotification->GetRect();
  note.SetAnchoredPosition({note.AnchoredPosition().x, 0});
  FadeTo(*_textNotification, 1, kFadeTime);
  MoveTo(note, {0, height}, kFadeTime).Along(Axis::Vertical);
}

Task BalanceCounter::Count(Seconds baseTime) {
  // A gain of 3000 adds half a second, 6000 or more a whole one; a loss is clamped to 0 and adds
  // nothing.
  const Seconds length = baseTime + std::clamp(Delta() / kLargeGain, 0.0, 1.0);
  _counting = Animate(
                  this, [this] { return _prevCount; }, &BalanceCounter::CountTo, _newCount, length)
                  .Ease(Ease::OutCirc);
  co_await _counting;
  ShowNumber(_newCount);
  FadeTo(*_textNotification, 0, kFadeTime);
}

void BalanceCounter::CountTo(int32_t number) {
  // Steps of the tween that give the number already shown don't reach OnCounted.
  if (number == _shown) return;
  ShowNumber(number);
  OnCounted(number);
}

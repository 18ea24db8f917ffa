/*
 * Counts down by the real clock and calls back at the end. `StartTimer` replaces a running
 * countdown and starts `Empty`, which shows the rest frame by frame. The remaining time changes
 * only in `ShowTime`, so that `_current`, picture and text agree.
 */
#include "ui/kit/bars/WidgetFillTimer.h"

#include <algorithm>

#include "engine/reflect/Register.h"
#include "engine/scene/World.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

REGISTER_COMPONENT(WidgetFillTimer);

void WidgetFillTimer::StartTimer(Seconds duration, Seconds left, std::function<void()> onFinish) {
  _emptying.Stop();
  _onFinish = std::move(onFinish);
  _duration = std::max(duration, 0.);
  ShowTime(std::clamp(left, 0., _duration));
  // With nothing left the callback runs before `StartTimer` returns.
  if (_current <= 0) return Finish();
  _emptying = Run(Empty());
}

Task WidgetFillTimer::Empty() {
  // The end is fixed once, so uneven frames add no error: with 10 seconds left at clock 100, a
  // frame at 104.5 shows 5.5, which the text rounds to 6.
  const Seconds end = GetWorld().Time().realNow + _current;
  while (_current > 0) {
    co_await NextFrame();
    ShowTime(std::max(end - GetWorld().Time().realNow, 0.));
  }
  Finish();
}

void WidgetFillTimer::ShowTime(Seconds left) {
  _current = left;
  _timerImageFill->SetFillAmount(_duration > 0 ? float(left / _duration) : 1);
  if (_timerText) _timerText->SetText(std::to_string(std::lround(left)));
}

void WidgetFillTimer::Finish() {
  // It may start the timer anew.
  const std::function<void()> finished = _onFinish;
  if (finished) finished();
}

void WidgetFillTimer::Enabled() {
  SwitchText(true);
}

void WidgetFillTimer::Disabled() {
  // Being disabled ends the countdown for good: enabling brings back the text, but resumes
  // nothing.
  _onFinish = nullptr;
  _emptying.Stop();
  SwitchText(false);
}

void WidgetFillTimer::SwitchText(bool on) {
  // On the timer's own object it goes with that.
  if (_timerText && &_timerText->GetObject() != &GetObject()) _timerText->GetObject().SetActive(on);
}

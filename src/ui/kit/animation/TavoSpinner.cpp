/*
 * Grows and turns the spinner from the moment it is enabled, and shrinks it before its object goes
 * inactive. `_hiding` is the shared state: it tells a spinner that is leaving from one that stays.
 */
#include "ui/kit/animation/TavoSpinner.h"

#include "engine/reflect/Register.h"
#include "engine/scene/Object.h"

REGISTER_COMPONENT(TavoSpinner);

namespace {
constexpr Seconds kGrowTime = 0.15;
}

void TavoSpinner::Enabled() {
  ScaleTo(*this, 1, kGrowTime).From(0.f).Delay(kUnnoticed);
  SpinTo(*this, -360, 1).From(0.f).Loops(Forever);
}

void TavoSpinner::Disabled() {
  const bool wasHiding = _hiding.Running();
  StopTweens(GetRect());
  // Its screen went first: it must not turn on when that comes back.
  if (wasHiding) SwitchOff();
}

void TavoSpinner::Show() {
  // Stopping `_hiding` keeps `SwitchOff` from being called at its end; the spinner then grows
  // again from its present size.
  if (_hiding.Running()) {
    _hiding.Stop();
    ScaleTo(*this, 1, kGrowTime);
  }
  GetObject().SetActive(true);
}

void TavoSpinner::Hide() {
  // A second call must not start the shrinking over.
  if (!GetObject().IsActive() || _hiding.Running()) return;
  _hiding = ScaleTo(*this, 0, kGrowTime).OnComplete(this, &TavoSpinner::SwitchOff);
}

void TavoSpinner::SwitchOff() {
  GetObject().SetActive(false);
}

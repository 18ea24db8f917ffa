/*
 * Animates sample bars and a timer endlessly: one task swings both bars between two levels, while
 * the timer restarts itself from its own callback.
 */
#include "devtools/GalleryBars.h"

#include "engine/reflect/Register.h"

REGISTER_COMPONENT(GalleryMarker);
REGISTER_COMPONENT(GalleryBars);

void GalleryMarker::OnThreshold() {
  CompleteTweens(this);
  PunchScale(*this, {0.4f, 0.4f}, 0.4, 5).By(this);
}

void GalleryBars::Enabled() {
  Run(FillAndEmpty());
  StartTimer();
}

Task GalleryBars::FillAndEmpty() {
  for (WidgetThresholdFillBar* bar : {_bar.Get(), _evenBar.Get()}) {
    bar->SetMaxValue(bar->MaxValue());  // places the markers
  }
  // Goals alternate between 0.85 and 0.15 of the maximum; each fill takes 1.5 of the 2.5 seconds,
  // which leaves one to rest.
  for (float goal = 0.85f;; goal = 1 - goal) {
    for (WidgetThresholdFillBar* bar : {_bar.Get(), _evenBar.Get()}) {
      bar->FillTo(1.5, goal * float(bar->MaxValue()), Ease::InOutQuad);
    }
    co_await Pause(2.5);
  }
}

void GalleryBars::StartTimer() {
  _timer->StartTimer(10, [this] { StartTimer(); });
}

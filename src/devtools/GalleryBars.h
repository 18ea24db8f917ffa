#pragma once

#include "ui/kit/bars/WidgetFillTimer.h"
#include "ui/kit/bars/WidgetThresholdFillBar.h"

/// Jumps when the bar reaches it.
class GalleryMarker : public ThresholdWidget {
 public:
  void OnThreshold() override;

 private:
  BOOST_DESCRIBE_CLASS(GalleryMarker, (ThresholdWidget), (), (), ())
};

/// Keeps the bars and the timer of a gallery page going.
class GalleryBars : public Component {
 public:
  void Enabled() override;

 private:
  Task FillAndEmpty();
  void StartTimer();

  Ref<WidgetThresholdFillBar> _bar, _evenBar;
  Ref<WidgetFillTimer> _timer;

  BOOST_DESCRIBE_CLASS(GalleryBars, (Component), (), (), (_bar, _evenBar, _timer))
};

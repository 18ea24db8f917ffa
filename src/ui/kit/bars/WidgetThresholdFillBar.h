#pragma once

#include <vector>

#include "engine/motion/Tween.h"
#include "engine/scene/Event.h"
#include "engine/scene/Object.h"

class Image;

/// A marker on a `WidgetThresholdFillBar`: derived ones react when the bar passes them.
class ThresholdWidget : public Component {
 public:
  virtual void OnThreshold() {}

 private:
  BOOST_DESCRIBE_CLASS(ThresholdWidget, (Component), (), (), ())
};

/// One value on the bar that something happens at.
struct FillBarThreshold {
  int Value = 0;
  Ref<ThresholdWidget> Marker = MayBeMissing;
  /// It was passed long ago: it isn't reported any more.
  bool Reached = false;
};

/// A progress bar with markers. It fills or empties to a value, and tells each marker that it
/// passes on the way.
///
///     _bar->FillTo(0.75, wins, Ease::OutQuad);
class WidgetThresholdFillBar : public Component {
 public:
  int MaxValue() const { return _maxValue; }
  /// Also puts the markers in their places.
  void SetMaxValue(int value);
  /// Thresholds are added by rising value. The marker gets its place with the next `SetMaxValue`.
  void AddThreshold(Ref<ThresholdWidget> newThreshold, int value);
  void ClearThresholds() { _thresholds.clear(); }
  const std::vector<FillBarThreshold>& Thresholds() const { return _thresholds; }

  void FillTo(Seconds duration, float fillTo, Ease easeType = Ease::OutQuad);
  /// Without taking time; all thresholds on the way are announced.
  void CompleteFill(float fillTo) { FillTo(0, fillTo); }
  /// At once, announcing no threshold. The next `FillTo` announces those on the way.
  void SetValue(float value);

  Event<FillBarThreshold> onThreshold;
  Event<> onFinish;
  Event<> onValueChanged;

  void Disabled() override { _filling.Stop(); }
  void RectChanged() override { LayOut(); }

 private:
  float CalculateFillAmount(float value) const;
  float PlaceOf(size_t threshold) const;
  void LayOut();
  void EvaluateThresholds();
  void Finish() { onFinish.Raise(); }

  Ref<Image> _imageFill;
  int _maxValue = 1;
  std::vector<FillBarThreshold> _thresholds;
  /// Markers stand at even distances, whatever their values.
  bool _normalizedSpacing = false;

  float _currentFillAmount = 0;
  float _lastFillAmount = 0;  // when thresholds were looked for last
  int _direction = 1;
  Tween _filling;

  BOOST_DESCRIBE_CLASS(WidgetThresholdFillBar, (Component),
                       (SetMaxValue, onThreshold, onFinish, onValueChanged), (),
                       (_imageFill, _maxValue, _thresholds, _normalizedSpacing))
};

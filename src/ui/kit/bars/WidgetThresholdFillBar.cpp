/*
 * Translates values into shares of the bar and announces the thresholds that the fill crosses.
 * `PlaceOf` and `CalculateFillAmount` use the same scale, so a fill to a threshold's value ends at
 * its marker. `FillTo` starts a tween that calls `EvaluateThresholds` at each step, which compares
 * the image's fill with `_lastFillAmount`.
 */
#include "ui/kit/bars/WidgetThresholdFillBar.h"

#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"

BOOST_DESCRIBE_STRUCT(FillBarThreshold, (), (Value, Marker, Reached))
REGISTER_RECORD(FillBarThreshold);
REGISTER_COMPONENT(ThresholdWidget);
REGISTER_COMPONENT(WidgetThresholdFillBar);

void WidgetThresholdFillBar::SetMaxValue(int value) {
  _maxValue = value;
  LayOut();
}

void WidgetThresholdFillBar::AddThreshold(Ref<ThresholdWidget> newThreshold, int value) {
  _thresholds.push_back({value, newThreshold, false});
}

float WidgetThresholdFillBar::PlaceOf(size_t threshold) const {
  // Needs at least one threshold. With even spacing three markers stand at 0, 0.5 and 1; a single
  // one can't be spaced and goes by its value, such as 30 of 120 at 0.25.
  const size_t last = _thresholds.size() - 1;
  if (_normalizedSpacing && last > 0) return float(threshold) / float(last);
  return float(_thresholds[threshold].Value) / float(std::max(_maxValue, 1));
}

float WidgetThresholdFillBar::CalculateFillAmount(float value) const {
  if (float(_maxValue) < value) return 1;
  if (!_normalizedSpacing || _thresholds.size() < 2) {
    return std::clamp(value / float(std::max(_maxValue, 1)), 0.f, 1.f);
  }
  // Relies on rising values, as the first section that reaches up to the value is taken. With
  // thresholds 10, 20 and 50, evenly spaced, 35 lies halfway between places 0.5 and 1 and gives
  // 0.75. A value below the first threshold gives 0.
  for (size_t i = 0; i + 1 < _thresholds.size(); ++i) {
    const float from = float(_thresholds[i].Value), to = float(_thresholds[i + 1].Value);
    if (value > to) continue;
    // Exactly the marker's place, so that it is passed.
    if (value == to) return PlaceOf(i + 1);
    return Lerp(PlaceOf(i), PlaceOf(i + 1), std::max((value - from) / (to - from), 0.f));
  }
  return 1;
}

void WidgetThresholdFillBar::LayOut() {
  _maxValue = _maxValue == 0 ? 1 : _maxValue;
  if (!_imageFill) return;
  const bool horizontal = _imageFill->GetFillMethod() == Image::FillMethod::Horizontal;
  const Box bar = _imageFill->GetRect().LocalBox();
  for (size_t i = 0; i < _thresholds.size(); ++i) {
    if (!_thresholds[i].Marker) continue;
    Rect& marker = _thresholds[i].Marker->GetRect();
    Object* parent = marker.GetObject().Parent();
    // The way leads through world space because marker and image may have different parents. Only
    // the coordinate along the bar is used below, so a marker keeps its distance across it.
    const Vec3 end = _imageFill->GetRect().ToWorld(Vec3(bar.Position() + bar.Size() * PlaceOf(i)));
    const Vec3 there = parent ? parent->GetRect().ToLocal(end) : end;
    Vec3 place = marker.LocalPosition();
    (horizontal ? place.x : place.y) = horizontal ? there.x : there.y;
    marker.SetLocalPosition(place);
  }
}

void WidgetThresholdFillBar::FillTo(Seconds duration, float fillTo, Ease easeType) {
  if (!_imageFill) return;
  _filling.Stop();
  const float goal = CalculateFillAmount(fillTo);
  _direction = _currentFillAmount < goal ? 1 : -1;
  // Catches up with a `SetValue` made since the last look, judged by the new direction, before the
  // fill moves on.
  EvaluateThresholds();
  _filling = ::FillTo(*_imageFill, goal, duration)
                 .Ease(easeType)
                 .OnStep(this, &WidgetThresholdFillBar::EvaluateThresholds)
                 .OnComplete(this, &WidgetThresholdFillBar::Finish);
}

void WidgetThresholdFillBar::SetValue(float value) {
  // `_lastFillAmount` stays behind, so that the next evaluation still measures from the fill
  // before this jump.
  _currentFillAmount = CalculateFillAmount(value);
  if (_imageFill) _imageFill->SetFillAmount(_currentFillAmount);
}

void WidgetThresholdFillBar::EvaluateThresholds() {
  const float before = _lastFillAmount, now = _imageFill->FillAmount();
  _currentFillAmount = now;
  // By index: whoever is told may add more.
  for (size_t i = 0; i < _thresholds.size(); ++i) {
    const float place = PlaceOf(i);
    // The start is left out and the arrival counts, so a marker where the fill rests is announced
    // once: going from 0.2 to 0.5 passes 0.5, going on from 0.5 to 0.8 doesn't.
    const bool passed =
        _direction > 0 ? before < place && now >= place : before > place && now <= place;
    if (!passed || _thresholds[i].Reached) continue;
    // A copy, because a listener that adds a threshold can make the vector reallocate, and a
    // reference would dangle.
    const FillBarThreshold threshold = _thresholds[i];
    onThreshold.Raise(threshold);
    if (threshold.Marker) threshold.Marker->OnThreshold();
  }
  onValueChanged.Raise();
  _lastFillAmount = now;
}

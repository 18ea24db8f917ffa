/*
 * Shows a roll from 0 to 100 against the range that hits. `HitRange` turns a floor and a chance
 * into bounds, by which one observer colors its pips and the other picks the event to raise. Set
 * the range before the roll arrives: `EnergizeRollObserver` judges a roll only when it updates.
 */
#include "ui/binding/RollObservers.h"

#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "protocol/board/CardPlaces.h"

REGISTER_COMPONENT(PipValueIndicatorObserver);
REGISTER_COMPONENT(EnergizeRollObserver);

// A chance of 30 hits on 71 to 100 in the basement and on 1 to 30 elsewhere, as `low` itself is
// excluded. `high` is computed from `low`, which must stay declared first.
HitRange::HitRange(int trackLevel, int probability)
    : low(trackLevel == int(TrackLevelBasement) ? 100 - probability : 0), high(low + probability) {}

void PipValueIndicatorObserver::SetRange(int trackLevel, int probability) {
  _range = {trackLevel, probability};
  ColorPips();
}

void PipValueIndicatorObserver::ColorPips() {
  const Color lit = _energized ? Color{1, 1, 1, 1} : _inRange;
  for (size_t i = 0; i < _pips.size(); ++i) {
    // Each pip stands for the top roll of its share: of 10 pips the third stands for 30, so a
    // chance of 30 lights three.
    const float roll = float(i + 1) * 100 / float(_pips.size());
    _pips[i]->SetColor(_range.Contains(roll) ? lit : _outOfRange);
  }
}

void PipValueIndicatorObserver::SetState(bool energized) {
  _energized = energized;
  ColorPips();
  if (!energized) return _indicator->GetObject().SetActive(false);
  if (_pips.empty()) return;
  const int count = int(_pips.size());
  const int rollsPerPip = 100 / count;
  // Beyond 100 pips `rollsPerPip` is 0, and the test avoids dividing by it. With 10 pips a roll of
  // 100 gives 10, which the clamp below brings back to the last index, 9.
  const int pip = TypedData() && rollsPerPip > 0 ? TypedData()->Value() / rollsPerPip : 0;
  MoveIndicator(_pips[size_t(std::clamp(pip, 0, count - 1))]->GetRect().AnchoredPosition().x);
}

void PipValueIndicatorObserver::UpdateState() {
  const int roll = TypedData()->Value();
  Object& indicator = _indicator->GetObject();
  indicator.SetActive(roll > 0);
  if (roll > 0) MoveIndicator(float(roll) / 100 * indicator.Parent()->GetRect().Width());
}

void PipValueIndicatorObserver::MoveIndicator(float x) {
  _indicator->SetAnchoredPosition({x, _indicator->AnchoredPosition().y});
}

void EnergizeRollObserver::UpdateState() {
  (_range.Contains(float(TypedData()->Value())) ? onInRange : onOutOfRange).Raise();
}

#pragma once

#include <vector>

#include "engine/scene/Event.h"
#include "ui/binding/DataObserver.h"
#include "ui/binding/ValueElements.h"

class Image;

// The chance that a floor is energized, and a roll from 0 to 100 against it.

/// The rolls that hit: the lowest ones, but in the basement the highest. By default none.
struct HitRange {
  HitRange() = default;
  HitRange(int trackLevel, int probability);
  bool Contains(float roll) const { return float(low) < roll && roll <= float(high); }

  int low = 0, high = 0;
};

/// A row of pips, lit as far as rolls hit, and a mark where the roll has landed.
class PipValueIndicatorObserver : public DataObserver<IntDataElement> {
 public:
  void SetRange(int trackLevel, int probability);
  /// Energized: the lit pips are white, and the mark snaps to a pip. Otherwise it is hidden.
  void SetState(bool energized);

 private:
  void UpdateState() override;
  void ColorPips();
  void MoveIndicator(float x);

  std::vector<Ref<Image>> _pips;
  /// Its parent spans the row.
  Ref<Rect> _indicator;
  Color _inRange{1, 1, 1, 1};
  Color _outOfRange{0, 0, 0, 1};

  HitRange _range;
  bool _energized = false;

  BOOST_DESCRIBE_CLASS(PipValueIndicatorObserver, (DataObserver<IntDataElement>), (SetState), (),
                       (_dataTag, _pips, _indicator, _inRange, _outOfRange))
};

/// Says of each roll whether it has hit.
class EnergizeRollObserver : public DataObserver<IntDataElement> {
 public:
  void SetRange(int trackLevel, int probability) { _range = {trackLevel, probability}; }

  Event<> onInRange;
  Event<> onOutOfRange;

 private:
  void UpdateState() override;

  HitRange _range;

  BOOST_DESCRIBE_CLASS(EnergizeRollObserver, (DataObserver<IntDataElement>), (), (),
                       (_dataTag, onInRange, onOutOfRange))
};

#pragma once

#include <span>

#include "protocol/collection/ProfessionalCommands.h"
#include "ui/screens/WidgetOwner.h"

class DataSubject;
class FillDataObserver;
class Image;
class ProLevelRewardWidget;

// A pro's levels as bars that the level of his class fills, with a reward at each.

/// One level: the "ClassLevelRequired", whether that is "Reached", and its reward.
class ProLevelWidget : public Component {
 public:
  void Initialize(int32_t proId, const ProfessionalLevel& level);

 private:
  Ref<DataSubject> _subject;
  Ref<ProLevelRewardWidget> _rewardWidget;

  BOOST_DESCRIBE_CLASS(ProLevelWidget, (Component), (), (), (_subject, _rewardWidget))
};

/// One bar, from where the former has ended to its last level. Arrows lead from bar to bar.
class ProLevelTrackWidget : public WidgetOwner {
 public:
  /// At least one level, in the order in which they are reached.
  void Initialize(int32_t proId, std::span<const ProfessionalLevel> levels, uint32_t fillMinimum,
                  float widthPerStep);
  void SetAsFirstTrack() { ShowArrows(false, true); }
  void SetAsLastTrack() { ShowArrows(true, false); }
  void UpdateContinuationArrows(float fillAmount);
  /// The bar runs full in its turn, after this many others.
  void FillAfter(int bars);

 private:
  void ShowArrows(bool left, bool right);

  Ref<Rect> _container;
  Template<ProLevelWidget> _markerTemplate;
  float _markerY = -7;
  Ref<FillDataObserver> _fillDataObserver;
  Ref<Image> _barFill;
  Seconds _fillLength = 0.4;
  /// They are told whether they are "Filled".
  Ref<DataSubject> _leftContinuationArrows, _rightContinuationArrows;

  BOOST_DESCRIBE_CLASS(ProLevelTrackWidget, (WidgetOwner), (UpdateContinuationArrows), (),
                       (_container, _markerTemplate, _markerY, _fillDataObserver, _barFill,
                        _fillLength, _leftContinuationArrows, _rightContinuationArrows))
};

/// All bars of a pro, in a column. Filled anew, it keeps those that are there.
class ProLevelTrackGroup : public WidgetOwner {
 public:
  void Initialize(int32_t proId, std::vector<ProfessionalLevel> levels, size_t levelsPerRow);

 private:
  Ref<Rect> _container;
  Template<ProLevelTrackWidget> _rowTemplate;
  float _widthPerStep = 62;

  BOOST_DESCRIBE_CLASS(ProLevelTrackGroup, (WidgetOwner), (), (),
                       (_container, _rowTemplate, _widthPerStep))
};

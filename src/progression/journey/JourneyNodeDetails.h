#pragma once

#include "engine/scene/Template.h"
#include "ui/screens/WidgetOwner.h"

class DataSubject;
class RewardWidget;
struct JourneyNode;

/// One challenge of the journey: "Title", "Objective", the colours of its district as "ClassColorA"
/// and "ClassColorB", and a tile for each reward.
class JourneyNodeDetails : public WidgetOwner {
 public:
  void UpdateData(const JourneyNode& node);

 private:
  // Set in the template.
  Template<RewardWidget> _rewardTemplate;
  Ref<Rect> _rewardParent;
  Ref<DataSubject> _dataSubject;

  BOOST_DESCRIBE_CLASS(JourneyNodeDetails, (WidgetOwner), (), (),
                       (_rewardTemplate, _rewardParent, _dataSubject))
};

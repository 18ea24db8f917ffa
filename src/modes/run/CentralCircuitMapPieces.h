#pragma once

#include <string>

#include "ui/kit/bars/WidgetThresholdFillBar.h"

class GroupFade;
class Image;
class RawImageLoopUV;
class Text;

/// One stop on the line of a run: passed, the present one, or still to come.
class CentralCircuitButtonMapPip : public ThresholdWidget {
 public:
  enum class NodeState { Current, Future, Completed };

  void Initialize(NodeState state, bool animate);
  /// Counts from 0; its labels count from 1.
  void SetNodeIndex(int index);
  void OnThreshold() override;

 private:
  void FitRunningLine();

  // Set in the template.
  int _nodeIndex = 0;
  Ref<Rect> _currentNode;
  Ref<Object> _completedNode;
  Ref<Object> _futureNode;
  Ref<RawImageLoopUV> _rawImageLoopCurrent = MayBeMissing;
  std::vector<Ref<Text>> _numbers;
  Seconds _changeTime = 0.2;

  BOOST_DESCRIBE_CLASS(CentralCircuitButtonMapPip, (ThresholdWidget), (), (),
                       (_nodeIndex, _currentNode, _completedNode, _futureNode, _rawImageLoopCurrent,
                        _numbers, _changeTime))
};

/// The sign of the stop that a run is heading for.
class InProgressNodeInformation : public Component {
 public:
  /// `id` counts from 0.
  void Initialize(int id, const std::string& title, const std::string& description,
                  const std::string& flavorText);

 private:
  // Set in the template.
  Ref<Text> _nodeId;
  Ref<Text> _title;
  Ref<Text> _description = MayBeMissing;
  Ref<Text> _flavorText = MayBeMissing;
  Ref<Text> _previousNodeId = MayBeMissing;

  BOOST_DESCRIBE_CLASS(InProgressNodeInformation, (Component), (), (),
                       (_nodeId, _title, _description, _flavorText, _previousNodeId))
};

/// A grade on the bar of a run's score: it lights up when the bar reaches it.
class CentralCircuitRatingThreshold : public ThresholdWidget {
 public:
  const std::string& RatingLetter() const { return _ratingLetter; }
  bool HasPlus() const { return _plus; }
  void OnThreshold() override;

 private:
  // Set in the template.
  std::string _ratingLetter;
  bool _plus = false;
  Ref<GroupFade> _markerFade;
  Ref<Image> _markerFill;
  Seconds _fadeTime = 0.2;

  BOOST_DESCRIBE_CLASS(CentralCircuitRatingThreshold, (ThresholdWidget), (), (),
                       (_ratingLetter, _plus, _markerFade, _markerFill, _fadeTime))
};

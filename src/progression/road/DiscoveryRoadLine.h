#pragma once

#include <optional>

#include "engine/scene/Component.h"
#include "engine/scene/Template.h"

class PolylineShape;

/// Where the line meets a milestone, counted from the road's foot.
struct RoadStop {
  Vec2 In, Out;
  uint32_t Quota = 0;
  /// Of the place that it opens. There the line ends, and begins anew in this colour.
  std::optional<Color> LocationColor;
};

/// The way from one stop to the next, without its start, as far as `share` of its length. Between
/// two columns it rises by `padding` of the height, crosses, and rises by as much again.
std::vector<Vec2> RoadPath(Vec2 from, Vec2 to, float padding, float share = 1);

/// The line that joins the road's stops: an ink edge, an outline in the district's colour, a white
/// interior, and in that the player's progress, on whose end his marker rides. It only ever grows:
/// as far as it was seen, and as far as he has come.
class DiscoveryRoadLine : public Component {
 public:
  /// Wipes out what was drawn.
  void Begin(std::vector<RoadStop> stops);
  /// Beyond the last stop: up to that.
  void ExtendTo(int index);
  void ShowProgress(float researchPoints);
  /// The marker leaves the end of the progress for a place near by where it covers no label.
  void RestMarker(Seconds duration);

  int StopCount() const { return int(_stops.size()); }
  const RoadStop& Stop(int index) const { return _stops[size_t(index)]; }
  /// Of the last place before this stop; white when there is none.
  Color ColorBefore(int index) const;

 private:
  bool BeginsSegment(int index) const { return index == 0 || Stop(index).LocationColor; }
  Color SegmentColor(int index) const;
  PolylineShape& AddLineSegment(Rect& layer, Vec2 start, Color color, float thickness);
  void AddNewLineAt(int index);
  void Reach(int index);
  void DrawProgressTo(int index, float share);

  // Set in the template.
  Template<PolylineShape> _lineTemplate;
  Ref<Rect> _edges, _outlines, _interiors, _progress;
  float _edgeThickness = 19, _lineThickness = 15, _lineInteriorThickness = 10;
  float _progressLineThickness = 5;
  Color _edgeColor;
  float _nodePadding = 0.25f;
  Ref<Rect> _marker;
  /// What is written on ordinary stops reaches this far up and down the line.
  float _labelsAboveStop = 0, _labelsBelowStop = 0;

  std::vector<RoadStop> _stops;
  std::vector<Ref<PolylineShape>> _openSegments;  // edge, outline and interior
  int _milestoneIndexDrawnTo = -1;
  Ref<PolylineShape> _progressBar;
  int _reached = -1;
  float _shareOfNext = 0;     // of the way to the stop after that
  size_t _settledPoints = 0;  // of the progress: those after them still move

  BOOST_DESCRIBE_CLASS(DiscoveryRoadLine, (Component), (), (),
                       (_lineTemplate, _edges, _outlines, _interiors, _progress, _edgeThickness,
                        _lineThickness, _lineInteriorThickness, _progressLineThickness, _edgeColor,
                        _nodePadding, _marker, _labelsAboveStop, _labelsBelowStop))
};

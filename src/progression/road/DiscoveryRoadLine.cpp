/*
 * Draws the road through a list of stops as polylines in four layers. ExtendTo lengthens edge,
 * outline and interior together, stop by stop, while ShowProgress carries a thinner line as far as
 * the player's points reach and puts the marker on its end. Both take their bends from RoadPath
 * and begin a new line at each stop that has a colour. Begin has to come first, as it sets the
 * stops and resets how far both have got.
 */
#include "progression/road/DiscoveryRoadLine.h"

#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Shapes.h"

REGISTER_COMPONENT(DiscoveryRoadLine);

// From (0, 0) to (30, 80) with a padding of 0.25 the corners are (0, 20), (30, 60) and (30, 80),
// with lengths of 20, 50 and 20. A share of 0.5 leaves 45 of the 90: the first corner uses up 20,
// and the other 25 end halfway across, at (15, 40).
std::vector<Vec2> RoadPath(Vec2 from, Vec2 to, float padding, float share) {
  std::vector<Vec2> corners{to};
  if (from.x != to.x) {
    const float rise = (to.y - from.y) * padding;
    corners = {{from.x, from.y + rise}, {to.x, to.y - rise}, to};
  }
  if (share >= 1) return corners;

  const auto distance = [](Vec2 a, Vec2 b) { return std::hypot(b.x - a.x, b.y - a.y); };
  float left = 0;
  for (Vec2 last = from; Vec2 corner : corners)
    left += distance(std::exchange(last, corner), corner);
  left *= share;

  std::vector<Vec2> path;
  for (Vec2 last = from; Vec2 corner : corners) {
    // A share of 0 or less gives an empty path, so whoever takes its last point must ask for more.
    if (left <= 0) break;
    const float length = distance(last, corner);
    path.push_back(left < length ? last + (corner - last) * (left / length) : corner);
    left -= length;
    last = corner;
  }
  return path;
}

void DiscoveryRoadLine::Begin(std::vector<RoadStop> stops) {
  for (const Ref<Rect>& layer : {_edges, _outlines, _interiors, _progress}) {
    for (Object* segment : layer->GetObject().Children()) segment->Discard();
  }
  _stops = std::move(stops);
  _openSegments.clear();
  // Nothing is drawn yet. The old progress line needs no reset, since the next ShowProgress
  // reaches stop 0 and begins another.
  _milestoneIndexDrawnTo = _reached = -1;
}

Color DiscoveryRoadLine::ColorBefore(int index) const {
  // The search goes down from the stop before. For index 0 it looks at stop 0 itself, and without
  // stops the loop doesn't run.
  for (int i = std::min(std::max(index - 1, 0), StopCount() - 1); i >= 0; --i) {
    if (Stop(i).LocationColor) return *Stop(i).LocationColor;
  }
  return {};
}

PolylineShape& DiscoveryRoadLine::AddLineSegment(Rect& layer, Vec2 start, Color color,
                                                 float thickness) {
  PolylineShape& line = Instantiate(_lineTemplate, layer);
  // With its start set here a line is never without points, which the code that continues from its
  // last point relies on.
  line.AddPoint({.position = start});
  line.SetThickness(thickness);
  line.SetColor(color);
  return line;
}

Color DiscoveryRoadLine::SegmentColor(int index) const {
  // Before the first place there is no district whose colour it could have.
  return Stop(index).LocationColor.value_or(Color{1, 0, 1, 1});
}

void DiscoveryRoadLine::AddNewLineAt(int index) {
  // The old lines ended at this stop's In, so the stretch between In and Out stays free. They
  // remain drawn, but no longer grow.
  const Vec2 start = Stop(index).Out;
  _openSegments = {AddLineSegment(*_edges, start, _edgeColor, _edgeThickness),
                   AddLineSegment(*_outlines, start, SegmentColor(index), _lineThickness),
                   AddLineSegment(*_interiors, start, Color(), _lineInteriorThickness)};
}

void DiscoveryRoadLine::ExtendTo(int index) {
  // An index that has been drawn already adds nothing, so calls may repeat or come in any order.
  while (_milestoneIndexDrawnTo < std::min(index, StopCount() - 1)) {
    const int next = ++_milestoneIndexDrawnTo;
    for (const Ref<PolylineShape>& line : _openSegments) {
      for (Vec2 point : RoadPath(line->Points().back().position, Stop(next).In, _nodePadding)) {
        line->AddPoint({.position = point});
      }
    }
    // After the old lines have been led up to the stop. At stop 0 there are none yet, and this
    // begins the first.
    if (BeginsSegment(next)) AddNewLineAt(next);
  }
}

void DiscoveryRoadLine::ShowProgress(float researchPoints) {
  if (_stops.empty()) return;
  if (_reached < 0) Reach(0);
  // Several stops may be passed at once. With quotas of 0, 100 and 250, 180 points reach the
  // second stop and 80/150 of the way to the third.
  while (_reached + 1 < StopCount() && float(Stop(_reached + 1).Quota) <= researchPoints) {
    DrawProgressTo(_reached + 1, 1);
    Reach(_reached + 1);
  }
  _shareOfNext = 0;
  if (_reached + 1 < StopCount()) {
    const auto lower = float(Stop(_reached).Quota), upper = float(Stop(_reached + 1).Quota);
    // The lower bound of 1 keeps equal quotas from dividing by zero.
    _shareOfNext = (researchPoints - lower) / std::max(upper - lower, 1.f);
    DrawProgressTo(_reached + 1, _shareOfNext);
  }
  // A move begun by RestMarker would otherwise carry the marker off again.
  StopTweens(*_marker);
  _marker->SetAnchoredPosition(_progressBar->Points().back().position);
}

void DiscoveryRoadLine::RestMarker(Seconds duration) {
  // Above the last stop there is no line.
  const int last = std::min(_reached, StopCount() - 2);
  if (last < 0) return;
  const Vec2 from = Stop(last).Out, to = Stop(last + 1).In;
  const float height = std::max(to.y - from.y, 1.f), half = _marker->Height() / 2;
  const auto labels = [this](int stop, float reach) {
    return Stop(stop).LocationColor ? 0 : reach;
  };
  // Capped at 0.5 from either side, so that the lower limit can't pass the upper one, as clamp
  // requires. On a height of 200, a half marker of 20 and labels reaching 30 give 0.25 and 0.75,
  // so a share of 0.1 rests at 0.25.
  const float lowest = std::min((labels(last, _labelsAboveStop) + half) / height, 0.5f);
  const float highest = std::max(1 - (labels(last + 1, _labelsBelowStop) + half) / height, 0.5f);
  const float share = last == _reached ? _shareOfNext : 1;
  const Vec2 place = RoadPath(from, to, _nodePadding, std::clamp(share, lowest, highest)).back();
  MoveTo(*_marker, place, duration);
}

void DiscoveryRoadLine::Reach(int index) {
  _reached = index;
  if (BeginsSegment(index)) {
    _progressBar =
        AddLineSegment(*_progress, Stop(index).Out, SegmentColor(index), _progressLineThickness);
  }
  // The points so far are final. DrawProgressTo continues from the last of them and may move those
  // after it.
  _settledPoints = _progressBar->Points().size();
}

void DiscoveryRoadLine::DrawProgressTo(int index, float share) {
  size_t place = _settledPoints;
  const Vec2 from = _progressBar->Points()[place - 1].position;
  for (Vec2 point : RoadPath(from, Stop(index).In, _nodePadding, share)) {
    // Points from the last call are moved, and new ones are added when the path turns another
    // corner. None are removed, so this relies on the share not falling on the way to the same
    // stop.
    if (place < _progressBar->Points().size()) {
      _progressBar->SetPointPosition(int(place), point);
    } else {
      _progressBar->AddPoint({.position = point});
    }
    ++place;
  }
}

#include "progression/road/DiscoveryRoadLine.h"

#include "engine/reflect/Register.h"
#include "engine/ui/Shapes.h"

REGISTER_COMPONENT(DiscoveryRoadLine);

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
  _milestoneIndexDrawnTo = _reached = -1;
}

Color DiscoveryRoadLine::ColorBefore(int index) const {
  for (int i = std::min(std::max(index - 1, 0), StopCount() - 1); i >= 0; --i) {
    if (Stop(i).LocationColor) return *Stop(i).LocationColor;
  }
  return {};
}

PolylineShape& DiscoveryRoadLine::AddLineSegment(Rect& layer, Vec2 start, Color color,
                                                 float thickness) {
  PolylineShape& line = Instantiate(_lineTemplate, layer);
  line.AddPoint({.position = start});
  line.SetThickness(thickness);
  line.SetColor(color);
  return line;
}

void DiscoveryRoadLine::AddNewLineAt(int index) {
  const Vec2 start = Stop(index).Out;
  _openSegments = {AddLineSegment(*_edges, start, _edgeColor, _edgeThickness),
                   AddLineSegment(*_outlines, start, SegmentColor(index), _lineThickness),
                   AddLineSegment(*_interiors, start, Color(), _lineInteriorThickness)};
}

void DiscoveryRoadLine::ExtendTo(int index) {
  while (_milestoneIndexDrawnTo < std::min(index, StopCount() - 1)) {
    const int next = ++_milestoneIndexDrawnTo;
    for (const Ref<PolylineShape>& line : _openSegments) {
      for (Vec2 point : RoadPath(line->Points().back().position, Stop(next).In, _nodePadding)) {
        line->AddPoint({.position = point});
      }
    }
    if (BeginsSegment(next)) AddNewLineAt(next);
  }
}

void DiscoveryRoadLine::ShowProgress(float researchPoints) {
  if (_stops.empty()) return;
  if (_reached < 0) Reach(0);
  while (_reached + 1 < StopCount() && float(Stop(_reached + 1).Quota) <= researchPoints) {
    DrawProgressTo(_reached + 1, 1);
    Reach(_reached + 1);
  }
  if (_reached + 1 < StopCount()) {
    const auto lower = float(Stop(_reached).Quota), upper = float(Stop(_reached + 1).Quota);
    DrawProgressTo(_reached + 1, (researchPoints - lower) / std::max(upper - lower, 1.f));
  }
  Vec2 place = _progressBar->Points().back().position;
  // Below a place that isn't reached yet, it waits clear of the sign with the name.
  if (const int next = _reached + 1; next < StopCount() && Stop(next).LocationColor)
    place.y = std::min(place.y, Stop(next).In.y - _marker->Height() * 0.6f);
  _marker->SetAnchoredPosition(place);
}

void DiscoveryRoadLine::Reach(int index) {
  _reached = index;
  if (BeginsSegment(index)) {
    _progressBar =
        AddLineSegment(*_progress, Stop(index).Out, SegmentColor(index), _progressLineThickness);
  }
  _settledPoints = _progressBar->Points().size();
}

void DiscoveryRoadLine::DrawProgressTo(int index, float share) {
  size_t place = _settledPoints;
  const Vec2 from = _progressBar->Points()[place - 1].position;
  for (Vec2 point : RoadPath(from, Stop(index).In, _nodePadding, share)) {
    if (place < _progressBar->Points().size()) {
      _progressBar->SetPointPosition(int(place), point);
    } else {
      _progressBar->AddPoint({.position = point});
    }
    ++place;
  }
}

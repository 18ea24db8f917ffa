/*
 * Turns a few points into a way that is run at an even pace. Begin puts the start in front and
 * measures the curve in short samples, whose running sum goes into `_lengths`; At looks up a share
 * of the length there and asks Curve for the place. Begin has to come before At, and once, since
 * it appends to the table.
 */
#include "engine/motion/Path.h"

#include <algorithm>

Path Path::Smooth(std::vector<Vec3> points, int samplesEach) {
  return {Kind::Smooth, std::move(points), std::max(samplesEach, 1)};
}
Path Path::Bezier(std::vector<Vec3> points, int samplesEach) {
  // Whole pieces only: of 7 points the last is dropped.
  points.resize(points.size() / 3 * 3);
  return {Kind::Bezier, std::move(points), std::max(samplesEach, 1)};
}
Path Path::Straight(std::vector<Vec3> points) {
  return {Kind::Straight, std::move(points), 1};
}

void Path::Begin(Vec3 start) {
  // The first point given for a Bezier is already a piece's end, so the start goes in front
  // whatever its place.
  if (_kind == Kind::Bezier || _points.empty() || (_points.front() - start).Length() > 1e-3f) {
    _points.insert(_points.begin(), start);
  }
  // With the start, 7 Bezier points make 2 pieces, and so do 3 points of the other kinds. A lone
  // point makes none, and At then returns it.
  const int pieces = int(_points.size() - 1) / (_kind == Kind::Bezier ? 3 : 1);
  Vec3 last = _points.front();
  float length = 0;
  for (int i = 1; i <= pieces * _samplesEach; ++i) {
    // With 10 samples each, `i` 10 is the end of piece 0 and `i` 11 a tenth into piece 1, so the
    // last sample does not ask for a piece beyond the end.
    const Vec3 next =
        Curve((i - 1) / _samplesEach, float((i - 1) % _samplesEach + 1) / float(_samplesEach));
    length += (next - last).Length();
    _lengths.push_back(length);
    last = next;
  }
}

Vec3 Path::Curve(int piece, float t) const {
  const float u = 1 - t;
  if (_kind == Kind::Bezier) {
    const Vec3* p = &_points[size_t(piece) * 3];
    // Stored as the end, then the two handles.
    return p[0] * (u * u * u) + p[2] * (3 * u * u * t) + p[3] * (3 * u * t * t) +
           p[1] * (t * t * t);
  }
  const int last = int(_points.size()) - 1;
  const Vec3 from = _points[size_t(piece)], to = _points[size_t(piece + 1)];
  if (_kind == Kind::Straight) return from * u + to * t;
  // Beyond both ends it would go straight on.
  const Vec3 before = piece > 0 ? _points[size_t(piece - 1)] : from * 2 - to;
  const Vec3 after = piece + 2 <= last ? _points[size_t(piece + 2)] : to * 2 - from;
  const float t2 = t * t, t3 = t2 * t;
  // A Catmull-Rom spline: at 0 the sum is `from`, at 1 it is `to`, and the neighbours shape what
  // lies between.
  return (before * (2 * t2 - t - t3) + from * (3 * t3 - 5 * t2 + 2) + to * (4 * t2 - 3 * t3 + t) +
          after * (t3 - t2)) *
         0.5f;
}

Vec3 Path::At(float share) const {
  if (_lengths.empty()) return _points.empty() ? Vec3() : _points.front();
  const float way = std::clamp(share, 0.f, 1.f) * Length();
  const auto sample = std::min<size_t>(
      size_t(std::lower_bound(_lengths.begin(), _lengths.end(), way) - _lengths.begin()),
      _lengths.size() - 1);
  // With lengths 3 and 7, a share of 0.5 is a way of 3.5: the second sample, an eighth into it. A
  // sample without length counts as done, which avoids dividing by 0.
  const float begin = sample > 0 ? _lengths[sample - 1] : 0;
  const float size = _lengths[sample] - begin;
  const float within = size > 0 ? (way - begin) / size : 1;
  const int each = _samplesEach;
  return Curve(int(sample) / each, (float(int(sample) % each) + within) / float(each));
}

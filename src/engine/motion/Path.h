#pragma once

#include <vector>

#include "engine/Math.h"

/// A way through space, run at an even pace. It begins where the thing is at that moment.
///
///     MoveAlong(*_arrow, Path::Bezier({slot, slot + above, deck + above}), 0.5);
class Path {
 public:
  /// Through all points, round the corners.
  static Path Smooth(std::vector<Vec3> points, int samplesEach = 10);
  /// Three points for each piece: its end, the handle near its start, the handle near its end.
  static Path Bezier(std::vector<Vec3> points, int samplesEach = 10);
  static Path Straight(std::vector<Vec3> points);

  /// Fixes the start; a first point of the path at the same place counts once.
  void Begin(Vec3 start);
  /// After a share of the way.
  Vec3 At(float share) const;
  float Length() const { return _lengths.empty() ? 0 : _lengths.back(); }

 private:
  enum class Kind { Smooth, Bezier, Straight };
  Path(Kind kind, std::vector<Vec3> points, int samplesEach)
      : _points(std::move(points)), _kind(kind), _samplesEach(samplesEach) {}
  Vec3 Curve(int piece, float share) const;

  std::vector<Vec3> _points;
  Kind _kind;
  int _samplesEach;
  /// How far it is to the end of each sample.
  std::vector<float> _lengths;
};

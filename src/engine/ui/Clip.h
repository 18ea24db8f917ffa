#pragma once

#include "engine/scene/Component.h"

/// The rectangle in the world; a turned one gives the upright box around it.
Box WorldBoxOf(const Rect& rect);

/// The box of what cuts nothing off.
constexpr Box kEverywhere{-1e6, -1e6, 2e6, 2e6};

/// Shows what is below its object only in part; touches elsewhere pass by. What is raised out of
/// the branch by a root with its own sorting is whole.
class Clip : public Component {
 public:
  virtual bool Contains(Vec3 world) const = 0;
  /// Upright, around all that it may show.
  virtual Box WorldBox() const;

 private:
  BOOST_DESCRIBE_CLASS(Clip, (Component), (), (), ())
};

/// Cuts along its rectangle: the window of a scroll view.
class ClipArea : public Clip {
 public:
  bool Contains(Vec3 world) const override;

 private:
  BOOST_DESCRIBE_CLASS(ClipArea, (Clip), (), (), ())
};

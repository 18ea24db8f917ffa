#pragma once

#include "engine/scene/Component.h"

/// Shows what is below its object only in part; touches elsewhere pass by. What is raised out of
/// the branch by a root with its own sorting is whole.
class Clip : public Component {
 public:
  virtual bool Contains(Vec3 world) const = 0;

 private:
  BOOST_DESCRIBE_CLASS(Clip, (Component), (), (), ())
};

/// Cuts along its rectangle: the window of a scroll view.
class ClipArea : public Clip {
 public:
  bool Contains(Vec3 world) const override;
  /// The rectangle in the world; a turned one gives the upright box around it.
  Box WorldBox() const;

 private:
  BOOST_DESCRIBE_CLASS(ClipArea, (Clip), (), (), ())
};

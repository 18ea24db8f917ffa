#pragma once

#include "engine/draw/Affine.h"
#include "engine/ui/Graphic.h"

class Canvas;

/// A picture of what a branch has shown. It stays as it is while the branch itself changes.
class Still : public Graphic {
 public:
  /// In the branch's place, right behind it.
  static Still& Of(Object& branch);

 private:
  friend class Painter;
  void BuildMesh(Mesh&) override {}

  std::shared_ptr<const Canvas> _picture;  // in the world's units
  Affine _origin;                          // from the world into the branch, when it was taken

  BOOST_DESCRIBE_CLASS(Still, (Graphic), (), (), ())
};

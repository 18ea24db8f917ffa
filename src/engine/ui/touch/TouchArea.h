#pragma once

#include "engine/ui/Graphic.h"

/// Takes touches where nothing is drawn: the whole of a list, a screen that can be tapped anywhere.
class TouchArea : public Graphic {
  void BuildMesh(Mesh&) override {}
  BOOST_DESCRIBE_CLASS(TouchArea, (Graphic), (), (), ())
};

#pragma once

#include <vector>

#include "engine/scene/Component.h"

class Graphic;

struct GraphicsAndColors {
  Ref<Graphic> graphic;
  Color colorOn, colorOff;
};

/// A marker with two looks, such as a win that is made or still to come: each of its pictures and
/// texts has a colour for either.
class ToggleGraphicsColor : public Component {
 public:
  void SetToggle(bool on);

 private:
  std::vector<GraphicsAndColors> _ourGraphics;

  BOOST_DESCRIBE_CLASS(ToggleGraphicsColor, (Component), (SetToggle), (), (_ourGraphics))
};

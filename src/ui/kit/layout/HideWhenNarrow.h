#pragma once

#include <vector>

#include "engine/scene/Component.h"

/// Switches off what has no room while this rectangle is narrow, such as a squeezed card's name,
/// and shows something smaller in its place.
class HideWhenNarrow : public Component {
 public:
  void Enabled() override { RectChanged(); }
  void RectChanged() override;

 private:
  float _width = 0;  // from which on they are shown
  std::vector<Ref<Object>> _objects, _instead;

  BOOST_DESCRIBE_CLASS(HideWhenNarrow, (Component), (), (), (_width, _objects, _instead))
};

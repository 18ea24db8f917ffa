#pragma once

#include "engine/scene/Component.h"

/// Scales something of a fixed size, such as a card, to be as large as fits into this rectangle.
class ScaleToFit : public Component {
 public:
  void Enabled() override { RectChanged(); }
  void RectChanged() override;

 private:
  Ref<Rect> _content;

  BOOST_DESCRIBE_CLASS(ScaleToFit, (Component), (), (), (_content))
};

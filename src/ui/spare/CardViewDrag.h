#pragma once

#include "engine/scene/Component.h"

/// What is seen of a card only while it is dragged.
class CardViewDrag : public Component {
 public:
  void UpdateUI(bool show);

  BOOST_DESCRIBE_CLASS(CardViewDrag, (Component), (UpdateUI), (), ())
};

#pragma once

#include "engine/scene/Component.h"

/// The stall with the day's offers of cards.
class CardShopScreen : public Component {
 public:
  /// The shop scrolls to these offers.
  struct SetFocused {};
};

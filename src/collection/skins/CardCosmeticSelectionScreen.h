#pragma once

#include "protocol/collection/CardDbRecord.h"
#include "ui/screens/WidgetOwner.h"

/// A card with its skins, of which the player chooses one.
class CardCosmeticSelectionScreen : public WidgetOwner {
 public:
  /// The list begins at that skin; -1: at none.
  void Initialize(const CardDbRecord& inCardRecord, int32_t inCosmeticId);

  BOOST_DESCRIBE_CLASS(CardCosmeticSelectionScreen, (WidgetOwner), (), (), ())
};

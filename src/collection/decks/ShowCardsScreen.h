#pragma once

#include "engine/scene/Component.h"
#include "protocol/collection/DeckModel.h"

/// All cards of one deck, to look at.
class ShowCardsScreen : public Component {
 public:
  void Initialize(const DeckModel& deck, bool isPreview);

 private:
  BOOST_DESCRIBE_CLASS(ShowCardsScreen, (Component), (), (), ())
};

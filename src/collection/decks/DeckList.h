#pragma once

#include "engine/scene/Component.h"

/// The player's decks, on the collection page.
class DeckList : public Component {
  BOOST_DESCRIBE_CLASS(DeckList, (Component), (), (), ())
};

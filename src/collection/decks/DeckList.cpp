#include "collection/decks/DeckList.h"

#include "engine/reflect/Register.h"

REGISTER_COMPONENT(DeckList);

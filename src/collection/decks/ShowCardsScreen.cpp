#include "collection/decks/ShowCardsScreen.h"

#include "engine/reflect/Register.h"

REGISTER_COMPONENT(ShowCardsScreen);

void ShowCardsScreen::Initialize(const DeckModel&, bool) {}

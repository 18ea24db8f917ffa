#include "collection/grid/CardsCollectionScreen.h"

#include "engine/reflect/Register.h"

REGISTER_COMPONENT(CardsCollectionScreen);

void CardsCollectionScreen::Initialize() {}

void CardsCollectionScreen::SetSort(CardsSorts) {}

void CardsCollectionScreen::SetFilter(FilterType, const FilterValue&) {}

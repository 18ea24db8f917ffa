#include "collection/skins/CardCosmeticSelectionScreen.h"

#include "engine/reflect/Register.h"

REGISTER_COMPONENT(CardCosmeticSelectionScreen);

void CardCosmeticSelectionScreen::Initialize(const CardDbRecord&, int32_t) {}

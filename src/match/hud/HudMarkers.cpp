/*
 * Registers the marker components, which carry no data or behavior of their own.
 */
#include "match/hud/HudMarkers.h"

#include "engine/reflect/Register.h"

REGISTER_COMPONENT(DeckButton);
REGISTER_COMPONENT(EmoteOpenButton);
REGISTER_COMPONENT(ProfessionalSidebar);
REGISTER_COMPONENT(SuperpowerFlashFX);
REGISTER_COMPONENT(EnergizerBarBackground);

/*
 * Registers a component whose `Initialize` and `Open` currently have no effect.
 */
#include "modes/practice/MatchOptionsPayload.h"

#include "engine/reflect/Register.h"

REGISTER_COMPONENT(MatchOptionsPayload);

void MatchOptionsPayload::Initialize(const PlayerInfoAndStats&) {}

void MatchOptionsPayload::Open() {}

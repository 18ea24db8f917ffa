#include "modes/practice/PracticeOptionsPayload.h"

#include "engine/reflect/Register.h"

REGISTER_COMPONENT(PracticeOptionsPayload);

void PracticeOptionsPayload::Initialize(bool) {}

void PracticeOptionsPayload::Open() {}

#include "collection/pros/ScreenProLevelUp.h"

#include "engine/reflect/Register.h"

REGISTER_COMPONENT(ScreenProLevelUp);

void ScreenProLevelUp::Initialize(const ProfessionalDbRecord& record, uint32_t newLevel) {
  _proRecord = record;
  _level = newLevel;
}

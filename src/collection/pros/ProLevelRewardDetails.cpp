#include "collection/pros/ProLevelRewardDetails.h"

#include "engine/reflect/Register.h"

REGISTER_COMPONENT(ProLevelRewardDetails);

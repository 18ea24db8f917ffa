/*
 * Stores the pro's id, the reward and the level, replacing what an earlier call has left.
 */
#include "collection/pros/ProLevelRewardCollected.h"

#include "engine/reflect/Register.h"

REGISTER_COMPONENT(ProLevelRewardCollected);

void ProLevelRewardCollected::Initialize(uint32_t professionalId, const Reward& reward,
                                         uint32_t level) {
  _professionalId = professionalId;
  _reward = reward;
  _level = level;
}

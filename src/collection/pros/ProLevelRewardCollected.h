/*
 * Holds one reward with its pro and level, zeros and a default reward until `Initialize`.
 */
#pragma once

#include "engine/scene/Component.h"
#include "protocol/progression/Reward.h"

/// What a pro's new level has brought.
class ProLevelRewardCollected : public Component {
 public:
  void Initialize(uint32_t professionalId, const Reward& reward, uint32_t level);
  // A reference into this component: the next `Initialize` changes what it shows.
  const Reward& ShownReward() const { return _reward; }
  uint32_t Level() const { return _level; }

 private:
  uint32_t _professionalId = 0;
  Reward _reward;
  uint32_t _level = 0;

  BOOST_DESCRIBE_CLASS(ProLevelRewardCollected, (Component), (), (), ())
};

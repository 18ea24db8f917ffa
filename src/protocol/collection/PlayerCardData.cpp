/*
 * Describes and registers the player's card records, and finds the highest shader level.
 */
#include "protocol/collection/PlayerCardData.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(CardUnlocks, (), (ShaderLevels, TapEmote, Missions))
BOOST_DESCRIBE_STRUCT(PlayerCardData, (), (CardId, Researched, Activated, Bytes, Level, Unlocks))
REGISTER_RECORD(CardUnlocks);
REGISTER_RECORD(PlayerCardData);

// The list needn't be sorted: {1, 3, 2} gives 3.
int32_t CardUnlocks::GetShaderLevel() const {
  int32_t highest = 0;
  for (int32_t level : ShaderLevels) highest = std::max(highest, level);
  return highest;
}

/*
 * Describes card levels and their rewards for reflection, and picks the rewards that fit a card's
 * type.
 */
#include "protocol/collection/CardLevelData.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(CardLevelRewards, (), (FriendRewards, PowerRewards))
BOOST_DESCRIBE_STRUCT(CardLevelData, (),
                      (Id, Level, BytesRequired, JuiceRequired, ResearchPointsAwarded,
                       CardLevelRewards))
REGISTER_RECORD(CardLevelRewards);
REGISTER_RECORD(CardLevelData);

// Returns a reference without copying. For Nil and Superpower it refers to a static empty list,
// which outlives the call; the other two lists live as long as this object.
const std::vector<Reward>& CardLevelRewards::GetRewards(CardType cardType) const {
  static const std::vector<Reward> none;
  if (cardType == CardType::Power) return PowerRewards;
  return cardType == CardType::Friend ? FriendRewards : none;
}

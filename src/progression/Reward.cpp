/*
 * Lists the fields of the reward records for Boost.Describe and registers the records.
 * `RewardEntry` lists its three stored fields; `Granted()` is worked out from two of them and has
 * no place there.
 */
#include "progression/Reward.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(RewardData, (), (Ids, FlavorTexts, CardLevelShader))
BOOST_DESCRIBE_STRUCT(RewardMetadata, (),
                      (Description, SubDescription, AssetKeyArt, AlternativeText, IsGrandPrize))
BOOST_DESCRIBE_STRUCT(Reward, (), (Id, Type, Amount, Data, Metadata))
BOOST_DESCRIBE_STRUCT(RewardEntry, (), (Id, RewardId, Claimed))
BOOST_DESCRIBE_STRUCT(RewardClaim, (), (RewardEntryId, Reward, RewardResult, ItemId))
REGISTER_RECORD(RewardData);
REGISTER_RECORD(RewardMetadata);
REGISTER_RECORD(Reward);
REGISTER_RECORD(RewardEntry);
REGISTER_RECORD(RewardClaim);

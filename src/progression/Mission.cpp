/*
 * Lists the fields of the mission records for Boost.Describe and registers the records for
 * reflection. A new field has to be added to its list too, or code that walks the described
 * members won't see it.
 */
#include "progression/Mission.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(MissionMetadata, (), (GroupName, GroupAssetKey))
BOOST_DESCRIBE_STRUCT(Mission, (),
                      (GameDataId, Name, Description, Group, Rewards, Goal, Metadata, PlayerDataId,
                       Progress, Claimed, Expiration))
BOOST_DESCRIBE_STRUCT(EventMission, (),
                      (GameDataId, Name, Description, Start, End, Rewards, Goal, Progress, Claimed))
REGISTER_RECORD(MissionMetadata);
REGISTER_RECORD(Mission);
REGISTER_RECORD(EventMission);

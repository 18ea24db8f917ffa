/*
 * Describes and registers the ranks, their rewards and the messages that fetch them. `RankStep`
 * from the same header isn't described here, so reflection doesn't know it.
 */
#include "protocol/progression/Rank.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(ClientRewardData, (), (Rewards))
BOOST_DESCRIBE_STRUCT(ClientRank, (), (Rating, BadgeIndex, RewardData))
BOOST_DESCRIBE_STRUCT(GetClientRanksRequest, (ICommand), ())
BOOST_DESCRIBE_STRUCT(GetClientRanksResponse, (IImmediateCommand), (Error, Ranks))
REGISTER_RECORD(ClientRewardData);
REGISTER_RECORD(ClientRank);
REGISTER_RECORD(GetClientRanksRequest);
REGISTER_RECORD(GetClientRanksResponse);

/*
 * Makes the requests and answers about rewards, claims and creator codes known to reflection, so
 * that their fields can be reached by name.
 */
#include "protocol/progression/RewardCommands.h"

#include "engine/reflect/Register.h"

// The second argument names the base, the third the fields. Boost.Describe sees just what is named
// here, so a field added to a struct must be added to its line too.
BOOST_DESCRIBE_STRUCT(GetRewardsRequest, (ICommand), ())
BOOST_DESCRIBE_STRUCT(GetRewardsResponse, (IImmediateCommand), (Rewards))
BOOST_DESCRIBE_STRUCT(GetRewardEntryRequest, (ICommand), (RewardEntryId))
BOOST_DESCRIBE_STRUCT(GetRewardEntryResponse, (IImmediateCommand), (RewardEntry))
BOOST_DESCRIBE_STRUCT(ClaimRewardsRequest, (ICommand), (RewardEntries, ClaimInfos))
BOOST_DESCRIBE_STRUCT(ClaimRewardsResponse, (IImmediateCommand), (RewardClaims, ClaimInfos, Error))
REGISTER_RECORD(GetRewardsRequest);
REGISTER_RECORD(GetRewardsResponse);
REGISTER_RECORD(GetRewardEntryRequest);
REGISTER_RECORD(GetRewardEntryResponse);
REGISTER_RECORD(ClaimRewardsRequest);
REGISTER_RECORD(ClaimRewardsResponse);

BOOST_DESCRIBE_STRUCT(SubmitCreatorCodeRequest, (ICommand), (Code))
BOOST_DESCRIBE_STRUCT(SubmitCreatorCodeResponse, (IImmediateCommand), (Error, RewardClaims))
REGISTER_RECORD(SubmitCreatorCodeRequest);
REGISTER_RECORD(SubmitCreatorCodeResponse);

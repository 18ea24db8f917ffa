/*
 * Describes and registers two pairs of commands, one that reads today's present and one that
 * claims it; neither request has fields of its own.
 */
#include "protocol/modes/DailyDrip.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(GetDailyDripRequest, (ICommand), ())
BOOST_DESCRIBE_STRUCT(GetDailyDripResponse, (IImmediateCommand), (Reward, Claimed, Error))
BOOST_DESCRIBE_STRUCT(ClaimDailyDripRequest, (ICommand), ())
BOOST_DESCRIBE_STRUCT(ClaimDailyDripResponse, (IImmediateCommand), (RewardClaim, Error))
REGISTER_RECORD(GetDailyDripRequest);
REGISTER_RECORD(GetDailyDripResponse);
REGISTER_RECORD(ClaimDailyDripRequest);
REGISTER_RECORD(ClaimDailyDripResponse);

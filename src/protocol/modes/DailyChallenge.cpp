/*
 * Describes and registers the daily challenge's player data and the request and answer that fetch
 * it; Data is optional, so an answer can come without any.
 */
#include "protocol/modes/DailyChallenge.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(DailyChallengePlayerData, (),
                      (Attempts, CurrentStreak, HighestStreak, LifetimeWins, LeaderboardReset,
                       CompletionsByAttempts, RewardEntry))
BOOST_DESCRIBE_STRUCT(DailyChallengesDetailsReq, (ICommand), ())
BOOST_DESCRIBE_STRUCT(DailyChallengesDetailsRes, (IImmediateCommand), (Completed, NextReset, Data))
REGISTER_RECORD(DailyChallengePlayerData);
REGISTER_RECORD(DailyChallengesDetailsReq);
REGISTER_RECORD(DailyChallengesDetailsRes);

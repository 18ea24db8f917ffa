/*
 * Describes and registers the record of a player that others see, which nests details, and these
 * in turn the stats and the custom profile. Presence sits beside the details, not inside them.
 */
#include "protocol/players/PlayerInfoAndStats.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(PlayerStats, (), (Wins, Losses, Tavos, Rating, TeamBuilderWins))
BOOST_DESCRIBE_STRUCT(PlayerDetails, (),
                      (Stats, CustomProfile, TavosToday, SkinsCollected, TavosAllTime,
                       CardsPurchased, HighestRating, PVPChallengeCompletions, DailyChallengeWins,
                       DailyChallengeCurrentStreak, DailyChallengeHighestStreak, CCHighestScore,
                       CCCompletions, CCFastestTime, SelectedDeckInfo))
BOOST_DESCRIBE_STRUCT(PlayerInfoAndStats, (), (NameAndHash, PlayerId, Details, Presence, Anonymous))
REGISTER_RECORD(PlayerStats);
REGISTER_RECORD(PlayerDetails);
REGISTER_RECORD(PlayerInfoAndStats);

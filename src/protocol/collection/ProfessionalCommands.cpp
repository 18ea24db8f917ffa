/*
 * Describes and registers the request for the pro database and its response, along with the
 * records nested in it. The response keeps the pros themselves apart from the player's progress:
 * which pros are discovered or purchased, and the levels and unlocks by pro id.
 */
#include "protocol/collection/ProfessionalCommands.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(ProfessionalLevel, (),
                      (Id, ProId, Level, ClassLevelRequired, Rewards, RewardEntries))
BOOST_DESCRIBE_STRUCT(ProfessionalUnlocks, (), (TapEmote, FlavorText1, FlavorText2))
BOOST_DESCRIBE_STRUCT(ProfessionalDb, (), (professionals))
BOOST_DESCRIBE_STRUCT(GetProfessionalDatabaseRequest, (ICommand), ())
BOOST_DESCRIBE_STRUCT(GetProfessionalDatabaseResponse, (IImmediateCommand),
                      (Error, ProfessionalDb, Discovered, Purchased, ProfessionalLevels,
                       ProfessionalUnlocks))
REGISTER_RECORD(ProfessionalLevel);
REGISTER_RECORD(ProfessionalUnlocks);
REGISTER_RECORD(ProfessionalDb);
REGISTER_RECORD(GetProfessionalDatabaseRequest);
REGISTER_RECORD(GetProfessionalDatabaseResponse);

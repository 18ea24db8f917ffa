/*
 * Describes and registers the id and texts of a scenario.
 */
#include "protocol/lobby/ScenarioMetadata.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(ScenarioMetadata, (), (Id, Name, Description))
REGISTER_RECORD(ScenarioMetadata);

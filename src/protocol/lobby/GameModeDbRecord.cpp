/*
 * Gives the game mode records, and the request and response that go with them, their reflection
 * data. A field left out of its type's list stays out of the description.
 */
#include "protocol/lobby/GameModeDbRecord.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(GameModeDbRecord, (), (id, name, description, RankedColors, UnrankedColors))
BOOST_DESCRIBE_STRUCT(GameModeDatabase, (), (game_modes))
REGISTER_RECORD(GameModeDbRecord);
REGISTER_RECORD(GameModeDatabase);

BOOST_DESCRIBE_STRUCT(MatchGameModesRequest, (ICommand), ())
BOOST_DESCRIBE_STRUCT(MatchGameModesResponse, (IImmediateCommand), (GameModeDb))
REGISTER_RECORD(MatchGameModesRequest);
REGISTER_RECORD(MatchGameModesResponse);

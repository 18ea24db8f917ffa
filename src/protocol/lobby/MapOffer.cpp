/*
 * Describes and registers maps from the inside out: tracks make up a map, and maps make up the
 * database that an offer carries.
 */
#include "protocol/lobby/MapOffer.h"

#include "engine/reflect/Register.h"

REGISTER_ENUM(LevelType, StandardPlayable, Business);
BOOST_DESCRIBE_STRUCT(TrackData, (), (activation_probabilities, level_types))
BOOST_DESCRIBE_STRUCT(MapDbRecord, (), (name, description, tracks))
BOOST_DESCRIBE_STRUCT(MapDatabase, (), (maps))
BOOST_DESCRIBE_STRUCT(MapOfferCommand, (ICommand), (mapDb))
BOOST_DESCRIBE_STRUCT(MapSelectedCommand, (ICommand), (map_selected))
REGISTER_RECORD(TrackData);
REGISTER_RECORD(MapDbRecord);
REGISTER_RECORD(MapDatabase);
REGISTER_RECORD(MapOfferCommand);
// The selection holds a whole `MapDbRecord`, not an index into the offered maps.
REGISTER_RECORD(MapSelectedCommand, QueuedForInGameReconnect);

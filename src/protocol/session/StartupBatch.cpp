/*
 * Registers the pair that bundles several requests, and then their answers, into one command, and
 * the two version records.
 */
#include "protocol/session/StartupBatch.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(DatabaseInitializationRequest, (ICommand), (RequestBatch))
BOOST_DESCRIBE_STRUCT(DatabaseInitializationResponse, (IImmediateCommand), (ResponseBatch))
REGISTER_RECORD(DatabaseInitializationRequest);
REGISTER_RECORD(DatabaseInitializationResponse);

// These have no `ICommand` base: they just hold a version and aren't commands by themselves.
BOOST_DESCRIBE_STRUCT(VersionedRequest, (), (DataVersion))
BOOST_DESCRIBE_STRUCT(VersionedResponse, (), (DataVersion))
REGISTER_RECORD(VersionedRequest);
REGISTER_RECORD(VersionedResponse);

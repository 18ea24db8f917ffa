/*
 * Registers the logout command, an immediate one that has no fields to describe.
 */
#include "protocol/session/ConnectionEvents.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(PlayerLogOut, (IImmediateCommand), ())
REGISTER_RECORD(PlayerLogOut);

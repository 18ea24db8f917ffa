/*
 * Describes and registers the command that brings back an open invitation. `PreMatchInfo` gets no
 * description here.
 */
#include "protocol/lobby/PreMatchInfo.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(RestoreInvitationCommand, (ICommand), (Invitation))
REGISTER_RECORD(RestoreInvitationCommand);

/*
 * Registers the pair of sender and target, a plain struct and no command, hence the empty base
 * list.
 */
#include "protocol/session/MessageBase.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(MessageBase, (), (SenderPlayerId, TargetPlayerId))
REGISTER_RECORD(MessageBase);

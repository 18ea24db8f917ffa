/*
 * Describes and registers the request and response for watchable matches. Both stay out of the
 * log; only the request has `DoesNotTriggerConnectionWarning`.
 */
#include "protocol/lobby/LiveMatches.h"

#include "engine/reflect/Register.h"

BOOST_DESCRIBE_STRUCT(LobbyUpdateRequest, (ICommand), ())
BOOST_DESCRIBE_STRUCT(LobbyUpdateResponse, (ICommand), (match_info_list, IdsToNames))
REGISTER_RECORD(LobbyUpdateRequest, IgnoredByCommandSession, DoesNotTriggerConnectionWarning,
                DoNotLog);
REGISTER_RECORD(LobbyUpdateResponse, IgnoredByCommandSession, DoNotLog);

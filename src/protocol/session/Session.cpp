/*
 * Registers the commands that open, keep alive and end a session, and the server's notices of
 * failed requests and rate limits.
 */
#include "protocol/session/Session.h"

#include "engine/reflect/Register.h"

// `Token` is among the described fields and must not be logged, so `HasSecrets` has to stay on the
// registration below.
BOOST_DESCRIBE_STRUCT(SessionStartRequest, (ICommand),
                      (Name, Uid, Token, DeviceId, CreatorCode, DevOverrideId, ProtocolVersion,
                       Platform, ApplicationVersion, SessionId))
BOOST_DESCRIBE_STRUCT(SessionStartResponse, (IImmediateCommand),
                      (Error, RejoinMatch, RemoteLoadPath, Spectating, PlayedElsewhere))
BOOST_DESCRIBE_STRUCT(SessionEndRequest, (ICommand), ())
BOOST_DESCRIBE_STRUCT(HeartbeatRequest, (ICommand), ())
BOOST_DESCRIBE_STRUCT(HeartbeatResponse, (IImmediateCommand), ())
BOOST_DESCRIBE_STRUCT(RequestFailedCommand, (IImmediateCommand), (CommandType))
REGISTER_RECORD(SessionStartRequest, DoesNotTriggerConnectionWarning, HasSecrets);
REGISTER_RECORD(SessionStartResponse);
REGISTER_RECORD(SessionEndRequest);
// Heartbeats go both ways without data, and both are flagged to stay out of the log and the
// command session. The request alone also bears `DoesNotTriggerConnectionWarning`.
REGISTER_RECORD(HeartbeatRequest, IgnoredByCommandSession, DoesNotTriggerConnectionWarning,
                DoNotLog);
REGISTER_RECORD(HeartbeatResponse, IgnoredByCommandSession, DoNotLog);
REGISTER_RECORD(RequestFailedCommand);

BOOST_DESCRIBE_STRUCT(RateLimitResponse, (IImmediateCommand), ())
REGISTER_RECORD(RateLimitResponse);

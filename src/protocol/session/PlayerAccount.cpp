/*
 * Registers the commands that give a player a name and the one that revokes an Apple sign-in
 * token.
 */
#include "protocol/session/PlayerAccount.h"

#include "engine/reflect/Register.h"

// `player_id` below keeps its spelling because Boost.Describe uses the member's own identifier as
// its name.
BOOST_DESCRIBE_STRUCT(PlayerConvertAnonymousRequest, (ICommand), (UserId, Name))
BOOST_DESCRIBE_STRUCT(PlayerConvertAnonymousResponse, (IImmediateCommand), (Error, AcceptedName))
BOOST_DESCRIBE_STRUCT(SetPlayerNameCommand, (ICommand), (player_id, Name, UserId))
REGISTER_RECORD(PlayerConvertAnonymousRequest);
REGISTER_RECORD(PlayerConvertAnonymousResponse);
REGISTER_RECORD(SetPlayerNameCommand);

// The request carries `Token`, hence `HasSecrets` on its registration; the answer has no fields.
BOOST_DESCRIBE_STRUCT(AppleAuthRevokeTokenRequest, (ICommand), (Token))
BOOST_DESCRIBE_STRUCT(AppleAuthRevokeTokenResponse, (IImmediateCommand), ())
REGISTER_RECORD(AppleAuthRevokeTokenRequest, HasSecrets);
REGISTER_RECORD(AppleAuthRevokeTokenResponse);

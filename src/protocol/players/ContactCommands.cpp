/*
 * Describes and registers the commands for friends, friend requests, suggested contacts and the
 * player's own visibility. The client's commands come in pairs of request and answer, while
 * ContactUpdateUserMessage has no request and reports what another player did. Contacts travel as
 * PlayerInfoAndStats, keyed by player id except for recent opponents, which are a plain list.
 */
#include "protocol/players/ContactCommands.h"

#include "engine/reflect/Register.h"

// Repeats the header's enumerators in their order, so a new one has to be entered in both places.
REGISTER_ENUM(RequestStatusCode, None, NotFound, ConnectionError, AlreadyFriends, DatabaseError);
REGISTER_ENUM(ContactUpdateState, None, Created, Rejected, Accepted, Canceled, Removed, Updated);
// An empty last list means that the command adds no fields to its base.
BOOST_DESCRIBE_STRUCT(GetContactsDataRequestV2, (ICommand), ())
BOOST_DESCRIBE_STRUCT(GetContactsDataResponseV2, (IImmediateCommand), (Friends))
BOOST_DESCRIBE_STRUCT(GetPendingContactsDataRequestV2, (ICommand), ())
BOOST_DESCRIBE_STRUCT(GetPendingContactsDataResponseV2, (IImmediateCommand),
                      (PendingSent, PendingReceived))
BOOST_DESCRIBE_STRUCT(GetSuggestedContactsDataRequestV2, (ICommand), ())
BOOST_DESCRIBE_STRUCT(GetSuggestedContactsDataResponseV2, (IImmediateCommand), (RecentOpponents))
BOOST_DESCRIBE_STRUCT(SendFriendRequestRequestV2, (ICommand), (PlayerId, PlayerNameAndHash))
BOOST_DESCRIBE_STRUCT(SendFriendRequestResponseV2, (IImmediateCommand),
                      (PlayerInfo, RequestStatus, Pending))
BOOST_DESCRIBE_STRUCT(AcceptFriendRequestRequestV2, (ICommand), (PlayerId))
BOOST_DESCRIBE_STRUCT(AcceptFriendRequestResponseV2, (IImmediateCommand),
                      (PlayerInfo, RequestStatus))
BOOST_DESCRIBE_STRUCT(DeclineFriendRequestRequestV2, (ICommand), (PlayerId))
BOOST_DESCRIBE_STRUCT(DeclineFriendRequestResponseV2, (IImmediateCommand), (PlayerId, Error))
BOOST_DESCRIBE_STRUCT(CancelFriendRequestRequestV2, (ICommand), (PlayerId))
BOOST_DESCRIBE_STRUCT(CancelFriendRequestResponseV2, (IImmediateCommand), (PlayerId, Error))
BOOST_DESCRIBE_STRUCT(UnfriendRequestV2, (ICommand), (PlayerId))
BOOST_DESCRIBE_STRUCT(UnfriendResponseV2, (IImmediateCommand), (PlayerId, Error))
BOOST_DESCRIBE_STRUCT(PlayerSetVisibilityRequest, (ICommand), (StatusID))
BOOST_DESCRIBE_STRUCT(PlayerSetVisibilityResponse, (IImmediateCommand), (StatusID))
BOOST_DESCRIBE_STRUCT(ContactUpdateUserMessage, (IImmediateCommand, MessageBase),
                      (State, SenderContactInfo))
REGISTER_RECORD(GetContactsDataRequestV2);
REGISTER_RECORD(GetContactsDataResponseV2);
REGISTER_RECORD(GetPendingContactsDataRequestV2);
REGISTER_RECORD(GetPendingContactsDataResponseV2);
REGISTER_RECORD(GetSuggestedContactsDataRequestV2);
REGISTER_RECORD(GetSuggestedContactsDataResponseV2);
REGISTER_RECORD(SendFriendRequestRequestV2);
// Sending and accepting answer with a status code and the other player's data; declining,
// canceling and unfriending answer with the bare id and an error text.
REGISTER_RECORD(SendFriendRequestResponseV2);
REGISTER_RECORD(AcceptFriendRequestRequestV2);
REGISTER_RECORD(AcceptFriendRequestResponseV2);
REGISTER_RECORD(DeclineFriendRequestRequestV2);
REGISTER_RECORD(DeclineFriendRequestResponseV2);
REGISTER_RECORD(CancelFriendRequestRequestV2);
REGISTER_RECORD(CancelFriendRequestResponseV2);
REGISTER_RECORD(UnfriendRequestV2);
REGISTER_RECORD(UnfriendResponseV2);
REGISTER_RECORD(PlayerSetVisibilityRequest);
// StatusID is a plain int32_t here but a PlayerVisibility in the request, since a failure comes
// back as a negative number, which the enum has no name for.
REGISTER_RECORD(PlayerSetVisibilityResponse);
// Has two bases, and both are named in its description so that the fields of MessageBase count as
// its own.
REGISTER_RECORD(ContactUpdateUserMessage);

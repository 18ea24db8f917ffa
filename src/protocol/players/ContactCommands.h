#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "protocol/Command.h"
#include "protocol/players/PlayerInfoAndStats.h"
#include "protocol/session/MessageBase.h"

/// By player id.
using ContactMap = std::map<uint32_t, PlayerInfoAndStats>;

enum class RequestStatusCode : int32_t {
  None,
  NotFound,
  ConnectionError,
  AlreadyFriends,
  DatabaseError
};

struct GetContactsDataRequestV2 : ICommand {};
struct GetContactsDataResponseV2 : IImmediateCommand {
  ContactMap Friends;
};

/// Friend requests that nobody has answered yet.
struct GetPendingContactsDataRequestV2 : ICommand {};
struct GetPendingContactsDataResponseV2 : IImmediateCommand {
  ContactMap PendingSent;
  ContactMap PendingReceived;
};

struct GetSuggestedContactsDataRequestV2 : ICommand {};
struct GetSuggestedContactsDataResponseV2 : IImmediateCommand {
  std::vector<PlayerInfoAndStats> RecentOpponents;
};

/// Names the other player in one of two ways.
struct SendFriendRequestRequestV2 : ICommand {
  uint32_t PlayerId = 0;
  std::optional<::PlayerNameAndHash> PlayerNameAndHash;
};
struct SendFriendRequestResponseV2 : IImmediateCommand {
  PlayerInfoAndStats PlayerInfo;
  RequestStatusCode RequestStatus = RequestStatusCode::None;
  bool Pending = false;  ///< false: he had asked, too, and they are friends now
};

struct AcceptFriendRequestRequestV2 : ICommand {
  uint32_t PlayerId = 0;
};
struct AcceptFriendRequestResponseV2 : IImmediateCommand {
  PlayerInfoAndStats PlayerInfo;
  RequestStatusCode RequestStatus = RequestStatusCode::None;
};

struct DeclineFriendRequestRequestV2 : ICommand {
  uint32_t PlayerId = 0;
};
struct DeclineFriendRequestResponseV2 : IImmediateCommand {
  uint32_t PlayerId = 0;
  std::string Error;
};

struct CancelFriendRequestRequestV2 : ICommand {
  uint32_t PlayerId = 0;
};
struct CancelFriendRequestResponseV2 : IImmediateCommand {
  uint32_t PlayerId = 0;
  std::string Error;
};

struct UnfriendRequestV2 : ICommand {
  uint32_t PlayerId = 0;
};
struct UnfriendResponseV2 : IImmediateCommand {
  uint32_t PlayerId = 0;
  std::string Error;
};

struct PlayerSetVisibilityRequest : ICommand {
  PlayerVisibility StatusID = PlayerVisibility::PlayerOffline;
};
struct PlayerSetVisibilityResponse : IImmediateCommand {
  int32_t StatusID = 0;  ///< what was asked for; negative: it couldn't be done
};

/// What the other player has done: asked for friendship, answered, taken it back, ended it; or his
/// presence has changed.
enum class ContactUpdateState : int32_t {
  None,
  Created,
  Rejected,
  Accepted,
  Canceled,
  Removed,
  Updated
};
struct ContactUpdateUserMessage : IImmediateCommand, MessageBase {
  ContactUpdateState State = ContactUpdateState::None;
  PlayerInfoAndStats SenderContactInfo;
};

#pragma once

#include <cstdint>
#include <string>

#include "protocol/Command.h"

/// Says who the player is. The first command of every session.
struct SessionStartRequest : ICommand {
  std::string Name;
  std::string Uid;    ///< of the signed-in account
  std::string Token;  ///< proves it, and must never be logged
  std::string DeviceId;
  std::string CreatorCode;
  int32_t DevOverrideId = 0;  ///< for developers: the player to appear as
  int32_t ProtocolVersion = 0;
  std::string Platform;
  std::string ApplicationVersion;
  /// The one that goes on after a cut, as the server's messages named it. 0: the player has just
  /// begun, or wants to play here.
  int32_t SessionId = 0;
};
struct SessionStartResponse : IImmediateCommand {
  std::string Error;  ///< empty: the session has begun
  // The player is still in a match, as a player or to watch.
  bool RejoinMatch = false;
  std::string RemoteLoadPath;
  bool Spectating = false;
  /// On another phone, since this one's last session: what it still meant to do may be out of date.
  /// Whatever keeps such a thing asks: `Ask` for wishes and payments, `NetworkedConnection` for
  /// moves, `PresenceManager` for the last word in a match and for invitations,
  /// `PauseButtonAndScreen` for a resignation, `DeckDatabaseService` for decks,
  /// `PlayerContactsService` for who may see him.
  bool PlayedElsewhere = false;
};

/// The player logs out.
struct SessionEndRequest : ICommand {};

/// Keeps the connection alive and measures it.
struct HeartbeatRequest : ICommand {};
struct HeartbeatResponse : IImmediateCommand {};

/// The server couldn't answer a request.
struct RequestFailedCommand : IImmediateCommand {
  std::string CommandType;  ///< "GetDeckRequest"
};

/// The client asks too often. Nothing is done about it.
struct RateLimitResponse : IImmediateCommand {};

#pragma once

#include "data/DatabaseService.h"
#include "net/Ask.h"
#include "protocol/players/ContactCommands.h"

struct ConnectionStateChanged;
struct GameOverCommandV2;
struct LocalPlayerInfoUpdated;
struct MatchJoinResponse;
struct OtherPlayerInfoReceived;
struct SessionStartResponse;
struct ShowSelectedProfessionalsCommand;

/// Any of the player's lists has changed, or all of them have come anew.
struct PlayerContactsUpdated {};

/// The server has heard how the player wants to be seen.
struct PlayerVisibilityUpdated {
  std::string Error;  ///< empty: it is so now
};

/// The player has asked somebody to be friends, and the server has passed it on.
struct FriendRequestSent {
  PlayerInfoAndStats PlayerInfo;
};

/// Whom the player knows: friends, requests for friendship that he has got or sent, and the latest
/// opponents. The start doesn't load them; whoever shows them asks for them first. From then on the
/// server tells what the others do, and each new session reads all of it again. Refusals are
/// explained in a pop-up.
class PlayerContactsService : public DatabaseService {
 public:
  // Empty until they are loaded.
  const ContactMap& Friends() const { return _friends; }
  const ContactMap& PendingReceived() const { return _pendingReceived; }
  const ContactMap& PendingSent() const { return _pendingSent; }
  const std::vector<PlayerInfoAndStats>& RecentOpponents() const { return _recentOpponents; }

  bool IsFriend(uint32_t playerId) const { return _friends.contains(playerId); }
  bool IsIncoming(uint32_t playerId) const { return _pendingReceived.contains(playerId); }
  bool IsOutgoing(uint32_t playerId) const { return _pendingSent.contains(playerId); }
  bool IsPending(uint32_t playerId) const { return IsIncoming(playerId) || IsOutgoing(playerId); }

  // Once the player has decided about somebody, the next decision waits for the server's answer.
  Asked<SendFriendRequestResponseV2> AddContact(const PlayerNameAndHash& player);
  Asked<SendFriendRequestResponseV2> AddContact(uint32_t playerId);
  Asked<AcceptFriendRequestResponseV2> AcceptRequest(uint32_t playerId);
  Asked<DeclineFriendRequestResponseV2> DeclineRequest(uint32_t playerId);
  Asked<CancelFriendRequestResponseV2> CancelRequest(uint32_t playerId);
  Asked<UnfriendResponseV2> Unfriend(uint32_t playerId);
  /// One of these is under way.
  bool IsDecidingAbout(uint32_t playerId) const;

  /// Online or invisible; answered by `PlayerVisibilityUpdated`. `StateKeys::KOnlineToggleState`
  /// remembers it.
  void SetVisibility(PlayerVisibility status);
  /// Watches the match that a friend is in.
  void SpectateContact(const std::string& matchId);

  using DatabaseService::Request;
  /// All lists.
  void Request() override;
  void RequestFriends();
  void RequestPending();
  void RequestRecent();
  /// `co_await` it: all lists are there.
  Until WaitForData() const;

  void Initialize() override;
  std::vector<AnyCommand> GetStartupCommands() override { return {}; }
  bool IsLoaded() const override { return _hasFriends && _hasPending && _hasRecent; }
  void Unload() override;

 private:
  void OnFriends(const GetContactsDataResponseV2& response);
  void OnPending(const GetPendingContactsDataResponseV2& response);
  void OnRecent(const GetSuggestedContactsDataResponseV2& response);
  void OnRequestSent(const SendFriendRequestResponseV2& response);
  void OnAccepted(const AcceptFriendRequestResponseV2& response);
  void OnDeclined(const DeclineFriendRequestResponseV2& response);
  void OnCanceled(const CancelFriendRequestResponseV2& response);
  void OnUnfriended(const UnfriendResponseV2& response);
  void OnVisibility(const PlayerSetVisibilityResponse& response);
  void OnContactUpdate(const ContactUpdateUserMessage& message);
  void OnMatchJoin(const MatchJoinResponse& response);
  void OnProfile(const OtherPlayerInfoReceived& event);
  void OnMatchStart(const ShowSelectedProfessionalsCommand& command);
  void OnGameOver(const GameOverCommandV2& command);
  void OnConnection(const ConnectionStateChanged& event);
  void OnSession(const SessionStartResponse& response);
  void OnOwnProfile(const LocalPlayerInfoUpdated& event);

  template <Command Answer>
  Asked<Answer> ChangeContact(const AnyCommand& request, const std::string& subject = "");
  void TellListsArrived();
  /// In all lists.
  std::vector<PlayerInfoAndStats*> RecordsOf(uint32_t playerId);
  void TakeStats(const PlayerInfoAndStats& player);
  void Befriend(const PlayerInfoAndStats& player);
  void RemoveContact(uint32_t playerId, const std::string& error);
  void ShowContactRequestError(RequestStatusCode status, const PlayerInfoAndStats& player) const;

  ContactMap _friends;
  ContactMap _pendingReceived;
  ContactMap _pendingSent;
  std::vector<PlayerInfoAndStats> _recentOpponents;
  bool _hasFriends = false;
  bool _hasPending = false;
  bool _hasRecent = false;
  bool _isFollowed = false;       // somebody has asked for the lists
  bool _playedElsewhere = false;  // and his profile hasn't come since
};

/*
 * Keeps the player's friends, the pending requests in both directions and the recent opponents,
 * and changes them as answers and messages arrive. Three separate reads fill the lists; later
 * edits come from the answers to the player's own actions and from updates about what others did,
 * and PlayerContactsUpdated tells views of them. Profiles and match results freshen the stored
 * records without that event. The player's own visibility is handled here as well and ends in a
 * state variable.
 */
#include "data/social/PlayerContactsService.h"

#include "core/ShowPopup.h"
#include "core/state/AppState.h"
#include "core/state/StateKeys.h"
#include "data/player/PlayerInfoService.h"
#include "engine/Log.h"
#include "engine/device/Texts.h"
#include "engine/draw/text/TextLayout.h"
#include "net/presence/PresenceManager.h"
#include "protocol/lobby/MatchRequests.h"
#include "protocol/lobby/ProfessionalOffer.h"
#include "protocol/match/GameOver.h"
#include "protocol/session/ConnectionEvents.h"
#include "protocol/session/Session.h"

REGISTER_DATABASE_SERVICE(PlayerContactsService);

void PlayerContactsService::Initialize() {
  Listen(&PlayerContactsService::OnFriends);
  Listen(&PlayerContactsService::OnPending);
  Listen(&PlayerContactsService::OnRecent);
  Listen(&PlayerContactsService::OnRequestSent);
  Listen(&PlayerContactsService::OnAccepted);
  Listen(&PlayerContactsService::OnDeclined);
  Listen(&PlayerContactsService::OnCanceled);
  Listen(&PlayerContactsService::OnUnfriended);
  Listen(&PlayerContactsService::OnVisibility);
  Listen(&PlayerContactsService::OnContactUpdate);
  Listen(&PlayerContactsService::OnMatchJoin);
  Listen(&PlayerContactsService::OnProfile);
  Listen(&PlayerContactsService::OnMatchStart);
  Listen(&PlayerContactsService::OnGameOver);
  Listen(&PlayerContactsService::OnConnection);
  Listen(&PlayerContactsService::OnSession);
  Listen(&PlayerContactsService::OnOwnProfile);
}

void PlayerContactsService::Unload() {
  _friends.clear();
  _pendingReceived.clear();
  _pendingSent.clear();
  _recentOpponents.clear();
  // With _isFollowed cleared, a new connection reads nothing until somebody calls Request() again.
  _hasFriends = _hasPending = _hasRecent = _isFollowed = false;
  DatabaseService::Unload();
}

// The lists.

void PlayerContactsService::Request() {
  // From now on OnConnection repeats these three reads whenever the connection is back.
  _isFollowed = true;
  RequestFriends();
  RequestPending();
  RequestRecent();
}
void PlayerContactsService::OnConnection(const ConnectionStateChanged& event) {
  // Nobody has told us what others did meanwhile.
  if (event.IsConnected && _isFollowed) Request();
}
void PlayerContactsService::RequestFriends() {
  Read(GetContactsDataRequestV2{});
}
void PlayerContactsService::RequestPending() {
  Read(GetPendingContactsDataRequestV2{});
}
void PlayerContactsService::RequestRecent() {
  Read(GetSuggestedContactsDataRequestV2{});
}

Until PlayerContactsService::WaitForData() const {
  return Until([this] { return IsLoaded(); });
}

void PlayerContactsService::OnFriends(const GetContactsDataResponseV2& response) {
  // The answer replaces the whole map, so whatever was added or erased here in the meantime gives
  // way to what the server says.
  _friends = response.Friends;
  _hasFriends = true;
  TellListsArrived();
}
void PlayerContactsService::OnPending(const GetPendingContactsDataResponseV2& response) {
  _pendingReceived = response.PendingReceived;
  _pendingSent = response.PendingSent;
  _hasPending = true;
  TellListsArrived();
}
void PlayerContactsService::OnRecent(const GetSuggestedContactsDataResponseV2& response) {
  _recentOpponents = response.RecentOpponents;
  _hasRecent = true;
  TellListsArrived();
}
// Each of the three answers ends here, in whatever order they come. Nothing is told until
// IsLoaded() holds; after that, every list that is read again is announced by itself.
void PlayerContactsService::TellListsArrived() {
  if (!IsLoaded()) return;
  ExecuteLoad(PlayerContactsUpdated{});
}

// What the player does.

namespace {
// One subject for whatever is done about a player: accepting and unfriending player 42 are both
// "contact 42", so IsDecidingAbout finds either of them.
std::string ContactOf(uint32_t playerId) {
  return fmt::format("contact {}", playerId);
}
}  // namespace

// A request by name and hash has no player id to build this subject from, so it isn't found here.
bool PlayerContactsService::IsDecidingAbout(uint32_t playerId) const {
  return AskingAbout(*this, ContactOf(playerId)) != nullptr;
}

// The common way for all changes to a contact. It only sends and deals with failure; the lists are
// changed by the listener for the answer, such as OnAccepted.
template <Command Answer>
Asked<Answer> PlayerContactsService::ChangeContact(const AnyCommand& request,
                                                   const std::string& subject) {
  // An answer that refuses is explained by its listener.
  AskOptions<Answer> options{.Subject = subject};
  options.OnFailure = [this](const Reply<Answer>& reply) {
    // Nothing has left the device, so the lists can't have changed and needn't be read again.
    if (reply.How == Ending::NotSent) return;
    // It may have been done: now, or earlier by a request whose answer was lost.
    Request();
    // If there is an answer, its listener shows the reason; a popup here as well would be a second
    // one for the same failure.
    if (!reply.HasAnswer) ShowContactRequestError(RequestStatusCode::None, {});
  };
  // Checked at compile time, so that answers without a RequestStatus can use this template, too.
  // For those no IsRefusal is set here.
  if constexpr (requires(Answer answer) { answer.RequestStatus; }) {
    options.IsRefusal = [](const Answer& answer) {
      return answer.RequestStatus != RequestStatusCode::None;
    };
  }
  return Ask<Answer>(*this, request, std::move(options));
}

Asked<SendFriendRequestResponseV2> PlayerContactsService::AddContact(
    const PlayerNameAndHash& player) {
  return ChangeContact<SendFriendRequestResponseV2>(
      SendFriendRequestRequestV2{.PlayerNameAndHash = player});
}
Asked<SendFriendRequestResponseV2> PlayerContactsService::AddContact(uint32_t playerId) {
  return ChangeContact<SendFriendRequestResponseV2>(
      SendFriendRequestRequestV2{.PlayerId = playerId}, ContactOf(playerId));
}
Asked<AcceptFriendRequestResponseV2> PlayerContactsService::AcceptRequest(uint32_t playerId) {
  return ChangeContact<AcceptFriendRequestResponseV2>(
      AcceptFriendRequestRequestV2{.PlayerId = playerId}, ContactOf(playerId));
}
Asked<DeclineFriendRequestResponseV2> PlayerContactsService::DeclineRequest(uint32_t playerId) {
  return ChangeContact<DeclineFriendRequestResponseV2>(
      DeclineFriendRequestRequestV2{.PlayerId = playerId}, ContactOf(playerId));
}
Asked<CancelFriendRequestResponseV2> PlayerContactsService::CancelRequest(uint32_t playerId) {
  return ChangeContact<CancelFriendRequestResponseV2>(
      CancelFriendRequestRequestV2{.PlayerId = playerId}, ContactOf(playerId));
}
Asked<UnfriendResponseV2> PlayerContactsService::Unfriend(uint32_t playerId) {
  return ChangeContact<UnfriendResponseV2>(UnfriendRequestV2{.PlayerId = playerId},
                                           ContactOf(playerId));
}

void PlayerContactsService::OnRequestSent(const SendFriendRequestResponseV2& response) {
  const PlayerInfoAndStats& player = response.PlayerInfo;
  if (response.RequestStatus != RequestStatusCode::None) {
    return ShowContactRequestError(response.RequestStatus, player);
  }
  // Without a valid player there is no id to file the record under, so neither the lists nor the
  // views are touched.
  if (!player.IsValid()) return;
  // Not pending means that no consent is awaited: the two are friends at once, for instance
  // because the other one had already asked.
  if (!response.Pending) {
    Befriend(player);
  } else if (!IsPending(player.PlayerId)) {
    // Reached only if the player isn't pending yet, so a repeated request adds no second entry.
    _pendingSent.emplace(player.PlayerId, player);
  }
  DispatchEvent(PlayerContactsUpdated{});
  DispatchEvent(FriendRequestSent{player});
}

void PlayerContactsService::OnAccepted(const AcceptFriendRequestResponseV2& response) {
  if (response.RequestStatus != RequestStatusCode::None) {
    return ShowContactRequestError(response.RequestStatus, response.PlayerInfo);
  }
  if (!response.PlayerInfo.IsValid()) return;
  // Before the new list comes, so that nobody is asked to add whom he has just accepted.
  Befriend(response.PlayerInfo);
  DispatchEvent(PlayerContactsUpdated{});
  // Befriend has only put in the record from this answer; the list read now replaces it.
  RequestFriends();
}

// Clears both directions, as the friendship may settle a request from either side. try_emplace
// leaves the record of somebody who is a friend already as it is.
void PlayerContactsService::Befriend(const PlayerInfoAndStats& player) {
  _pendingReceived.erase(player.PlayerId);
  _pendingSent.erase(player.PlayerId);
  _friends.try_emplace(player.PlayerId, player);
}

void PlayerContactsService::OnDeclined(const DeclineFriendRequestResponseV2& response) {
  RemoveContact(response.PlayerId, response.Error);
}
void PlayerContactsService::OnCanceled(const CancelFriendRequestResponseV2& response) {
  // The other one has accepted in the same moment.
  if (const auto friendly = _friends.find(response.PlayerId);
      !response.Error.empty() && friendly != _friends.end()) {
    // The answer gives only an id, so the name for the popup comes from the stored friend.
    return ShowContactRequestError(RequestStatusCode::AlreadyFriends, friendly->second);
  }
  RemoveContact(response.PlayerId, response.Error);
}
void PlayerContactsService::OnUnfriended(const UnfriendResponseV2& response) {
  RemoveContact(response.PlayerId, response.Error);
}

// Shared by declining, canceling and unfriending. The id is erased from all three maps, which does
// nothing where it is absent. After an error the lists stay as they are.
void PlayerContactsService::RemoveContact(uint32_t playerId, const std::string& error) {
  if (!error.empty()) {
    LogError("{}", error);
    return ShowContactRequestError(RequestStatusCode::None, {});
  }
  _friends.erase(playerId);
  _pendingReceived.erase(playerId);
  _pendingSent.erase(playerId);
  DispatchEvent(PlayerContactsUpdated{});
}

// The specific texts need a valid player, because they name him. Callers that know nobody pass {}
// and get the general text, whatever the status.
void PlayerContactsService::ShowContactRequestError(RequestStatusCode status,
                                                    const PlayerInfoAndStats& player) const {
  // Names are chosen by players, so markup in them must not be taken for that of the popup.
  const std::string name = EscapeMarkup(player.NameAndHash.ToString());
  std::string text = "Error sending friend request. Try again later.";
  if (player.IsValid() && status == RequestStatusCode::NotFound) {
    text = Texts::Say("Unable to find player {0}", {name});
  } else if (player.IsValid() && status == RequestStatusCode::AlreadyFriends) {
    text = Texts::Say("You are already friends with {0}", {name});
  }
  ShowPopup(*this, "Error", {.BodyText = text, .CloseButton = true});
}

void PlayerContactsService::SetVisibility(PlayerVisibility status) {
  // A failed request goes through OnVisibility with -1, so it ends in the same log line and event
  // as a negative status from the server.
  Ask<PlayerSetVisibilityResponse>(
      *this, PlayerSetVisibilityRequest{.StatusID = status},
      {.IsWish = true, .OnFailure = [this](const auto&) { OnVisibility({.StatusID = -1}); }});
}

void PlayerContactsService::OnVisibility(const PlayerSetVisibilityResponse& response) {
  if (response.StatusID < 0) {
    constexpr const char* kError = "failed to set visibility";
    LogError("{}", kError);
    DispatchEvent(PlayerVisibilityUpdated{kError});
    return;
  }
  // Written only once a status has been confirmed; after a failure the toggle keeps its former
  // state.
  GetService<AppState>()->SetStateVariable(
      StateKeys::KOnlineToggleState, response.StatusID == int32_t(PlayerVisibility::PlayerOnline));
  DispatchEvent(PlayerVisibilityUpdated{});
}

void PlayerContactsService::OnSession(const SessionStartResponse& response) {
  // Or-ed, so that a later session start that says false doesn't wipe out a true that OnOwnProfile
  // hasn't used yet.
  _playedElsewhere |= response.PlayedElsewhere;
}

// Whoever has made himself invisible on another device is so on this one, too. That he is seen may
// only mean that the server has forgotten his choice.
void PlayerContactsService::OnOwnProfile(const LocalPlayerInfoUpdated&) {
  constexpr auto kInvisible = PlayerVisibility::PlayerInvisible;
  const PlayerContactPresence& own = GetService<PlayerInfoService>()->LocalPlayerInfo().Presence;
  // The exchange stands first, so the flag is used up even if the player turns out to be visible.
  // With true and an invisible profile the code goes on; the next profile finds false and returns,
  // so it can't override a choice made here since.
  if (!std::exchange(_playedElsewhere, false) || own.VisibilityId != kInvisible) return;
  // Treated like an answer from the server: it sets the toggle state to false and tells the views,
  // but sends no request.
  OnVisibility({.StatusID = int32_t(kInvisible)});
}

void PlayerContactsService::SpectateContact(const std::string& matchId) {
  // Watching uses the same request as joining a match; if it fails, OnMatchJoin hears of it.
  GetService<PresenceManager>()->PlayGame(MatchJoinRequest{.matchId = matchId});
}

void PlayerContactsService::OnMatchJoin(const MatchJoinResponse& response) {
  // The friend isn't in that match any more.
  if (!response.ErrorMsg.empty()) RequestFriends();
}

// What others do.

void PlayerContactsService::OnProfile(const OtherPlayerInfoReceived& event) {
  // Without `PlayerContactsUpdated`: the rows would be made anew under whoever waits for this.
  const PlayerInfoAndStats& player = event.PlayerInfoAndStats;
  for (PlayerInfoAndStats* known : RecordsOf(player.PlayerId)) *known = player;
}

// One player may have several records, say as a friend and as a recent opponent, and all must
// agree. The pointers lead into the lists themselves, so use them at once: erasing or replacing
// entries leaves them dangling.
std::vector<PlayerInfoAndStats*> PlayerContactsService::RecordsOf(uint32_t playerId) {
  std::vector<PlayerInfoAndStats*> records;
  for (ContactMap* list : {&_friends, &_pendingReceived, &_pendingSent}) {
    if (const auto known = list->find(playerId); known != list->end())
      records.push_back(&known->second);
  }
  // This list isn't keyed by id and may name a player more than once, so the search goes on after
  // a match.
  for (PlayerInfoAndStats& each : _recentOpponents) {
    if (each.PlayerId == playerId) records.push_back(&each);
  }
  return records;
}

// A match tells how its players stand before and after it. Nothing else does while the player is
// online, and cards of friends are drawn from here.
void PlayerContactsService::OnMatchStart(const ShowSelectedProfessionalsCommand& command) {
  for (const PlayerInfoAndStats& player : command.PlayerStats) TakeStats(player);
}
void PlayerContactsService::OnGameOver(const GameOverCommandV2& command) {
  TakeStats(command.WinnerResult.PlayerInfo);
  TakeStats(command.LoserResult.PlayerInfo);
}
// Copies only Details; Presence and the rest of each record stay. Players in none of the lists are
// passed over, so both sides of a match can be handed in.
void PlayerContactsService::TakeStats(const PlayerInfoAndStats& player) {
  for (PlayerInfoAndStats* known : RecordsOf(player.PlayerId)) known->Details = player.Details;
}

// The sender is the other player, so the states are seen from his side: Created is his request to
// us and goes to the received ones, while Rejected answers ours and leaves the sent ones.
void PlayerContactsService::OnContactUpdate(const ContactUpdateUserMessage& message) {
  const PlayerInfoAndStats& player = message.SenderContactInfo;
  const uint32_t id = player.PlayerId;
  // An id of 0 stands for no player. Messages that come before IsLoaded() holds are dropped.
  if (!IsLoaded() || id == 0) return;
  switch (message.State) {
    case ContactUpdateState::Created:
      _pendingReceived.try_emplace(id, player);
      break;
    case ContactUpdateState::Rejected:
      _pendingSent.erase(id);
      break;
    case ContactUpdateState::Accepted:
      _pendingSent.erase(id);
      // try_emplace keeps an existing record, for example if the answer to our own request has
      // already made him a friend.
      _friends.try_emplace(id, player);
      break;
    case ContactUpdateState::Canceled:
      _pendingReceived.erase(id);
      break;
    case ContactUpdateState::Removed:
      _friends.erase(id);
      break;
    case ContactUpdateState::Updated:
      // The check comes first because at() throws for an id that isn't in the map. Only the
      // presence is taken over.
      if (IsFriend(id)) _friends.at(id).Presence = player.Presence;
      break;
    case ContactUpdateState::None:
      break;
  }
  // Sent for every state, even if nothing in the lists has changed.
  DispatchEvent(PlayerContactsUpdated{});
}

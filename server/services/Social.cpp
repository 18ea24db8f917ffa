/*
 * Keeps a player's friends and friend requests, and tells him when a contact changes. The state is
 * his Circle, with three lists and the times when answers fall due, and others.told, the presence
 * last told to him for each contact. The request handlers check the Circle and change it through
 * Move, which also changes the other one's Circle when he has an account. Whoever has none can't
 * answer for himself: Ask notes a time, and AnswerRequests decides for him once it has passed.
 */
#include "engine/device/Alphabet.h"
#include "server/People.h"
#include "server/Player.h"
#include "server/Profile.h"
#include "server/Service.h"

namespace server {
namespace {
/// The people of the data think for a moment. One in three doesn't want to.
constexpr TimeSpan kThought = {3 * TimeSpan::kTicksPerSecond};
// The same id gets the same answer at every call, which AnswerRequests relies on when it asks
// twice. Id 9 declines, since 9 % 3 is 0; 10 and 11 agree.
bool Agrees(uint32_t id) {
  return id % 3 != 0;
}

constexpr const char* kNoRequest = "There is no such request.";

// What he knows of whom.

GetContactsDataResponseV2 GetFriends(Player& player, const GetContactsDataRequestV2&) {
  ContactMap friends = Others(player, player.Get<Circle>().Friends);
  // What was told earlier may be lost: from here on, this is what he knows.
  player.others.told.clear();
  // TellPresence compares with these entries, so a friend in this answer is mentioned again only
  // when his presence differs.
  for (const auto& [id, other] : friends) player.others.told[id] = other.Presence;
  return {.Friends = std::move(friends)};
}
GetPendingContactsDataResponseV2 GetPending(Player& player,
                                            const GetPendingContactsDataRequestV2&) {
  const auto circle = player.Get<Circle>();
  return {.PendingSent = Others(player, circle.PendingSent),
          .PendingReceived = Others(player, circle.PendingReceived)};
}
GetSuggestedContactsDataResponseV2 GetSuggested(Player& player,
                                                const GetSuggestedContactsDataRequestV2&) {
  GetSuggestedContactsDataResponseV2 response;
  const std::vector<uint32_t> opponents = player.Get<Circle>().RecentOpponents;
  const ContactMap others = Others(player, opponents);
  // Walking the ids and not the map keeps the order of RecentOpponents. Ids without an entry are
  // skipped, as at() would throw on them.
  for (uint32_t id : opponents) {
    if (others.contains(id)) response.RecentOpponents.push_back(others.at(id));
  }
  return response;
}

// What they are to each other.

using List = std::vector<uint32_t> Circle::*;
// As a target for Move it means: take him out of the lists and put him in none.
constexpr List kNone = nullptr;

/// Each is in one list at most.
void Move(Player& player, uint32_t id, List to) {
  auto circle = player.Get<Circle>();
  // Erasing from all three before adding keeps an id from standing twice, even when it was in the
  // target list already.
  for (List list : {&Circle::Friends, &Circle::PendingSent, &Circle::PendingReceived}) {
    std::erase(circle.*list, id);
  }
  // The due time goes with the request, so AnswerRequests can't answer one that was settled in
  // another way.
  circle.Answers.erase(id);
  // With the entry gone, TellPresence reports him afresh if he is among the friends here, whatever
  // was said before.
  player.others.told.erase(id);
  if (to) (circle.*to).push_back(id);
  player.Set(circle);
}

/// For both of them; the other one hears of it.
void Move(Player& player, uint32_t id, List to, List toOfTheOther, ContactUpdateState what) {
  Move(player, id, to);
  Player* other = FindAccount(player, id);
  // Without an account there is no second Circle to change and nobody to tell; the player's own
  // side is already stored by then.
  if (!other) return;
  const uint32_t own = Profile(player).PlayerId;
  Move(*other, own, toOfTheOther);
  TellAbout(*other, AsSeenBy(*other, player), what);
}

std::optional<PlayerInfoAndStats> Find(const Player& player,
                                       const SendFriendRequestRequestV2& request) {
  if (!request.PlayerNameAndHash) return FindOther(player, request.PlayerId);
  // Upper and lower case don't matter in the name, but the HashId has to match exactly: "Anna"
  // finds "anna" only with the same HashId.
  const std::string name = Alphabet::ToLower(request.PlayerNameAndHash->Name);
  for (const auto& [id, other] : Others(player)) {
    if (Alphabet::ToLower(other.NameAndHash.Name) == name &&
        other.NameAndHash.HashId == request.PlayerNameAndHash->HashId) {
      return other;
    }
  }
  return {};
}

SendFriendRequestResponseV2 Ask(Player& player, const SendFriendRequestRequestV2& request) {
  const std::optional<PlayerInfoAndStats> other = Find(player, request);
  if (!other) {
    SendFriendRequestResponseV2 response{.RequestStatus = RequestStatusCode::NotFound};
    if (request.PlayerNameAndHash) response.PlayerInfo.NameAndHash = *request.PlayerNameAndHash;
    return response;
  }
  const uint32_t id = other->PlayerId;
  auto circle = player.Get<Circle>();
  if (Has(circle.Friends, id)) {
    return {.PlayerInfo = *other, .RequestStatus = RequestStatusCode::AlreadyFriends};
  }
  if (Has(circle.PendingReceived, id)) {
    // He had asked first, so asking him back counts as accepting: both become friends at once and
    // Pending isn't set.
    Move(player, id, &Circle::Friends, &Circle::Friends, ContactUpdateState::Accepted);
    return {.PlayerInfo = *other};
  }
  // Asking again changes nothing and doesn't put off an answer that is already due; the reply is
  // Pending as before.
  if (!Has(circle.PendingSent, id)) {
    Move(player, id, &Circle::PendingSent, &Circle::PendingReceived, ContactUpdateState::Created);
    if (!FindAccount(player, id)) {
      // Move has stored its own copy meanwhile. Adding the time to the copy read above and storing
      // that would undo the move.
      circle = player.Get<Circle>();
      circle.Answers[id] = DateTime::UtcNow() + kThought;
      player.Set(circle);
    }
  }
  return {.PlayerInfo = *other, .Pending = true};
}

AcceptFriendRequestResponseV2 Accept(Player& player, const AcceptFriendRequestRequestV2& request) {
  AcceptFriendRequestResponseV2 response;
  response.PlayerInfo = FindOther(player, request.PlayerId).value_or(PlayerInfoAndStats());
  const auto circle = player.Get<Circle>();
  if (Has(circle.PendingReceived, request.PlayerId)) {
    Move(player, request.PlayerId, &Circle::Friends, &Circle::Friends,
         ContactUpdateState::Accepted);
  } else {
    // Accepting twice ends here: the first call made them friends, so the second reports
    // AlreadyFriends. Without a request or a friendship it is NotFound.
    response.RequestStatus = Has(circle.Friends, request.PlayerId)
                                 ? RequestStatusCode::AlreadyFriends
                                 : RequestStatusCode::NotFound;
  }
  return response;
}

/// If the other one is in this list, he is in none afterwards. Gives the error; none when he has
/// ended it himself a moment ago.
std::string End(Player& player, uint32_t id, List from, ContactUpdateState what) {
  const auto circle = player.Get<Circle>();
  if (!Has(circle.*from, id)) {
    // When he has accepted a request that is now being cancelled, he is in Friends and not in
    // PendingSent, so the caller gets the error. When he has declined it, he is in no list and the
    // wish is already fulfilled.
    const bool isStillSomething =
        Has(circle.Friends, id) || Has(circle.PendingSent, id) || Has(circle.PendingReceived, id);
    return isStillSomething ? kNoRequest : "";
  }
  Move(player, id, kNone, kNone, what);
  return {};
}
DeclineFriendRequestResponseV2 Decline(Player& player,
                                       const DeclineFriendRequestRequestV2& request) {
  return {.PlayerId = request.PlayerId,
          .Error = End(player, request.PlayerId, &Circle::PendingReceived,
                       ContactUpdateState::Rejected)};
}
CancelFriendRequestResponseV2 Cancel(Player& player, const CancelFriendRequestRequestV2& request) {
  return {
      .PlayerId = request.PlayerId,
      .Error = End(player, request.PlayerId, &Circle::PendingSent, ContactUpdateState::Canceled)};
}
UnfriendResponseV2 Unfriend(Player& player, const UnfriendRequestV2& request) {
  return {.PlayerId = request.PlayerId,
          .Error = End(player, request.PlayerId, &Circle::Friends, ContactUpdateState::Removed)};
}

PlayerSetVisibilityResponse SetVisibility(Player& player,
                                          const PlayerSetVisibilityRequest& request) {
  // A copy: the exchange below puts the new status into it and compares the old one, so SetProfile
  // runs only after a real change.
  PlayerInfoAndStats profile = Profile(player);
  // His game says it again whenever he looks at his contacts.
  if (std::exchange(profile.Presence.VisibilityId, request.StatusID) != request.StatusID) {
    SetProfile(player, profile);
  }
  return {.StatusID = int32_t(request.StatusID)};
}

// What the others do.

void AnswerRequests(Player& player) {
  for (const auto& [id, when] : player.Get<Circle>().Answers) {
    if (when > DateTime::UtcNow()) continue;
    // Looked up at each call, because his presence decides. While he is unknown or not online the
    // entry stays in Answers and is tried again at the next call.
    const std::optional<PlayerInfoAndStats> other = FindOther(player, id);
    // Whoever is away will see it when he is back.
    if (!other || other->Presence.VisibilityId != PlayerVisibility::PlayerOnline) continue;
    // Only the player's side moves, as the other one had no account when the time was noted. Move
    // also drops the entry from Answers, so he answers once.
    Move(player, id, Agrees(id) ? &Circle::Friends : kNone);
    TellAbout(player, *other,
              Agrees(id) ? ContactUpdateState::Accepted : ContactUpdateState::Rejected);
  }
}

void TellPresence(Player& player) {
  for (const Player* other : FriendsHere(player)) {
    const PlayerInfoAndStats friendly = AsSeenBy(player, *other);
    // A new entry is told even if the presence equals a default one, which is why isNew is checked
    // before comparing.
    const auto [told, isNew] = player.others.told.try_emplace(friendly.PlayerId);
    if (!isNew && told->second == friendly.Presence) continue;
    // Noted together with the telling, so the next call stays silent until the presence changes
    // again.
    told->second = friendly.Presence;
    TellAbout(player, friendly, ContactUpdateState::Updated);
  }
}

const Service social{DataFile{"social.json"},
                     GetFriends,
                     GetPending,
                     GetSuggested,
                     Ask,
                     Accept,
                     Decline,
                     Cancel,
                     Unfriend,
                     SetVisibility,
                     AnswerRequests,
                     TellPresence};
}  // namespace
}  // namespace server

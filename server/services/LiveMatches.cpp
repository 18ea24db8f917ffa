#include "protocol/lobby/LiveMatches.h"

#include "protocol/lobby/MatchRequests.h"
#include "server/People.h"
#include "server/Player.h"
#include "server/Service.h"
#include "server/match/Hall.h"
#include "server/match/LiveMatches.h"
#include "server/match/Match.h"

namespace server {
namespace {
// The people of the data have lives of their own: they play, rest, play again, and go for lunch.

/// Whoever has just come finds everything as it is in the data.
constexpr TimeSpan kQuiet = TimeSpan::FromMinutes(1);
constexpr TimeSpan kPause = {15 * TimeSpan::kTicksPerSecond};

LobbyUpdateResponse GetLobby(Player& player, const LobbyUpdateRequest&) {
  auto lobby = player.Get<LobbyUpdateResponse>();
  lobby.match_info_list = player.GetHall().Live(player).List();
  return lobby;
}

/// A live match, or that of somebody who plays on this server.
void Watch(Player& player, const MatchJoinRequest& request) {
  match::Hall& hall = player.GetHall();
  hall.Live(player);
  match::Match* match = hall.Find(request.matchId);
  if (!match || match->IsOver()) {
    return player.Send(MatchJoinResponse{.ErrorMsg = "This match is over."});
  }
  if (match->Find(player).value_or(PlayerId::Spectator) != PlayerId::Spectator) {
    return player.Send(MatchJoinResponse{.ErrorMsg = "You play in this match."});
  }
  hall.Leave(player);
  player.Send(MatchJoinResponse{});
  match->Watch(player);
}

/// One friend at a time is away: he comes back, and the next one leaves.
void MoveFriends(const Circle& circle, ContactMap& people) {
  std::vector<PlayerContactPresence*> idle;
  for (auto& [id, player] : people) {
    if (Has(circle.Friends, id) && player.Presence.CurrentMatch.Id.empty()) {
      idle.push_back(&player.Presence);
    }
  }
  if (idle.empty()) return;
  size_t next = 0;
  for (size_t i = 0; i < idle.size(); ++i) {
    if (idle[i]->VisibilityId == PlayerVisibility::PlayerOnline) continue;
    idle[i]->VisibilityId = PlayerVisibility::PlayerOnline;
    next = i + 1;
  }
  if (next < idle.size()) idle[next]->VisibilityId = PlayerVisibility::PlayerOffline;
}

/// What they do from now on; he is told what his friends do.
void ChangeOthers(Player& player, const std::function<void(ContactMap&)>& change) {
  const auto circle = player.Get<Circle>();
  const ContactMap before = PeopleOfData(player);
  ContactMap people = before;
  change(people);
  for (const auto& [id, other] : people) {
    if (other.Presence == before.at(id).Presence) continue;
    player.others.presences[id] = other.Presence;
    if (Has(circle.Friends, id)) TellAbout(player, other, ContactUpdateState::Updated);
  }
}

/// Null: he plays in none. Whoever only watches doesn't play.
const match::Match* MatchPlayedBy(const Player& player) {
  const match::Match* match = player.GetHall().MatchOf(player);
  const bool plays = match && !match->IsOver() && match->Find(player) != PlayerId::Spectator;
  return plays ? match : nullptr;
}

/// What he plays himself, and what he sees his friends play on this server.
std::vector<const match::Match*> KnownMatches(const Player& player) {
  std::vector<const match::Match*> matches;
  if (const match::Match* own = MatchPlayedBy(player)) matches.push_back(own);
  for (const Player* other : FriendsHere(player)) {
    const match::Match* match = MatchPlayedBy(*other);
    if (match && !AsSeenBy(player, *other).Presence.CurrentMatch.Id.empty()) {
      matches.push_back(match);
    }
  }
  return matches;
}

using Partners = std::map<uint32_t, PlayerPresenceMatchInfo>;

Partners FindPartners(const Player& player) {
  Partners partners;
  for (const match::Match* match : KnownMatches(player)) {
    for (const match::Seat& seat : match->GetPlan().seats) {
      if (seat.player) continue;
      partners[seat.info.PlayerId] = {.Id = match->Id(), .GameType = match->GetPlan().type};
    }
  }
  return partners;
}

/// Whoever plays is online. The computer's pros play, too, but are nobody's people.
void SetMatch(ContactMap& people, uint32_t id, const PlayerPresenceMatchInfo& match) {
  const auto person = people.find(id);
  if (person == people.end()) return;
  PlayerContactPresence& presence = person->second.Presence;
  presence.CurrentMatch = match;
  if (!match.Id.empty()) presence.VisibilityId = PlayerVisibility::PlayerOnline;
}

/// They are there, and in that match, until it is over.
void SeatPartners(Player& player, const Partners& before, const Partners& now) {
  ChangeOthers(player, [&](ContactMap& people) {
    for (const auto& [id, match] : before) SetMatch(people, id, {});
    for (const auto& [id, match] : now) SetMatch(people, id, match);
  });
}

void GoOn(Player& player) {
  LifeOfOthers& life = player.others;
  Partners partners = FindPartners(player);
  if (partners != life.partners) {
    SeatPartners(player, life.partners, partners);
    life.partners = std::move(partners);
  }

  const DateTime now = DateTime::UtcNow();
  const bool isFirst = life.nextMove == DateTime();
  if (!isFirst && now < life.nextMove) return;
  life.nextMove = now + (isFirst ? kQuiet : kPause);
  if (isFirst) return;
  ChangeOthers(player, [&](ContactMap& people) {
    for (const auto& [id, match] : player.GetHall().Live(player).Presences()) {
      if (!life.partners.contains(id)) SetMatch(people, id, match);
    }
    MoveFriends(player.Get<Circle>(), people);
  });
}

const Service liveMatches{GetLobby, Watch, GoOn};
}  // namespace
}  // namespace server

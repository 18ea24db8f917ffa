#include "protocol/lobby/LiveMatches.h"

#include "engine/reflect/Register.h"
#include "protocol/lobby/MatchRequests.h"
#include "server/People.h"
#include "server/Player.h"
#include "server/Service.h"
#include "server/match/Hall.h"
#include "server/match/LiveMatches.h"
#include "server/match/Match.h"

namespace server {

/// The people of the data have lives of their own: they play, rest, play again, and go for lunch.
struct LifeOfOthers : ICommand {
  DateTime NextMove;
  /// Who plays with the player himself or with a friend of his, and in which match.
  std::map<uint32_t, PlayerPresenceMatchInfo> Partners;
};
BOOST_DESCRIBE_STRUCT(LifeOfOthers, (ICommand), (NextMove, Partners))
REGISTER_RECORD(LifeOfOthers);

namespace {
/// Who has just come finds everything as it is in the data.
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
    player.Send(MatchJoinResponse{.ErrorMsg = "This match is over."});
    // He has gone ahead to the match's scene, and would wait there.
    if (!player.InMatch()) player.ChangeScene("MainMenuMapScene", ChangeSceneReason::DefaultToMenu);
    return;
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

/// What they do from now on, of which his friends' part is told.
void ChangeOthers(Player& player, const std::function<void(ContactMap&)>& change) {
  const auto circle = player.Get<Circle>();
  auto others = player.Get<OtherPlayers>();
  const ContactMap before = others.People;
  change(others.People);
  player.Set(others);
  for (const auto& [id, other] : others.People) {
    if (!Has(circle.Friends, id) || other.Presence == before.at(id).Presence) continue;
    TellAbout(player, other, ContactUpdateState::Updated);
  }
}

/// What he plays himself, and what he sees his friends play on this server.
std::vector<const match::Match*> KnownMatches(const Player& player) {
  std::vector<const match::Match*> matches;
  for (const auto& [uid, each] : player.Everybody()) {
    const match::Match* match = player.GetHall().MatchOf(*each);
    if (!match || match->IsOver() ||
        match->Find(*each).value_or(PlayerId::Spectator) == PlayerId::Spectator) {
      continue;
    }
    if (each.get() != &player) {
      const PlayerInfoAndStats other = AsSeenBy(player, *each);
      if (other.Presence.CurrentMatch.Id.empty() ||
          !Has(player.Get<Circle>().Friends, other.PlayerId)) {
        continue;
      }
    }
    matches.push_back(match);
  }
  return matches;
}

std::map<uint32_t, PlayerPresenceMatchInfo> FindPartners(const Player& player) {
  std::map<uint32_t, PlayerPresenceMatchInfo> partners;
  for (const match::Match* match : KnownMatches(player)) {
    for (const match::Seat& seat : match->GetPlan().seats) {
      if (seat.player) continue;
      partners[seat.info.PlayerId] = {.Id = match->Id(), .GameType = match->GetPlan().type};
    }
  }
  return partners;
}

/// They are there, and in that match, until it is over.
void SeatPartners(Player& player, const LifeOfOthers& before, const LifeOfOthers& now) {
  ChangeOthers(player, [&](ContactMap& people) {
    for (const auto& [id, match] : before.Partners) {
      if (const auto left = people.find(id); left != people.end())
        left->second.Presence.CurrentMatch = {};
    }
    for (const auto& [id, match] : now.Partners) {
      const auto here = people.find(id);
      if (here == people.end()) continue;
      here->second.Presence.VisibilityId = PlayerVisibility::PlayerOnline;
      here->second.Presence.CurrentMatch = match;
    }
  });
}

void GoOn(Player& player) {
  auto life = player.Get<LifeOfOthers>();
  const LifeOfOthers before = life;
  life.Partners = FindPartners(player);
  if (life.Partners != before.Partners) {
    SeatPartners(player, before, life);
    player.Set(life);
  }

  const DateTime now = DateTime::UtcNow();
  const bool isFirst = life.NextMove == DateTime();
  if (!isFirst && now < life.NextMove) return;
  life.NextMove = now + (isFirst ? kQuiet : kPause);
  player.Set(life);
  if (isFirst) return;
  ChangeOthers(player, [&](ContactMap& people) {
    for (const auto& [id, match] : player.GetHall().Live(player).Presences()) {
      if (life.Partners.contains(id)) continue;
      PlayerContactPresence& presence = people[id].Presence;
      presence.CurrentMatch = match;
      if (!match.Id.empty()) presence.VisibilityId = PlayerVisibility::PlayerOnline;
    }
    MoveFriends(player.Get<Circle>(), people);
  });
}

const Service liveMatches{GetLobby, Watch, GoOn};
}  // namespace
}  // namespace server

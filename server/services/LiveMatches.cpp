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
};
BOOST_DESCRIBE_STRUCT(LifeOfOthers, (ICommand), (NextMove))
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

void GoOn(Player& player) {
  auto life = player.Get<LifeOfOthers>();
  const DateTime now = DateTime::UtcNow();
  const bool isFirst = life.NextMove == DateTime();
  if (!isFirst && now < life.NextMove) return;
  life.NextMove = now + (isFirst ? kQuiet : kPause);
  if (!isFirst) {
    const auto circle = player.Get<Circle>();
    auto others = player.Get<OtherPlayers>();
    const ContactMap before = others.People;
    for (const auto& [id, match] : player.GetHall().Live(player).Presences()) {
      PlayerContactPresence& presence = others.People[id].Presence;
      presence.CurrentMatch = match;
      if (!match.Id.empty()) presence.VisibilityId = PlayerVisibility::PlayerOnline;
    }
    MoveFriends(circle, others.People);
    player.Set(others);
    for (const auto& [id, other] : others.People) {
      if (!Has(circle.Friends, id) || other.Presence == before.at(id).Presence) continue;
      TellAbout(player, other, ContactUpdateState::Updated);
    }
  }
  player.Set(life);
}

const Service liveMatches{GetLobby, Watch, GoOn};
}  // namespace
}  // namespace server
